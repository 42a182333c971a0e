namespace Pictaro.Player;

/// <summary>
/// Everything that changes wallet and progress. The server does it by its own rules and tells how it went; the caller
/// shows it. Actions reach the server in the order in which they are started here, and are repeated there until they
/// are answered.
/// </summary>
public sealed partial class PlayerManager
{
    /// <summary>Seconds between two tries to learn what has become of an unsettled action.</summary>
    const float SettlePause = 5;

    /// <summary>The ids of the actions that may have landed or not, by name and parameters.</summary>
    readonly Dictionary<string, string> unsettled = [];

    /// <param name="onRewardsEarned">Called before the task ends, when the player has won something by it.</param>
    public Task<ActionResult> SaveOnDrawParams(GameBlob gameBlob, int categoryId, Action? onRewardsEarned = null) =>
        SaveWord("on_draw", gameBlob, categoryId, onRewardsEarned);

    /// <summary>The drawing was guessed.</summary>
    public Task<ActionResult> SaveOnGuessParams(GameBlob gameBlob, int categoryId, Action? onRewardsEarned = null) =>
        SaveWord("on_guess", gameBlob, categoryId, onRewardsEarned);

    /// <summary>The player has seen how the opponent guessed.</summary>
    public Task<ActionResult> SaveOnPlaybackParams(GameBlob gameBlob) => Step("on_playback", GameAndPlayers(gameBlob));
    public Task<ActionResult> SaveOnGiveUpParams(GameBlob gameBlob) => Step("on_give_up", gameBlob.GameId);
    public Task<ActionResult> SaveOnGameDeleteParams(GameBlob gameBlob) =>
        Act("on_game_delete", GameAndPlayers(gameBlob));

    public Task<ActionResult> SaveOnBombConsumedParams() => Act("on_bomb_consumed");

    /// <summary>Buys a single bomb. It costs more with each one that was used in the same guess.</summary>
    public Task<ActionResult> SaveOnZeroBombPurchaseParams(int bombsUsed) =>
        Act("on_zero_bomb_purchase", Text(bombsUsed));
    public Task<ActionResult> SaveOnWordsRefreshParams() => Act("on_words_refresh");
    public Task<ActionResult> SaveOnSpecialCategorySelectParams() => Act("on_special_category_select");
    public Task<ActionResult> SaveOnHintRevealParams() => Act("on_solo_hint_reveal");
    public Task<ActionResult> SaveOnWordRevealParams() => Act("on_solo_word_reveal");
    public Task<ActionResult> SaveOnFacebookConnectParams(string experimentName) =>
        Act("on_fb_connect", experimentName);

    public Task<ActionResult> SaveOnQuestEventParams(string lambdaFunctionName, params string[] updationParams) =>
        Act(lambdaFunctionName, updationParams);
    public Task<ActionResult> SaveOnSoloModeParams(string lambdaFunctionName, params string[] updationParams) =>
        Act(lambdaFunctionName, updationParams);

    public Task<ActionResult> CreditCoinsPurchased(string productId, string transactionId) =>
        Act("on_purchase/coins", productId, transactionId);
    public Task<ActionResult> CreditBombsPurchased(string productId, string transactionId) =>
        Act("on_purchase/bombs", productId, transactionId);
    public Task<ActionResult> CreditColorPacksPurchased(string productId, string transactionId) =>
        Act("on_purchase/color_packs", productId, transactionId);

    public Task<ActionResult> SaveOnLevelCurveChange() => Act("on_level_curve_change");
    public Task<ActionResult> SaveOnMaxLevelChange() => Act("on_max_level_change");

    /// <param name="loaded">Called when the record has been loaded anew, to show what was won; so with the next
    /// two.</param>
    public Task<ActionResult> VerifyW2ECredit(AdSurfacingPoint point, Credit credit, Action? loaded = null,
        string productID = "")
    {
        string[] proof =
        [
            credit.ProviderPayload ?? "", credit.ProviderPayloadSignature ?? "",
            credit.RewardClaim ?? "", credit.RewardClaimSignature ?? "",
        ];
        var action = "on_rewarded_ad_watched/" + AdManager.GetCreditValidationSubAction(point);
        return ActAndReload(action, loaded, productID == "" ? proof : [.. proof, productID]);
    }

