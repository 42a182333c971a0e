/*
 * Starts games on the player's behalf, some shown at once and some reserved until their notice is
 * due. Initialize takes in the two experiments' variables through callbacks, ties the notices to
 * their games and starts a routine that waits for home. From there GiveGames runs the reserved way
 * to its end and then the immediate one. Both look in the pool with SearchPool and ClaimNext and
 * fall back on CreateAutoStartBotGame. They share the set of tried games and the settings, and a
 * way runs only once its experiment has loaded.
 */
namespace Pictaro.Opponents;

/// <summary>
/// Gives the player games without being asked, once in each session: one at once when he has little to do, and some
/// that are held back for when he has been away. Each is a drawing of the pool, or else that of a bot.
/// </summary>
public sealed partial class AutoStartManager : ITagLogger
{
    const GameSource Dx = GameSource.DX_AUTOSTART, Turns = GameSource.TURNS_AUTOSTART;

    /// <summary>
    /// Holds usable defaults until a callback parses the variables into it. HasEnoughToPlay reads
    /// the turns threshold for both ways, so the reserved way goes by the default of 3 while the
    /// turns experiment has not loaded.
    /// </summary>
    readonly AutoStartParams autoStartParams = new();

    /// <summary>A game of the pool is tried once, by whichever of the two ways comes first.</summary>
    readonly HashSet<string> assignmentPendingGames = [];
    /// <summary>
    /// The first two are set after parsing, so a true flag means that the settings are complete.
    /// GiveGames does not wait for them: a way whose flag is still false when its turn comes is
    /// passed over.
    /// </summary>
    bool isDxAutoStartExperimentLoaded, isTurnsAutoStartExperimentLoaded, hasLooked;

    public static AutoStartManager Instance => Game.Get<AutoStartManager>();

    static PlayerManager Player => PlayerManager.Instance;
    static GameManager Games => GameManager.Instance;

    /// <summary>The player may be given a game at any moment. Until then nobody can say that he has none.</summary>
    public bool IsLooking =>
        !hasLooked && !Renewal.IsPlayerGone && isTurnsAutoStartExperimentLoaded
            && autoStartParams.TurnsAutoStartParams.Enabled && Player.IsAutoStartEnabledByUX;

