/*
 * Shows the solo mode's card, game, riddles and popups for a player whose stars, level and round
 * can be chosen. Enter prepares the wallet, the event and the rounds, and the builders that depend
 * on this state call it first. Those that open a screen or popup do so in a posted action, after
 * the page has been built, whereas Card, Riddles and Reminder draw straight onto the page. Riddles
 * and Reminder need no prepared player, as they take their content from a file or from fixed
 * texts.
 */
using Corvane.Ui;
using Pictaro.App;
using Pictaro.Events;
using Pictaro.Player;
using Pictaro.Solo;
using Vaelo;

namespace Gallery;

/// <summary>The solo mode of a player in the third round.</summary>
static class SoloPages
{
    /// <summary>When the first round began: the third goes on, or the pause after the second.</summary>
    const long InRound = -239_400, InPause = -172_250;

    static readonly Dictionary<string, int> forWord = new() { ["SoloStars"] = 1, ["Coins"] = 2 };
    static readonly Dictionary<string, int> forPrize = new() { ["Coins"] = 30, ["Bombs"] = 2 };

    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["solo-card"] = page => Card(page, level: 14),
        ["solo-card-locked"] = page => Card(page, level: 1),
        ["solo"] = _ => Page(stars: 28),
        ["solo-free"] = _ => Page(stars: 60),
        ["solo-drawing"] = _ => Riddle(isHelped: false),
        ["solo-drawing-helped"] = _ => Riddle(isHelped: true),
        ["solo-drawing-pause"] = _ => Riddle(isHelped: false, firstRound: InPause),
        ["solo-riddles"] = Riddles,
        ["solo-reminder"] = Reminder,
        ["solo-motd"] = _ => Popup(() => PopupManager.Instance.Show("solo_mode_motd", [nameof(EventType.SOLO_MODE)])),
        ["solo-round"] = _ => Popup("SoloRoundIntroPopup"),
        ["solo-helps"] = _ => Popup(() => SoloHintPopup.Open(_ => { })),
        ["solo-word"] = _ => Popup(() => SoloWordRevealPopup.Open(Texts.Translator.T("robot", "snowman"))),
        ["solo-won"] = _ => Popup(() => SoloStarRewardPopup.Open(new(16) { Answer = "snowman" }, forWord)),
        ["solo-prize"] = _ => Popup(() => SoloMilestoneRewardPopup.Open(forPrize)),
        ["solo-round-over"] = _ => Popup("SoloRoundEndedPopup"),
        ["solo-word-limit"] = _ => Popup("SoloWordLimitReachedPopup"),
        ["solo-over"] = _ => Popup("SoloEventEndedPopup"),
    };

    /// <summary>The stage has no server, so its clock stands just before zero.</summary>
    static void Enter(int stars = 26, int level = 14, long firstRound = InRound)
    {
        var wallet = PlayerManager.Instance.SecurePlayerBlob.Data;
        (wallet.Level, wallet.SoloStars.Count, wallet.Coins.Count, wallet.Bombs.Count) = (level, stars, 1240, 8);
        // The event unlocks at level 2, which is why level 1 gives the locked card and level 14
        // the open one. Rules and progress are static, so they are read only once this manager is
        // registered.
        EventManager.AddEventManagerAndRemoveIfExisting(new SoloEventManager(new("variant1", UnlockLevel: 2)));
        var (rules, progress) = (SoloEventManager.SoloEventData, SoloEventManager.SoloPlayerData);
        // Number, length and pauses of the rounds come from the event's own rules. Just the start
        // is moved, so InRound and InPause must be adjusted if those rules change.
        progress.PopulateRounds(rules.TotalRounds, rules.RoundDuration, rules.RoundCooldown, firstRound);
        // Times of use are negative because the clock stands near zero: the hint was last used
        // about 1000 ago, the reveal only about 20.
        progress.UseOf(SoloHelp.Hint).LastTime = -1000;
        progress.UseOf(SoloHelp.Reveal).LastTime = -20;
    }

    static void Card(SceneObject page, int level)
    {
        Enter(level: level);
        SoloModeMetaItem.Build(page).At(Theme.Margin, 264).Get<SoloModeMetaItem>()!.Init(EventType.SOLO_MODE, _ => { });
    }

    static void Page(int stars) => Engine.Post(() =>
    {
        Enter(stars);
        SoloFeatureUIState.Open();
    });

    static void Riddle(bool isHelped, long firstRound = InRound) => Engine.Post(() =>
    {
        Enter(firstRound: firstRound);
        // The flag is written for both values, so a help revealed by an earlier page is hidden
        // again. It must be set before the game starts.
        foreach (var help in SoloHelp.All) SoloEventManager.SoloPlayerData.UseOf(help).IsRevealed = isHelped;
        SoloGameManager.Instance.StartGame();
    });

    static void Riddles(SceneObject page)
    {
        const int columns = 7;
        // Seven pictures fill a row, each a step of 152 across and 127 down. Picture 9 is in
        // column 2 of row 1, at 314 and 135; the last column ends at 1070.
        foreach (var (i, level) in LevelData.ParseLevelData(Assets.Text("data/solo-levels.json")!).Index())
            page.Image(level.Answer, level.ImageFileName, 148, 126).At(10 + i % columns * 152, 8 + i / columns * 127);
    }

    static void Reminder(SceneObject page) => SoloEventReminderToaster.Build(page).Get<SoloEventReminderToaster>()!
        .Init(new(Texts.T("Solo_Round_Has_Started", 4), SoloEventReminderToaster.Template, "",
            Texts.T("Solo_Round_Ends", EventManager.Countdown(85_000))));

    static void Popup(string id) => Popup(() => PopupManager.Instance.Show(id));

    /// <summary>
    /// Prepares the default player first, then opens. The overload with an id passes through here
    /// as well.
    /// </summary>
    static void Popup(Action open) => Engine.Post(() =>
    {
        Enter();
        open();
    });
}
