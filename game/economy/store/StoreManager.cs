namespace Pictaro.Economy;

/// <summary>Knows what things cost. The server charges by the same numbers.</summary>
public sealed partial class StoreManager
{
    public static StoreManager Instance => Game.Get<StoreManager>()!;

    /// <summary>Coins for single bombs, which are bought in the middle of a guess.</summary>
    public int BombStartingPrice { get; private set; } = 80;
    public int BombLowerCapPrice { get; private set; } = 80;
    public int BombUpperCapPrice { get; private set; } = 80;
    public int BombPriceDelta { get; private set; } = 80;

    // Joins later: the catalogue of the shop
    public void Initialize() =>
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_BOMB_PRICE, OnOVRABombPriceExpLoaded);

    /// <summary>Each bomb that was bought makes the next one dearer.</summary>
    public int GetBombPrice(int bombsUsed) =>
        Math.Max(BombLowerCapPrice, Math.Min(BombUpperCapPrice, BombStartingPrice + bombsUsed * BombPriceDelta));

    void OnOVRABombPriceExpLoaded(JsonObject variables)
    {
        BombStartingPrice = Utils.GetIntOrDefault(variables, "starting_coin_price", BombStartingPrice);
        BombLowerCapPrice = Utils.GetIntOrDefault(variables, "lower_cap", BombLowerCapPrice);
        BombUpperCapPrice = Utils.GetIntOrDefault(variables, "upper_cap", BombUpperCapPrice);
        BombPriceDelta = Utils.GetIntOrDefault(variables, "delta_step", BombPriceDelta);
    }
}
