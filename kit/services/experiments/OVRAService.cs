/*
 * Talks to the experiment service in two calls, one that fetches the variants for a player and one
 * that reports events. Both go the same way: Check refuses bad input before anything is sent,
 * MakeBody fills the common fields, Post sends the body, and a static reader turns the answer into
 * a result. Check has to come before MakeBody, which relies on it for the session. Error codes of
 * a whole call are found through serviceErrors or ReadError, those of single entries through
 * ReadError alone.
 */
using System.Text;

namespace Corvane.Services;

/// <summary>Asks which variants of experiments a player is to see, and tells what came of them.</summary>
public sealed class OVRAService(ServiceClientBase serviceClient, DeviceInfoBase deviceInfo)
{
    // The names of the errors as the service writes them, INVALID_PAYLOAD before the longer ones that begin with it.
    static readonly Dictionary<string, OVRAServiceError> serviceErrors =
        Enum.GetValues<OVRAServiceError>().ToDictionary(error => ToUpperSnakeCase(error.ToString()));

    /// <summary>About the signed-in player; only an application names a user.</summary>
    public Task<AssignmentsResult> Assignments(
        IEnumerable<string> experiments, IReadOnlyDictionary<string, string>? attributes = null, Cvid? user = null,
        OVRAEnvironment environment = OVRAEnvironment.Production, bool includeGamewideExperiments = false,
        string? clientIp = null)
    {
        if (Check(experiments, "experiments", user) is { } refused)
            return Task.FromResult(new AssignmentsResult(refused));
        var body = MakeBody(user);
        // Null and empty names are left out one by one: of "a", "" and "b" two are sent. ToList
        // runs the filter here, before the request is made.
        body["assignments"] = experiments
            .Where(experiment =>
                Preconditions.True(!string.IsNullOrEmpty(experiment), "!string.IsNullOrEmpty(experiment)"))
            .Select(experiment => new JsonObject { ["experiment"] = experiment }).ToList<object?>();
        body["environment"] = ToText(environment);
        body["includeGamewideExperiments"] = includeGamewideExperiments;
        body["attributes"] = attributes;
        return Post("optimize/v3/assignments", body, clientIp, ReadAssignments, error => new AssignmentsResult(error));
    }

    public Task<LogEventsResult> LogEvents(
        IEnumerable<OVRAEvent> events, Cvid? user = null, OVRAEnvironment environment = OVRAEnvironment.Production,
        string? clientIp = null)
    {
        if (Check(events, "events", user) is { } refused) return Task.FromResult(new LogEventsResult(refused));
        var body = MakeBody(user);
        body["environment"] = ToText(environment);
        // Nothing is filtered yet. ToList below runs this, and a null event is dropped before its
        // members are read.
        var valid = events.Where(ovraEvent => Preconditions.NotNull(ovraEvent, "ovraEvent"));
        body["events"] = valid.Select(ovraEvent => new JsonObject
        {
            ["experiment"] = ovraEvent.Experiment,
            ["type"] = ovraEvent.Type.ToString().ToLowerInvariant(),
            ["eventPayload"] = ovraEvent.Payload,
            ["attributes"] = ovraEvent.Attributes,
        }).ToList<object?>();
        return Post("optimize/v3/events", body, clientIp, ReadLoggedEvents, error => new LogEventsResult(error));
    }