    public Task<ActionResult> SaveOnArtBookCategoryPurchasedParams(int categoryId, int numDays,
        Action? loaded = null) =>
        ActAndReload("on_artbook_category_purchased", loaded, Text(categoryId), Text(numDays));

    public Task<ActionResult> SaveOnArtBookCategorySelectedParams(int categoryId, Action? loaded = null) =>
        ActAndReload("on_artbook_category_selected", loaded, Text(categoryId));

    /// <summary>Progress is only earned: no server takes it from the game, so none is asked.</summary>
    public Task<SecureBlobUpdateType> SaveOnDebugArtBookProgressUpdateParams(string categoryId,
        string purchaseTimestamp, string expiryTimestamp, string currentTier, string currentCredits) =>
        Task.FromResult(SecureBlobUpdateType.INVALID);

    /// <summary>The record has been loaded since this action, and holds all that it has brought.</summary>
    public bool IsInRecord(ActionResult result) => result.Blob != SecurePlayerBlob;

    /// <summary>For what has been paid, and only stands in the record.</summary>
    public async Task LoadSecurePlayerBlobUntilItComes()
    {
        while ((await LoadSecurePlayerBlob()).HasError) await DelayRoutineManager.Instance.Delay(SettlePause);
    }

    async Task<ActionResult> SaveWord(string action, GameBlob game, int categoryId, Action? onRewardsEarned)
    {
        var result = await Step(action,
            [.. GameAndPlayers(game), Text(game.Data.CurrentWordReward), Text(categoryId), Text(
                game.Data.CurrentWordDifficulty)]);
        if (result.Rewards is { Count: > 0 }) onRewardsEarned?.Invoke();
        return result;
    }

    /// <summary>Also an action without an answer may have been paid for, and the record tells.</summary>
    async Task<ActionResult> ActAndReload(string action, Action? loaded, params string[] parameters)
    {
        var result = await Act(action, parameters);
        if (result.Type == SecureBlobUpdateType.SUCCESS)
            _ = Reload().LogIfAnyErrors(Log<PlayerManager>.Instance, action);
        return result;

        // The screen goes on also when the record did not come: the server has done it.
        async Task Reload()
        {
            await LoadSecurePlayerBlob();
            loaded?.Invoke();
        }
    }

    /// <summary>
    /// Its caller gives up when it stays unsettled; then the wallet is brought in step with the server's.
    /// </summary>
    async Task<ActionResult> Act(string action, params string[] parameters)
    {
        var result = await Step(action, parameters);
        if (result.IsUnsettled) _ = Settle().LogIfAnyErrors(Log<PlayerManager>.Instance, action);
        return result;
    }

    async Task Settle()
    {
        while (unsettled.Count > 0 && (await LoadSecurePlayerBlob()).HasError)
            await DelayRoutineManager.Instance.Delay(SettlePause);
    }

    /// <summary>
    /// Its caller takes it again when it stays unsettled, and then gets the first answer with its rewards.
    /// </summary>
    Task<ActionResult> Step(string action, params string[] parameters) => secureWork.Lock(async () =>
    {
        var key = string.Join(',', [action, .. parameters]);
        if (!unsettled.Remove(key, out var id)) id = Guid.NewGuid().ToString("N");
        var result = await LambdaService.Instance.SaveActionParams(SecurePlayerBlob, id, action, parameters);
        if (result.IsUnsettled) unsettled[key] = id;
        return result;
    });

    /// <summary>The game, who created it, and the other player.</summary>
    string[] GameAndPlayers(GameBlob game)
    {
        var creator = game.Data.Creator;
        return [game.GameId, Text(creator), Text(creator == PlayerId ? game.OpponentId : PlayerId)];
    }

    static string Text(long number) => ConvertInvariant.ToString(number);
}
