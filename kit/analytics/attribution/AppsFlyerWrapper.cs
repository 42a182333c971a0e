using Corvane.Tracking;

namespace Corvane.Attribution;

public sealed record AppsFlyerSettings(
    string? DevKey, string AppId, bool IsDebug, int MaxEventQueueSize, bool DisableAppsFlyerSkAdNetwork)
{
    public bool ShouldDisableAppsFlyer { get; init; }
    public EventHandler? DeeplinkEventHandler { get; init; }
    public int MaxTimeoutIntervalInSecondsForATTUserAuthorization { get; init; }

    // Without the key: such texts end up in logs.
    public override string ToString() => nameof(AppsFlyerSettings);
}

/// <summary>A link that has led into the game. A deferred one was followed before the game was installed.</summary>
public sealed class DeepLinkEventArgs(bool isFound, bool isDeferred, IReadOnlyDictionary<string, object?> values)
    : EventArgs
{
    public bool IsFound => isFound;
    public bool IsDeferred => isDeferred;
    public IReadOnlyDictionary<string, object?> Values => values;
}

/// <summary>What goes with every event.</summary>
public static class AppsFlyerCustomDataKeys
{
    public const string Cvid = "cvid";
    public const string AppLoadId = "app_load_id";
    public const string GameId = "game_id";
    public const string UASdk = "ua_sdk";
    public const string ClientId = "client_id";
    public const string DedupId = "dedup_id";
    public const string Environment = "environment";
    public const string PlayerId = "player_id";
}

/// <summary>The attribution service as its strategy sees it.</summary>
public abstract class AppsFlyerWrapperBase
{
    public abstract SceneObject CreateAppsFlyerHostObject();
    public abstract void Initialize(AppsFlyerSettings settings);
    public abstract void SetCustomerUserId(string? cuid);
    public abstract void SetAdditionalCustomData(Dictionary<string, string?> customData);
    public abstract void TrackEvent(string eventName, Dictionary<string, string?> eventValues);
    public abstract string? getAppsFlyerId();
}

/// <summary>
/// Reports to the game's own back end, as records of the kind "attribution". They travel with the tracking, and so
/// outlast an outage and count once. A desktop has nobody who notices the game's removal.
/// </summary>
public sealed class AppsFlyerWrapper(TrackServiceBase trackService, PreferencesBase preferences) : AppsFlyerWrapperBase
{
    public const string AppsFlyerObjectName = "AppsFlyer";
    const string IdKey = "Corvane_Attribution_Id";

    string? attributionId;
    string? customerUserId;
    EventHandler? deepLinkReceived;
    Dictionary<string, string?> customData = [];

    public static void RegisterUninstallPushDeviceToken(string? token)
    {
        if (token is null) Log<AppsFlyerWrapper>.Error("RegisterUninstallPushDeviceToken, token is null!");
    }

    /// <summary>A handler for the settings that only notes what a link names. Its values may be personal.</summary>
    public static void OnAppsFlyerDeeplinkEvent(object? sender, EventArgs args)
    {
        if (args is DeepLinkEventArgs { IsFound: true } link)
            Log<AppsFlyerWrapper>.Debug(
                "Deep link, deferred {0}: {1}", link.IsDeferred, string.Join(", ", link.Values.Keys));
    }

    /// <summary>Hands a link to the handler of the settings.</summary>
    public void ReceiveDeepLink(DeepLinkEventArgs link) => deepLinkReceived?.Invoke(this, link);

    public override SceneObject CreateAppsFlyerHostObject() => new(AppsFlyerObjectName);

    /// <summary>An installation gets its id with the first start.</summary>
    public override void Initialize(AppsFlyerSettings settings)
    {
        if (!preferences.HasKey(IdKey))
        {
            preferences.SetString(IdKey, Guid.NewGuid().ToString());
            preferences.Save();
        }
        attributionId = preferences.GetString(IdKey);
        deepLinkReceived = settings.DeeplinkEventHandler;
    }

    public override void SetCustomerUserId(string? cuid) => customerUserId = cuid;
    public override void SetAdditionalCustomData(Dictionary<string, string?> customData) =>
        this.customData = customData;
    public override string? getAppsFlyerId() => attributionId;

    public override void TrackEvent(string eventName, Dictionary<string, string?> eventValues) =>
        trackService.LogEvent(new TrackEventBuilder("attribution", "1.0.0")
            .Datum("name", eventName)
            .Datum("values", eventValues)
            .Datum("attributionId", attributionId)
            .Datum("customerUserId", customerUserId)
            .Datum("customData", customData)
            .Build()!);
}

/// <summary>Remembers what it is told, and tells nobody.</summary>
public sealed class MockAppsFlyerWrapper : AppsFlyerWrapperBase
{
    public bool TestAppsFlyerAwake { get; private set; }
    public bool TestAppsFlyerStarted => TestAppsFlyerSettings is not null;
    public AppsFlyerSettings? TestAppsFlyerSettings { get; private set; }
    public string? AppsFlyerCUID { get; private set; }
    public Dictionary<string, string?>? AppsFlyerCustomData { get; private set; }
    public List<string> AppsFlyerEvents { get; } = [];

    public override SceneObject CreateAppsFlyerHostObject()
    {
        TestAppsFlyerAwake = true;
        return new(nameof(MockAppsFlyerWrapper));
    }

    public override void Initialize(AppsFlyerSettings settings) => TestAppsFlyerSettings = settings;
    public override void SetCustomerUserId(string? cuid) => AppsFlyerCUID = cuid;
    public override void SetAdditionalCustomData(Dictionary<string, string?> customData) =>
        AppsFlyerCustomData = customData;
    public override void TrackEvent(string eventName, Dictionary<string, string?> eventValues) =>
        AppsFlyerEvents.Add(eventName);
    public override string getAppsFlyerId() => "appsFlyerId";
}
