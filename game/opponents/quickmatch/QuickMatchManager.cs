/*
 * Runs the player's search for a new game, from the waiting popup to the opened game.
 * SearchForQuickMatch starts Search and shows the "not found" popup when it yields false or fails.
 * Search first decides by tutorial state and chance between the game pool, where a seat is claimed
 * through GameAssignmentHandler, and the player pool, whose sources are tried in a configured
 * order. An empty game pool leads on to the player pool, while a pool whose games all escape the
 * player leads to a bot. CreateGameClones supplies the other side by filling the pools. Initialize
 * has to come first, since both entry points do nothing useful until a parameter group has been
 * read.
 */
namespace Pictaro.Opponents;

/// <summary>
/// Finds somebody new to play with: a drawing that waits for anybody to guess it, a player who looks for a game or has
/// just been seen, or a bot. Chance decides whether drawings or players are looked for first.
/// </summary>
public sealed class QuickMatchManager : ITagLogger
{
    const GameSource Source = GameSource.QUICKMATCH;
    /// <summary>
    /// Ready is one key for searching, sorting, setting and clearing, so a change here must suit
    /// the documents already stored.
    /// </summary>
    const string Ready = "quickMatchReadyTimestamp", Searching = "finding_player";

    readonly QuickMatchParams quickMatchParams = new();

    /// <summary>There is no quick match before an experiment has said something about it.</summary>
    bool isSetUp;

    public static QuickMatchManager Instance => Game.Get<QuickMatchManager>();

    public bool Enabled => isSetUp && Master.QuickMatchFeatureEnabled;

    QuickMatchMasterParams Master => quickMatchParams.QuickMatchMasterParams;
    QuickMatchPlayerPoolParams Players => quickMatchParams.QuickMatchPlayerPoolParams;
    QuickMatchGamePoolParams Games => quickMatchParams.QuickMatchGamePoolParams;

    /// <summary>
    /// Any one of the three groups is enough to set isSetUp; a group not yet read works with its
    /// defaults.
    /// </summary>
    public void Initialize()
    {
        Use(OVRAExperimentName.NEW_PX_QUICK_MATCH_MASTER, Master.ParseFromOVRA);
        Use(OVRAExperimentName.NEW_PX_QUICK_MATCH_PLAYER_POOL, Players.ParseFromOVRA);
        Use(OVRAExperimentName.NEW_PX_QUICK_MATCH_GAME_POOL, Games.ParseFromOVRA);

        void Use(OVRAExperimentName name, Action<ExperimentVariables> parse) =>
            OvraManager.Instance.UseVariables(name, variables =>
            {
                parse(variables);
                isSetUp = true;
            });
    }

    /// <summary>Leads the player into the first turn of a new game, or says that there is nobody.</summary>
    public void SearchForQuickMatch()
    {
        // Counted before the search begins, so the label tells whether quick match is enabled, not
        // whether somebody was found.
        if (!FTUEManager.Instance.CheckFTUECompleted("drawing_ftue"))
            CvTrackManager.Instance.LogCounter("tutorial", 1, "step_7", Enabled ? "match_found" : "match_not_found");
        if (!Enabled)
        {
            ShowPlayerNotAvailableUI();
            return;
        }
        PopupManager.Instance.Show(Searching);
        Log("0-0 Entering quick match flow");
        Search().Callback(search =>
        {
            if (search.Exception is { } error)
                Log<QuickMatchManager>.Error(error, "The search for an opponent has failed.");
            // A failed or cancelled search ends for the player like one that found nobody, so the
            // waiting popup never stays behind after an error.
            if (search is not { IsCompletedSuccessfully: true, Result: true }) ShowPlayerNotAvailableUI();
        });
    }

    /// <summary>Offers the first drawing of a new game to others as well.</summary>
    public void CreateGameClones(GameBlob gameblob, DrawingBlob drawingBlob)
    {
        // Asks for isSetUp and not Enabled: clones are offered even while the feature flag is off,
        // and the auto start pool is filled here too.
        if (!isSetUp) return;
        if (Games.NumQuickMatchGameClones > 0)
            Offer(GamePool.QuickMatch, "quick match")
                .LogIfAnyErrors(Log<QuickMatchManager>.Instance, "CreateGameClones");
        if (Games.NumAutoStartGameClones > 0)
            Offer(GamePool.AutoStart, "auto start").LogIfAnyErrors(Log<QuickMatchManager>.Instance, "CreateGameClones");

        // Runs once for each pool, so each gets a clone of its own, and a claim in one pool leaves
        // the other's game free. Nobody awaits it; errors only reach the log.
        async Task Offer(GamePool pool, string purpose)
        {
            // With the default window of 86400 this passes 172800 seconds, twice as far as the
            // pool search looks back.
            var clone = await GameManager.Instance.CreateGameClone(
                gameblob, drawingBlob, 2 * Games.GamePoolWindow, this);
            // A clone that was not saved must not be offered, or the drawer's document would name
            // a game that claimants cannot load.
            if (clone is not { GameBlob: { } game, IsGameBlobSaveError: false }) return;
            Log($"0-0 Pushing game clone game ID for {purpose} into game pool : {game.GameId}");
            await pool.Offer(game.GameId);
        }
    }

