namespace Pictaro.Account;

// The ways to the privacy pages. The PIN alone signs the player in there.
public sealed partial class ComplianceManager
{
    bool hasPageOpened;

    public string? Pin { get; private set; }

    static Pid Me => new(LambdaService.PlayerId);
    static string Door => $"{ComplianceUtils.PortalUrl}/#/?app={GameConstants.AppId}";

    /// <summary>Where those who look at a report find its drawing.</summary>
    public static string GetDrawingLink(long playerId, string blobId) =>
        FormattableString.Invariant($"{GameConstants.DrawingToolUrl}{GameConstants.AppId}/{playerId}/{blobId}");

    public string? FetchPin() => Pin;

    /// <summary>None when the server gives none.</summary>
    public async Task<string?> GetPin()
    {
        var issued = await Game.Cvk.CompliancePins.Get();
        Pin = issued.IsSuccessful ? issued.SuccessValue : null;
        return Pin;
    }

    public void OpenGDPRPrivacyPortal() => Open("", "", otherwise: Door);

    public void OpenGDPRAccountDeleteUrl() =>
        Open("/request/delete", $"&locale={LocaleCode}&deleteAccount=true", otherwise: Door);

    public void OpenCCPAPrivacyPortalAsync() => Open("/ccpa", "", otherwise: null);

    /// <summary>With a PIN that counts once: others may find the address in the browser's history.</summary>
    void Open(string page, string query, string? otherwise)
    {
        var asking = Game.Cvk.ComplianceServiceBase.PlayerGeneratePin();
        asking.CallbackOrLogErrors(Log<ComplianceManager>.Instance, "PlayerGeneratePin", ended =>
        {
            var pin = ended.Result.IsSuccessful ? ended.Result.SuccessValue?.Pin : null;
            var address = pin is null
                ? otherwise
                : ComplianceUtils.PortalUrlAutoLogin(GameConstants.AppId, Me.ToString(), pin, page)
                    + query + "&once=true";
            if (address == null) return;
            hasPageOpened = true;
            Engine.OpenAddress(address);
        });
    }
}
