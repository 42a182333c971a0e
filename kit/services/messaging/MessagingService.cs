namespace Corvane.Services;

/// <summary>Errors of all messaging calls. The service's own codes count as negative here.</summary>
public enum MessagingError
{
    Unknown = -1,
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

    /// <summary>Tells where this device gets its push notifications. Without a credential that of the session goes along.</summary>
    public Task<Result<MessagingError>> SavePushNotificationContact(
        PushNotificationPlatform platform, string productId, string token, string locale, Cvid? appAuthTarget = null, string? deviceCredential = null)
    {
        var checks = new MultiPreconditions();
        checks.True(platform != PushNotificationPlatform.Unknown, "Unknown push notification platform");
        checks.NotNullOrEmpty(productId, "productId");
        checks.NotNullOrEmpty(token, "token");
        checks.NotNullOrEmpty(locale, "locale");
        var body = new JsonObject
        {
            ["client_id"] = (int)deviceInfo.ClientId,
            ["device_id"] = deviceInfo.DeviceUniqueIdentifier,
            ["platform"] = platform == PushNotificationPlatform.ApnsSandbox ? "APNS_SANDBOX" : platform.ToString().ToUpperInvariant(),
            ["product_id"] = productId,
            ["token"] = token,
            ["locale"] = locale,
        };
        deviceCredential ??= StringUtil.ToStringInvariant(serviceClient.Session?.DeviceIdentifier);
        if (deviceCredential.Length > 0) body["device_credential"] = deviceCredential;
        return SaveContact(PushNotificationChannel, appAuthTarget, body, checks.AsPreconditionsResult);
    }

