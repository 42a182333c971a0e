namespace Pictaro.Opponents;

// Games that are made ahead and hidden. Each has a notice, and comes up with the first start after that is due.
public sealed partial class AutoStartManager
{
    /// <summary>Those of this session.</summary>
    readonly List<PersistentAutoStartData> dxAutoStartDataList = [];

    /// <summary>Their times count from here.</summary>
    long dxAutoStartBaseTimestamp;

    static long Now => (long)PXTimeUtil.UnixTimestamp;

    static List<PersistentAutoStartData> StoredGames() =>
        [.. Player.PersistentAutoStartDataList.Select(PersistentAutoStartData.Parse).OfType<PersistentAutoStartData>()];

    /// <summary>
    /// A drawing of the player's that somebody else holds back bears the same mark, and is not among them.
    /// </summary>
    static List<GameBlob> ReservedGames() =>
    [
        .. Games.GameCache.Values.Where(game =>
            game.Data.IsDxAutoStartReserved
                && (game.Data.GameType == GameType.BOT || game.Data.Creator != Player.PlayerId)),
    ];

    /// <summary>
    /// The player has found his way into this game, or hears of it: if it was held back, it is not any longer.
    /// </summary>
    public void BringUp(string gameId)
    {
        if (ReservedGames().Find(game => game.GameId == gameId) is not { } reserved) return;
        Surface(reserved);
        Games.RefreshGamesUI();
    }

    /// <summary>
    /// Without its entry nobody would ever bring a game up: the program has ended, or notices are off.
    /// </summary>
    void DeleteForgottenGames()
    {
        var known = StoredGames().Select(game => game.GameId);
        foreach (var gameId in ReservedGames().Select(game => game.GameId).Except(known).ToArray()) Discard(gameId);
    }

    /// <summary>
    /// Decides about the games of the last session. Whoever is back soon keeps them, and those are the answer. Else
    /// each comes up when it is due, or makes way for a fresh one.
    /// </summary>
    List<PersistentAutoStartData> CheckAndSurfaceDxAutoStartGames()
    {
        var isBackSoon =
            Now < Player.DxAutoStartBaseTimestamp + autoStartParams.DxAutoStartParams.GameRefreshTimePeriod;
        var kept = new List<PersistentAutoStartData>();
        var hasSurfaced = false;
        foreach (var (place, stored) in StoredGames().Index())
        {
            Log(Dx, $"Checking reserved game {place} gameId : {stored.GameId}");
            var game = Games.GetGameFromCache(stored.GameId);
            if (game == null) Log(Dx, $"Game {stored.GameId} does not exist in game cache");
            // One that has been brought up meanwhile is a game like any other.
            if (game is not { Data.IsDxAutoStartReserved: true }) continue;
            if (isBackSoon)
            {
                kept.Add(stored);
                Log(Dx, $"Game {stored.GameId} to be repurposed");
            }
            else if (Now < stored.MaturityTimestamp) Discard(stored.GameId);
            else
            {
                Surface(game);
                hasSurfaced = true;
                Log(Dx, $"Game {stored.GameId} from {stored.OpponentName} has matured, "
                    + "so it is unreserved and surfaced to player");
            }
        }
        Player.ClearPersistentAutoStartDataList();
        if (!hasSurfaced) return kept;
        Log(Dx, "refreshing UI");
        Games.RefreshGamesUI();
        Log(Dx, "refreshed UI");
        return kept;
    }

    /// <summary>Gives each trigger its game: the first ones those that are kept, the others new ones.</summary>
    async Task SetupDxAutoStartGames(List<PersistentAutoStartData> kept)
    {
        var settings = autoStartParams.DxAutoStartParams;
        var triggers = settings.Enabled && !HasEnoughToPlay ? settings.TriggerProps : [];
        Log(Dx,
            settings.Enabled ? "Feature is enabled" : "Feature is disabled, unschedule all previously scheduled LNs");
        LocalNotificationManager.Instance.UnscheduleLocalNotification(
            LocalNotificationID.DX_AUTOSTART_LN, keepDue: settings.Enabled);
        Log(Dx, (kept.Count, triggers.Count) switch
        {
            (0, _) => "No previously reserved, immature games detected, start flow freshly",
            (_, 0) => "No LNs to be scheduled in this session, delete all previously reserved games",
            _ => "Previously reserved immature games detected, enter repurpose logic",
        });
        if (triggers.Count < kept.Count)
            Log(Dx, "Current LN count is less than count of immature, reserved games, delete extra games");
        foreach (var extra in kept.Skip(triggers.Count))
        {
            Log(Dx, $"Deleting extra game {extra.GameId} , game count : {Games.GameCache.Count}");
            Delete(extra.GameId);
            Log(Dx, $"Extra game {extra.GameId} is deleted, game count : {Games.GameCache.Count}");
        }
        if (kept.Count > 0) Log(Dx, "Scheduling repurposed autostart games");
        foreach (var (game, trigger) in kept.Zip(triggers))
            ScheduleDxAutoStartGame(game, trigger, "Added repurposed game");
        if (triggers.Count <= kept.Count || OutOfTurnsPopup.IsFull) return;
        if (kept.Count > 0)
            Log(Dx, "Current LN count is more than count of immature, reserved games, create extra games");
        await CreateAndScheduleDxAutoStartGames(
            [.. triggers.Skip(kept.Count).OrderByDescending(trigger => trigger.IsPool)], settings);
    }

