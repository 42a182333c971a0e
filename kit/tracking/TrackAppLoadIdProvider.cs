/*
 * Generates the app load ids, hands a derived one to the service client and reports them as events
 * through the track service the caller passes in. The first request for an id, or the first
 * refresh, starts the run through InitializeAppLoadId, which sets both ids; RefreshAppLoadId then
 * replaces the current id and leaves the cold one. One lock guards the ids, the refresh counter
 * and the stored keys. A refresh keeps its id in the preferences until Confirm, called back after
 * a successful send, removes it, so the next refresh can tell whether the last batch is still
 * open.
 */
namespace Corvane.Tracking;

/// <summary>
/// Names each run of the program by a random number, and again each stretch of it: the cold id stays for the whole run,
/// the current one changes with every refresh. Reports both, and at the start what the program runs on.
/// </summary>
public sealed class TrackAppLoadIdProvider
{
    const string keyPrefix = "Corvane_CVK_Services_Track_";
    const string coldIdKey = keyPrefix + "cold_app_load_id";
    const string coldCounterKey = keyPrefix + "cold_app_load_id_counter";
    const string warmIdKey = keyPrefix + "warm_app_load_id"; // there until the events about it are taken
    const string appVersionKey = keyPrefix + "app_version";

    readonly PreferencesBase prefs;
    readonly ServiceClientBase serviceClient;
    readonly TrackHooks trackHooks;
    readonly DeviceInfoBase deviceInfo;
    readonly TrackSettings settings;

    // Reporting asks for the current id again, so this thread may come back while it holds the lock.
    readonly Lock appLoadIdLock = new();
    long? currentAppLoadId;
    long? coldAppLoadId;
    /// <summary>
    /// Counts refreshes in memory from 0 at the start of the run, so the first refresh reports 1;
    /// the cold counter is stored and goes on from run to run.
    /// </summary>
    long warmAppLoadIdCounter;

    public TrackAppLoadIdProvider(
        PreferencesBase prefs, ServiceClientBase serviceClient, TrackHooks trackHooks, TrackSettings settings)
        : this(prefs, serviceClient, trackHooks, DeviceInfo.Instance, settings) { }

    public TrackAppLoadIdProvider(
        PreferencesBase prefs, ServiceClientBase serviceClient, TrackHooks trackHooks, DeviceInfoBase deviceInfo,
        TrackSettings settings)
    {
        this.prefs = prefs;
        this.serviceClient = serviceClient;
        this.trackHooks = trackHooks;
        this.deviceInfo = deviceInfo;
        this.settings = settings;
        Given.All((prefs, "prefs"), (serviceClient, "serviceClient"), (trackHooks, "trackHooks"));
    }

    public long? CurrentAppLoadId(TrackServiceBase trackService)
    {
        lock (appLoadIdLock)
        {
            // The field is returned rather than the result of InitializeAppLoadId, which is the
            // cold id and differs from the current one after a refresh.
            if (currentAppLoadId is null)
                InitializeAppLoadId(trackService, "CurrentAppLoadId", analyticsTriggered: false);
            return currentAppLoadId;
        }
    }

    public long? ColdAppLoadId(TrackServiceBase trackService)
    {
        lock (appLoadIdLock)
            return coldAppLoadId ?? InitializeAppLoadId(trackService, "ColdAppLoadId", analyticsTriggered: false);
    }

    public long? InitializeAppLoadId(TrackServiceBase trackService) =>
        InitializeAppLoadId(trackService, "DeprecatedAPI", false);
    public long? RefreshAppLoadId(TrackServiceBase trackService) =>
        RefreshAppLoadId(trackService, "DeprecatedAPI", false);

    /// <summary>Begins the run; later calls change nothing.</summary>
    public long? InitializeAppLoadId(TrackServiceBase trackService, string action, bool analyticsTriggered)
    {
        lock (appLoadIdLock)
        {
            // A start that failed after the id was generated counts as done and is not repeated;
            // if generating it threw, the field is still null and the next call tries again.
            if (coldAppLoadId is not null) return coldAppLoadId;
            try
            {
                // Both ids are set before anything is stored or logged, so reporting that comes
                // back for the current id finds one instead of starting the run a second time.
                var id = TrackUtils.GenerateAppLoadId(settings.InitializeForServer);
                (coldAppLoadId, currentAppLoadId, warmAppLoadIdCounter) = (id, id, 0);
                // Must come before the key is overwritten. With nothing stored the default
                // applies, and previousId equals the new id.
                var previousId = prefs.GetLong(coldIdKey, id);
                prefs.SetLong(coldIdKey, id);
                prefs.SetLong(coldCounterKey, prefs.GetLong(coldCounterKey) + 1);
                var serverLoadId = TellServers(id);

                foreach (var metadata in DescribeStart(previousId, serverLoadId, action, analyticsTriggered))
                    Log(trackService, metadata);

                // Drops a warm id left by an earlier run, so that the first refresh of this run
                // does not take it for an open batch of its own.
                prefs.DeleteKey(warmIdKey);
                prefs.Save();
                trackHooks.RaiseAppLoadIdInitialized(id);
                trackService.LogWindowsAdTracking();
            }
            catch (Exception e)
            {
                Log<TrackAppLoadIdProvider>.Error(e, "InternalInitializeAppLoadId() failed");
            }
            return coldAppLoadId;
        }
    }