    public void Log(string tag, string message)
    {
        if (Master.LogsEnabled) Engine.Log(LogKind.Info, $"{tag} : {message}");
    }

    void Log(string message) => Log(Source.ToString(), message);

    /// <summary>True when a game is on its way.</summary>
    async Task<bool> Search()
    {
        if (!Games.GamePoolEnabled || !ShouldSearchGamePool()) return await SearchForOpponents(isFallback: false);
        Log("1-1 Entering game pool flow");
        var drawers = await GamePool.QuickMatch.Find(
            Games.GamePoolWindow, Master.OpponentCheckCount, Games.GamePoolSortOrder);
        if (drawers.Count == 0) return await SearchForOpponents(isFallback: true);
        // Candidates are tried in the order of the pool until a claim succeeds. With three
        // drawers, of whom the first has lost his game to somebody else, the second is tried next.
        foreach (var (index, drawer) in drawers.Index())
        {
            var gameId = drawer.QuickMatchGameID;
            Log($"{(index == 0 ? "1-2" : "1-5")} Fetching game clone {index} {gameId} from game pool");
            if (!await GameAssignmentHandler.Instance.AssignCurrentPlayerToGame(gameId, drawer, Source)) continue;
            PopupManager.Instance.CloseActivePopup(Searching);
            Log($"1-5 Assignment complete for game clone {gameId} from game pool");
            GameManager.Instance.StartYourTurnGame(gameId, drawer.PlayerID, drawer.ShownName, Source.ToString());
            return true;
        }
        // Others were faster. The player gets a drawing all the same.
        var isStarted = StartBotGame(isBotInitiated: true);
        Log(isStarted ? "1-6 Created bot initiated bot game" : "1-6 No players found");
        return isStarted;
    }

    /// <summary>A new player draws first: the tutorials begin with that.</summary>
    bool ShouldSearchGamePool()
    {
        var tutorials = FTUEManager.Instance;
        if (!tutorials.CheckFTUECompleted("drawing_ftue") || tutorials.IsFTUEActive("art_book_start_game"))
            return false;
        // A ratio of 0.3 gives 70, and Next yields 0 to 99, so 70 of 100 searches look for
        // drawings. A ratio of 1 gives 0 and rules them out; 0 gives 100 and lets every search
        // through.
        return Random.Shared.Next(100) < MathF.Round((1 - Master.DrawGuessRatio) * 100);
    }

    async Task<bool> SearchForOpponents(bool isFallback)
    {
        Log("2-1 Entering player pool flow");
        (int Order, Func<Task<bool>> Search)[] all =
        [
            (Players.BotOrder, SearchForBotPlayers),
            (Players.QuickMatchOrder, SearchForQuickMatchReadyPlayers),
            (Players.OnlineOrder, SearchForLastOnlinePlayers),
        ];
        // The sort is stable, so sources with equal numbers keep the order of the table above.
        // With the defaults 1, 2, 3 the bot comes first, and players are looked for only if no bot
        // game starts.
        var sources = all.Where(source => source.Order > 0).OrderBy(source => source.Order).ToList();
        foreach (var (_, search) in sources)
        {
            Log("2-2 Player search : " + search.Method.Name);
            if (await search()) return true;
        }
        if (sources.Count > 0 || isFallback) UpdatePlayerAsQuickMatchReady();
        // The last source is recognised by its number, not its method. The defaults end with 3,
        // which is not BotOrder, and log "2-4"; with the bot as the only source it is "2-3".
        Log(sources switch
        {
            [] when isFallback => "1-6 No players found",
            [.., var last] when last.Order == Players.BotOrder => "2-3 No players found",
            _ => "2-4 No players found",
        });
        return false;
    }

    Task<bool> SearchForBotPlayers()
    {
        var isStarted = StartBotGame(isBotInitiated: false);
        if (isStarted) Log("2-3 Bot game created");
        return Task.FromResult(isStarted);
    }

