namespace Pictaro.Player;

/// <summary>
/// Everything that changes wallet and progress. The server does it by its own rules and tells how it went. Then the
/// record is loaded, which is the wallet: nothing is reckoned here. Actions go out one after the other, and are
/// repeated until they are answered.
/// </summary>
public sealed partial class PlayerManager
{
    /// <summary>What the game hands over by itself once it is paid.</summary>
    public const string BombConsumed = "on_bomb_consumed", SpecialCategorySelected = "on_special_category_select",
        WordsRefreshed = "on_words_refresh", QuestTaskSkipped = "on_quest_task_skip";

    /// <summary>What passes the turn.</summary>
    public const string WordDrawn = "on_draw", WordGuessed = "on_guess";

    /// <summary>May bring the coins of a streak.</summary>
    public const string GuessWatched = "on_playback";

    const string Connected = "on_fb_connect";

    /// <summary>Seconds in which nobody opens the game at another computer and buys the same there.</summary>
    const int Soon = 10;

    /// <summary>For coins. Where no answer has come, <see cref="StillDue"/> looks for them in the wallet.</summary>
    static readonly string[] sales =
        [WordsRefreshed, SpecialCategorySelected, QuestTaskSkipped, .. SoloHelp.All.Select(help => help.Action)];

    /// <summary>An action is on its way. True in a new game when the one before has not heard of its last.</summary>
    static bool isUnderWay;

    /// <param name="onRewardsEarned">Called before the task ends, when the player has won something by it.</param>
    public Task<ActionResult> SaveOnDrawParams(GameBlob gameBlob, int categoryId, Action? onRewardsEarned = null) =>
        SaveWord(WordDrawn, gameBlob, categoryId, onRewardsEarned);

    /// <summary>The drawing was guessed.</summary>
    public Task<ActionResult> SaveOnGuessParams(GameBlob gameBlob, int categoryId, Action? onRewardsEarned = null) =>
        SaveWord(WordGuessed, gameBlob, categoryId, onRewardsEarned);

    /// <summary>The player has seen how the opponent guessed.</summary>
    public Task<ActionResult> SaveOnPlaybackParams(GameBlob gameBlob) =>
        ActFor(TurnOf(gameBlob), GuessWatched, GameAndPlayers(gameBlob));
    public Task<ActionResult> SaveOnGiveUpParams(GameBlob gameBlob) => Act("on_give_up", gameBlob.GameId);
    public Task<ActionResult> SaveOnGameDeleteParams(GameBlob gameBlob) =>
        Act("on_game_delete", GameAndPlayers(gameBlob));

    // A bomb, other words and helps stay paid until OnHandedOver, whatever turn or riddle that happens in.
    public Task<ActionResult> SaveOnBombConsumedParams() => ActFor(OpenAction.Any, BombConsumed);
    public Task<ActionResult> SaveOnWordsRefreshParams(int price) => Buy(price, OpenAction.Any, WordsRefreshed);
    public Task<ActionResult> SaveOnSpecialCategorySelectParams(int price) =>
        Buy(price, OpenAction.Any, SpecialCategorySelected);
    public Task<ActionResult> SaveOnHelpParams(SoloHelp help, int price) => Buy(price, OpenAction.Any, help.Action);
    public Task<ActionResult> SaveOnHintRevealParams(int price) => SaveOnHelpParams(SoloHelp.Hint, price);
    public Task<ActionResult> SaveOnWordRevealParams(int price) => SaveOnHelpParams(SoloHelp.Reveal, price);

    /// <summary>
    /// The player has what he has paid for, and will find it again after any end. Or the turn has passed, and the next
    /// one is to be paid for by itself, whatever time the opponent's game writes into it.
    /// </summary>
    public static void OnHandedOver(string action) => OpenAction.Close(action);

    /// <summary>What he has paid for went with its game, before he could use it. The next one costs nothing.</summary>
    public void OnLost(string action)
    {
        if (OpenAction.Find(action) == null) OpenAction.New(Secure, OpenAction.Paid).Keep(action);
    }

    /// <summary>Buys a single bomb. It costs more with each one that was used in the same guess.</summary>
    public Task<ActionResult> SaveOnZeroBombPurchaseParams(int bombsUsed, int price) =>
        Buy(price, null, "on_zero_bomb_purchase", Text(bombsUsed));

    /// <summary>The reward is open from now on until <see cref="OnConnectRewarded"/>.</summary>
    public void OnConnectPromised(string experimentName) => OpenAction.New(Secure, experimentName).Keep(Connected);

    public Task<ActionResult> SaveOnFacebookConnectParams(string experimentName) =>
        ActFor(experimentName, Connected, experimentName);

    /// <summary>The experiment whose card has promised the reward that the player is still to get.</summary>
    public static string? FindOpenPromise() => OpenAction.Find(Connected)?.Occasion;
    public static void OnConnectRewarded() => OpenAction.Close(Connected);

