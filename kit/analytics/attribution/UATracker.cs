namespace Corvane.Attribution;

/// <summary>
/// Hands every event to its strategies. They start when the game has allowed it and somebody has signed in, in either
/// order, and only those that are switched on.
/// </summary>
public sealed class UATracker(PreferencesBase? preferences, params IEnumerable<TrackerStrategyBase?> strategies)
    : UATrackerBase
{
    const string SwitchesKey = "UA_MMP_Toggle_Config", BundleVersionKey = "UASDK_BundleVersion";

    readonly PreferencesBase preferences = preferences ?? new VaeloPreferences();
    readonly List<TrackerStrategyBase> strategies = [.. strategies.OfType<TrackerStrategyBase>()];
    SessionStartSettings? session;
    SwitchRequest? ownRequest;
    bool enabled;
    bool started;
    bool disposed;

    /// <summary>Knows which strategies are on. Without it, all are.</summary>
    public IMMPToggleConfigAdapterBase? MMPToggleConfigAdapter { get; init; }
    public UATrackerSettings Settings { get; init; } = new();
    public bool CheckGameUpdated { get; init; } = true;

    /// <summary>The wait between two questions for the switches.</summary>
    public Func<TimeSpan, Task> Delay { get; init; } = time => TaskUtil.Delay(time, null);

    public override void StartTrackingSession(SessionStartSettings? settings)
    {
        const string missing = "settings and settings.GameBundleVersion cannot be null.";
        if (!Preconditions.NotNull(settings?.GameBundleVersion, missing)) return;
        session = settings;
        Start();
    }

    public override void Enable()
    {
        enabled = true;
        strategies.ForEach(strategy => strategy.Enable());
        Start();
    }

    public override void Disable()
    {
        enabled = false;
        strategies.ForEach(strategy => strategy.Disable());
    }

    public override bool OnApplicationPaused()
    {
        if (!IsUsable()) return false;
        strategies.ForEach(strategy => strategy.OnApplicationPaused());
        return true;
    }

    public override bool OnApplicationResumed()
    {
        if (!IsUsable()) return false;
        strategies.ForEach(strategy => strategy.OnApplicationResumed());
        TrackAppOpen();
        return true;
    }

    public override bool HasEventDefinition(string? eventName) =>
        IsUsable() & Preconditions.NotNullOrEmpty(eventName, "eventName")
        && strategies.TrueForAll(strategy => strategy.HasCustomEventDefinition(eventName));

    public override void Dispose()
    {
        if (disposed) return;
        disposed = true;
        ownRequest?.GiveUp();
        foreach (var strategy in strategies)
        {
            strategy.OnTrackEventStarted -= RaiseEventStarted;
            strategy.OnTrackEventEnded -= RaiseEventEnded;
            strategy.Dispose();
        }
        base.Dispose();
    }

    protected override bool Track(string? eventName, EventParameters? parameters, string failure)
    {
        if (!IsUsable()) return false;
        var isTaken = Send(eventName, parameters);
        if (!isTaken) Log<UATracker>.Error(failure);
        return isTaken;
    }

    bool Send(string? eventName, EventParameters? parameters)
    {
        if (string.IsNullOrEmpty(eventName))
        {
            Log<UATracker>.Error("TrackCustomEvent call failed. Please provide a valid event name.");
            return false;
        }
        var isTaken = true;
        foreach (var strategy in strategies)
            if (strategy.HasCustomEventDefinition(eventName)) isTaken &= strategy.TrackEvent(eventName, parameters);
        return isTaken;
    }

    void Start()
    {
        if (disposed || session is null || !enabled || started) return;
        started = true;
        if (MMPToggleConfigAdapter is null)
        {
            StartStrategies();
            return;
        }
        var request = SwitchRequest.InFlight ?? (ownRequest = new(MMPToggleConfigAdapter, Settings, Delay));
        request.Outcome.CallbackOrLogErrors(Log<UATracker>.Instance, nameof(Start), ended =>
            HandleSwitches(ended.Result));
    }

    void HandleSwitches(MMPToggleConfigResult result)
    {
        if (disposed) return;
        var switches = result.Response ?? StoredSwitches();
        if (result.IsSuccessful)
        {
            preferences.SetString(SwitchesKey, Json.Serialize(switches));
            preferences.Save();
        }
        foreach (var off in strategies.FindAll(strategy => !strategy.IsEnabled(switches)))
        {
            off.Disable();
            strategies.Remove(off);
        }
        StartStrategies();
    }

    Dictionary<string, string?> StoredSwitches()
    {
        var switches = new Dictionary<string, string?>(MMPToggleConfigResult.defaultMMPToggleConfig);
        var stored = Json.Deserialize(preferences.GetString(SwitchesKey)) as JsonObject;
        foreach (var (name, value) in stored ?? []) switches[name] = value as string;
        return switches;
    }

    void StartStrategies()
    {
        foreach (var strategy in strategies)
        {
            strategy.OnTrackEventStarted += RaiseEventStarted;
            strategy.OnTrackEventEnded += RaiseEventEnded;
            strategy.StartTrackingSession(session);
        }
        TrackAppOpen();
        if (CheckGameUpdated && session!.GameBundleVersion is { Length: > 0 } version) NoteVersion(version);
    }

    void NoteVersion(string version)
    {
        var known = preferences.GetString(BundleVersionKey);
        if (known == version) return;
        if (known != "") OnGameUpdated();
        preferences.SetString(BundleVersionKey, version);
    }

    void TrackAppOpen() =>
        Send(nameof(UATrackerEvent.AppOpen), [new(TrackerParameterKeys.SDKVersion, PackageInfo.PackageVersion)]);

    bool IsUsable() => Preconditions.False(disposed, "disposed");
}
