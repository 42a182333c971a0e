/*
 * Holds a single UATracker behind static methods, so that callers need no reference to it.
 * Initialize creates it and starts a session, and TearDown disposes of it, after which Initialize
 * may run again. Without a tracker, TearDown and the pause and resume calls log an error and
 * return false, while calls that go straight to Current throw InvalidOperationException.
 */
namespace Corvane.Attribution;

public sealed record InitializationOptions(
    string CVID, string GameID, TrackerEnvironment Environment, string? GameBundleVersion = null,
        PreferencesBase? Preferences = null)
{
    public TrackerLogLevel LogLevel { get; init; } = TrackerLogLevel.Info;
    public string AndroidID { get; } = DeviceInfo.Instance.AndroidId;

    /// <summary>
    /// The copy takes each member as it stands: both records share one Preferences object, and
    /// AndroidID is carried over without asking the device again.
    /// </summary>
    public InitializationOptions DeepClone() => this with { };
}

/// <summary><see cref="Tracker"/> logs under this name.</summary>
public sealed class TrackerLog;

/// <summary>One tracker for the whole of a program that has no container.</summary>
public static class Tracker
{
    public const string CurrentVersion = PackageInfo.PackageVersion;

    static UATracker? tracker;

    public static bool IsInitialized => tracker is not null;

    static UATracker Current => tracker ?? throw new InvalidOperationException("Tracker not initialized.");

    public static bool Initialize(InitializationOptions options, params TrackerStrategyBase[] strategies)
    {
        // A second call leaves the running tracker and its session untouched and ignores the new
        // options.
        if (IsInitialized)
        {
            return Fail("Tracker is already initialized. "
                + "Please call Tracker.TearDown to initialize it again with new initialization parameters.");
        }
        // An update that nobody is told of must not count as told.
        tracker = new(options.Preferences, strategies) { CheckGameUpdated = strategies.Length > 0 };
        tracker.StartTrackingSession(new(options.CVID, options.GameID, options.Environment, options.GameBundleVersion));
        return true;
    }

    public static bool TearDown()
    {
        if (!IsThere("calling TearDown")) return false;
        Current.Dispose();
        // Clearing the field is what turns IsInitialized false and lets Initialize succeed again.
        tracker = null;
        return true;
    }

    public static void Enable() => Current.Enable();
    public static void Disable() => Current.Disable();
    /// <summary>
    /// The check on the left keeps Current from throwing when the program is paused before
    /// Initialize or after TearDown.
    /// </summary>
    public static bool OnApplicationPaused() => IsThere(nameof(OnApplicationPaused)) && Current.OnApplicationPaused();
    public static bool OnApplicationResumed() =>
        IsThere(nameof(OnApplicationResumed)) && Current.OnApplicationResumed();
    public static bool OnFTUECompleted() => Current.OnFTUECompleted();
    public static bool OnGameUpdated() => Current.OnGameUpdated();
    public static bool OnLeveledUp(string level) => Current.OnLeveledUp(level);
    /// <summary>
    /// The number becomes culture-independent text, so level 12 is tracked as "12" by the overload
    /// above.
    /// </summary>
    public static bool OnLeveledUp(int level) => OnLeveledUp(ConvertInvariant.ToString(level));
    public static bool OnRegistration(Snid snid) => Current.OnRegistration(snid);
    public static bool HasEventDefinition(string eventName) => Current.HasEventDefinition(eventName);

    public static bool OnTutorialCompleted(string tutorialIdentifier, EventParameters? parameters = null) =>
        Current.OnTutorialCompleted(tutorialIdentifier, parameters);

    public static bool TrackCustomEvent(string eventName, EventParameters? parameters = null) =>
        Current.TrackCustomEvent(eventName, parameters);

    /// <summary>By the name of a social network or of a way to register.</summary>
    public static bool OnRegistration(string? name)
    {
        // Snid is tried first, so a name found in both enums is registered as a social network.
        // The check by name must come before Enum.Parse, which would throw on unknown text and
        // would accept digits such as "3".
        if (IsNameIn<Snid>(name)) return OnRegistration(Enum.Parse<Snid>(name!));
        if (!IsNameIn<RegistrationMethod>(name))
            return Fail(name + " is not a valid social network ID. Registration will not be tracked.");
        // A registration method goes out as a custom event with the name as its parameter; if
        // tracking returns false, Fail logs it and the result stays false.
        return TrackCustomEvent(nameof(TrackerEvent.Registration), [new(TrackerParameterKeys.RegistrationMethod, name)])
            || Fail("OnRegistration call failed.");
    }

    static bool IsNameIn<T>(string? name) where T : struct, Enum
    {
        var why = string.IsNullOrEmpty(name) ? "SnId is null or empty." : $"{name} is an invalid registration method.";
        // The match is exact, including case. Each miss is logged, so a name that is only a
        // registration method leaves a line about Snid before it is tracked.
        return Enum.GetNames<T>().Contains(name) || Fail($"Conversion to {typeof(T).Name} failed: {why}");
    }

    static bool IsThere(string operation) =>
        IsInitialized || Fail($"Tracker not initialized. Please call Tracker.Initialize method before {operation}.");

    /// <summary>
    /// The result is false in each case, so that callers can log and answer in one expression,
    /// either by return or after ||.
    /// </summary>
    static bool Fail(string why)
    {
        Log<TrackerLog>.Error(why);
        return false;
    }
}
