using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>
/// What the game asks of a graphics card in a window of full size. Counts do not depend on the machine, so an imitated
/// card does as well.
/// </summary>
static class CardBench
{
    const int Rounds = 3;

    public static void Run()
    {
        Environment.SetEnvironmentVariable("VAELO_OPENGL", "1");
        CardCounts.Begin();
        GameBench.Play(Measure, scale: 1);
    }

    static void Measure(HeadlessHost host, WindowSurface surface)
    {
        if (surface is not GlSurface) return;
        var turn = new WholeTurnBench(host, surface);
        turn.ReachHome();
        var (programs, pixels) = (CardCounts.Programs, CardCounts.Pixels);
        Engine.Post(WholeTurnBench.StartGame);
        for (var round = 0; round < Rounds; round++) turn.PlayRound();

        Report("programs compiled after the first home", CardCounts.Programs - programs, 3, "");
        Report("sent to the card in a round", (CardCounts.Pixels - pixels) / 1e6 / Rounds, 130, "million pixels");
        turn.Rest(seconds: 6);
        Report($"textures after {Rounds} rounds", surface.VideoMemory.Used / 1048576.0, 32, "MB");
    }
}
