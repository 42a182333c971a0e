using Monkey;
using Pictaro.App;
using Pictaro.Screens;
using Pictaro.Solo;
using Pictaro.Turns;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>What the game holds after a long evening against the bots, as the system sees it.</summary>
static class LongGameBench
{
    const int Few = 20, Many = 60;

    public static void Run() => GameBench.Play(Measure);

    static void Measure(HeadlessHost host, WindowSurface surface)
    {
        GameBench.StartAsNewPlayer(host);
        var hands = new Hands(host, new(1));
        var habits = new Habits(hands);
        // The robot's runtime is loaded once, with the first riddle. That is no growth, so it comes before both figures.
        while (!hands.Seen.Contains(nameof(SoloDrawingScreen)))
        {
            var isFree = GameStateManager.Instance.Current<GameStateHome>() && Hands.TopPopup == null;
            if (isFree && WordManager.Instance.CurrentLevel > 1) Engine.Post(SoloFeatureUIState.Open);
            hands.Wait();
            Act();
        }
        var (early, late) = (MegabytesAfter(Few), MegabytesAfter(Many));
        Report($"memory after {Many} turns", late, 350, "MB");
        Report($"the same, against {early:0} MB after {Few}", late / early, 1.1, "x");

        double MegabytesAfter(int turns)
        {
            while (habits.Turns < turns) Act();
            // It swings by 15 MB with the screen and the collector, so this is the mean of the next few turns.
            List<long> sizes = [];
            for (; habits.Turns < turns + 5; Act()) sizes.Add(Environment.WorkingSet);
            return sizes.Average() / 1048576;
        }

        void Act()
        {
            habits.Act();
            hands.Steps.Clear();
            EngineBench.Frame(host, surface);
        }
    }
}
