using Monkey;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>What the game holds after a long evening against the bots, as the system sees it.</summary>
static class LongGameBench
{
    const int Few = 20, Many = 200;

    public static void Run() => GameBench.Play(Measure);

    static void Measure(HeadlessHost host, WindowSurface surface)
    {
        GameBench.StartAsNewPlayer(host);
        var hands = new Hands(host, new(1));
        var habits = new Habits(hands);
        var (early, late) = (MegabytesAfter(Few), MegabytesAfter(Many));
        Report($"memory after {Many} turns", late, 350, "MB");
        Report($"the same, against {early:0} MB after {Few}", late / early, 1.1, "x");

        double MegabytesAfter(int turns)
        {
            while (habits.Turns < turns)
            {
                habits.Act();
                hands.Steps.Clear();
                EngineBench.Frame(host, surface);
            }
            return Environment.WorkingSet / 1048576.0;
        }
    }
}
