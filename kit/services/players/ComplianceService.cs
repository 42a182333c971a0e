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

/// <summary>Remembers each player's PIN for a week, also after the program has ended.</summary>
public sealed class CompliancePinCache(
    PreferencesBase preferences, ComplianceService service, ServiceClientBase serviceClient)
{
    static readonly TimeSpan cacheTimeSpanMax = TimeSpan.FromDays(7);

    public async Task<Result<string, ComplianceErrorData>> Get(Pid? appAuthPlayerId = null)
    {
        var allowed = ServicesPreconditions.HasUserOrInternalAuth(serviceClient, appAuthPlayerId);
        if (!allowed) return await ComplianceServiceUtils.Refuse<string>(allowed);
        var player = appAuthPlayerId ?? serviceClient.Session!.PlayerId;
        var key = $"compliance_pin_{serviceClient.Settings.CorvaneAppId}_{player}";
        var timeKey = key + "_timestamp";
        if (preferences.HasKey(key) && IsFresh(preferences.GetLong(timeKey)))
            return Result<string, ComplianceErrorData>.Success(preferences.GetString(key));
        return (await service.PlayerGeneratePin(appAuthPlayerId)).Map(response =>
        {
            preferences.SetString(key, response.Pin);
            preferences.SetLong(timeKey, TimeUtil.CurrentTimestamp());
            preferences.Save();
            return response.Pin;
        });
    }

    /// <summary>A PIN from the future was issued before the clock was set back, nobody knows when.</summary>
    static bool IsFresh(long issued)
    {
        var age = TimeUtil.CurrentDateTime() - TimeUtil.TimestampToDateTime(issued);
        return age >= TimeSpan.Zero && age < cacheTimeSpanMax;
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
        builder.SetFactory(init => new CompliancePinCache(
            init.Get<PreferencesBase>(), init.Get<ComplianceService>(), init.Get<ServiceClientBase>()));
    }
}
