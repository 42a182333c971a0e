/*
 * Holds what goes to the experiment service and what comes back: environments and events one way,
 * assignments and log outcomes the other. Errors have two levels. A failed call gives a result
 * with an OVRAServiceError, while a call that succeeds may still hold failed entries, each with
 * its own AssignmentError or LogEventError. OVRAService finds the error members by name from the
 * service's codes, so their spelling is part of the protocol. The payload of an assignment goes
 * back in the OVRAEvent for the same experiment.
 */
namespace Corvane.Services;

/// <summary>
/// Sent as the member's name in lower case, so Staging goes out as "staging" and a rename changes
/// the request.
/// </summary>
public enum OVRAEnvironment { Production, Staging, Development }

/// <summary>Why a whole call to the experiment service failed.</summary>
public enum OVRAServiceError
{
    Unknown = -1,
    ImplementationError = -2,
    PathNotFound = -100,
    InvalidAuthorization = -101,
    InvalidContentType = -102,
    InvalidPayloadAssign = -103,
    SnidAndUserIdNotFound = -104,
    CvidNotFound = -105,
    InvalidPayloadAssignMulti = -106,
    InvalidMessagePayload = -107,
    ExperimentAssignmentFailure = -108,
    ClientTimeout = -109,
    InternalError = -110,
    /// <summary>
    /// Each capital starts a new word in the service's code. This one is
    /// LOOKUP_ERROR_CLIENTID_GROUPS; written with ClientId it would become CLIENT_ID and no longer
    /// match.
    /// </summary>
    LookupErrorClientidGroups = -111,
    LookupInvalidClientidGroups = -112,
    LookupErrorAttributeDefinitions = -113,
    BadGateway = -114,
    UnexpectedResult = -115,
    MaxRequestBodySizeExceeded = -116,
    InvalidPayload = -117,
}

/// <summary>Why a player takes no part in one experiment.</summary>
public enum AssignmentError
{
    Unknown = -1,
    InternalError = -2,
    ChannelAssignmentFailure = -3,
    ChannelNotFound = -4,
    UnableToCreateChannelController = -5,
    /// <summary>
    /// A code may also come as a number, so the values count as much as the names. They differ
    /// between the enums: this one is -6 here and -3 in LogEventError.
    /// </summary>
    ExperimentDoesNotExist = -6,
    RequiredAttributesUnavailable = -7,
    PlatformNotFound = -8,
    ConfigurationNotFound = -9,
    VariantAssignmentFailure = -10,
    VariantNotFound = -11,
    RecommendationFailure = -12,
    UnableToGenerateEventPayloadMessage = -13,
    UnableToGenerateEventPayloadMac = -14,
}

/// <summary>Why one experiment event was not logged.</summary>
public enum LogEventError
{
    Unknown = -1,
    InternalError = -2,
    ExperimentDoesNotExist = -3,
    PlatformNotFound = -4,
    ConfigurationNotFound = -5,
    NoEventType = -6,
    InvalidAssignEvent = -7,
    InvalidEventPayload = -8,
    InvalidEventPayloadExperiment = -9,
    InvalidEventPayloadEnvironment = -10,
    InvalidEventPayloadMac = -11,
    MissingEventPayload = -12,
    InvalidTrackingId = -13,
    InvalidPayloadEvents = -14,
    InvalidPayloadLogMulti = -15,
}

/// <summary>What a player gets in one experiment: a variant with its variables.</summary>
public sealed class OVRAAssignmentResult : Result<AssignmentError>
{
    /// <summary>When one value will not do, none is taken.</summary>
    public OVRAAssignmentResult(string experiment, string variant, Dictionary<string, string> variables,
        string? payload)
    {
        var checks = new MultiPreconditions();
        checks.True(!string.IsNullOrEmpty(experiment), "!string.IsNullOrEmpty(experiment)");
        checks.True(!string.IsNullOrEmpty(variant), "!string.IsNullOrEmpty(variant)");
        // Null is allowed, for an assignment that came without a payload; only an empty text is
        // refused.
        checks.True(payload != "", "payload != String.Empty");
        checks.NotNull(variables, "variables");
        if (!checks.IsSuccessful) return;
        Experiment = experiment;
        Variant = variant;
        Variables = variables;
        Payload = payload;
    }

    /// <summary>
    /// The experiment's name is not kept here: Experiment stays "", and the name is found only as
    /// the key in AssignmentsResult.
    /// </summary>
    public OVRAAssignmentResult(ErrorInfo<AssignmentError> error) : base(error) { }

    public string Experiment { get; } = "";
    public string Variant { get; } = "";
    public Dictionary<string, string> Variables { get; } = [];

    /// <summary>Handed back with the events of this experiment.</summary>
    public string? Payload { get; }
}

/// <summary>The assignments by experiment. Single ones may have failed.</summary>
public sealed class AssignmentsResult : Result<OVRAServiceError>
{
    public AssignmentsResult(Dictionary<string, OVRAAssignmentResult> assignments) => Assignments = assignments;
    public AssignmentsResult(ErrorInfo<OVRAServiceError> error) : base(error) { }
    public Dictionary<string, OVRAAssignmentResult> Assignments { get; } = [];
}

/// <summary>
/// Sent in lower case like the environment, as "view" or "result".
/// </summary>
public enum OVRAEventType { View, Result }

/// <summary>Something that a player saw or did in an experiment, with the payload of the assignment.</summary>
public sealed class OVRAEvent
{
    /// <summary>Without an experiment or a payload it stays empty.</summary>
    public OVRAEvent(
        string experiment, OVRAEventType type, string payload, IReadOnlyDictionary<string, string>? attributes = null)
    {
        var checks = new MultiPreconditions();
        checks.True(!string.IsNullOrEmpty(experiment), "!string.IsNullOrEmpty(experiment)");
        // An assignment's Payload may be null, and from such an assignment no filled event can be
        // made.
        checks.True(!string.IsNullOrEmpty(payload), "!string.IsNullOrEmpty(payload)");
        // Experiment and Payload then stay null, and Type reads View, the enum's zero.
        if (!checks.IsSuccessful) return;
        Experiment = experiment;
        Type = type;
        Payload = payload;
        Attributes = attributes;
    }

    public string? Experiment { get; }
    public OVRAEventType Type { get; }
    public string? Payload { get; }
    public IReadOnlyDictionary<string, string>? Attributes { get; }
}

public sealed class LogEventsResult : Result<OVRAServiceError>
{
    public LogEventsResult(Dictionary<string, Result<LogEventError>> loggedEvents) => LoggedEvents = loggedEvents;
    public LogEventsResult(ErrorInfo<OVRAServiceError> error) : base(error) { }
    /// <summary>
    /// Keyed by experiment, so several events of one experiment in a call share one entry.
    /// </summary>
    public Dictionary<string, Result<LogEventError>> LoggedEvents { get; } = [];
}
