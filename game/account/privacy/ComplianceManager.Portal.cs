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

    void Open(string page, string query, string? otherwise) =>
        GetPin().CallbackOrLogErrors(Log<ComplianceManager>.Instance, "GetPin", ended =>
        {
            var address = ended.Result is { } pin
                ? ComplianceUtils.PortalUrlAutoLogin(GameConstants.AppId, Me.ToString(), pin, page) + query
                : otherwise;
            if (address == null) return;
            hasPageOpened = true;
            Engine.OpenAddress(address);
        });
}
