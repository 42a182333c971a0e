namespace Pictaro.App;

/// <summary>Starts the game when its scene comes up, and takes everything down with it.</summary>
public sealed class Bootstrap : Component
{
    public const string SceneName = "Scenes/Game";

    /// <summary>
    /// All managers, but nobody signs in and no screen is shown: for looking at single pieces of the game.
    /// </summary>
    public const string StageName = "Scenes/Stage";

    internal bool IsStage { get; set; }

    /// <summary>
    /// Starts the whole game anew. Nothing that this one waits for goes on, and it goes with this frame.
    /// </summary>
    public static void Reload() => Scene.Load(SceneName);

    /// <summary>60 frames a second, 30 on weak graphics.</summary>
    public static void SetFrameRate() => Engine.TargetFrameRate = Engine.GraphicsTier is 1 or 2 ? 60 : 30;

    protected override void Created()
    {
        try
        {
            StartGame();
        }
        catch (Exception e)
        {
            Engine.LogException(e, "The game could not be started");
            Enabled = false;
            StartProblemScreen.Show(StartProblem.GameFailed, e.Message, Reload);
        }
    }

    void StartGame()
    {
        SetFrameRate();
        CrashReporterWrapper.Init();
        Engine.Paused += OnApplicationPause;
        Engine.Quitting += OnForceClose;
        Engine.Closing += ExitGamePopup.AskIfDrawing;
        Engine.NothingOpened += CopyPopup.OfferAddress;
        Engine.PageAnnouncement = BrowserWarning.Announce;
        Scene.Current.Ending += Shutdown;
        Game.Instance = new();
        Game.Instance.ConstructGame();
        Game.Cvk = new();
        Game.Cvk.OnAppStarted();
        if (!IsStage) Game.Instance.Begin();
    }

    // Services measure real time; only what is played goes by the capped one.
    protected override void Update() => Game.Cvk.Update(Engine.RealDeltaTime);

    /// <summary>
    /// The managers stop while the screens are still there, and can be reached until those have gone.
    /// </summary>
    static void Shutdown()
    {
        Engine.Paused -= OnApplicationPause;
        Engine.Quitting -= OnForceClose;
        Engine.Closing -= ExitGamePopup.AskIfDrawing;
        Engine.NothingOpened -= CopyPopup.OfferAddress;
        Engine.PageAnnouncement = null;
        if (Game.IsRunning) Game.Cvk.OnAppShutdown();
        Game.Instance.DisposeGame();
    }

    protected override void Destroyed()
    {
        if (Game.IsRunning) Game.Cvk.Dispose();
        Game.Forget();
    }

    static void OnApplicationPause(bool paused)
    {
        Game.Cvk.Pause(paused);
        FinderManager.Instance.OnApplicationPaused(paused);
        LocalNotificationManager.Instance.OnApplicationPaused(paused);
        GameManager.Instance.OnApplicationPaused(paused);
        if (paused) OnForceClose();
    }

    /// <summary>The game is put away, perhaps for good.</summary>
    static void OnForceClose()
    {
        LocalNotificationManager.Instance.ScheduleRemindersOnLeaving();
        CvTrackManager.Instance.OnSessionEnd();
    }
}
