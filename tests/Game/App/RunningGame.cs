namespace Game.Tests.App;

/// <summary>The game without a back end, unless the test brings one.</summary>
sealed class RunningGame : HeadlessGame
{
    // Nobody answers there, whatever else runs on this machine. The game counts as online all the same.
    public RunningGame(Uri? backEnd = null) : base(backEnd ?? new("http://127.0.0.1:1/"))
    {
        if (backEnd == null) Engine.ReachabilitySource = null;
        Scene.Load(Bootstrap.SceneName);
        Begin();
    }

    public GameStateManager States => GameStateManager.Instance;
    public PopupManager Popups => PopupManager.Instance;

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

    public SceneObject Find(string path) =>
        Scene.Current.Find(path) ?? throw new ArgumentException($"There is no {path}.");
}