    /// <summary>Whoever has had to make do with a bot is found by the next person who searches.</summary>
    static bool StartBotGame(bool isBotInitiated)
    {
        // Clones are made only when the bot has not initiated the game. The player is marked as
        // ready below whether or not a game has started.
        var isStarted = BotManager.Instance.StartGame(isBotInitiated, createGameClones: !isBotInitiated, Source);
        UpdatePlayerAsQuickMatchReady();
        return isStarted;
    }

    Task<bool> SearchForQuickMatchReadyPlayers() =>
        SearchForPlayers(Ready, Players.QuickMatchClickWindow, sortField: Ready, limitedField: "numOfActiveTurns");

    Task<bool> SearchForLastOnlinePlayers() =>
        SearchForPlayers("lastUpdatedTimestamp", Players.OnlineWindow, sortField: "randomMatchAcceptanceRate");

    /// <summary>
    /// Avoided players are dropped only after the finder has answered. If it returns three
    /// candidates and all are avoided, the result is false, with no second query. The block lists
    /// are loaded before the avoided ids are read.
    /// </summary>
    async Task<bool> SearchForPlayers(string timestamp, int window, string sortField, string limitedField = "")
    {
        var finder = FinderManager.Instance;
        var found = await finder.FindQuickMatchReadyPlayers(
            timestamp, window, Master.OpponentCheckCount, sortField, "desc", limitedField, Players.ActiveTurnsLimit);
        await FriendManager.Instance.LoadBlockLists();
        var avoided = finder.GetAvoidedPlayerIds().ToHashSet();
        if (found.SuccessOrDefault()?.Find(player => !avoided.Contains(player.PlayerID)) is not { } opponent)
            return false;
        // True means that the game is being opened; Start may still be running.
        CreateGameWithOpponent(opponent);
        return true;
    }

    void CreateGameWithOpponent(PlayerProfileDocument opponent)
    {
        var name = opponent.ShownName;
        PopupManager.Instance.CloseActivePopup(Searching);
        GameManager.ShowStarting(opponent.PlayerID, name, Source.ToString());
        Log("2-3 Creating match with " + name);
        // What is drawn for a friend is for nobody else.
        var isFriend = FriendManager.Instance.GetLocalFacebookFriendCachedName(opponent.PlayerID) is { Length: > 0 };
        GameManager.Instance.Open(opponent.PlayerID, name, Start, createGameClones: !isFriend);

        async Task<ActiveGameInfo?> Start()
        {
            var info = await GameManager.Instance.StartGame(
                opponent.PlayerID, createNewGame: true, GameType.REGULAR, Source);
            // Without a game blob the opponent stays in the pool. The removal is not awaited, so
            // the player's own start does not wait for it.
            if (info?.GameBlob is { } game)
                _ = TakeOutOfPlayerPool(opponent.PlayerID, game.GameId)
                    .LogIfAnyErrors(Log<QuickMatchManager>.Instance, "LoadOpponentFinderDoc");
            return info;
        }
    }

    /// <summary>He has found somebody now.</summary>
    async Task TakeOutOfPlayerPool(long opponentId, string gameId)
    {
        // Works on a freshly loaded document and gives up without one. A failed update is tried
        // once more, and the opponent is told to reload either way.
        var finder = FinderManager.Instance;
        if ((await finder.LoadPlayerDocument(opponentId, getUpdatedDoc: true)).SuccessOrDefault() is not { } opponent)
            return;
        Log("2-3 Opponent doc loaded for quick match ineligibility update " + opponent.PlayerName);
        if (!await finder.UpdateOtherPlayerDocument(opponent, new() { [Ready] = 0 }, this, Source))
        {
            Log($"0-0 Retrying player pool update for opponent {opponent.PlayerName} retryCount : 1");
            await finder.UpdateOtherPlayerDocument(opponent, new() { [Ready] = 0 });
        }
        Log("2-3 Forcing opponent to update his finder doc " + opponent.PlayerName);
        await ConversationManager.Instance.Tell(
            gameId, [new(LambdaService.PlayerId), new(opponentId)], MessageType.ReloadSelfFinderDoc);
    }

    static void UpdatePlayerAsQuickMatchReady() => FinderManager.Instance
        .UpdateSelfPlayerDocument(new() { [Ready] = PXTimeUtil.SystemTimeInSeconds })
        .LogIfAnyErrors(Log<QuickMatchManager>.Instance, "UpdatePlayerAsQuickMatchReady");

    /// <summary>
    /// Also called when quick match is disabled, before the searching popup was ever shown.
    /// </summary>
    static void ShowPlayerNotAvailableUI()
    {
        PopupManager.Instance.CloseActivePopup(Searching);
        PopupManager.Instance.Show("quickmatch_player_not_found");
    }
}
