/*
 * Sends messaging requests for the app in the client's settings over three channels, and turns the
 * answers into results with MessagingError codes. Public methods check the session and their
 * arguments first, and a failed check comes back through Refuse without any request. After that a
 * call goes through Send when success is all that matters, through Ask when data is read from the
 * answer, or through SendBatch when each recipient has a result of his own. The service keeps no
 * state between calls: session and settings are read from the service client each time.
 */
using BatchResult = Corvane.Core.Result<
    Corvane.Core.Result<Corvane.Services.MessagingError>[], Corvane.Services.MessagingError>;

namespace Corvane.Services;

/// <summary>Errors of all messaging calls. The service's own codes count as negative here.</summary>
public enum MessagingError
{
    Unknown = -1,
    /// <summary>
    /// Set by Refuse when a check fails here, so nothing has been sent.
    /// </summary>
    PreconditionFailure = -2,
    InternalError = -3,
    ResourceNotFound = -407,
    RequestThrottled = -4047,
}

public enum PushNotificationPlatform { Unknown, Adm, Apns, ApnsSandbox, Gcm }

/// <summary>
/// Where players can be reached by push notifications, mails and messages from the game, and what they agreed to.
/// A signed-in player speaks for himself; only an application names a player.
/// </summary>
public sealed class MessagingService(ServiceClientBase serviceClient, DeviceInfoBase deviceInfo)
{
    public const string PushNotificationChannel = "pn";
    public const string EmailChannel = "email";
    public const string AppToUserChannel = "a2u";

    /// <summary>
    /// Tells where this device gets its push notifications. Without a credential that of the session goes along.
    /// </summary>
    public Task<Result<MessagingError>> SavePushNotificationContact(
        PushNotificationPlatform platform, string productId, string token, string locale, Cvid? appAuthTarget = null,
        string? deviceCredential = null)
    {
        // The outcome of these checks is not acted on here. The body is built even when one has
        // failed, and SaveContact then refuses to send it.
        var checks = new MultiPreconditions();
        checks.True(platform != PushNotificationPlatform.Unknown, "Unknown push notification platform");
        checks.NotNullOrEmpty(productId, "productId");
        checks.NotNullOrEmpty(token, "token");
        checks.NotNullOrEmpty(locale, "locale");
        // The platform goes out as its enum name in capitals: Gcm becomes GCM. ApnsSandbox is
        // written out because the same rule would give APNSSANDBOX, without the underscore.
        // Renaming a member of the enum therefore changes what is sent.
        var body = new JsonObject
        {
            ["client_id"] = (int)deviceInfo.ClientId,
            ["device_id"] = deviceInfo.DeviceUniqueIdentifier,
            ["platform"] = platform == PushNotificationPlatform.ApnsSandbox
                ? "APNS_SANDBOX"
                : platform.ToString().ToUpperInvariant(),
            ["product_id"] = productId,
            ["token"] = token,
            ["locale"] = locale,
        };
        // Only null falls back to the session; an empty string passed in stays empty and leaves
        // device_credential out. The session may still be missing at this point, as SaveContact
        // checks for it later, hence the null-conditional access.
        deviceCredential ??= StringUtil.ToStringInvariant(serviceClient?.Session?.DeviceIdentifier);
        if (deviceCredential.Length > 0) body["device_credential"] = deviceCredential;
        return SaveContact(PushNotificationChannel, appAuthTarget, body, checks.AsPreconditionsResult);
    }

