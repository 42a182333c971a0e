namespace Pictaro.App;

/// <summary>Starts the game when its scene comes up, and takes everything down with it.</summary>
public sealed class Bootstrap : Component, IDisposable
{
    public const string SceneName = "Scenes/Game";

    /// <summary>Starts the whole game anew; what runs now ends at once.</summary>
    public static void Reload()
    {
        foreach (var running in Scene.Current.Roots.SelectMany(root => root.GetAllBelow<Bootstrap>()).ToArray()) running.Dispose();
        Scene.Load(SceneName);
    }

    /// <summary>60 frames a second, 30 on weak graphics.</summary>
    public static void SetFrameRate() => Engine.TargetFrameRate = Engine.GraphicsTier is 1 or 2 ? 60 : 30;

    protected override void Created()
    {
        SetFrameRate();
        CrashReporterWrapper.Init();
        Engine.Paused += OnApplicationPause;
        Engine.Quitting += OnForceClose;
        Game.Instance = new();
        Game.Instance.ConstructGame();
        Game.Cvk = new();
        Game.Cvk.OnAppStarted();
    }

    // Services measure real time; only what is played goes by the capped one.
    protected override void Update() => Game.Cvk?.Update(Engine.RealDeltaTime);

    protected override void Destroyed() => Dispose();

    public void Dispose()
    {
        Engine.Paused -= OnApplicationPause;
        Engine.Quitting -= OnForceClose;
        Game.Cvk?.OnAppShutdown();
        Game.Cvk?.Dispose();
        Game.Cvk = null;
        Game.Instance = null;
    }

    static void OnApplicationPause(bool paused)
    {
        Game.Cvk?.Pause(paused);
        FinderManager.Instance?.OnApplicationPaused(paused);
        GameManager.Instance?.OnApplicationPaused(paused);
        if (paused) OnForceClose();
    }

    /// <summary>The game is put away, perhaps for good.</summary>
    static void OnForceClose() => CvTrackManager.Instance?.OnSessionEnd();
}
