namespace Game.Tests.App;

/// <summary>The game on its own clock, without a back end unless the test brings one.</summary>
sealed class RunningGame : IDisposable
{
    readonly List<string> errors = [];

    public RunningGame(Uri? backEnd = null)
    {
        Engine.MessageLogged += Note;
        // Nobody answers there, whatever else runs on this machine. The game counts as online all the same.
        AppSettings.BackEnd = backEnd ?? new("http://localhost:1/");
        if (backEnd == null) Engine.ReachabilitySource = null;
        GameScene.Register();
        Scene.Load(Bootstrap.SceneName);
        Begin();
    }

    public HeadlessHost Host { get; } = new();

    public GameStateManager States => GameStateManager.Instance!;
    public PopupManager Popups => PopupManager.Instance!;

    /// <summary>What was logged as an error since the last look.</summary>
    public string[] TakeErrors()
    {
        var taken = errors.ToArray();
        errors.Clear();
        return taken;
    }

    public void Reload()
    {
        Bootstrap.Reload();
        Begin();
    }

    /// <summary>Without a back end the start fails, and would begin anew in the middle of the test.</summary>
    void Begin()
    {
        Host.Step();
        ((GameStateLoadingScreen)States.CurrentState()!).ViewController!.Dispose();
    }

    public SceneObject Find(string path) => Scene.Current.Find(path) ?? throw new ArgumentException($"There is no {path}.");

    public void Dispose()
    {
        Host.Dispose();
        Engine.ReachabilitySource = null;
        Engine.MessageLogged -= Note;
    }

    void Note(string text, string trace, LogKind kind)
    {
        if (kind is LogKind.Error or LogKind.Exception) errors.Add(text + trace);
    }
}
