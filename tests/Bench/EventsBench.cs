/*
 * Measures the longest frames when the events tab and the quest are first opened, the cost of
 * leaving the quest on screen, and whether repeated visits leave objects or subscriptions behind.
 * Run takes window and back end from GameBench.Play. The steps of Measure build on each other on
 * one home screen: Rest needs the quest that OpenQuest has just opened, and both first times would
 * be lost if AfterChanges ran earlier.
 */
using System.Diagnostics;
using Pictaro.App;
using Pictaro.Events;
using Pictaro.Player;
using Pictaro.Screens;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>The events tab, and the quest's screen with its countdown.</summary>
static class EventsBench
{
    const int RestSeconds = 10;

    public static void Run() => GameBench.Play(Measure);

    static void Measure(HeadlessHost host, WindowSurface surface)
    {
        GameBench.StartAsNewPlayer(host);
        host.WaitUntil(() => Scene.Current.Find("HomeScreen") != null, 60);
        FTUEManager.Instance.AbortFTUE();
        PlayerManager.Instance.SecurePlayerBlob.Data.Level = QuestEventManager.LEVEL_UNLOCK;
        // In its last hour the countdown shows every second.
        EventManager.AddEventManagerAndRemoveIfExisting(
            new QuestEventManager(new("variant1", "bench", SessionManager.ServerTime, 3000)));
        var home = GameStateManager.GetHomeScreenFromStack()!;
        // Draws 31 frames with nothing started, so that what is left of the start does not count
        // as the tab's.
        Longest(() => { });

        Report("events tab for the first time, longest frame",
            Longest(() => home.GoToEventsTab()), 50, "ms");
        Report("quest for the first time, longest frame", Longest(OpenQuest), 50, "ms");
        Rest();
        // Evaluated from left to right, so the second count comes after 205 visits in all. One
        // object left behind by each visit would make the difference 200, where 0 is allowed.
        var (few, many) = (AfterChanges(5), AfterChanges(200));
        Report("after 200 changes to the events, more objects and subscriptions than after 5", many - few, 0, "");

        void OpenQuest() => home.EventsTabPage.PressCard(EventType.QUEST_EVENT);

        double Longest(Action start)
        {
            var began = Stopwatch.GetTimestamp();
            start();
            var first = Stopwatch.GetElapsedTime(began).TotalMilliseconds + EngineBench.Frame(host, surface);
            return Math.Max(first, Enumerable.Range(0, 30).Max(_ => EngineBench.Frame(host, surface)));
        }

        // Draws as the window does: only when something has changed.
        void Rest()
        {
            host.Advance(2);
            var (drawn, before) = (0, Environment.CpuUsage.TotalTime);
            Engine.NeedsDrawing = false;
            for (var frame = 0; frame < RestSeconds * 60; frame++)
            {
                host.Step();
                if (!Engine.NeedsDrawing) continue;
                EngineBench.Frame(host, surface);
                Engine.NeedsDrawing = false;
                drawn++;
                // EngineBench.Frame has stepped the host as well, so this pass has used two of the
                // 600 steps.
                frame++;
            }
            Report("quest at rest, frames drawn a second", (double)drawn / RestSeconds, 1, "");
            // The steps run without pauses, so the processor time is divided by the ten seconds
            // they stand for, not by the time they took.
            Report("quest at rest, one core",
                (Environment.CpuUsage.TotalTime - before).TotalSeconds / RestSeconds * 100, 2, "%");
        }

        int AfterChanges(int changes)
        {
            for (var change = 0; change < changes; change++)
            {
                home.GoToMainTab();
                host.Step();
                home.GoToEventsTab();
                host.Step();
                OpenQuest();
                host.Step();
            }
            host.Advance(1);
            return Count(
                home.Object) + Listeners(PeriodicUpdate.PerSecondBeat) + Listeners(PeriodicUpdate.PerMinuteBeat)
                + Listeners(QuestEventManager.Instance);
        }
    }

    static int Count(SceneObject o) => 1 + o.Components.Count + o.Children.Sum(Count);

    /// <summary>
    /// An event declared without accessors keeps its subscribers in a private delegate field, which
    /// is found here by reflection. Fields that are null or no delegates count as 0.
    /// </summary>
    static int Listeners(object source) => source.GetType()
        .GetFields(System.Reflection.BindingFlags.Instance | System.Reflection.BindingFlags.NonPublic)
        .Sum(field => (field.GetValue(source) as Delegate)?.GetInvocationList().Length ?? 0);
}