    /// <summary>Without a choice the player's earlier one stands.</summary>
    public Task<Result<MessagingError>> SaveEmailContact(string emailAddress, string locale, bool? optedIn, string? ipAddress = null, Cvid? appAuthTarget = null)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(emailAddress, "emailAddress");
        checks.NotNullOrEmpty(locale, "locale");
        var body = new JsonObject { ["email"] = emailAddress, ["locale"] = locale };
        if (optedIn is { } agreed) body["opt_out"] = agreed ? 0 : 1;
        if (ipAddress is not null) body["player_ip"] = ipAddress;
        return SaveContact(EmailChannel, appAuthTarget, body, checks.AsPreconditionsResult);
    }

    Task<Result<MessagingError>> SaveContact(string channel, Cvid? target, JsonObject body, PreconditionsResult isComplete)
    {
        var checks = new MultiPreconditions();
        checks.CheckForFailure(isComplete);
        checks.CheckForFailure(ServicesPreconditions.HasUserOrInternalAuth(serviceClient, target));
        return Send(checks.AsPreconditionsResult, WebMethod.Put, () => $"{channel}/id/{target ?? serviceClient.Session!.Cvid}", body);
    }

    public Task<Result<MessagingError>> SendPushNotification(Pid recipient, PushNotificationParameters parameters) =>
        Send(ServicesPreconditions.HasUserOrInternalAuth(serviceClient), WebMethod.Post, () => $"{PushNotificationChannel}/id/{recipient}/send", parameters.ToDictionary());
    public Task<Result<MessagingError>> SendEmail(Pid recipient, BasicNotificationParameters parameters) =>
        Send(ServicesPreconditions.HasUserOrInternalAuth(serviceClient), WebMethod.Post, () => $"{EmailChannel}/id/{recipient}/send", parameters.ToDictionary());
    public Task<Result<MessagingError>> SendA2U(Pid recipient, BasicNotificationParameters parameters) =>
        Send(ServicesPreconditions.HasUserOrInternalAuth(serviceClient), WebMethod.Post, () => $"{AppToUserChannel}/id/{recipient}/send", parameters.ToDictionary());

    /// <summary>A result for each recipient, in the given order.</summary>
    public Task<Result<Result<MessagingError>[], MessagingError>> SendBatchPushNotification(IEnumerable<KeyValuePair<Pid, PushNotificationParameters>> batch) =>
        SendBatch(PushNotificationChannel, batch.Select(entry => entry.Value.ToDictionary(entry.Key)));
    public Task<Result<Result<MessagingError>[], MessagingError>> SendBatchEmail(IEnumerable<KeyValuePair<Pid, BasicNotificationParameters>> batch) =>
        SendBatch(EmailChannel, batch.Select(entry => entry.Value.ToDictionary(entry.Key)));
    public Task<Result<Result<MessagingError>[], MessagingError>> SendBatchA2U(IEnumerable<KeyValuePair<Pid, BasicNotificationParameters>> batch) =>
        SendBatch(AppToUserChannel, batch.Select(entry => entry.Value.ToDictionary(entry.Key)));

    Task<Result<Result<MessagingError>[], MessagingError>> SendBatch(string channel, IEnumerable<JsonObject> messages)
    {
        var allowed = ServicesPreconditions.HasUserOrInternalAuth(serviceClient);
        if (!allowed) return Task.FromResult(Result<Result<MessagingError>[], MessagingError>.Error(MessagingError.PreconditionFailure, allowed.ErrorMessage));
        return serviceClient.RequestJsonWithString(Path(channel + "/batchsend"), WebMethod.Post, Json.Serialize(messages))
            .ExtractResponse(MessagingError.Unknown, MessagingError.InternalError, answer => answer.GetListOrThrow<JsonObject>("data")
                .Select(entry => entry.GetIntOrThrow("status_code") == 0
                    ? Result<MessagingError>.Success()
                    : Result<MessagingError>.Error(ServiceUtils.GetErrorInfo(entry, MessagingError.Unknown)))
                .ToArray());
    }

    /// <summary>Whether the player of this address is to be asked for consent to mails.</summary>
    public Task<Result<bool, MessagingError>> ShouldShowConsentPrompt(string emailAddress, string? ipAddress = null)
    {
        var body = new JsonObject { ["email"] = emailAddress };
        if (ipAddress is not null) body["player_ip"] = ipAddress;
        return Ask(CheckAddress(emailAddress), WebMethod.Post, () => EmailChannel + "/consent", body,
            data => data.GetNullableBool("ask_consent", null) ?? throw new FormatException("unable to get ask_consent"));
    }

    /// <summary>The prompt for consent stays away for a while.</summary>
    public Task<Result<MessagingError>> SetConsentBackoff(string emailAddress) =>
        Send(CheckAddress(emailAddress), WebMethod.Post, () => $"{EmailChannel}/address/{Uri.EscapeDataString(emailAddress)}/backoff", null);

    /// <summary>Opting in also lifts an opt-out from the mails of all games; opting out is for this one only.</summary>
    public Task<Result<MessagingError>> SetOptInStatus(bool optIn, Pid? appAuthPid = null)
    {
        var optOut = optIn ? 0 : 1;
        var body = new JsonObject { ["apps"] = new List<object?> { new JsonObject { ["app_id"] = serviceClient.Settings.CorvaneAppId, ["opt_out"] = optOut } } };
        if (optIn) body["global"] = new JsonObject { ["opt_out"] = 0 };
        return Send(ServicesPreconditions.HasUserOrInternalAuth(serviceClient, appAuthPid), WebMethod.Post, () => OptOuts(appAuthPid), body);
    }

    public Task<Result<bool, MessagingError>> GetOptInStatus(Pid? appAuthPid = null) =>
        Ask(ServicesPreconditions.HasUserOrInternalAuth(serviceClient, appAuthPid), WebMethod.Get, () => OptOuts(appAuthPid), null, ReadOptIn);

    bool ReadOptIn(JsonObject data)
    {
        var everywhere = data.GetDictionary("global", null) ?? throw new FormatException("unable to parse global");
        if ((everywhere.GetNullableInt("opt_out", null) ?? throw new FormatException("unable to parse opt_out inside global")) == 1) return false;
        var appId = serviceClient.Settings.CorvaneAppId;
        var app = data.GetListOrDefault<JsonObject>("apps").Find(entry => entry.GetString("app_id", null) == appId)
            ?? throw new FormatException($"Didn't find app_id : {appId} in the response.");
        return (app.GetNullableInt("opt_out", null) ?? throw new FormatException($"unable to parse opt_out inside app_id : {appId}")) != 1;
    }

    string OptOuts(Pid? player) => $"{EmailChannel}/id/{player ?? serviceClient.Session!.PlayerId}/optouts";

    PreconditionsResult CheckAddress(string emailAddress)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(emailAddress, "emailAddress");
        checks.CheckForFailure(ServicesPreconditions.HasUserOrInternalAuth(serviceClient));
        return checks.AsPreconditionsResult;
    }

    string Path(string call) => $"messaging/v1/app/{serviceClient.Settings.CorvaneAppId}/channel/{call}";

    /// <summary>The path may need the session, which is only there once the checks have passed.</summary>
    Task<Result<MessagingError>> Send(PreconditionsResult allowed, WebMethod method, Func<string> call, JsonObject? body) => allowed
        ? serviceClient.RequestJson(Path(call()), method, body).CheckIfResponseSuccessful(MessagingError.Unknown, MessagingError.InternalError)
        : Task.FromResult(Result<MessagingError>.Error(MessagingError.PreconditionFailure, allowed.ErrorMessage));

    /// <summary>For calls whose answer tells something: whatever is wrong with it is an internal error.</summary>
    Task<Result<bool, MessagingError>> Ask(PreconditionsResult allowed, WebMethod method, Func<string> call, JsonObject? body, Func<JsonObject, bool> read)
    {
        if (!allowed) return Task.FromResult(Result<bool, MessagingError>.Error(MessagingError.PreconditionFailure, allowed.ErrorMessage));
        var asking = serviceClient.RequestJson(Path(call()), method, body);
        return asking.CheckIfResponseSuccessful(MessagingError.Unknown, MessagingError.InternalError).Callback(ended =>
        {
            if (!ended.Result.IsSuccessful) return Result<bool, MessagingError>.Error(MessagingError.InternalError, ended.Result.ErrorInfo!.Message);
            try
            {
                var data = asking.Result.ResponseValue.GetDictionary("data", null) ?? throw new FormatException("unable to parse data");
                return Result<bool, MessagingError>.Success(read(data));
            }
            catch (FormatException e)
            {
                return Result<bool, MessagingError>.Error(MessagingError.InternalError, e.Message);
            }
        });
    }
}

public sealed class CvkDependencyServicesMessaging : Cvk.Dependency<CvkDependencyCorePlatform, CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory(init => new MessagingService(init.Get<ServiceClientBase>(), init.Get<DeviceInfoBase>()));
}