    /// <summary>A bot stands in where the pool has no game.</summary>
    async Task CreateAndScheduleDxAutoStartGames(List<AutoStartTrigger> triggers, DxAutoStartParams settings)
    {
        var fromPool = triggers.Count(trigger => trigger.IsPool);
        var drawers = fromPool == 0
            ? []
            : await SearchPool(
                Dx, settings.PoolWindow, Math.Max(fromPool, settings.OpponentCheckCount), settings.GamePoolSortOrder);
        if (fromPool == 0) Log(Dx, "Only bot games to be scheduled, going into bot flow");
        else if (drawers.Count == 0)
            Log(Dx, "No game clones found in game pool, create bot games as replacement games");
        foreach (var (place, trigger) in triggers.Index())
        {
            var claimed = trigger.IsPool ? await ClaimNext(Dx, drawers) : null;
            if (claimed == null && place > 0) Log(Dx, "Creating next bot game for source : " + trigger.Source);
            if ((claimed ?? await CreateAutoStartBotGame(Dx, trigger.IsPool)) is not var (gameId, name)) return;
            ScheduleDxAutoStartGame(new(gameId, trigger.Source, name), trigger, "Added game");
        }
    }

    /// <summary>A game that gets no notice is not stored.</summary>
    void ScheduleDxAutoStartGame(PersistentAutoStartData game, AutoStartTrigger trigger, string added)
    {
        Log(Dx, $"{added} {game.GameId} with source {game.Source} and opponent name {game.OpponentName} "
            + "into list of games to be scheduled");
        if (dxAutoStartBaseTimestamp == 0) dxAutoStartBaseTimestamp = Now;
        Log(Dx, "Scheduling LNs for dx autostart feature");
        var times = LocalNotificationManager.Instance.ScheduleLocalNotificationWithCustomValues(
            LocalNotificationID.DX_AUTOSTART_LN, dxAutoStartBaseTimestamp, unscheduleSameSessionLNs: false,
            titleTokenValues: null, [game.OpponentName], suffix: "", [game.GameId], [trigger.Time]);
        if (times is not [var maturity]) return;
        Log(Dx, $"Updated base timestamp for {game.GameId} to {dxAutoStartBaseTimestamp} "
            + $"and maturity timestamp to {maturity}");
        dxAutoStartDataList.Add(game with { MaturityTimestamp = maturity });
        Player.UpdateDxAutoStartBaseTimestamp(dxAutoStartBaseTimestamp);
        foreach (var stored in dxAutoStartDataList.OrderBy(stored => stored.MaturityTimestamp))
            Player.AddPersistentAutoStartData(stored);
    }

    /// <summary>The player has clicked on the notice of this game.</summary>
    void InitiateDeepLinkGameFlow(string gameId)
    {
        Log(Dx, "Dx autostart LN clicked, going into deep linked game : " + gameId);
        GameStateManager.Home();
        if (Games.GetGameFromCache(gameId) is not { IsPlayerTurn: true } game) return;
        Log(Dx, "Starting deep linked game : " + gameId);
        Games.StartYourTurnGame(gameId, game.OpponentId, opponentName: "", nameof(GameSource.DX_AUTOSTART));
        if (game.Data.GameType == GameType.BOT) PrepareBotDrawing(gameId);
    }

    /// <summary>It is fetched while the two players are shown; the turn itself waits for it.</summary>
    void PrepareBotDrawing(string gameId)
    {
        var bots = BotManager.Instance;
        Log(Dx, $"This is a bot game : {gameId}, checking if draw playback file is available");
        if (bots.NextDrawTrack != null)
        {
            Log(Dx, "Bot draw playback file is available");
            return;
        }
        Log(Dx, "Bot draw playback file is not available, loading draw playback and then start game");
        bots.SetOnNextDrawPlaybackLoadedForAutostartDeeplink(() => Log(Dx, "Bot draw playback file is now available"));
        bots.LoadNextDrawPlayback();
    }

    static void Surface(GameBlob game)
    {
        game.Data.IsDxAutoStartReserved = false;
        // It has not lain there unplayed: the player could not see it.
        if (game.Data.GameType == GameType.BOT) game.Data.LastMoveTime = PXTimeUtil.SystemTimeInSeconds;
        Games.SaveTurn(game).LogIfAnyErrors(Log<AutoStartManager>.Instance, "SaveGame");
    }

    void Discard(string gameId)
    {
        Log(Dx, $"Deleting game : {gameId} , number of games : {Games.GameCache.Count}");
        Delete(gameId);
        Log(Dx, $"Game {gameId} is deleted, to be replaced by a fresh game, number of games : {Games.GameCache.Count}");
    }

    /// <summary>A person whose drawing it was is told, or he would wait for ever.</summary>
    static void Delete(string gameId) =>
        DeleteGamePopup.TakeOffBothLists(gameId).LogIfAnyErrors(Log<AutoStartManager>.Instance, "DeleteGame");
}
