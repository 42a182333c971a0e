using Pictaro.App;
using Vaelo;

namespace Game.Tests.App;

/// <summary>The game on a clock that the test moves.</summary>
public abstract class HeadlessGame : IDisposable
{
    readonly List<string> errors = [];

    protected HeadlessGame(Uri backEnd)
    {
        Engine.MessageLogged += Note;
        AppSettings.BackEnd = backEnd;
        GameScene.Register();
    }

    public HeadlessHost Host { get; } = new();

    /// <summary>What was logged as an error since the last look.</summary>
    public string[] TakeErrors()
    {
        var taken = errors.ToArray();
        errors.Clear();
        return taken;
    }

    public virtual void Dispose()
    {
        GC.SuppressFinalize(this);
        Host.Dispose();
        Engine.ReachabilitySource = null;
        Engine.MessageLogged -= Note;
    }

    void Note(string text, string trace, LogKind kind)
    {
        if (kind is LogKind.Error or LogKind.Exception) errors.Add(text + trace);
    }
}