    /// <summary>Without a choice the player's earlier one stands.</summary>
    public Task<Result<MessagingError>> SaveEmailContact(string emailAddress, string locale, bool? optedIn,
        string? ipAddress = null, Cvid? appAuthTarget = null)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(emailAddress, "emailAddress");
        checks.NotNullOrEmpty(locale, "locale");
        var body = new JsonObject { ["email"] = emailAddress, ["locale"] = locale };
        // The service stores the reverse of the choice: true is sent as 0, false as 1, and null
        // leaves the key out.
        if (optedIn is { } agreed) body["opt_out"] = agreed ? 0 : 1;
        if (ipAddress is not null) body["player_ip"] = ipAddress;
        return SaveContact(EmailChannel, appAuthTarget, body, checks.AsPreconditionsResult);
    }

    /// <summary>
    /// Joins the caller's argument checks with the one for authorization, so that both kinds of
    /// contact are refused or sent by the same rule.
    /// </summary>
    Task<Result<MessagingError>> SaveContact(string channel, Cvid? target, JsonObject body,
        PreconditionsResult isComplete)
    {
        var checks = new MultiPreconditions();
        checks.CheckForFailure(isComplete);
        checks.HasUserOrInternalAuth(serviceClient, target);
        // The session is read only when no target was given, and only after the checks have
        // passed, on which the null-forgiving access relies.
        return checks.IsSuccessful
            ? Send(WebMethod.Put, $"{channel}/id/{target ?? serviceClient.Session!.Cvid}", body)
            : Refuse(checks.AsPreconditionsResult);
    }

    public Task<Result<MessagingError>> SendPushNotification(Pid recipient, PushNotificationParameters parameters) =>
        SendOne(PushNotificationChannel, recipient, parameters);
    public Task<Result<MessagingError>> SendEmail(Pid recipient, BasicNotificationParameters parameters) =>
        SendOne(EmailChannel, recipient, parameters);
    public Task<Result<MessagingError>> SendA2U(Pid recipient, BasicNotificationParameters parameters) =>
        SendOne(AppToUserChannel, recipient, parameters);

    /// <summary>One message to all, with a result for each in the given order.</summary>
    public Task<BatchResult> SendBatchPushNotification(IList<Pid> recipients, PushNotificationParameters parameters) =>
        SendToAll(PushNotificationChannel, recipients, parameters);
    public Task<BatchResult> SendBatchEmail(IList<Pid> recipients, BasicNotificationParameters parameters) =>
        SendToAll(EmailChannel, recipients, parameters);
    public Task<BatchResult> SendBatchA2U(IList<Pid> recipients, BasicNotificationParameters parameters) =>
        SendToAll(AppToUserChannel, recipients, parameters);

    /// <summary>To each his own.</summary>
    public Task<BatchResult> SendBatchPushNotification(IDictionary<Pid, PushNotificationParameters> batchParameters) =>
        SendToEach(PushNotificationChannel, batchParameters);
    public Task<BatchResult> SendBatchEmail(IDictionary<Pid, BasicNotificationParameters> batchParameters) =>
        SendToEach(EmailChannel, batchParameters);
    public Task<BatchResult> SendBatchA2U(IDictionary<Pid, BasicNotificationParameters> batchParameters) =>
        SendToEach(AppToUserChannel, batchParameters);

    /// <summary>
    /// The recipient stands in the path here, so ToDictionary is called without one and the message
    /// holds no cvid.
    /// </summary>
    Task<Result<MessagingError>> SendOne(string channel, Pid recipient, BasicNotificationParameters parameters)
    {
        var allowed = CheckSend((parameters, "parameters"));
        return allowed
            ? Send(WebMethod.Post, $"{channel}/id/{recipient}/send", parameters.ToDictionary())
            : Refuse(allowed);
    }

    /// <summary>
    /// Each recipient needs a message of his own, because the path of a batch names nobody and the
    /// cvid inside the message does. Select runs lazily, so ToDictionary is first called in
    /// SendBatch, after the null checks have passed.
    /// </summary>
    Task<BatchResult> SendToAll(string channel, IList<Pid> recipients, BasicNotificationParameters parameters)
    {
        var allowed = CheckSend((recipients, "recipients"), (parameters, "parameters"));
        return allowed
            ? SendBatch(channel, recipients.Select(recipient => parameters.ToDictionary(recipient)))
            : Refuse<Result<MessagingError>[]>(allowed);
    }

    /// <summary>
    /// Messages go out in the order in which the dictionary is enumerated. The results hold no Pid,
    /// so a caller who wants to match them has to go by that order.
    /// </summary>
    Task<BatchResult> SendToEach<T>(string channel, IDictionary<Pid, T> batch) where T : BasicNotificationParameters
    {
        var allowed = CheckSend((batch, "batchParameters"));
        return allowed
            ? SendBatch(channel, batch.Select(entry => entry.Value.ToDictionary(entry.Key)))
            : Refuse<Result<MessagingError>[]>(allowed);
    }

    /// <summary>
    /// Callers must test the outcome before they touch the arguments, since calling ToDictionary or
    /// Select on null would throw instead of giving a PreconditionFailure.
    /// </summary>
    PreconditionsResult CheckSend(params ReadOnlySpan<(object? Value, string Name)> arguments)
    {
        var checks = new MultiPreconditions();
        checks.HasUserOrInternalAuth(serviceClient);
        foreach (var (value, name) in arguments) checks.NotNull(value, name);
        return checks.AsPreconditionsResult;
    }

    /// <summary>
    /// The body is a JSON array, so it is serialized here instead of going through Request, which
    /// takes a JsonObject. The outer result tells whether the batch call itself worked, the inner
    /// ones what became of each message. An empty batch passes the checks and is sent as an empty
    /// array.
    /// </summary>
    Task<BatchResult> SendBatch(string channel, IEnumerable<JsonObject> messages) =>
        serviceClient.RequestJsonWithString(
            Path(channel + "/batchsend"), WebMethod.Post, Json.Serialize(messages.ToList()))
            .ExtractResponse(MessagingError.Unknown, MessagingError.InternalError,
                answer => answer.GetListOrThrow<JsonObject>("data").Select(ReadOne).ToArray());

    /// <summary>
    /// One refused message gives an error in its own place and leaves the others as they are. Code
    /// 0 is success; an entry without a code throws, so it is not taken for a success.
    /// </summary>
    static Result<MessagingError> ReadOne(JsonObject sent) => sent.GetIntOrThrow("status_code") == 0
        ? Result<MessagingError>.Success()
        : Result<MessagingError>.Error(ServiceUtils.GetErrorInfo(sent, MessagingError.Unknown));

    /// <summary>Whether the player of this address is to be asked for consent to mails.</summary>
    public Task<Result<ShowOptInConsentResult, MessagingError>> ShouldShowConsentPrompt(
        string emailAddress, string? ipAddress = null)
    {
        var allowed = CheckAddress(emailAddress);
        if (!allowed) return Refuse<ShowOptInConsentResult>(allowed);
        var body = new JsonObject { ["email"] = emailAddress };
        if (ipAddress is not null) body["player_ip"] = ipAddress;
        // An answer without ask_consent is an error, not a no: Ask catches the FormatException and
        // returns an InternalError with its text.
        return Ask(WebMethod.Post, EmailChannel + "/consent", body, data => new ShowOptInConsentResult(
            data.GetNullableBool("ask_consent", null) ?? throw new FormatException("unable to get ask_consent")));
    }

    /// <summary>The prompt for consent stays away for a while.</summary>
    public Task<Result<MessagingError>> SetConsentBackoff(string emailAddress)
    {
        var allowed = CheckAddress(emailAddress);
        // The address is part of the path, so Segment escapes it and then restores the at sign and
        // the plus: x/y+z becomes x%2Fy+z, and the slash can't split the path.
        return allowed
            ? Send(WebMethod.Post, $"{EmailChannel}/address/{Segment(emailAddress)}/backoff", null)
            : Refuse(allowed);
    }

    /// <summary>Opting in also lifts an opt-out from the mails of all games; opting out is for this one only.</summary>
    public Task<Result<MessagingError>> SetOptInStatus(bool optIn, Pid? appAuthPid = null)
    {
        var allowed = ServicesPreconditions.HasUserOrInternalAuth(serviceClient, appAuthPid);
        if (!allowed) return Refuse(allowed);
        // OptOutStatus takes the reverse of optIn. SetOptInStatus(true) sends opt_out 0 for this
        // app and 0 under global; SetOptInStatus(false) sends 1 for this app and nothing under
        // global.
        var status = new OptOutStatus(serviceClient.Settings.CorvaneAppId, !optIn);
        return Send(WebMethod.Post, OptOuts(appAuthPid), new OptOutStatusParams([status]).ToDictionary(!optIn));
    }

    /// <summary>
    /// If the answer has no entry for this app, the result is an InternalError and not a default,
    /// unless a global opt-out has already settled the matter.
    /// </summary>
    public Task<Result<OptInStatusResult, MessagingError>> GetOptInStatus(Pid? appAuthPid = null)
    {
        var allowed = ServicesPreconditions.HasUserOrInternalAuth(serviceClient, appAuthPid);
        return allowed
            ? Ask(WebMethod.Get, OptOuts(appAuthPid), null,
                data => OptInStatusResult.Parse(data, serviceClient.Settings.CorvaneAppId))
            : Refuse<OptInStatusResult>(allowed);
    }

    /// <summary>
    /// Call this only after HasUserOrInternalAuth has passed, since without a player it reads the
    /// session. Reading and writing the status share this path and differ in the web method.
    /// </summary>
    string OptOuts(Pid? player) => $"{EmailChannel}/id/{player ?? serviceClient.Session!.PlayerId}/optouts";

    PreconditionsResult CheckAddress(string emailAddress)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(emailAddress, "emailAddress");
        checks.HasUserOrInternalAuth(serviceClient);
        return checks.AsPreconditionsResult;
    }

    /// <summary>What ordinary addresses are made of stays as it is.</summary>
    static string Segment(string address) => Uri.EscapeDataString(address).Replace("%40", "@").Replace("%2B", "+");

    Task<ServiceClientResult<JsonObject>> Request(WebMethod method, string call, JsonObject? body) =>
        serviceClient.RequestJson(Path(call), method, body).CallbackDisposeRequestOnSuccess();

    /// <summary>
    /// The call starts with the channel: email/consent ends up as messaging/v1/app/, the app id,
    /// then /channel/email/consent.
    /// </summary>
    string Path(string call) => $"messaging/v1/app/{serviceClient.Settings.CorvaneAppId}/channel/{call}";

    /// <summary>
    /// A refusal is a finished task with an error, so callers handle it like a failed request and
    /// need no catch.
    /// </summary>
    static Task<Result<MessagingError>> Refuse(PreconditionsResult failed) =>
        Task.FromResult(Result<MessagingError>.Error(MessagingError.PreconditionFailure, failed.ErrorMessage));

    static Task<Result<T, MessagingError>> Refuse<T>(PreconditionsResult failed) =>
        Task.FromResult(Result<T, MessagingError>.Error(MessagingError.PreconditionFailure, failed.ErrorMessage));

    Task<Result<MessagingError>> Send(WebMethod method, string call, JsonObject? body) =>
        Request(method, call, body).CheckIfResponseSuccessful(MessagingError.Unknown, MessagingError.InternalError);

    /// <summary>For calls whose answer tells something: whatever is wrong with it is an internal error.</summary>
    async Task<Result<T, MessagingError>> Ask<T>(
        WebMethod method, string call, JsonObject? body, Func<JsonObject, T> read)
    {
        // The task is kept because it is awaited twice, first by the check and then for the
        // response. Awaiting it again yields the same result and sends no second request.
        var asking = Request(method, call, body);
        var checkedAnswer = await asking.CheckIfResponseSuccessful(MessagingError.Unknown, MessagingError.InternalError);
        // Only the message survives here. Unlike with Send, a caller can't tell codes such as
        // RequestThrottled apart.
        if (!checkedAnswer.IsSuccessful)
            return Result<T, MessagingError>.Error(MessagingError.InternalError, checkedAnswer.ErrorInfo!.Message);
        // Only FormatException is caught, so a read function has to report unusable data with that
        // type; any other exception reaches the caller through the task.
        try
        {
            var data = (await asking).ResponseValue.GetDictionary("data", null)
                ?? throw new FormatException("unable to parse data");
            return Result<T, MessagingError>.Success(read(data));
        }
        catch (FormatException e)
        {
            return Result<T, MessagingError>.Error(MessagingError.InternalError, e.Message);
        }
    }
}

public sealed class CvkDependencyServicesMessaging
    : Cvk.Dependency<CvkDependencyCorePlatform, CvkDependencyServicesCommon>
{
    /// <summary>
    /// Both dependencies are looked up when the factory runs, not when Init does.
    /// </summary>
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory(init => new MessagingService(init.Get<ServiceClientBase>(), init.Get<DeviceInfoBase>()));
}
