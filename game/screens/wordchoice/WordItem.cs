/*
 * Draws one row of a word list and passes its click on. Build lays out the row in one or two lines
 * and leaves it empty; ReplaceWord then fills it, and may do so again and again for the same row.
 * The options are fixed when the row is built, but PriceOf is asked at each filling. The art book
 * fields exist only in some rows, so the code that fills them allows for null.
 */
namespace Pictaro.Screens;

/// <summary>How the rows of a list of words look, and what a click on one does.</summary>
public sealed record WordRowOptions(Action<WordModel> OnSelect)
{
    /// <summary>Low rows, for the long list of special words.</summary>
    public bool IsSpecialWord { get; init; }

    /// <summary>The coins that a word costs, shown in place of its reward.</summary>
    public Func<WordModel, int> PriceOf { get; init; } = _ => 0;
    public bool ShowsAdIcon { get; init; }
    public bool ShowsArtBookCategory { get; init; }
    public bool ClearCanvasOnSelect { get; init; } = true;
}

/// <summary>A word to choose, with its difficulty and what it brings or costs.</summary>
public sealed class WordItem : Component
{
    public const float Width = 840;

    WordRowOptions options = null!;
    TextGraphic word = null!, wordDifficulty = null!;
    Difficulty squares = null!;
    Amount wordReward = null!;
    Amount? credits;
    Tag? artBookCategory;

    /// <summary>
    /// Null until the first ReplaceWord, so a row has to be filled before it can be clicked.
    /// </summary>
    public WordModel Word { get; private set; } = null!;

    public static WordItem Build(INode parent, string name, WordRowOptions options)
    {
        var row = parent.CardButton(name, Tone.Pale, Width, options.IsSpecialWord ? 124 : 148);
        var item = row.Object.Add<WordItem>();
        // Must be set before the layout, which reads the options to decide on the icon and the
        // category tag.
        item.options = options;
        row.OnPointerUpEvent.AddListener(item.OnClick);
        if (options.IsSpecialWord) item.LayOutInOneLine(row);
        else item.LayOutInTwoLines(row);
        item.wordReward = row.Amount("Reward", "star", "", TextSize.Head);
        item.wordReward.Pin(Alignment.MiddleRight, -32);
        return item;
    }

    public void ReplaceWord(WordModel model)
    {
        Word = model;
        word.Text = Spelling.Of(model.WordText);
        squares.Level = (int)model.Difficulty;
        wordDifficulty.Text = model.Difficulty.Name();
        // A price above 0 shows a coin and the price; 0 shows a star and the XP instead. So a paid
        // word, priced 0 with a payout of 30, reads as a star and 30.
        var price = options.PriceOf(model);
        wordReward.Icon.Sprite = Assets.Sprite(price > 0 ? "coin" : "star");
        wordReward.Text = ConvertInvariant.ToString(price > 0 ? price : model.XPPayout);
        UpdateArtBookFields(model);
    }

    public void Enable(bool enable) => Object.Active = enable;

    void LayOutInTwoLines(CardButton row)
    {
        word = row.Text("Word", "", TextSize.Title, align: Alignment.MiddleLeft).At(32, 16, 600, 68);
        squares = row.Difficulty("Difficulty", 1).At(32, 92);
        wordDifficulty = row.Label("DifficultyName", "", align: Alignment.MiddleLeft).At(120, 82, 200, 40);
        // Leaves both credits and artBookCategory null, and the row then shows neither.
        if (!ArtBookManager.Instance.IsFeatureEnabled) return;
        credits = row.Amount("Credits", ArtBookBlocks.Drop, "", TextSize.Head).Pin(Alignment.MiddleRight, -140);
        if (options.ShowsArtBookCategory)
            artBookCategory = row.Tag("Category", "", "coin").Sized(null, 44).Pin(Alignment.UpperLeft, 320, 82);
    }

    void UpdateArtBookFields(WordModel model)
    {
        var book = ArtBookManager.Instance;
        var category = book.GetCategoryById(model.CategoryId);
        // False for a completed category and also for none at all, since the pattern does not
        // match null.
        credits?.Object.Active = category is { IsCompleted: false };
        artBookCategory?.Object.Active = category != null;
        // The fields were hidden above, so their old contents may stay.
        if (category == null) return;
        credits?.Text = ConvertInvariant.ToString(book.GetCreditsIncrement((int)model.Difficulty, model.XPPayout, 1));
        if (artBookCategory == null) return;
        artBookCategory.Text = category.Title;
        artBookCategory.Icon!.Sprite = UIManager.Instance.GetSprite(category.Name + "_icon");
        // A category without a style gets the plain field colour.
        artBookCategory.Ground.Color = book.GetCategoryStyleById(category.ID)?.TopCircle ?? Theme.Field;
    }

    void LayOutInOneLine(CardButton row)
    {
        word = row.Text("Word", "", TextSize.Head, align: Alignment.MiddleLeft).At(32, 0, 340, 112);
        // The ad icon stands in the same row as the squares and the name, so that row is 30 wider
        // with it.
        var right = row.Row("Right", 14, Alignment.MiddleRight).At(376, 0, options.ShowsAdIcon ? 330 : 300, 112);
        squares = right.Difficulty("Difficulty", 1);
        wordDifficulty = right.Label("DifficultyName", "");
        if (options.ShowsAdIcon) right.Icon("AdIcon", "icon-advert", 44);
    }

    void OnClick()
    {
        // The list may be filled anew by whoever is told.
        var chosen = Word;
        // Runs before the clearing below, which therefore uses the chosen word and not the row's
        // current one. Special words switch the clearing off through the options.
        options.OnSelect(chosen);
        if (options.ClearCanvasOnSelect)
            GameManager.ClearAnyDrawingOnWordSelect(chosen.WordText, chosen.CategoryId, chosen.IsSpecialWord);
    }
}
