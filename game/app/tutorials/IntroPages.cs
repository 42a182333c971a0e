/*
 * Builds the three panels that IntroFTUEPopup places in one box and switches between. Each method
 * starts from Paper, fills the panel and returns it, keeping no reference. The word in Guess comes
 * from the translator, so its row has to fit any length.
 */
namespace Pictaro.App;

/// <summary>The pictures of the introduction: a cat is drawn, guessed, and praised.</summary>
static class IntroPages
{
    public static SceneObject Draw(SceneObject parent)
    {
        var page = parent.Paper("Draw");
        page.Image("Drawing", "tutorial-cat", 500, 500);
        page.Image("Pencil", "tool-pencil", 220, 220).At(590, 300);
        return page;
    }

    public static SceneObject Guess(SceneObject parent)
    {
        const float tile = 96;
        var page = parent.Paper("Guess");
        page.Image("Drawing", "tutorial-cat", 380, 380).Pin(Alignment.UpperCenter, 0, 10);
        var word = Texts.Translator.T("words", "wordlist_cat");
        // A cell and its gap take 96 + 14 = 110. The 34 is a margin of 24 on both sides less the
        // gap after the last cell: three letters give 364, and the last cell ends at 340.
        var row = page.Panel("Word", Tone.Cobalt.Face, Theme.CardRadius).Sized(word.Length * (tile + 14) + 34, 150)
            .Pin(Alignment.LowerCenter, 0, -16);
        // The last letter becomes an answer cell, which is not given the letter.
        for (var i = 0; i < word.Length; i++)
            if (i == word.Length - 1) row.Object.AnswerCell("Cell", Tone.Cobalt).At(24 + i * (tile + 14), 12, tile);
            else
                row.Object.LetterTile("Tile" + i, word[i].ToString(), i).Shape(tile, true).At(24 + i * (tile + 14), 12);
        return page;
    }

    public static SceneObject Swap(SceneObject parent)
    {
        var page = parent.Paper("Swap");
        var players = page.Players("Players").Pin(Alignment.MiddleCenter, 0, 60);
        players.Box.Scale = new(1.9f);
        players.Me.Show(Assets.Sprite("avatar-fox"));
        players.Opponent.Show(Assets.Sprite("avatar-rabbit"));
        players.Streak.Text = "12";
        page.Image("Star", "star", 130, 130).At(90, 30);
        page.Image("Coin", "coin", 130, 130).At(620, 30);
        return page;
    }

    static SceneObject Paper(this SceneObject parent, string name) => parent.Panel(name, Theme.Field).Object;
}
