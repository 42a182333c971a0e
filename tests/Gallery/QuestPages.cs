/*
 * Shows the quest event on the home screen and in its popups, with a player and milestone made up
 * for it. Enter sets the clock, wallet and managers, registers a quest and returns its milestone;
 * Home and Popup call it before they show anything. The three "quest-task" entries do without
 * Enter, because they carry their quest progress in the arguments. Enter changes managers shared
 * by the whole program, so it replaces an earlier quest instead of adding a second.
 */
using Pictaro.App;
using Pictaro.Economy;
using Pictaro.Events;
using Pictaro.Player;
using Pictaro.Screens;
using Pictaro.Turns;
using Vaelo;

namespace Gallery;

/// <summary>The quest of a player who has completed one task of his milestone.</summary>
static class QuestPages
{
    const long Monday = 1767571200, Day = 86400;

    static readonly QuestProgress oneMore = new(5, 1, 2, 3);

    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["quest-card"] = page => Home(page, home => home.GoToEventsTab()),
        ["quest-carousel"] = page => Home(page, home =>
            home.HomeTabPage.NewsMenu.AddItemToCarousel(CarouselCardType.EVENTS, QuestEventCarousel.Build, _ => { })),
        ["quest"] = page => Home(page, home =>
        {
            home.GoToEventsTab();
            home.EventsTabPage.PressCard(EventType.QUEST_EVENT);
        }),
        ["quest-motd"] = _ =>
            Popup(_ => PopupManager.Instance.Show("quest_event_motd", [nameof(EventType.QUEST_EVENT)])),
        ["quest-prize"] = _ => Popup(Complete),
        ["quest-last-prize"] = _ => Popup(Complete, number: 10),
        ["quest-next"] = _ => Popup(_ => QuestNewMilestoneUnlockPopup.Open(EventType.QUEST_EVENT)),
        ["quest-over"] = _ => Popup(_ => QuestEventEndPopup.Open(EventType.QUEST_EVENT)),
        ["quest-task-drawn"] = _ =>
            DrawingSentPopup.Open(new("Lighthouse", 5, null, null) { Quest = oneMore }),
        ["quest-task-guessed"] = _ => GuessResultPopup.Tell(new(GuessResultPopup.Mode.GUESS, GuessPages.Round(4))
        {
            OpponentName = "Mia",
            Experience = 3,
            Quest = oneMore,
        }),
        ["quest-task-missed"] = _ =>
            GuessResultPopup.Tell(new(GuessResultPopup.Mode.GUESS, Word: "turtle") { Quest = oneMore }),
    };

    /// <summary>
    /// The milestone id counts from zero: number 5 loads "quest_m_4" and number 10 "quest_m_9". The
    /// clock is put 20 hours after Monday, four hours before the next day.
    /// </summary>
    static Milestone Enter(int number = 5)
    {
        SessionManager.ServerTime = Monday + Day - 4 * 3600;
        var wallet = PlayerManager.Instance.SecurePlayerBlob.Data;
        (wallet.Level, wallet.PlayerXP, wallet.Coins.Count, wallet.Bombs.Count) = (14, 950, 1240, 8);
        LootBoxManager.Instance.Initialize();
        WordLevelManager.Instance.Initialize();
        WordManager.Instance.InitializeWords();
        var quest =
            new QuestEventManager(new("variant1", "quest_event", Monday, 7 * Day, QuestEventManager.LEVEL_UNLOCK));
        EventManager.AddEventManagerAndRemoveIfExisting(quest);
        var milestone = MilestoneManager.Instance.CreateNewMilestone(new() { milestoneId = $"quest_m_{number - 1}" })!;
        // At least three tasks are needed here. The first is half done, the second untouched and
        // the third complete, and the first two get different ways to be skipped.
        var tasks = milestone.milestoneTasks;
        (tasks[0].Task.TaskProgress, tasks[2].Task.TaskProgress) = (tasks[0].Target / 2, tasks[2].Target);
        milestone.taskSkipStatus[tasks[0].Task.TaskType] = SkipType.ADS;
        milestone.taskSkipStatus[tasks[1].Task.TaskType] = SkipType.COIN;
        // The quest gets its milestone as a saved blob, so progress and skips have to be set
        // before this call.
        quest.MergeFrom(new() { ["milestone"] = milestone.GetBlobToSave() });
        return milestone;
    }

    static void Home(SceneObject page, Action<HomeScreen> show)
    {
        Enter();
        var home = HomeScreen.Build(page).Get<HomeScreen>()!;
        // Posted, so that the home screen is finished being built before its tabs and cards are
        // used.
        Engine.Post(() => show(home));
    }

    static void Complete(Milestone milestone) =>
        QuestEventMileStoneCompletionPopup.Open(EventType.QUEST_EVENT, milestone);

    /// <summary>
    /// Enter runs inside the posted action, right before the popup opens, and passes it the
    /// milestone just made.
    /// </summary>
    static void Popup(Action<Milestone> open, int number = 5) => Engine.Post(() => open(Enter(number)));
}
