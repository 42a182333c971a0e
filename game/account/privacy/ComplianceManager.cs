namespace Pictaro.Account;

public sealed partial class ComplianceManager
{
    /// <summary>Where those who look at a report find its drawing.</summary>
    public static string GetDrawingLink(long playerId, string blobId) =>
        FormattableString.Invariant($"{GameConstants.DrawingToolUrl}{GameConstants.AppId}/{playerId}/{blobId}");
}
