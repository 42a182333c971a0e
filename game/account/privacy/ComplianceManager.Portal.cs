namespace Pictaro.Account;

// The ways to the privacy pages. The PIN alone signs the player in there.
public sealed partial class ComplianceManager
{
    const long PinLife = 7 * 86400;

    public string? Pin { get; private set; }

    static Pid Me => new(LambdaService.PlayerId);
    static string Door => $"{ComplianceUtils.PortalUrl}/#/?app={GameConstants.AppId}";

    /// <summary>Where those who look at a report find its drawing.</summary>
    public static string GetDrawingLink(long playerId, string blobId) =>
        FormattableString.Invariant($"{GameConstants.DrawingToolUrl}{GameConstants.AppId}/{playerId}/{blobId}");

    public string? FetchPin() => Pin;

    /// <summary>None when there is none yet and the server gives none.</summary>
    public async Task<string?> GetPin()
    {
        var preferences = Game.Cvk.Preferences;
        var key = $"gdpr_{GameConstants.AppId}_{Me}_compliance_pin";
        var timeKey = key + "_timestamp";
        if (preferences.HasKey(key) && preferences.HasKey(timeKey))
        {
            Engine.Log(LogKind.Info, "================== cached pin found, checking if expired");
            if (preferences.GetLong(timeKey) + PinLife > PXTimeUtil.SystemTimeInSeconds)
            {
                Engine.Log(LogKind.Info, "================== non-expired pin, recovering");
                Pin = preferences.GetString(key);
            }
        }
        if (!string.IsNullOrEmpty(Pin)) return Pin;
        var issued = await Game.Cvk.Compliance.PlayerGeneratePin();
        if (!issued.IsSuccessful) return null;
        preferences.SetString(key, Pin = issued.SuccessValue!.Pin);
        preferences.SetLong(timeKey, PXTimeUtil.SystemTimeInSeconds);
        preferences.Save();
        return Pin;
    }

    public void OpenGDPRPrivacyPortal() => Open("", "", otherwise: Door);

    public void OpenGDPRAccountDeleteUrl() =>
        Open("/request/delete", $"&locale={LocaleCode}&deleteAccount=true", otherwise: Door);

    public void OpenCCPAPrivacyPortalAsync() => Open("/ccpa", "", otherwise: null);

    void Open(string page, string query, string? otherwise) =>
        GetPin().CallbackOrLogErrors(Log<ComplianceManager>.Instance, "GetPin", ended =>
        {
            var address = ended.Result is { } pin
                ? ComplianceUtils.PortalUrlAutoLogin(GameConstants.AppId, Me.ToString(), pin, page) + query
                : otherwise;
            if (address != null) Engine.OpenAddress(address);
        });
}
