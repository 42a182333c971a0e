/*
 * Maps the names of gallery pages to actions that show the drawing screen, mostly with a popup of
 * the turn over it. Screen builds the drawing screen and posts its set-up; Over calls Screen and
 * then posts the opening of a popup, so the set-up is queued first. Pages that need more, such as
 * a player's experience or cards in a menu, prepare it around Over. The words and offers are made
 * up here, and the callbacks of the popups do nothing.
 */
using Corvane.Ui;
using Pictaro.App;
using Pictaro.Player;
using Pictaro.Records;
using Pictaro.Screens;
using Pictaro.Turns;
using Vaelo;

namespace Gallery;

/// <summary>The turn of drawing, from the choice of the word to the next players.</summary>
static class DrawingPages
{
    /// <summary>
    /// Over and Cover run once, when this table is made, and return the action for the page. What
    /// stands inside their lambdas, such as an offer, is made anew at each opening.
    /// </summary>
    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["drawing"] = page => Screen(page, "LIGHTHOUSE"),
        ["word-choice"] = Over(() => WordSelectPopup.Open(
            Offer with { RefreshAd = Ad(0), SpecialCategoryFee = 15 }, (_, _) => { })),
        ["word-choice-plain"] = Over(() => WordSelectPopup.Open(
            Offer with { HasSelectedWord = true }, (_, _) => { })),
        ["word-choice-waiting"] = Over(() => WordSelectPopup.Open(
            Offer with { RefreshAd = Ad(754), SpecialCategoryFee = 15, SpecialCategoryAd = Ad(754) }, (_, _) => { })),
        ["special-words"] = Over(() => SpecialWordSelectPopup.Open(
            new("Ocean", SeaWords, 15, _ => { }), (_, _) => { })),
        ["special-word-buy"] = Over(() => SpecialWordBuyPopup.Open(new(SeaWords[1], 15, _ => { }, Ad(0)))),
        ["cover-draw"] = Cover(new(CoverMode.Draw, 12, "LIGHTHOUSE")),
        ["cover-guess"] = Cover(new(CoverMode.Guess, 12, Reward: 3)),
        ["drawing-later"] = Over(() => ContinueLaterPopup.Open(hasDrawing: true, (_, _) => { })),
        ["drawing-not-sent"] = Over(() => InvalidTxBlobUpdatePopup.Open(
            reasonToStay: Texts.T("Drawing_Not_Sent"))),
        ["drawing-sent"] = Sent,
        ["next-players"] = NextPlayers,
        ["next-players-nobody"] = Over(OpenNextPlayers),
    };

    /// <summary>
    /// A property, so each page gets an offer of its own to vary.
    /// </summary>
    static WordOffer Offer => new(Words("ACORN LIGHTHOUSE ORCHESTRA"), 20, () => { }) { SpecialCategory = "Ocean" };

    static List<WordModel> SeaWords =>
        Words("ANCHOR SEAHORSE SUBMARINE TREASURE LOBSTER WAVE CORAL PEARL DIVER SAILOR OYSTER SQUID");

    /// <summary>
    /// Difficulty and payout go round in threes: ACORN gets 1 and 4, LIGHTHOUSE 2 and 5, ORCHESTRA
    /// 3 and 6, and a fourth word starts again at 1 and 4.
    /// </summary>
    static List<WordModel> Words(string words) => [.. words.Split(' ').Select((word, i) => new WordModel
    {
        WordText = word,
        Difficulty = (WordComplexity)(i % 3 + 1),
        XPPayout = i % 3 + 4,
    })];

    /// <summary>
    /// The time is the same whenever it is asked for, so a wait of 754 s stays at 12:34 and doesn't
    /// run out.
    /// </summary>
    static AdOffer Ad(long secondsLeft) => new(() => secondsLeft, () => { });

    static Action<SceneObject> Over(Action open) => page =>
    {
        Screen(page, "");
        Engine.Post(open);
    };

    static Action<SceneObject> Cover(Cover cover) => Over(() => DandGCoverPopup.Open(cover, (_, _) => { }));

    static void OpenNextPlayers() => PopupManager.Instance.Show("next_players");

    static void Screen(SceneObject page, string word)
    {
        var view = DrawingScreen.Build(page).Get<DrawingScreen>()!;
        Engine.Post(() =>
        {
            view.drawingHandler.Init(DrawingMode.Local);
            view.DisplayDrawingWord(word, WordComplexity.MEDIUM);
            Pages.Introduce(view.Object.Find("Players")!.Get<Players>()!);
        });
    }

    /// <summary>
    /// The managers and the experience are set at once, while the popup is only posted, so it opens
    /// on values that are already there.
    /// </summary>
    static void Sent(SceneObject page)
    {
        Pictaro.Economy.LootBoxManager.Instance.Initialize();
        WordLevelManager.Instance.Initialize();
        PlayerManager.Instance.SecurePlayerBlob.Data.PlayerXP = 400;
        Over(() => DrawingSentPopup.Open(new("SEAHORSE", 7, "Ocean", null)))(page);
    }

    static void NextPlayers(SceneObject page)
    {
        Over(OpenNextPlayers)(page);
        // Posted after the opening, since the popup is looked up by its id and must be there by
        // then.
        Engine.Post(() =>
        {
            var popup = (NextPlayersPopup)PopupManager.Instance.GetPopupById("next_players")!;
            popup.TurnsMenu.AddMenuItem(HomePages.Game(TurnMenuType.YOUR_TURN, "Jonas", "bear", 4,
                GameMode.MODE_WORD_SELECTION));
            popup.TurnsMenu.AddMenuItem(HomePages.Game(TurnMenuType.YOUR_TURN, "Amara", "owl", 27,
                GameMode.MODE_PLAYBACK));
            // The length of the name serves as a number that differs: 3 for Lea, 12 for
            // Konstantinos.
            foreach (var name in new[] { "Lea", "Konstantinos" })
                popup.TurnsMenu.AddMenuItem(new TurnsMenuItem(TurnMenuType.RECOMMENDED, name.Length, name));
            // Comes last, when the menu has its four items.
            popup.ShowCards();
        });
    }
}
