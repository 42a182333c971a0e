namespace Pictaro.Solo;

/// <summary>
/// The chips at the top right of the solo screens and popups: the stars, and whatever else is won or spent there.
/// </summary>
public sealed class GameMetaTopBarSoloMode : Component
{
    Amount soloStarBalance = null!;
    Amount? coins, bombs;

    /// <param name="right">Where the last chip ends.</param>
    public static GameMetaTopBarSoloMode Build(INode parent, float right, float y, bool hasCoins = false,
        bool hasBombs = false)
    {
        const float width = 640;
        var chips = parent.Row("TopBar", 14, Alignment.MiddleRight).At(right - width, y, width, 88);
        var stars = chips.Chip("Stars", "star", "").ShowsStars();
        var coins = hasCoins ? chips.Chip("Coins", "coin", "").ShowsCoins() : null;
        var bombs = hasBombs ? chips.Chip("Bombs", "bomb", "").ShowsBombs() : null;
        var bar = chips.Object.Add<GameMetaTopBarSoloMode>();
        (bar.soloStarBalance, bar.coins, bar.bombs) = (stars, coins, bombs);
        stars.Object.Add<ToolTipBinder>().Init<SoloMilestoneSoloStarTooltip>(tip =>
            tip.Init(T("solo_mode_intro_step1"), T("SoloStars")));
        return bar;
    }

    /// <summary>For screens; a popup has to be finished first.</summary>
    public void LeadToShop()
    {
        coins?.Object.Add<CvButton>().OnPointerUpEvent.AddListener(OnAddCoinsClicked);
        bombs?.Object.Add<CvButton>().OnPointerUpEvent.AddListener(OnBombsClicked);
    }

    /// <summary>Where a reward flies to. What has no chip of its own goes to the stars.</summary>
    public Vector2 GetFlyerReference(string currency) => ChipOf(currency).Icon.Box.WorldPosition;

    /// <summary>Lets what the server has granted fly here.</summary>
    public void Collect(IReadOnlyDictionary<string, int> rewards, RewardsMenu from, string realm)
    {
        VFXManager.Instance.PlaySound("earn");
        foreach (var item in from.Items)
        {
            Fly(item);
            CvTrackManager.Instance.LogEconomyTracker(item.RewardAmount, item.RewardKey, null, realm,
                currencyFlow: "free_credit");
        }
        if (rewards.Count > 0) RewardManager.Instance.GrantRewards(rewards, null, realm);
    }

    /// <summary>Each piece is counted as it arrives.</summary>
    void Fly(RewardMenuItem item)
    {
        const float seconds = 3;
        var (currency, amount) = (item.RewardKey, item.RewardAmount);
        var inOnePiece = Math.Max(1, (int)MathF.Ceiling((float)amount / VFXManager.MostFlyers));
        VFXManager.Instance.FlyerSprite(RewardManager.GetValidSpriteKey(currency), amount,
            item.rewardImage.Box.WorldPosition, GetFlyerReference(currency), seconds, OnArrived,
            number: item.rewardText);

        void OnArrived()
        {
            RewardManager.Instance.Arrive(currency, inOnePiece);
            VFXManager.Instance.Land(ChipOf(currency));
        }
    }

    Amount ChipOf(string currency) =>
        currency switch { "Coins" => coins, "Bombs" => bombs, _ => null } ?? soloStarBalance;

    static void OnAddCoinsClicked()
    {
        CvTrackManager.Instance.LogCounter("vqm_resource_bar", 1, "coin", clazz: "click");
        GameStateManager.GoToShop(StoreProductType.COIN);
    }

    static void OnBombsClicked()
    {
        CvTrackManager.Instance.LogCounter("vqm_resource_bar", 1, "bomb", clazz: "click");
        GameStateManager.GoToShop(StoreProductType.BOMB);
    }
}
