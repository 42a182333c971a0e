namespace Corvane.Attribution;

/// <summary>Strategies are given these by name.</summary>
public enum UATrackerEvent
{
    AppOpen = 1,
    Registration = 2,
    FTUEComplete = 3,
    GameUpdated = 4,
    AppsFlyerDeviceTracking = 10,
    DAU = 11,
    Login = 12,
    TutorialComplete = -1000,
    LeveledUp = -999,
}

/// <summary>Those of them that a game causes.</summary>
public enum TrackerEvent { AppOpen = 1, Registration, FTUEComplete, GameUpdated, TutorialComplete = -1000, LeveledUp }

/// <summary>The numbers are those of the social networks.</summary>
public enum RegistrationMethod
{
    Facebook = 1,
    Twitter = 13,
    Corvane = 18,
    Email = 19,
    GooglePlay = 21,
    Google = 21,
    Anonymous = 24,
    WindowsPhone = 33,
    AppleGameCenter = 36,
    GameCenter = 36,
    Steam = 37,
    AmazonGameCircle = 38,
    CorvaneSocial = 104,
}

public static class TrackerParameterKeys
{
    public const string SDKVersion = "UASDKVersion";
    public const string RegistrationMethod = "registrar";
    public const string NewLevel = "newLevel";
    public const string TutorialIdentifier = "tutorialIdentifier";
    public const string ClientDeviceTs = "client_device_ts";
    public const string AppsFlyerDeviceTrackingEventName = "appsflyer_device_tracking";
}

/// <summary>An event that waits for its strategy to start.</summary>
public sealed record UAEventParams(string eventName, EventParameters? parameters);

public sealed record UATrackEventInfo(string eventName, string? userData, string? guid, bool success,
    string? errorMessage)
{
    public string guid { get; } = guid ?? Guid.NewGuid().ToString();
}
