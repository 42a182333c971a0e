namespace Corvane.Services;

/// <summary>Issues the PINs with which players open their privacy pages.</summary>
public sealed class ComplianceService(ServiceClientBase serviceClient)
{
    /// <summary>For the signed-in player; only an application names one.</summary>
    public Task<Result<PlayerGeneratePinResponse, ComplianceErrorData>> PlayerGeneratePin(Pid? appAuthPlayerId = null)
    {
        var allowed = ServicesPreconditions.HasUserOrInternalAuth(serviceClient, appAuthPlayerId);
        if (!allowed) return ComplianceServiceUtils.Refuse<PlayerGeneratePinResponse>(allowed);
        var player = appAuthPlayerId ?? serviceClient.Session!.PlayerId;
        var path = $"compliance/v1/apps/{serviceClient.Settings.CorvaneAppId}/players/{player}/pin";
        var asking = serviceClient.RequestString(path, WebMethod.Post, "{}").CallbackDisposeRequestOnSuccess();
        return ComplianceServiceUtils.ParseComplianceResponse(
            asking, reader => PlayerGeneratePinResponse.Parse(reader));
    }
}

/// <summary>
/// Remembers the player's PIN for a week. It opens the player's private data, so it is never written down.
/// </summary>
public sealed class CompliancePinCache(ComplianceService service, ServiceClientBase serviceClient)
{
    static readonly TimeSpan cacheTimeSpanMax = TimeSpan.FromDays(7);

    (Pid Player, string Pin, DateTime Issued)? kept;

    public Task<Result<string, ComplianceErrorData>> Get(Pid? appAuthPlayerId = null)
    {
        var allowed = ServicesPreconditions.HasUserOrInternalAuth(serviceClient, appAuthPlayerId);
        if (!allowed) return ComplianceServiceUtils.Refuse<string>(allowed);
        if (kept is { } known && known.Player == (appAuthPlayerId ?? serviceClient.Session?.PlayerId)
            && TimeUtil.CurrentDateTime() < known.Issued + cacheTimeSpanMax)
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
    public static string PortalUrlAutoLogin(string appId, string playerId, string pin, string? path = null)
    {
        if (!string.IsNullOrEmpty(path) && !path.StartsWith('/')) path = "/" + path;
        return $"{PortalUrl}/#/app/{appId}/player/{playerId}{path}?playerPin={pin}";
    }

    public static string PortalUrlAutoLogin(int appId, Pid playerId, string pin, string? path = null) =>
        PortalUrlAutoLogin(StringUtil.ToStringInvariant(appId), playerId.ToString(), pin, path);
}

public sealed class CvkDependencyServicesCompliance : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(init => new ComplianceService(init.Get<ServiceClientBase>()));
        builder.SetFactory(
            init => new CompliancePinCache(init.Get<ComplianceService>(), init.Get<ServiceClientBase>()));
    }
}