    public Task<ActionResult> SaveOnQuestEventParams(string lambdaFunctionName, params string[] updationParams) =>
        Act(lambdaFunctionName, updationParams);
    public Task<ActionResult> SaveOnQuestSkipParams(string occasion, TaskType type, int price) =>
        Buy(price, occasion, QuestTaskSkipped, type.ToString());

    /// <summary>
    /// The last star changes the name of the action, but a riddle that was won before it is not won again.
    /// </summary>
    public Task<ActionResult> SaveOnSoloModeParams(string occasion, string lambdaFunctionName) =>
        secureWork.Lock(async () =>
        {
            var open = await OpenAction.Take("riddle", occasion, Secure);
            return await Perform(open with { Id = "riddle " + occasion }, lambdaFunctionName, []);
        });

    public Task<ActionResult> CreditCoinsPurchased(string productId, string transactionId, int price) =>
        Buy(price, null, "on_purchase/coins", productId, transactionId);
    public Task<ActionResult> CreditBombsPurchased(string productId, string transactionId, int price) =>
        Buy(price, null, "on_purchase/bombs", productId, transactionId);
    public Task<ActionResult> CreditColorPacksPurchased(string productId, string transactionId, int price) =>
        Buy(price, null, "on_purchase/color_packs", productId, transactionId);

    public Task<ActionResult> SaveOnLevelCurveChange() => Act("on_level_curve_change");
    public Task<ActionResult> SaveOnMaxLevelChange() => Act("on_max_level_change");

    /// <summary>The film stays open until <see cref="OnFilmRewarded"/>.</summary>
    public Task<ActionResult> VerifyW2ECredit(AdSurfacingPoint point, Credit credit, string productID = "")
    {
        string[] proof =
        [
            credit.ProviderPayload ?? "", credit.ProviderPayloadSignature ?? "",
            credit.RewardClaim ?? "", credit.RewardClaimSignature ?? "",
        ];
        return secureWork.Lock(() => Finish(FilmWatched(point) + productID, credit.ToJSON(), FilmWatched(point),
            productID == "" ? proof : [.. proof, productID]));
    }

    /// <summary>The credit of a film that was watched to its end, and for which the player has got nothing yet.</summary>
    public static Credit? FindOpenFilm(AdSurfacingPoint point, string productID = "") =>
        Credit.CreateFromJSON(OpenAction.Find(FilmWatched(point) + productID)?.Occasion);
    public static void OnFilmRewarded(AdSurfacingPoint point, string productID) =>
        OpenAction.Close(FilmWatched(point) + productID);

    static string FilmWatched(AdSurfacingPoint point) =>
        "on_rewarded_ad_watched/" + AdManager.GetCreditValidationSubAction(point);

    public Task<ActionResult> SaveOnArtBookCategoryPurchasedParams(int categoryId, int numDays, int price) =>
        Buy(price, null, "on_artbook_category_purchased", Text(categoryId), Text(numDays));

    public Task<ActionResult> SaveOnArtBookCategorySelectedParams(int categoryId) =>
        Act("on_artbook_category_selected", Text(categoryId));

    /// <summary>Progress is only earned: no server takes it from the game, so none is asked.</summary>
    public Task<SecureBlobUpdateType> SaveOnDebugArtBookProgressUpdateParams(string categoryId,
        string purchaseTimestamp, string expiryTimestamp, string currentTier, string currentCredits) =>
        Task.FromResult(SecureBlobUpdateType.INVALID);

    /// <summary>The time of the last move changes as soon as the turn has passed.</summary>
    async Task<ActionResult> SaveWord(string action, GameBlob game, int categoryId, Action? onRewardsEarned)
    {
        var result = await ActFor(TurnOf(game), action,
            [.. GameAndPlayers(game), Text(game.Data.CurrentWordReward), Text(categoryId), Text(
                game.Data.CurrentWordDifficulty)]);
        if (result.Rewards is { Count: > 0 }) onRewardsEarned?.Invoke();
        return result;
    }

    static string TurnOf(GameBlob game) => $"{game.GameId} {game.Data.LastMoveTime}";

    Task<ActionResult> Act(string action, params string[] parameters) =>
        secureWork.Lock(() => Perform(OpenAction.New(Secure), action, parameters));

    /// <summary>For an action that the game finishes by itself.</summary>
    Task<ActionResult> ActFor(string occasion, string action, params string[] parameters) =>
        secureWork.Lock(() => Finish(action, occasion, action, parameters));

