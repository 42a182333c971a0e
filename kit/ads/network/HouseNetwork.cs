namespace Corvane.Ads;

/// <summary>
/// An ad network of our own, which advertises nothing but the game. It needs no connection, except to have rewards
/// signed, and does nothing in a frame unless an ad is on the screen.
/// </summary>
public sealed partial class HouseNetwork : IAdNetwork
{
    /// <summary>For testers: a slot whose name ends like this never gets an ad.</summary>
    public const string NoFill = "_NO_FILL";

    const string NetworkName = "house";

    readonly List<Action> heldWhilePaused = [];
    readonly string anonymousId = Guid.NewGuid().ToString("N");
    Session? session;
    AdImpressionDetails? lastBanner, lastFullScreen;
    string environment = "production", mediator = "gam";
    bool isInitialized;

    public bool StartedAdsRunner => session != null;
    public bool PausedAdsRunner { get; private set; }
    public string? Version => isInitialized ? "house 1.0" : null;
    public bool LoggingEnabled { private get; set; }
    public bool MemoryLoggingEnabled { private get; set; }
    public bool MemoryThresholdEnabled { private get; set; }
    public long MemoryThreshold { private get; set; }

    public void Initialize() => isInitialized = true;

    /// <summary>Every start is answered, and never at once: the caller is not ready for that.</summary>
    public void StartAdsRunner(CvadeContext context, string? appId, int clientId, AdClientConfigOptions options)
    {
        if (!isInitialized || appId == null) return;
        session = context.Handle.NativeObject as Session;
        PausedAdsRunner = false;
        heldWhilePaused.Clear();
        Note($"started for app {appId}, client {clientId}, in {environment}, with {options.Handle.NativeObject}");
        Send(to => to.OnSessionStartSuccess, mediator, "ok");
        Send(to => to.OnMediatorSdkInitializationFinished, mediator, "ok");
    }

    /// <summary>Ads to fall back on are all that there is here, and they need no loading.</summary>
    public void StartStandInAdLoad() => Note("the house ads are ready");

    public void PauseAdsRunner() => PausedAdsRunner = isInitialized;

    public void ResumeAdsRunner()
    {
        PausedAdsRunner = false;
        foreach (var load in heldWhilePaused) load();
        heldWhilePaused.Clear();
    }

    public void SetEnvironment(string? environment) => this.environment = environment ?? this.environment;
    public void SetDefaultMediator(string? defaultMediator) => mediator = defaultMediator ?? mediator;
    public void SetCvadeAppLoadId(long appLoadId) => Note($"app load {appLoadId}");
    public AdImpressionDetails? GetLastBannerImpressionDetails() => lastBanner;
    public AdImpressionDetails? GetLastFullScreenImpressionDetails() => lastFullScreen;
    public string? getAnonymousCvid() => isInitialized ? anonymousId : null;
    public string? getPlayerId() => session?.User?.PlayerId;

    static void Send(Func<NativeMessageReceiver, Action<string>> callback, params string?[] fields) => Engine.Post(() =>
    {
        if (NativeInterface.Receiver is { } receiver) callback(receiver)(string.Join(':', fields));
    });

    /// <summary>Has the game count a step, such as the offer of an ad.</summary>
    static void Track(string kind, string? slot, string step, string? where) =>
        Send(to => to.OnMakeTrackCall, "ads", NetworkName, kind, Field(slot), step, "", "1", where);

    /// <summary>A text that cannot be taken for two fields.</summary>
    static string Field(string? text) => (text ?? "").Replace(':', '_').Replace('|', '_');

    AdImpressionDetails Impress(string impressionId, Slot slot, string kind, HouseAd ad)
    {
        var details = new AdImpressionDetails(
            impressionId, slot.Name, kind, "tip", ad.Tip, ad.Drawing, mediator, NetworkName,
            Engine.MachineTime.ToString("O"), environment);
        Send(to => to.OnDidTrackImpression, mediator, Utils.ToJson(details));
        return details;
    }

    void WhenRunning(Action load)
    {
        if (PausedAdsRunner) heldWhilePaused.Add(load);
        else load();
    }

    bool HasFill(string slot) => StartedAdsRunner && !slot.EndsWith(NoFill, StringComparison.Ordinal);

    bool IsShortOfMemory()
    {
        if (!MemoryThresholdEnabled) return false;
        var memory = GC.GetGCMemoryInfo();
        var free = (memory.TotalAvailableMemoryBytes - memory.MemoryLoadBytes) >> 20;
        if (MemoryLoggingEnabled) Logger.Info($"House ads: {free} MB are free, {MemoryThreshold} are needed");
        return free < MemoryThreshold;
    }

    void Note(string text)
    {
        if (LoggingEnabled) Logger.Info("House ads: " + text);
    }

    NativeHandle Create(string? slotName, Func<string, Slot> make) =>
        isInitialized && slotName != null ? new(make(slotName)) : NativeHandle.Zero;

    static T? Living<T>(NativeHandle handle) where T : Thing =>
        handle.NativeObject is T { IsDestroyed: false } thing ? thing : null;

    /// <summary>Callbacks carry only a hash, so everything here has a number of its own.</summary>
    class Thing
    {
        static int made;

        readonly int number = Interlocked.Increment(ref made);

        public bool IsDestroyed { get; set; }
        public string Hash => ConvertInvariant.ToString(number);

        public sealed override int GetHashCode() => number;
    }

    abstract class Slot(string name) : Thing
    {
        public string Name => name;
    }
}