    public void Initialize()
    {
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_DX_AUTOSTART, variables =>
        {
            autoStartParams.DxAutoStartParams.ParseFromOVRA(variables);
            isDxAutoStartExperimentLoaded = true;
        });
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_TURNS_AUTOSTART, variables =>
        {
            autoStartParams.TurnsAutoStartParams.ParseFromOVRA(variables);
            isTurnsAutoStartExperimentLoaded = true;
        });
        var notices = LocalNotificationManager.Instance;
        notices.SetPromise(LocalNotificationID.DX_AUTOSTART_LN, BringUp);
        // The extra data is the game's id, given when the notice was scheduled. The lambda reads
        // it at the click, since nothing has been clicked yet when this is registered.
        notices.SetCallbackForAppResumeOnLNClick(
            LocalNotificationID.DX_AUTOSTART_LN, _ => InitiateDeepLinkGameFlow(notices.ClickedLNExtraData));
        Renewal.WhenPlayerIsThere(() => DelayRoutineManager.Instance.StartRoutine(StartAutoStartFlow()));
    }

    /// <summary>The player's own switch. Switching on starts nothing before the next session.</summary>
    public void OnAutoStartUXToggleClicked(bool state)
    {
        if (!state)
        {
            Log(Dx, "Deleting reserved games");
            // ReservedGames builds a new list, so the deletions can change the cache without
            // disturbing this loop.
            foreach (var game in ReservedGames()) Discard(game.GameId);
            Log(Dx, "Unscheduling LNs");
            LocalNotificationManager.Instance.UnscheduleLocalNotification(LocalNotificationID.DX_AUTOSTART_LN);
            Player.ClearPersistentAutoStartDataList();
        }
        Player.SetAutoStartEnabledbyUX(state);
    }

    public void Log(string tag, string message)
    {
        // Any tag but the first counts as the turns way. Messages sent before the matching
        // experiment has loaded are dropped.
        var isWanted = tag == nameof(GameSource.DX_AUTOSTART)
            ? isDxAutoStartExperimentLoaded && autoStartParams.DxAutoStartParams.LogsEnabled
            : isTurnsAutoStartExperimentLoaded && autoStartParams.TurnsAutoStartParams.LogsEnabled;
        if (isWanted) Engine.Log(LogKind.Info, $"{tag} : {message}");
    }

    void Log(GameSource source, string message) => Log(source.ToString(), message);

    /// <summary>
    /// Not before home: until then he may turn out to be another player, and his record is not saved.
    /// </summary>
    IEnumerator<object?> StartAutoStartFlow()
    {
        while (!GameStateManager.Instance.Contains<GameStateHome>()) yield return null;
        // This has to precede GiveGames, which empties the stored list: after that, games worth
        // keeping would look forgotten too. It runs even when the player has switched the feature
        // off.
        DeleteForgottenGames();
        if (Player.IsAutoStartEnabledByUX) Start().LogIfAnyErrors(Log<AutoStartManager>.Instance, "StartAutoStartFlow");

        async Task Start()
        {
            try
            {
                await GiveGames();
            }
            finally
            {
                // Set even when GiveGames throws, or IsLooking could stay true for good. The
                // exception still reaches the log.
                hasLooked = true;
                if (Games.GetNumberOfGamesToPlay() == 0) Games.RefreshGamesUI();
            }
        }
    }

    async Task GiveGames()
    {
        // One after the other, so that they never take the same opponent.
        if (isDxAutoStartExperimentLoaded)
        {
            Log(Dx, "flow initiated for player ID : " + Player.PlayerId);
            // The argument is evaluated first: the check clears the stored list and returns the
            // games to keep, and the setup stores those again along with new ones.
            await SetupDxAutoStartGames(CheckAndSurfaceDxAutoStartGames());
        }
        // Read only after the reserved way has finished, so variables that arrive in the meantime
        // still count.
        if (isTurnsAutoStartExperimentLoaded)
        {
            Log(Turns, " flow initiated for player ID : " + Player.PlayerId);
            await FetchTurnsAutoStartGamesIfApplicable(autoStartParams.TurnsAutoStartParams);
        }
    }

    async Task FetchTurnsAutoStartGamesIfApplicable(TurnsAutoStartParams settings)
    {
        var untouched = Games.NumUnInitiatedTurnsAutoStartGames;
        // Brings the saved count in line with the games that are really untouched, even if the
        // experiment turns out to be disabled.
        if (untouched != Player.NumTurnsAutoStartGames) Player.SetNumTurnsAutoStartGames(untouched);
        if (!settings.Enabled)
        {
            Log(Turns, "experiment disabled");
            return;
        }
        var (toPlay, enough) = (Games.GetNumberOfGamesToPlay(), settings.MaxActiveTurnsThreshold);
        var isFew = untouched < settings.MaxGames;
        // Both limits are exclusive. With MaxGames at 3, two untouched games pass and three stop
        // the flow; a threshold of 3 likewise stops it at three games to play.
        if (!Check("first", isFew, $"current num games : {untouched} Max game limit : {settings.MaxGames}")) return;
        if (!Check("second", !HasEnoughToPlay, $"current active games : {toPlay} Threshold : {enough}")) return;
        if (OutOfTurnsPopup.IsFull) return;

        var drawers = await SearchPool(
            Turns, settings.PoolWindow, settings.OpponentCheckCount, settings.GamePoolSortOrder);
        Log(Turns, assignmentPendingGames.Count > 0
            ? "Analysing games not picked up by dx autostart"
            : "Analysing new games fetched from game pool");
        var game = await ClaimNext(Turns, drawers);
        if (game == null) Log(Turns, "No game clones found in game pool, create bot game as replacement game");
        if ((game ?? await CreateAutoStartBotGame(Turns, isGamePoolReplacement: true)) == null) return;
        // The bot game was made with refreshUI: false, so this is what brings it into view. The
        // count goes up only here, once a game is certain.
        Games.RefreshGamesUI();
        Player.UpdateNumTurnsAutoStartGames(increment: true);

        bool Check(string which, bool isPassed, string figures)
        {
            Log(Turns, $"{which} check {(isPassed ? "passed" : "failed")} : {figures}");
            return isPassed;
        }
    }

    /// <summary>Nobody is given a game while several lie there.</summary>
    bool HasEnoughToPlay =>
        Games.GetNumberOfGamesToPlay() >= autoStartParams.TurnsAutoStartParams.MaxActiveTurnsThreshold;

    async Task<Queue<(int Index, PlayerProfileDocument Drawer)>> SearchPool(
        GameSource source, int window, int count, GamePoolSortOrder order)
    {
        Log(source, "Checking game pool for available auto start games");
        // The index serves the log alone. A queue lets repeated ClaimNext calls carry on where the
        // last one stopped, instead of starting over.
        return new((await GamePool.AutoStart.Find(window, count, order)).Index());
    }

    /// <summary>Tries the games that are left, until one is the player's.</summary>
    async Task<(string GameId, string OpponentName)?> ClaimNext(
        GameSource source, Queue<(int Index, PlayerProfileDocument Drawer)> drawers)
    {
        while (drawers.TryDequeue(out var next))
        {
            var gameId = next.Drawer.AutoStartGameID;
            // The id stays in the set even if the assignment below fails, so that game is not
            // tried again by either way.
            if (!assignmentPendingGames.Add(gameId))
            {
                Log(source, $"Current game clone already being assigned, check next index {next.Index + 1}");
                continue;
            }
            Log(source, "Clone available for assignment, index : " + next.Index);
            Log(source, $"Fetching game clone {next.Index} {gameId} from game pool");
            if (!await GameAssignmentHandler.Instance.AssignCurrentPlayerToGame(gameId, next.Drawer, source)) continue;
            Log(source, $"Game clone {gameId} assigned successfully to player");
            Log(source, $"Assignment complete for game clone {gameId} from game pool");
            return (gameId, next.Drawer.ShownName);
        }
        // Null means that the queue has run dry, and the callers then turn to a bot.
        return null;
    }

    async Task<(string GameId, string OpponentName)?> CreateAutoStartBotGame(
        GameSource source, bool isGamePoolReplacement)
    {
        Log(source, "Creating bot initiated bot game");
        // The pattern matches only a non-null result, so both names are assigned past this block.
        // On null the callers give up and schedule or count nothing further.
        if (await BotManager.Instance.StartGameInBackground(source, refreshUI: false) is not var (gameId, botName))
        {
            Log(source, "No bots found");
            Log(source, "Unable to create bot games, stop flow");
            return null;
        }
        Log(source, $"Created bot initiated bot game : {gameId} with {botName} "
            + $"isGamePoolReplacement : {isGamePoolReplacement}");
        return (gameId, botName);
    }
}
