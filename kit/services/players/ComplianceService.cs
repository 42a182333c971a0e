namespace Corvane.Services;

public enum ComplianceServiceErrorCategory { Unknown, Precondition, PlayerDeleted }

/// <summary>What the privacy service had to say against a call. The two codes are those of errors that arise on this side.</summary>
public sealed record ComplianceErrorData(int Code, ComplianceServiceErrorCategory Category, string? Message, string? Details = null)
{
    public const int ClientSideErrorCodeUnknown = 4999;
    public const int ClientSideErrorCodePreconditions = 4998;
}

public sealed record PlayerGeneratePinResponse(int AppId, Pid PlayerId, string Pin);

/// <summary>Issues the PINs with which players open their privacy pages.</summary>
public sealed class ComplianceService(ServiceClientBase serviceClient)
{
    /// <summary>For the signed-in player; only an application names one.</summary>
    public Task<Result<PlayerGeneratePinResponse, ComplianceErrorData>> PlayerGeneratePin(Pid? appAuthPlayerId = null)
    {
        var allowed = ServicesPreconditions.HasUserOrInternalAuth(serviceClient, appAuthPlayerId);
        if (!allowed)
            return Task.FromResult(Fail(new(ComplianceErrorData.ClientSideErrorCodePreconditions, ComplianceServiceErrorCategory.Precondition, "PreconditionFailure", allowed.ErrorMessage)));
        var player = appAuthPlayerId ?? serviceClient.Session!.PlayerId;
        return serviceClient.RequestString($"compliance/v1/apps/{serviceClient.Settings.CorvaneAppId}/players/{player}/pin", WebMethod.Post, "{}").Callback(ended =>
        {
            if (ended.IsCanceled) return Fail(new(ComplianceErrorData.ClientSideErrorCodeUnknown, ComplianceServiceErrorCategory.Unknown, "Task was canceled."));
            if (ended.IsFaulted) return Fail(new(ComplianceErrorData.ClientSideErrorCodeUnknown, ComplianceServiceErrorCategory.Unknown, "Task was faulted."), ended.Exception);
            try
            {
                return Read((JsonObject)Json.Deserialize(ended.Result.Response?.Text)!);
            }
            catch (Exception e)
            {
                return Fail(new(ComplianceErrorData.ClientSideErrorCodeUnknown, ComplianceServiceErrorCategory.Unknown, "The answer is unreadable."), e);
            }
        });
    }

    static Result<PlayerGeneratePinResponse, ComplianceErrorData> Read(JsonObject answer)
    {
        if (answer.GetNullableInt("status_code", null) == 0)
        {
            var data = answer.GetDictionaryOrThrow("data");
            return Result<PlayerGeneratePinResponse, ComplianceErrorData>.Success(
                new(data.GetInt("app_id", 0), new(data.GetLongOrThrow("player_id")), data.GetStringOrThrow("pin")));
        }
        var error = answer.GetDictionaryOrThrow("error_data");
        var category = error.GetString("category", null) == "Compliance.Player.Deleted" ? ComplianceServiceErrorCategory.PlayerDeleted : ComplianceServiceErrorCategory.Unknown;
        return Fail(new(error.GetInt("code", 0), category, error.GetString("message", null), error.GetString("details", null)));
    }

    static Result<PlayerGeneratePinResponse, ComplianceErrorData> Fail(ComplianceErrorData error, Exception? cause = null) =>
        Result<PlayerGeneratePinResponse, ComplianceErrorData>.Error(error, error.Message, exception: cause);
}

/// <summary>Remembers the player's PIN for a week. It opens the player's private data, so it is never written down.</summary>
public sealed class CompliancePinCache(ComplianceService service, ServiceClientBase serviceClient)
{
    static readonly TimeSpan cacheTimeSpanMax = TimeSpan.FromDays(7);

    (Pid Player, string Pin, DateTime Issued)? kept;

    public Task<Result<string, ComplianceErrorData>> Get(Pid? appAuthPlayerId = null)
    {
        if (kept is { } known && known.Player == (appAuthPlayerId ?? serviceClient.Session?.PlayerId) && TimeUtil.CurrentDateTime() < known.Issued + cacheTimeSpanMax)
            return Task.FromResult(Result<string, ComplianceErrorData>.Success(known.Pin));
        return service.PlayerGeneratePin(appAuthPlayerId).CallbackOrForwardErrors(ended => ended.Result.Map(response =>
        {
            kept = (response.PlayerId, response.Pin, TimeUtil.CurrentDateTime());
            return response.Pin;
        }));
    }
}

public static class ComplianceUtils
{
    /// <summary>Where the privacy pages are. Set by the program before the game starts.</summary>
    public static string PortalUrl { get; set; } = "";

    /// <summary>Opens a privacy page already signed in. The address holds the PIN, so it belongs in no log.</summary>
    public static string PortalUrlAutoLogin(string appId, Pid playerId, string pin, string path = "")
    {
        if (path.Length > 0 && !path.StartsWith('/')) path = "/" + path;
        return $"{PortalUrl}/#/app/{appId}/player/{playerId}{path}?playerPin={pin}";
    }
}

public sealed class CvkDependencyServicesCompliance : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(init => new ComplianceService(init.Get<ServiceClientBase>()));
        builder.SetFactory(init => new CompliancePinCache(init.Get<ComplianceService>(), init.Get<ServiceClientBase>()));
    }
}