    /// <summary>
    /// Null means that the call may go on. A refusal carries InternalError, which the service's own
    /// INTERNAL_ERROR maps to as well, so the code alone does not tell who refused.
    /// </summary>
    ErrorInfo<OVRAServiceError>? Check(object? list, string name, Cvid? user)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(list, name);
        checks.HasUserOrInternalAuth(serviceClient, user);
        return checks.IsSuccessful ? null : new(OVRAServiceError.InternalError, checks.ErrorMessage);
    }

    /// <summary>
    /// Once Check has passed, user is null only for a signed-in player, whose Cvid then comes from
    /// the session. For an application Check has made sure of a user, so Session is not touched.
    /// </summary>
    JsonObject MakeBody(Cvid? user) => new()
    {
        ["appId"] = serviceClient.Settings.CorvaneAppId,
        ["clientId"] = (int)deviceInfo.ClientId,
        ["debug"] = false,
        ["cvid"] = (user ?? serviceClient.Session!.Cvid).ToString(),
    };

    async Task<TResult> Post<TResult>(string path, JsonObject body, string? clientIp, Func<JsonObject, TResult> readSuccess,
        Func<ErrorInfo<OVRAServiceError>, TResult> makeError)
    {
        if (!string.IsNullOrEmpty(clientIp)) body["client-ip"] = clientIp;
        var result = await serviceClient.RequestJson(path, WebMethod.Post, body).CallbackDisposeRequestOnSuccess();
        // An answer can itself report a failure: an "error" object with the code CVID_NOT_FOUND
        // becomes CvidNotFound through ReadError. The success reader gets only answers without
        // such an object.
        return result.ExtractResponse(
            serviceErrors, OVRAServiceError.Unknown, OVRAServiceError.ImplementationError,
            answer => answer.GetDictionary("error", null) is { } error
                ? makeError(ReadError(error, OVRAServiceError.Unknown))
                : readSuccess(answer),
            makeError);
    }

    static AssignmentsResult ReadAssignments(JsonObject answer)
    {
        var assignments = new Dictionary<string, OVRAAssignmentResult>();
        foreach (var entry in answer.GetListOrThrow<JsonObject>("data"))
        {
            // Read before the outcome is known, since a failed entry needs it too, as its key.
            var experiment = entry.GetStringOrThrow("experiment");
            var assignment = entry.GetDictionary("error", null) is { } error
                ? new OVRAAssignmentResult(ReadError(error, AssignmentError.Unknown))
                : new OVRAAssignmentResult(experiment, entry.GetStringOrThrow("variant"), ReadVariables(entry),
                    entry.GetString("eventPayload", null));
            assignment.PreventUncheckedError(); // most callers only look at the experiments that they know
            assignments[experiment] = assignment;
        }
        return new(assignments);
    }

    /// <summary>
    /// Variables with a null value are dropped, so a caller finds no key rather than a null; the
    /// others become text whatever their type.
    /// </summary>
    static Dictionary<string, string> ReadVariables(JsonObject entry) => entry.GetDictionaryOrDefault("variables")
        .Where(variable => variable.Value is not null)
        .ToDictionary(variable => variable.Key, variable => StringUtil.ToStringInvariant(variable.Value));

    /// <summary>
    /// An entry's error is a bare code here, without a message, unlike the object in
    /// ReadAssignments. It is read only when "success" is false.
    /// </summary>
    static LogEventsResult ReadLoggedEvents(JsonObject answer)
    {
        var logged = new Dictionary<string, Result<LogEventError>>();
        foreach (var entry in answer.GetListOrThrow<JsonObject>("data"))
            logged[entry.GetStringOrThrow("experiment")] = entry.GetBoolOrThrow("success")
                ? Result<LogEventError>.Success()
                : Result<LogEventError>.Error(ReadError(entry.GetStringOrThrow("error"), null, LogEventError.Unknown));
        return new(logged);
    }

    static ErrorInfo<TError> ReadError<TError>(JsonObject error, TError unknown) where TError : struct, Enum =>
        ReadError(error.GetStringOrThrow("code"), error.GetStringOrThrow("message"), unknown);

    /// <summary>A code is a name such as EXPERIMENT_DOES_NOT_EXIST, or a number.</summary>
    static ErrorInfo<TError> ReadError<TError>(string code, string? message, TError unknown) where TError : struct, Enum
    {
        // EXPERIMENT_DOES_NOT_EXIST becomes ExperimentDoesNotExist, and "-6" stays as it is. Empty
        // parts are removed because word[0] would fail on them.
        var words = code.Split('_', StringSplitOptions.RemoveEmptyEntries)
            .Select(word => char.ToUpperInvariant(word[0]) + word[1..].ToLowerInvariant());
        try
        {
            // Case matters to this Parse, hence the recasing above. It takes a number even when no
            // member has it, so the result can be an undeclared value. An empty code or an unknown
            // name throws ArgumentException, a number beyond int OverflowException.
            return new(Enum.Parse<TError>(string.Concat(words)), message);
        }
        catch (Exception e) when (e is ArgumentException or OverflowException)
        {
            return new(unknown, "Exception parsing error code.", exception: e);
        }
    }

    static string ToUpperSnakeCase(string name)
    {
        var text = new StringBuilder();
        foreach (var letter in name)
        {
            // One underscore before each capital but the first, so CvidNotFound gives
            // CVID_NOT_FOUND. Capitals in a row are parted too: ID would give I_D.
            if (char.IsUpper(letter) && text.Length > 0) text.Append('_');
            text.Append(char.ToUpperInvariant(letter));
        }
        return text.ToString();
    }

    /// <summary>
    /// A value that is no member has no name, and gives null.
    /// </summary>
    static string? ToText(OVRAEnvironment environment) => Enum.GetName(environment)?.ToLowerInvariant();
}

/// <summary>
/// Both types are named as text, so the compiler does not notice when one of them is renamed.
/// </summary>
[Cvk.DependencyUnionExpected("Corvane.Metrics.UserAcquisition.CvkDependencyMetricsUserAcquisitionVaelo",
    "Corvane.Metrics.UserAcquisition.OVRA.Vaelo.CvkDependencyMetricsUserAcquisitionOvraVaelo", required: true)]
public sealed class CvkDependencyServicesOvra : Cvk.Dependency<CvkDependencyCorePlatform, CvkDependencyServicesCommon>
{
    /// <summary>
    /// The client and the device info are asked for when the factory runs, not during Init.
    /// </summary>
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory(init => new OVRAService(init.Get<ServiceClientBase>(), init.Get<DeviceInfoBase>()));
}
