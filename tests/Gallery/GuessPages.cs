/*
 * Shows the guessing screen in its states, and the results, rewards and shortages that open over
 * it. Everything but the bare table pages goes through Over, which sets a table for TURTLE and
 * then posts the popup. Table resets the player, builds the screen and posts the start of the
 * round, so the round is queued before the popup. Popups that are merely opened pass through
 * Popup, which turns them into the kind of function that Over takes.
 */
using Corvane.Ui;
using Pictaro.App;
using Pictaro.Economy;
using Pictaro.Player;
using Pictaro.Records;
using Pictaro.Screens;
using Pictaro.Turns;
using Vaelo;

using Mode = Pictaro.Screens.GuessResultPopup.Mode;

namespace Gallery;

/// <summary>Guessing and watching, their results, and the rewards.</summary>
static class GuessPages
{
    /// <summary>
    /// Shared by two pages. The one for the reward adds a colour to a copy, so that the other keeps
    /// its two prizes.
    /// </summary>
    static readonly Dictionary<string, int> prizes = new() { ["Coins"] = 40, ["Bombs"] = 2 };

    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["guessing"] = page => Table(page, "TURTLE", isPlayback: false),
        ["guessing-foreign"] = page => Table(page, "TURTLE", isPlayback: false, language: "pt"),
        ["watching"] = page => Table(page, "LIGHTHOUSE", isPlayback: true),
        ["guess-result"] = page => Result(page, new(Mode.GUESS, Round(13)) { OpponentName = "Mia", Experience = 3 }),
        ["guess-result-missed"] = page => Result(page, new(Mode.GUESS, Word: "turtle")),
        ["watch-result"] = page => Result(page, new(Mode.PLAYBACK, Round(12)) { OpponentName = "Mia" }),
        ["watch-result-missed"] = page => Result(page, new(Mode.PLAYBACK, Word: "lighthouse")),
        ["level-up"] = page => Over(page, () => WordLevelManager.Instance.ShowLevelRewardPopup(prizes)),
        ["reward"] = page => Popup(page, () => RewardPopup.Open(
            new Dictionary<string, int>(prizes) { ["Colors:meadow"] = 1 }, new Dictionary<string, string>())),
        ["not-enough-coins"] = page => NotEnough(page, CurrencyType.Coins),
        ["price-changed"] = page => PriceChanged(page, coins: 1240),
        ["price-too-high"] = page => PriceChanged(page, coins: 40),
        ["not-enough-bombs"] = page => NotEnough(page, CurrencyType.Bombs),
        ["inventory-added"] = page =>
            Popup(page, () => InventoryAddedPopup.Open(new FilmReward(StoreProductType.BOMB, 3))),
    };

    static void Result(SceneObject page, GuessResult result) => Over(page, () => GuessResultPopup.Tell(result));

    /// <summary>
    /// A game that is made up for its streak alone; the rest of its data is left as the constructor
    /// sets it.
    /// </summary>
    public static GameBlob Round(int streak) =>
        new(new(1), "game_gallery", create: false) { Data = { CurrentStreak = streak } };

    static void PriceChanged(SceneObject page, int coins) => Over(page, () =>
    {
        // Has to happen in here, after Table: that puts a new blob in place of the player's, and
        // coins set earlier would go with the old one.
        PlayerManager.Instance.SecurePlayerBlob.Data.Coins.Count = coins;
        return PopupManager.Instance.ShowAndWait(PriceChangedPopup.Id, 60);
    });

    static void NotEnough(SceneObject page, CurrencyType currency) =>
        Popup(page, () => NotEnoughCurrencyPopup.Open(currency, (_, _) => { }));

    /// <summary>
    /// Gives a finished task back, as there is nothing to wait for once the popup is open.
    /// </summary>
    static void Popup(SceneObject page, Action open) => Over(page, () =>
    {
        open();
        return Task.CompletedTask;
    });

    static void Over(SceneObject page, Func<Task> show)
    {
        Table(page, "TURTLE", isPlayback: false);
        Engine.Post(() => show());
    }

    /// <summary>
    /// The word needs a drawing 1.bytes among the easy ones of the bots, and at least three
    /// letters, as three are laid down below.
    /// </summary>
    static void Table(SceneObject page, string word, bool isPlayback, string language = "")
    {
        LootBoxManager.Instance.Initialize();
        WordLevelManager.Instance.Initialize();
        WordManager.Instance.InitializeWords();
        // A fresh blob for each page, so that coins or bombs changed by an earlier one don't show
        // up here.
        PlayerManager.Instance.SecurePlayerBlob = new(new(1));
        var wallet = PlayerManager.Instance.SecurePlayerBlob.Data;
        wallet.PlayerXP = 98;
        wallet.Bombs.Count = 8;
        var screen = GuessingScreen.Build(page).Get<GuessingScreen>()!;
        Engine.Post(() =>
        {
            var drawing = new DrawingParser();
            drawing.SetData(Assets.Bytes($"files/Bots/BotDrawPlaybacks/Easy/{word}/1.bytes"));
            drawing.ReadCommands();
            screen.Init(Round(12), "Mia", 12, isPlayback);
            screen.ShowLanguage(language);
            Pages.Introduce(page.Find("Players")!.Get<Players>()!);
            // Reads on from the 8 bombs set above, and is told not to fire the statistics for
            // them.
            screen.UpdateBombCount(fireBombStats: false);
            // The rack must be set up before letters can be moved. The flag comes up only if it
            // finishes as solved.
            screen.TileRackHandler.Setup(
                new(word), isPlayback ? TileRackMode.Playback : TileRackMode.Guessing, finish: solved =>
            {
                if (solved) screen.ShowCorrectFlag();
            });
            // Starts the answer: of TURTLE, T, U and R go to the places 0, 1 and 2.
            for (var i = 0; i < 3; i++) screen.TileRackHandler.MoveLetter(word[i], i, bombLock: false);
            screen.DrawingHandler.Playback.StartPlayback(drawing);
            // Only the guess has a cover, and here it would be in the way.
            if (isPlayback) screen.Begin(Round(12), word, 0);
            else page.Find("Shield")!.Active = false;
        });
    }
}