    /// <summary>
    /// The player pays what he has read. Where it costs something else by now he is asked again, if he is still there,
    /// and nothing is taken until he agrees.
    /// </summary>
    /// <param name="occasion">None when the game has nothing to hand over for it.</param>
    async Task<ActionResult> Buy(int price, string? occasion, string action, params string[] parameters)
    {
        var place = GameStateManager.Instance.CurrentState();
        while (true)
        {
            var (version, start) = (SecurePlayerBlob.Cas, PXTimeUtil.SystemTimeInSeconds);
            var result = await secureWork.Lock(() => Pay(price, occasion, action, parameters));
            // The wallet here lacked what he had done elsewhere before the click. Now it is up to date.
            if (result.Type == SecureBlobUpdateType.INVALID && SecurePlayerBlob.Cas != version
                && PXTimeUtil.SecondsSince(start) <= Soon) continue;
            var isToAsk = result.Type == SecureBlobUpdateType.OTHER_PRICE
                && GameStateManager.Instance.CurrentState() == place;
            if (!isToAsk || !await PriceChangedPopup.Ask(result.NewPrice)) return result;
            price = result.NewPrice;
        }
    }

    async Task<ActionResult> Pay(int price, string? occasion, string action, string[] parameters)
    {
        // What was still on its way when the player agreed has been paid first, and may have left too little.
        if (Coins < StillDue(price, action, occasion ?? OpenAction.Any))
            return new(SecureBlobUpdateType.INVALID, new(), null);
        return occasion == null
            ? await Perform(OpenAction.New(Secure), action, parameters, price)
            : await Finish(action, occasion, action, parameters, price);
    }

    /// <param name="name">Under which it is open: a film is so for each product by itself.</param>
    async Task<ActionResult> Finish(
        string name, string occasion, string action, string[] parameters, int? price = null)
    {
        if (OpenAction.Find(name) is { IsPaid: true } paid)
            return new(SecureBlobUpdateType.SUCCESS, new(), null) { Before = paid.Before, IsInRecord = true };
        var open = await OpenAction.Take(name, occasion, Secure);
        var result = await Perform(open, action, parameters, price);
        if (result.Type is SecureBlobUpdateType.INVALID or SecureBlobUpdateType.OTHER_PRICE) OpenAction.Close(name);
        else if (result.IsAccepted && occasion == OpenAction.Any)
            (open with { Occasion = OpenAction.Paid }).Keep(name);
        return result;
    }

    async Task<ActionResult> Perform(OpenAction open, string action, string[] parameters, int? price = null)
    {
        var (version, lambda) = (SecurePlayerBlob.Cas, LambdaService.Instance);
        var unpaid = FindUnpaid(but: open.Id);
        isUnderWay = true;
        var result = price is { } seen
            ? await lambda.Buy(SecurePlayerBlob, open.Id, seen, action, parameters)
            : await lambda.SaveActionParams(SecurePlayerBlob, open.Id, action, parameters);
        isUnderWay = false;
        var loaded = result.Outcome.HasError
            ? await LoadWallet()
            : await NetworkManager.Instance.AskUntilAnswered(LoadWallet, record => !record.HasError);
        var isLoaded = !loaded.HasError;
        // The player does not wait for it any longer, but the wallet must not stay short.
        if (!isLoaded) NetworkManager.Instance.TryLater(LoadLater);
        // What is missing since then has gone for this.
        else foreach (var (name, sale) in unpaid) (sale with { Before = Secure }).Keep(name);
        return result with
        {
            Before = open.Before,
            IsInRecord = isLoaded,
            HasLanded = isLoaded && result.Outcome.IsUnanswered && SecurePlayerBlob.Cas != version,
        };
    }

    /// <summary>What has gone out, and has taken no coins until now.</summary>
    (string Name, OpenAction Sale)[] FindUnpaid(string but) =>
    [
        .. from name in sales
        let sale = OpenAction.Find(name)
        where sale is { IsPaid: false } && sale.Id != but && Coins >= sale.Before.Coins.Count
        select (name, sale),
    ];

    async Task<SecurePlayerBlob> LoadWallet()
    {
        var loaded = await BlobManager.LoadSecurePlayerBlob(Pid);
        if (loaded.HasError) return loaded;
        SecurePlayerBlob = loaded;
        // It may reach the server only now.
        if (isUnderWay) EventManager.WhenInGame(() => NetworkManager.Instance.TryLater(LoadLater));
        isUnderWay = false;
        return loaded;
    }

    void LoadLater()
    {
        LoadSecurePlayerBlob().Callback(loaded =>
        {
            if (loaded.Result.HasError) NetworkManager.Instance.TryLater(LoadLater);
        });
    }

    /// <summary>The game, who created it, and the other player.</summary>
    string[] GameAndPlayers(GameBlob game)
    {
        var creator = game.Data.Creator;
        return [game.GameId, Text(creator), Text(creator == PlayerId ? game.OpponentId : PlayerId)];
    }

    static string Text(long number) => ConvertInvariant.ToString(number);
}
