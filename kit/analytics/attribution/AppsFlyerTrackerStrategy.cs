/*
 * Turns the tracker's events into calls on an AppsFlyerWrapperBase and adds fresh custom data to
 * each. Events tracked before a session starts wait in a bounded queue. StartTrackingSession
 * prepares the wrapper, replays the queue and then reports the device. The remembered session lets
 * Enable start what was asked for while the strategy was disabled. Public entry points check the
 * enabled and disposed flags through IsUsable, so a disabled or disposed strategy answers false or
 * null.
 */
using Corvane.Tracking;
using static Corvane.Tracking.CvTrackDeviceTracking;
using Keys = Corvane.Attribution.AppsFlyerCustomDataKeys;

namespace Corvane.Attribution;

/// <summary>
/// Says the tracker's events in the words of the attribution service, each with fresh data about the player.
/// </summary>
public sealed class AppsFlyerTrackerStrategy(
    ExternalFacades.TrackServiceBase trackService, DeviceInfoBase deviceInfo, AppsFlyerSettings settings,
    AppsFlyerWrapperBase wrapper)
    : TrackerStrategyBase
{
    /// <summary>
    /// Entries hold the event name already translated, but their parameter keys still as the caller
    /// gave them. TrackEvent translates the keys on replay.
    /// </summary>
    readonly Queue<UAEventParams> untrackedEventQueue = [];
    /// <summary>
    /// The last settings that were not null, kept even when the start itself was refused.
    /// GetCustomData and ReportDevice rely on it being set once tracking has started.
    /// </summary>
    SessionStartSettings? session;
    SceneObject? host;
    bool enabled = true;
    bool disposed;

    public bool DisableAppsFlyerSkAdNetwork => settings.DisableAppsFlyerSkAdNetwork;

    /// <summary>
    /// A name without a case comes back unchanged, and null stays null. Translating twice is
    /// therefore harmless: "LeveledUp" becomes "af_level_achieved", which passes through untouched
    /// when a queued event is replayed.
    /// </summary>
    public static string? GetAppsFlyerEventName(string? eventName) => eventName switch
    {
        nameof(UATrackerEvent.AppOpen) => "af_app_open",
        nameof(UATrackerEvent.Registration) => "af_complete_registration",
        nameof(UATrackerEvent.FTUEComplete) => "af_ftue_complete",
        nameof(UATrackerEvent.GameUpdated) => "af_update",
        nameof(UATrackerEvent.Login) => "af_login",
        nameof(UATrackerEvent.DAU) => "af_dau",
        nameof(UATrackerEvent.TutorialComplete) => "af_tutorial_completion",
        nameof(UATrackerEvent.LeveledUp) => "af_level_achieved",
        _ => eventName,
    };

    public static string GetAppsFlyerParameterName(string key) => key switch
    {
        TrackerParameterKeys.RegistrationMethod => "af_registration_method",
        TrackerParameterKeys.NewLevel => "af_level",
        TrackerParameterKeys.TutorialIdentifier => "af_tutorial_id",
        _ => key,
    };

    public override bool StartTrackingSession(SessionStartSettings? sessionSettings)
    {
        // Stored before the checks, so that a start refused because the strategy is disabled can
        // be made up for by Enable. A null argument keeps the earlier settings but still fails
        // below.
        session = sessionSettings ?? session;
        if (!IsUsable() || !Preconditions.NotNull(sessionSettings, "settings")) return false;
        // A repeated start succeeds without a second host object or a second Initialize.
        if (IsTrackingStarted) return true;
        // Without a key nothing is started, and later events go on gathering in the queue up to
        // its limit.
        if (string.IsNullOrEmpty(settings.DevKey))
        {
            Log<AppsFlyerTrackerStrategy>.Error("DevKey is null");
            return false;
        }
        host = wrapper.CreateAppsFlyerHostObject();
        // The customer id is handed over only here. Later events carry the CVID of their moment in
        // the custom data instead.
        wrapper.SetCustomerUserId(GetCurrentCVID());
        wrapper.SetAdditionalCustomData(GetCustomData());
        wrapper.Initialize(settings);
        // Must be set before the queue is drained: otherwise TrackEvent would put each event
        // straight back into the queue, and the loop would not end.
        IsTrackingStarted = true;
        while (untrackedEventQueue.TryDequeue(out var waiting)) TrackEvent(waiting.eventName, waiting.parameters);
        // Comes after Initialize, because the wrapper that reports to the back end has no
        // attribution id before that.
        ReportDevice();
        return true;
    }

    /// <summary>
    /// True means sent or queued. False means that the strategy is unusable, the name is null or
    /// the queue is full.
    /// </summary>
    public override bool TrackEvent(string? eventName, EventParameters? parameters)
    {
        if (!HasCustomEventDefinition(eventName)) return false;
        var name = GetAppsFlyerEventName(eventName)!;
        if (!IsTrackingStarted) return TryQueue(new(name, parameters));

        var values = new Dictionary<string, string?>();
        // Null parameters give an empty dictionary. Of two keys that translate to the same name,
        // the later value wins.
        foreach (var (key, value) in parameters ?? []) values[GetAppsFlyerParameterName(key)] = value;
        OnTrackEventStarted?.Invoke(this, new(name, GetCurrentCVID(), null, success: false, null));
        // The wrapper keeps the custom data and attaches it to the event that follows, so this has
        // to precede the call below.
        wrapper.SetAdditionalCustomData(GetCustomData());
        wrapper.TrackEvent(name, values);
        return true;
    }

    public override bool HasCustomEventDefinition(string? eventName) =>
        IsUsable() && Preconditions.NotNull(eventName, "eventName");
    /// <summary>
    /// Until the tracking service knows a CVID, the one from the session settings stands in.
    /// </summary>
    public override string? GetCurrentCVID() => IsUsable() ? trackService.CurrentCvid ?? session?.CVID : null;
    public string? GetCurrentPlayerId() => IsUsable() ? trackService.CurrentPlayerId : null;

    /// <summary>
    /// Only the text "False", in any casing, switches it off. A missing key, a null or any other
    /// text leaves it on.
    /// </summary>
    public override bool IsEnabled(IReadOnlyDictionary<string, string?> switches) => !"False".Equals(
        switches.GetValueOrDefault(MMPToggleConfigResult.MMP_TOGGLE_CONFIG_KEY_APPSFLYER_ENABLED),
            StringComparison.OrdinalIgnoreCase);

    public override void Enable()
    {
        if (enabled) return;
        enabled = true;
        // If tracking had started before Disable, this finds IsTrackingStarted still set and
        // returns at once, without initializing again.
        if (session is not null) StartTrackingSession(session);
    }

    public override void Disable()
    {
        enabled = false;
        // Events that were waiting are dropped and are not sent after a later Enable.
        untrackedEventQueue.Clear();
    }

    public override void Dispose()
    {
        disposed = true;
        IsTrackingStarted = false;
        host?.Destroy();
        // Forgetting the host keeps a second Dispose from destroying it again.
        host = null;
        base.Dispose();
    }

    /// <summary>
    /// The flag is tested first, so a disabled strategy answers false without reaching the
    /// precondition.
    /// </summary>
    bool IsUsable() => enabled && Preconditions.False(disposed, "disposed");

    bool TryQueue(UAEventParams waiting)
    {
        // With a limit of 2, the third event is refused and the first two stay. A limit of 0
        // refuses every event.
        if (untrackedEventQueue.Count < settings.MaxEventQueueSize)
        {
            untrackedEventQueue.Enqueue(waiting);
            return true;
        }
        Log<AppsFlyerTrackerStrategy>.Error(
            "Failed to queue up event {0} because we hit the max number of events to keep "
            + "in memory. Please change your AppsFlyerSettings to store more.", waiting.eventName);
        return false;
    }

    void ReportDevice()
    {
        var now = ConvertInvariant.ToString(TimeUtil.DeviceTimestamp());
        TrackEvent(nameof(UATrackerEvent.DAU), [new(TrackerParameterKeys.ClientDeviceTs, now)]);
        TrackEvent(TrackerParameterKeys.AppsFlyerDeviceTrackingEventName, null);
        // Takes the first identifier that is not the unknown value: advertising id, then Android
        // id, then the device's own unique identifier. With an unknown advertising id and the
        // Android id "a1", the result is "a1" with type Aid.
        var (id, type) = deviceInfo switch
        {
            { GoogleAdvertisingId: not DeviceInfoConstants.UnknownValue and var known } =>
                (known, EDeviceIdType.Gpsadid),
            { AndroidId: not DeviceInfoConstants.UnknownValue and var known } => (known, EDeviceIdType.Aid),
            _ => (deviceInfo.DeviceUniqueIdentifier, EDeviceIdType.Duid),
        };
        trackService.LogTrackEvent(new CvTrackAppsflyerDeviceTracking
        {
            DeviceId = id,
            DeviceIdType = type,
            OsVersion = deviceInfo.OperatingSystem,
            Platform = deviceInfo.Platform.ToString(),
            DeviceModel = deviceInfo.DeviceModel,
            AppVersion = session!.GameBundleVersion,
            Afid = wrapper.getAppsFlyerId(),
        }.ToTrackEvent());
    }

    /// <summary>
    /// Built anew for each event, so that the CVID, player and deduplication id belong to that
    /// event. It needs a session, which its callers have set by then.
    /// </summary>
    Dictionary<string, string?> GetCustomData()
    {
        var data = new Dictionary<string, string?>
        {
            [Keys.Cvid] = GetCurrentCVID(),
            [Keys.AppLoadId] = ConvertInvariant.ToString(trackService.CurrentAppLoadId),
            [Keys.GameId] = session!.GameID,
            [Keys.UASdk] = PackageInfo.PackageVersion,
            [Keys.ClientId] = ConvertInvariant.ToString((long)deviceInfo.GetClientId()),
            // The smallest number stands for none.
            [Keys.DedupId] = ConvertInvariant.ToString(Random.Shared.NextInt64(long.MinValue + 2, long.MaxValue)),
            [Keys.Environment] = session.Environment.ToString(),
        };
        // Without a player the key is left out rather than sent with null.
        if (GetCurrentPlayerId() is { } player) data[Keys.PlayerId] = player;
        return data;
    }
}
