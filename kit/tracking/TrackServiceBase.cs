using System.Runtime.CompilerServices;

namespace Corvane.Tracking;

/// <summary>
/// Where everything is reported that is worth counting. The calls of fixed types are in the other files of this class.
/// </summary>
public abstract partial class TrackServiceBase
{
    static readonly Task<Result> nothingToSend = Task.FromResult(Result.Success());

    /// <summary>The id of this run of the program, and the one it has had since the last refresh.</summary>
    public abstract long? AppLoadId { get; }
    public abstract long? CurrentAppLoadId { get; }
    public abstract string? CurrentCvid { get; }
    public abstract string? CurrentPlayerId { get; }

    /// <summary>Requests speak for a user, so records need not name their player.</summary>
    public bool IsThisVovad4Strategy { get; set; }

    public abstract TrackCallFactoryBase? GetTrackCallFactory();

    /// <summary>Sends what is waiting.</summary>
    public abstract void SendImmediately();

    public abstract Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent);
    public abstract Task<Result<LogEventsResult, LogEventsError>> LogEvents(IEnumerable<TrackEventBase> trackEvents);
    public abstract Task<TrackMultiResult> LogMulti(IEnumerable<TrackCallBase> trackCalls);
    public abstract Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> trackCalls);
    public abstract Task<Result<LogBatchResult, LogBatchError>> LogBatch(IEnumerable<TrackCallBase> trackCalls);

    /// <summary>Begins the run, once. The action says what has caused it.</summary>
    public abstract long? InitializeAppLoadId(string action, bool analyticsTriggered);

    /// <summary>Tells what follows from what went before, as after a pause.</summary>
    public abstract long? RefreshAppLoadId(string action, bool analyticsTriggered);

    public long? InitializeAppLoadId() => InitializeAppLoadId("DeprecatedAPI", analyticsTriggered: false);
    public long? RefreshAppLoadId() => RefreshAppLoadId("DeprecatedAPI", analyticsTriggered: false);

    // What the advertising frameworks of other systems want to be told. There is none here, so nothing is sent.
    public Task<Result> LogConversionValue(int value) => nothingToSend;
    public Task<Result> LogIosAppTrackingTransparencyConsent(string attAuthStatus, string attSurface) => nothingToSend;
    public Task<Result> LogIosAppTrackingTransparencyConsent(string attSurface) => nothingToSend;
    public Task<Result> LogIosAdNetworkAttributionRegistration() => nothingToSend;
    public virtual Task<Result> LogWindowsAdTracking() => nothingToSend;

    public abstract Task<SendKeyResult> BuildSendKey(string? channel, Taxonomy? taxonomy = null,
        int? externalSendId = null, ClientId? fromClientId = null, ClientId? toClientId = null,
        int? toGameId = null, Snid? toSnid = null, Cvid? toCvid = null, Pid? fromPlayerId = null,
        Pid? targetPlayerId = null, Pid? sendPlayerId = null);
    public abstract Task<SendKeyResult> RebuildSendKey(string? sendKeyOld, string? overrideChannel = null,
        Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null,
        string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null,
        bool? setNewSendTime = null, ClientId? overrideFromClientId = null,
        ClientId? overrideToClientId = null, int? overrideToGameId = null, Snid? overrideToSnid = null,
        Cvid? overrideToCvid = null, Pid? overrideFromPlayerId = null,
        Pid? overrideTargetPlayerId = null, Pid? overrideSendPlayerId = null);
    public abstract Task<AnalyticsFlowResult> GetAnalyticsFlow(string appId);
    public abstract Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string appId);

    /// <summary>
    /// Makes the call and takes care of it. The function holds the caller's arguments and nothing else.
    /// </summary>
    protected abstract Task<Result> Log(Func<TrackCallFactoryBase, TrackCallBase?> create,
        [CallerMemberName] string operation = "");

    /// <summary>
    /// The same for calls that name a player, who is the one signed in if the caller names none. The function holds the
    /// caller's own argument as well, to be shown with the others.
    /// </summary>
    protected abstract Task<Result> Log(Pid? player, Func<TrackCallFactoryBase, Pid, TrackCallBase?> create,
        [CallerMemberName] string operation = "");
}
