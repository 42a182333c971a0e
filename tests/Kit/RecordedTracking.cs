/*
 * Turns each tracked count or event into a line of text that a test can compare. Both Log
 * overloads end in the first, which builds the call with the JSON factory and stores it; LogEvent
 * stores its event directly. Take returns the stored lines and empties the store, while Counts and
 * LoadIdActions keep growing for as long as the object lives. The bulk and send key operations
 * throw.
 */
using System.Text.RegularExpressions;
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;
using Corvane.Tracking;

namespace Kit.Tests;

/// <summary>Keeps what is reported instead of sending it.</summary>
sealed partial class RecordedTracking : TrackServiceBase
{
    /// <summary>
    /// One line per report in the order of the calls: the type or event name, a blank, then the
    /// members as JSON text, still with time and quotes.
    /// </summary>
    readonly List<string> records = [];

    /// <summary>The levels of every count.</summary>
    public List<string> Counts { get; } = [];
    /// <summary>
    /// Filled by initialising and refreshing alike, since the first passes its action on to the
    /// second.
    /// </summary>
    public List<string> LoadIdActions { get; } = [];
    /// <summary>
    /// While true, Log answers with an error, but the call is recorded all the same. LogEvent takes
    /// no notice of it.
    /// </summary>
    public bool IsRefusing { get; set; }

    /// <summary>Kind and members, in the order of the wire, without the time and without quotes.</summary>
    public string[] Take()
    {
        // Removing the time takes the comma after it along. If the time came last, the comma
        // before it is left over, and TrimEnd drops it: "a":1,"clientDeviceTs":5 ends as a:1. The
        // array is filled at once, which has to happen before the list is cleared.
        string[] taken = [.. records.Select(record => Noise().Replace(record, "").TrimEnd(','))];
        records.Clear();
        return taken;
    }

    protected override Task<Result> Log(Func<TrackCallFactoryBase, TrackCallBase?> create, string operation = "")
    {
        var call = create(GetTrackCallFactory())!;
        // A call prints its members without the surrounding braces, so they are added here to make
        // it readable as a JSON object.
        var members = (Dictionary<string, object?>)Json.Deserialize("{" + call + "}")!;
        // What remains besides the counter's name and the time are the levels, whose values are
        // joined with blanks into one entry of Counts.
        var levels = members.Where(member => member.Key is not ("counter" or "clientDeviceTs"));
        Counts.Add(string.Join(' ', levels.Select(level => level.Value)));
        records.Add($"{call.TrackType} {call}");
        return Task.FromResult(IsRefusing ? Result.Error() : Result.Success());
    }

    /// <summary>
    /// A call without a player is recorded under a fixed id, so the recorded text stays the same
    /// from run to run.
    /// </summary>
    protected override Task<Result> Log(Pid? player, Func<TrackCallFactoryBase, Pid, TrackCallBase?> create,
        string operation = "") =>
        Log(calls => create(calls, player ?? new(42)), operation);

    public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent)
    {
        // Events go into the same list as counts, so Take shows the order between them, but they
        // add nothing to Counts.
        records.Add($"{trackEvent.EventName} {trackEvent}");
        return Task.FromResult(Result<TrackEventError>.Success());
    }

    public override long? InitializeAppLoadId(string action, bool analyticsTriggered) =>
        RefreshAppLoadId(action, analyticsTriggered);

    public override long? RefreshAppLoadId(string action, bool analyticsTriggered)
    {
        LoadIdActions.Add(action);
        return null;
    }

    /// <summary>
    /// The time must be the first choice. It begins with a quote itself, and if the single quote
    /// were tried first, just that would go and the name and number would stay in the text.
    /// </summary>
    [GeneratedRegex("\"clientDeviceTs\":\\d+,?|\"")]
    private static partial Regex Noise();

    /// <summary>
    /// Log depends on this factory, because it reads the text of each call back as JSON.
    /// </summary>
    public override TrackCallFactoryBase GetTrackCallFactory() => new JsonTrackCallFactory();
    public override long? AppLoadId => null;
    public override long? CurrentAppLoadId => null;
    public override string? CurrentCvid => null;
    public override string? CurrentPlayerId => null;
    public override void SendImmediately() { }
    /// <summary>
    /// This throws during the call and not through the returned task, so code that reaches it fails
    /// even if it does not await.
    /// </summary>
    public override Task<Result<Corvane.Tracking.LogEventsResult, LogEventsError>> LogEvents(
        IEnumerable<TrackEventBase> trackEvents) =>
        throw new NotSupportedException();
    public override Task<TrackMultiResult> LogMulti(IEnumerable<TrackCallBase> trackCalls) =>
        throw new NotSupportedException();
    public override Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> trackCalls) =>
        throw new NotSupportedException();
    public override Task<Result<LogBatchResult, LogBatchError>> LogBatch(IEnumerable<TrackCallBase> trackCalls) =>
        throw new NotSupportedException();
    public override Task<SendKeyResult> BuildSendKey(string? channel, Taxonomy? taxonomy = null,
        int? externalSendId = null, ClientId? fromClientId = null, ClientId? toClientId = null,
        int? toGameId = null, Snid? toSnid = null, Cvid? toCvid = null, Pid? fromPlayerId = null,
        Pid? targetPlayerId = null, Pid? sendPlayerId = null) =>
        throw new NotSupportedException();
    public override Task<SendKeyResult> RebuildSendKey(string? sendKeyOld, string? overrideChannel = null,
        Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null,
        string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null,
        bool? setNewSendTime = null, ClientId? overrideFromClientId = null, ClientId? overrideToClientId = null,
        int? overrideToGameId = null, Snid? overrideToSnid = null,
        Cvid? overrideToCvid = null, Pid? overrideFromPlayerId = null, Pid? overrideTargetPlayerId = null,
        Pid? overrideSendPlayerId = null) =>
        throw new NotSupportedException();
    public override Task<AnalyticsFlowResult> GetAnalyticsFlow(string appId) => throw new NotSupportedException();
    public override Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string appId) =>
        throw new NotSupportedException();
}
