using Corvane.Ui;
using Pictaro.App;
using Vaelo;

namespace Gallery;

/// <summary>
/// Opens every page and template, and names those that log an error, or a warning such as that of a missing picture or
/// of texts that are printed over each other.
/// </summary>
static class Inspection
{
    /// <summary>How many of them do.</summary>
    public static int Run(Action<string> open)
    {
        var (complaints, faulty) = (0, new List<string>());
        Engine.MessageLogged += (_, _, kind) =>
        {
            if (kind != LogKind.Info) complaints++;
        };
        string[] names = [.. Pages.All.Keys, .. Templates.Paths.Order()];
        using var host = new HeadlessHost(scale: 0.25f);
        foreach (var name in names)
        {
            var before = complaints;
            Stage.Load();
            host.Step();
            Engine.Post(() => open(name));
            // More than a second, for whatever ticks.
            for (var frame = 0; frame < 5; frame++) host.Step(0.3);
            host.Picture();
            foreach (var overprint in Overprint.Find()) Engine.Log(LogKind.Warning, $"{name}: {overprint}");
            if (complaints > before) faulty.Add(name);
        }
        var found = faulty.Count == 0 ? "none" : string.Join(", ", faulty);
        Console.WriteLine($"{names.Length} pages in {Fonts.Language}, with complaints in the log: {found}");
        return faulty.Count;
    }
}
