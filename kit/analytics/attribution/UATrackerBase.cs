namespace Corvane.Attribution;

/// <summary>
/// Tells those who want to know where players come from how far they get. Operations answer whether all went well; as
/// they stand here, they have nobody to tell.
/// </summary>
public abstract class UATrackerBase : IDisposable
{
    /// <summary>The sender is the strategy.</summary>
    public event EventHandler<UATrackEventInfo>? UATrackEventStarted;
    public event EventHandler<UATrackEventInfo>? UATrackEventEnded;

    public virtual void StartTrackingSession(SessionStartSettings? settings) { }
    public virtual void Enable() { }
    public virtual void Disable() { }
    public virtual bool OnApplicationPaused() => true;
    public virtual bool OnApplicationResumed() => true;
    public virtual bool HasEventDefinition(string? eventName) => true;

    public bool OnFTUECompleted() => Track(nameof(UATrackerEvent.FTUEComplete), null, "OnFTUECompleted failed.");
    public bool OnGameUpdated() => Track(nameof(UATrackerEvent.GameUpdated), null, "OnGameUpdated call failed.");
    public bool TrackLogin() => Track(nameof(UATrackerEvent.Login), null, "TrackLogin failed.");

    public bool OnRegistration(Snid snid) => Track(nameof(UATrackerEvent.Registration),
        [new(TrackerParameterKeys.RegistrationMethod, snid.ToName())], "OnRegistration call failed.");

    public bool OnLeveledUp(string level) =>
        Track(nameof(UATrackerEvent.LeveledUp), [new(TrackerParameterKeys.NewLevel, level)],
            "OnLeveledUp call failed.");

    public bool OnTutorialCompleted(string? tutorialIdentifier, EventParameters? parameters = null) => Track(
        nameof(UATrackerEvent.TutorialComplete),
        new Dictionary<string, string?>(parameters ?? [])
        {
            [TrackerParameterKeys.TutorialIdentifier] = tutorialIdentifier,
        },
        "OnTutorialCompleted call failed.");

    public bool TrackCustomEvent(string? eventName, EventParameters? parameters = null) =>
        Track(eventName, parameters, "TrackCustomEvent call failed.");

    // For the advertising framework of another system, which this one does not have.
    public virtual void UpdateConversionValue(int value) { }
    public virtual void SkAdRegisterForAttribution() { }

    public virtual void Dispose() => GC.SuppressFinalize(this);

    /// <summary>The last text is logged when the event is refused.</summary>
    protected virtual bool Track(string? eventName, EventParameters? parameters, string failure) => true;

    protected void RaiseEventStarted(object? strategy, UATrackEventInfo info) =>
        UATrackEventStarted?.Invoke(strategy, info);
    protected void RaiseEventEnded(object? strategy, UATrackEventInfo info) =>
        UATrackEventEnded?.Invoke(strategy, info);
}

/// <summary>For a program that wants no attribution.</summary>
public sealed class StubUATracker : UATrackerBase;

/// <summary>One service that is told. It keeps the events that come before its session.</summary>
public abstract class TrackerStrategyBase : IDisposable
{
    public EventHandler<UATrackEventInfo>? OnTrackEventStarted { get; set; }
    public EventHandler<UATrackEventInfo>? OnTrackEventEnded { get; set; }

    public bool IsTrackingStarted { get; protected set; }
    public long? AppInstallTimeOptional { get; private set; }

    public void SetAppInstallTime(long appInstallTime) => AppInstallTimeOptional = appInstallTime;

    public abstract bool StartTrackingSession(SessionStartSettings? settings);
    public abstract bool TrackEvent(string? eventName, EventParameters? parameters);
    public abstract bool HasCustomEventDefinition(string? eventName);
    public abstract string? GetCurrentCVID();

    /// <summary>Whether these switches let it run.</summary>
    public virtual bool IsEnabled(IReadOnlyDictionary<string, string?> switches) => true;
    public virtual void Enable() { }
    public virtual void Disable() { }
    public virtual void OnApplicationPaused() { }
    public virtual void OnApplicationResumed() { }
    public virtual void Dispose() => GC.SuppressFinalize(this);
}
