namespace Pictaro.Player;

/// <summary>The colours that the player may draw with, and the packs that they come from.</summary>
public sealed partial class PlayerManager
{
    /// <summary>Those of events come second, right behind the first one.</summary>
    public IReadOnlyList<Color> ColorList
    {
        get
        {
            var colors = new List<Color>();
            foreach (var (color, properties) in Secure.Colors.ColorList)
            {
                if (properties.expiryDate > 0 && properties.expiryDate <= SessionManager.ServerTime) continue;
                var isOfEvent =
                    StoreManager.Instance.EventPacks.HasEventColorPackMapping(ColorTypeConverter.ToRGBHex(color));
                colors.Insert(isOfEvent ? Math.Min(1, colors.Count) : colors.Count, color);
            }
            return colors;
        }
    }

    /// <summary>In seconds; 0 when the product was never bought.</summary>
    public long GetColorProductExpiryTimeStamp(string productID) =>
        Secure.PurchasedProductExpiryTimestamps.GetValueOrDefault(productID) is [var time, ..] ? time : 0;

    /// <summary>What was never bought has not run out either.</summary>
    public bool IsProductExpired(string productID) =>
        GetColorProductExpiryTimeStamp(productID) is not 0 and var time && time < SessionManager.ServerTime;

    public int GetNumTimesProductExpiryExtended(string productID) =>
        Secure.ProductExtensionCountsDict.GetValueOrDefault(productID);
}