    /// <summary>Begins the next stretch of the run.</summary>
    public long? RefreshAppLoadId(TrackServiceBase trackService, string action, bool analyticsTriggered)
    {
        lock (appLoadIdLock)
        {
            try
            {
                // A refresh may be the first call of the run; the cold start is then reported
                // before the refresh, and the lock is simply entered again.
                if (coldAppLoadId is null) InitializeAppLoadId(trackService, "OnRefreshAppLoadId", analyticsTriggered);
                var refreshed =
                    new CvTrackWarmAppLoadId(analyticsTriggered) { WarmAppLoadId = coldAppLoadId, Action = action };
                // A key still there means the last batch has not been confirmed. The refresh event
                // is then also sent by itself, while the earlier id is still current, in addition
                // to the batch below.
                if (prefs.HasKey(warmIdKey) || action == "OnRenewSession") Log(trackService, refreshed);

                var id = TrackUtils.GenerateAppLoadId(settings.InitializeForServer);
                currentAppLoadId = id;
                var serverLoadId = TellServers(id);
                // Stored before the events are sent, because the callback compares against this
                // key.
                prefs.SetLong(warmIdKey, id);
                warmAppLoadIdCounter++;
                CvTrackEvent[] events =
                [
                    refreshed,
                    new CvTrackServerLoadId { ServerLoadId = serverLoadId },
                    new CvTrackWarmAppLoadCounter { WarmAppLoadCounter = warmAppLoadIdCounter },
                ];
                trackService.LogEvents(events.Select(tell => tell.ToTrackEvent()!)).CallbackOrForwardErrors(ended =>
                {
                    if (ended.Result.IsSuccessful) Confirm(id);
                });
                prefs.Save();
                trackHooks.RaiseAppLoadIdRefreshed(id);
                return id;
            }
            catch (Exception e)
            {
                Log<TrackAppLoadIdProvider>.Error(e, "RefreshAppLoadId() failed");
                return null;
            }
        }
    }

    void Confirm(long warmId)
    {
        lock (appLoadIdLock)
        {
            // The answer to an older batch must not clear a newer id: if refreshes stored 11 and
            // then 22, the answer for 11 finds 22 and leaves it, and the answer for 22 deletes it.
            if (prefs.GetLong(warmIdKey) != warmId) return;
            prefs.DeleteKey(warmIdKey);
            prefs.Save();
        }
    }

    /// <summary>
    /// Runs lazily, a step for each event the caller logs, so the counter is read after it was
    /// raised and a throwing log call ends the sequence early.
    /// </summary>
    IEnumerable<CvTrackEvent> DescribeStart(long previousId, long serverLoadId, string action, bool analyticsTriggered)
    {
        yield return new CvTrackColdAppLoadId(analyticsTriggered) { ColdAppLoadId = previousId, Action = action };
        yield return new CvTrackServerLoadId { ServerLoadId = serverLoadId };
        foreach (var metadata in AppLoadMetadata.Describe(deviceInfo, settings.AppVersion)) yield return metadata;
        yield return new CvTrackColdAppLoadCounter { ColdAppLoadCounter = prefs.GetLong(coldCounterKey) };
        if (settings.AppVersion.Length > 0 && settings.AppVersion != prefs.GetString(appVersionKey))
        {
            var memory = StringUtil.ToStringInvariant(deviceInfo.DeviceMemoryMB);
            yield return new CvTrackDeviceMemoryCapacityBytes { DeviceMemoryCapacityBytes = memory };
            // Reached when the caller asks for the next event, thus after the memory event was
            // logged; if logging it throws, the version stays unstored and the next start reports
            // again.
            prefs.SetString(appVersionKey, settings.AppVersion);
        }
        foreach (var metadata in AppLoadMetadata.DescribeMore(deviceInfo)) yield return metadata;
        yield return new CvTrackPlayerDemographics
        {
            SourceAppId = serviceClient.Settings.CorvaneAppId,
            SurfaceLocation = "appLoadId-metadata",
            SourceLocation = CvTrackPlayerDemographics.SourceLocationInternal,
        };
    }

    long TellServers(long id)
    {
        var serverLoadId = TrackUtils.ComputeServerLoadId(id);
        serviceClient.SetCvtAppLoadId(serverLoadId);
        return serverLoadId;
    }

    static void Log(TrackServiceBase trackService, CvTrackEvent metadata) =>
        trackService.LogEvent(metadata.ToTrackEvent()!).IgnoreErrors();
}
