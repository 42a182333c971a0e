namespace Pictaro.Player;

/// <summary>The colours that the player may draw with, and the packs that they come from.</summary>
public sealed partial class PlayerManager
{
    // EventManager.HasEventColorPackMapping brings the colours of events to the second place
    public IReadOnlyList<Color> ColorList =>
        [.. Secure.Colors.ColorList.Where(color => color.Value.expiryDate < 1 || color.Value.expiryDate > SessionManager.ServerTime).Select(color => color.Key)];

    /// <summary>In seconds; 0 when the product was never bought.</summary>
    public long GetColorProductExpiryTimeStamp(string productID) => Secure.PurchasedProductExpiryTimestamps.GetValueOrDefault(productID) is [var time, ..] ? time : 0;

    /// <summary>What was never bought has not run out either.</summary>
    public bool IsProductExpired(string productID) => GetColorProductExpiryTimeStamp(productID) is not 0 and var time && time < SessionManager.ServerTime;

    public int GetNumTimesProductExpiryExtended(string productID) => Secure.ProductExtensionCountsDict.GetValueOrDefault(productID);
}
