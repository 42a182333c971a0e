/*
 * Builds the sections of the result popup and holds the helpers that fill them. Build makes all of
 * them once, in the order in which they stand in the box, and begins with the opponent and the
 * prizes on show. After that ShowOnly switches between sections, Dress changes the lid, title and
 * mascot to suit, and ShowStreak and LayTiles put in the numbers and the missing word.
 */
namespace Pictaro.Screens;

/// <summary>The sections of the result. One or two of them are shown at a time.</summary>
public sealed partial class GuessResultPopup
{
    /// <summary>
    /// Shared measures: BuildCoinProgress adds up the heights, so a section that changes its size
    /// must change them here.
    /// </summary>
    const float Width = 840, Gap = 24, OpponentHeight = 180, PrizesHeight = 230, LevelHeight = 92;

    PopupBox box = null!;
    SceneObject opponent = null!, guessResult = null!, coinProgress = null!, loseSection = null!;
    SceneObject missingWord = null!, tiles = null!, acknowledge = null!;
    Portrait opponentPicture = null!;
    TextGraphic reaction = null!, winLine = null!, loseReaction = null!;
    TextGraphic fraction = null!, prompt = null!, coinReward = null!;
    Amount streakWon = null!, XPRewarded = null!, flame = null!;
    LevelBar levelBar = null!;
    ProgressBar streakBar = null!;
    Panel prize = null!;
    QuestIndicator taskIndicator = null!, loseTaskIndicator = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var box = parent.Popup("GuessResultPopup", Tone.Jade, T("guess_result_title"), "cheer", mascotSize: 420);
        var view = box.Object.Add<GuessResultPopup>();
        view.box = box;
        view.canAndroidBackClose = false;
        view.BuildOpponent();
        view.BuildGuessResult();
        view.BuildCoinProgress();
        view.taskIndicator = QuestIndicator.Build(box);
        view.BuildLoseSection();
        view.artBookProgress = ArtBookToastProgress.Build(box);
        // Comes after all sections are built, since ShowOnly sets each of the four, shown or not.
        view.ShowOnly(view.opponent, view.guessResult);
        return box.Object;
    }

    void BuildOpponent()
    {
        // The texts begin at 180 + 24 = 204, right of the picture, and have 636 left.
        const float left = OpponentHeight + Gap;
        opponent = new SceneObject("Opponent", box.Inside).Sized(Width, OpponentHeight);
        opponentPicture = opponent.Portrait("Picture", OpponentHeight, frame: "frame-plain-jade").At(0, 0);
        reaction = opponent.Text("Praise", "", TextSize.Title, align: Alignment.MiddleLeft)
            .At(left, 30, Width - left, 64);
        winLine = opponent.Label("Line", "", TextSize.Text, align: Alignment.MiddleLeft)
            .At(left, 100, Width - left, 48);
    }

    void BuildGuessResult()
    {
        var section = box.Column("GuessResult", Gap);
        guessResult = section.Object;
        var prizes = section.Shares("Prizes", PrizesHeight, Gap);
        streakWon = Field(prizes, "Streak", "flame", T("guess_result_streak"));
        XPRewarded = Field(prizes, "Experience", "star", T("Experience"));
        levelBar = section.LevelBar("LevelBar");

        static Amount Field(INode parent, string name, string sprite, string label)
        {
            var field = parent.Panel(name, Theme.Field);
            field.Label("Label", label).Sized(380, 40).Pin(Alignment.LowerCenter, 0, -30);
            return field.Amount("Amount", sprite, "", TextSize.Display).Pin(Alignment.MiddleCenter, 0, -22);
        }
    }

    /// <summary>As high as the two sections that it follows, so that the box stands still.</summary>
    void BuildCoinProgress()
    {
        // The bar gets 840 - 190 - 24 = 626, and the prize stands to the right of it.
        const float prizeWidth = 190, barWidth = Width - prizeWidth - Gap;
        // 180 + 230 + 92 and two gaps of 24 make 550, the height of the opponent, the prizes and
        // the level bar together.
        const float height = OpponentHeight + PrizesHeight + LevelHeight + 2 * Gap;
        const float barHeight = 160, promptHeight = 56;
        var section = box.Column("CoinProgress", Gap);
        coinProgress = section.Object;
        // The flame takes what the other rows leave: 550 - 160 - 56 - 48 = 286. With the bar, the
        // prompt and two gaps that is 550 again.
        var stage = new SceneObject("Streak", section.Object).Sized(Width, height - barHeight - promptHeight - 2 * Gap);
        flame = stage.Amount("Amount", "flame", "", 180).Pin(Alignment.MiddleCenter);
        var bar = new SceneObject("StreakBar", section.Object).Sized(Width, barHeight);
        bar.Text("Label", T("Streak_Reward"), TextSize.Head, align: Alignment.MiddleLeft).At(0, 14, barWidth - 190, 56);
        fraction = bar.Text("Fraction", "", TextSize.Head, align: Alignment.MiddleRight)
            .At(barWidth - 180, 14, 180, 56);
        streakBar = bar.ProgressBar("Progress", 0, Tone.Sun, large: true).At(0, 86, barWidth);
        prize = bar.Panel("Prize", Theme.Field).At(Width - prizeWidth, 0, prizeWidth, barHeight);
        prize.Image("Coin", "coin", 76, 76).Pin(Alignment.UpperCenter, 0, 18);
        coinReward = prize.Text("Coins", "", TextSize.Head).At(8, 98, prizeWidth - 16, 50);
        prompt = new SceneObject("Prompt", section.Object).Sized(Width, promptHeight).Text("Text", "");
    }

    void BuildLoseSection()
    {
        var section = box.Column("LoseSection", Gap);
        loseSection = section.Object;
        // A column of its own within the section, so that the line and the tiles can be hidden
        // together while the rest stays.
        missingWord = section.Column("MissingWord", Gap).Object;
        missingWord.Text("Line", T("guess_result_word_was"));
        tiles = new SceneObject("Word", missingWord).Sized(Width, AnswerCell.Height);
        loseReaction = section.Paragraph("Text", "", color: Theme.Soft);
        loseTaskIndicator = QuestIndicator.Build(section);
        acknowledge = section.Button("Okay", T("Okay"), Tone.Jade, clicked: onGiveUpAcknowledged).Object;
    }

    void ShowOnly(params SceneObject[] shown)
    {
        // Goes through the four main sections only. Parts inside them, such as the missing word,
        // and the quest indicators have to be switched separately.
        foreach (var section in (SceneObject[])[opponent, guessResult, coinProgress, loseSection])
            section.Active = shown.Contains(section);
    }

    void Dress(Tone tone, string pose, string title)
    {
        // Relies on the box having a lid, a title and a mascot. The pose is the end of a sprite's
        // name: "oops" loads "mascot-oops".
        box.Lid!.Tone = tone;
        box.Title!.Text = title;
        box.Mascot!.Sprite = Assets.Sprite("mascot-" + pose);
    }

    /// <summary>The bar still lacks the turn that has just been played.</summary>
    void ShowStreak(StreakCoins coins)
    {
        flame.Text = ConvertInvariant.ToString(coins.Streak);
        // A streak of 3 with 2 missing reads "3/5".
        fraction.Text = $"{coins.Streak}/{coins.Streak + coins.Missing}";
        coinReward.Text = "X" + coins.Coins;
        // A streak that is reached but not paid gets no prompt, so that no coins are announced.
        prompt.Text = (coins.IsReached, result.IsPaid) switch
        {
            (false, _) => T("Streak_Text_Prompt", coins.Missing, coins.Coins),
            (true, true) => T("Streak_Completed_Text_Prompt", coins.Coins),
            (true, false) => "",
        };
        // One less than the progress: 3 of 5 puts the bar at 0.4. The 1f also keeps the division
        // from dropping the fraction.
        streakBar.Value = (coins.Progress - 1f) / coins.Goal;
    }

    /// <summary>The letters pop up one after the other.</summary>
    void LayTiles(string word)
    {
        const float widest = 128, stagger = 0.06f;
        // The popup is built once and may show several words, so the tiles of the last one go
        // first.
        foreach (var old in tiles.Children.ToArray()) old.DestroyNow();
        var gap = word.Length <= 6 ? Theme.ColumnGap : 6;
        // Shares the row among the letters, up to 128 each. Ten letters have gaps of 6 and get 846
        // / 10 - 6 = 78.6. An empty word lays no tiles.
        var width = MathF.Min(widest, (Width + gap) / word.Length - gap);
        // Centres the row, with one gap fewer than letters. Ten tiles of 78.6 fill the width, so
        // they start at 0; a short word starts further in.
        var left = (Width - word.Length * (width + gap) + gap) / 2;
        foreach (var (place, letter) in word.Index())
        {
            var tile = tiles.LetterTile("Tile", letter.ToString(), place % 6).Shape(width, inRow: true)
                .At(left + place * (width + gap), 0);
            tile.Block.BlocksPointer = false;
            // Hidden by its size until its turn, or the word could be read before the letters pop
            // up.
            tile.Box.Scale = Vector2.Zero;
            // Waits for the popup's own opening, then 0.06 seconds more for each letter before it:
            // the fifth starts 0.24 seconds after the first.
            Motion.Mascot.Play(tile, size => tile.Box.Scale = new(size))
                .After(Motion.PopupIn.Seconds + place * stagger);
        }
    }
}
