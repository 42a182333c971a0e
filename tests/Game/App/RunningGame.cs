namespace Game.Tests.App;

/// <summary>The game without a back end, unless the test brings one.</summary>
sealed class RunningGame : HeadlessGame
{
    readonly int busyBefore = BusyThreads();

    // Nobody answers there, whatever else runs on this machine. The game counts as online all the same.
    public RunningGame(Uri? backEnd = null) : base(backEnd ?? new("http://localhost:1/"))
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

    /// <summary>
    /// What a test begins between two frames belongs to no era, and goes on in the thread pool. It has to be over
    /// before the next test has a game for it to meddle with.
    /// </summary>
    public override void Dispose()
    {
        base.Dispose();
        var calmLooks = 0;
        for (var look = 0; look < 3000 && calmLooks < 5; look++, Thread.Sleep(1))
            calmLooks = ThreadPool.PendingWorkItemCount == 0 && BusyThreads() <= busyBefore ? calmLooks + 1 : 0;
    }

    static int BusyThreads()
    {
        ThreadPool.GetMaxThreads(out var all, out _);
        ThreadPool.GetAvailableThreads(out var free, out _);
        return all - free;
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
