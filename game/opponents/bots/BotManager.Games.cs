using static Pictaro.Notifications.LocalNotificationID;

namespace Pictaro.Opponents;

// Begins games with bots, and lets them answer.
public sealed partial class BotManager
{
    /// <summary>So many more can be begun with bots. Where there are none, they set no limit.</summary>
    public int GamesLeft =>
        botParams.Enabled ? botParams.BotMetaDataList.Count(bot => IsFree(bot.ID)) : int.MaxValue;

    /// <summary>Begins a game and leads the player into its turn. False when bots are off.</summary>
    /// <param name="isBotInitiated">The bot has drawn already, and the player begins by guessing.</param>
    /// <param name="createGameClones">The player's first drawing is offered to others as well.</param>
    public bool StartGame(bool isBotInitiated, bool createGameClones, GameSource gameSource)
    {
        if ((FindFreeBot() ?? FindKnownBot()) is not { } bot) return false;
        PopupManager.Instance.CloseActivePopup("finding_player");
        GameManager.ShowStarting(bot.ID, bot.Name, gameSource.ToString());
        GameManager.Instance.Open(bot.ID, bot.Name, () => Create(bot, isBotInitiated, gameSource), createGameClones);
        return true;
    }

    /// <summary>
    /// The same without the player: a bot has drawn, and waits for him. None when there is no such game.
    /// </summary>
    public async Task<(string GameId, string BotName)?> StartGameInBackground(GameSource gameSource, bool refreshUI)
    {
        if (GameManager.Instance.GetBotGames().Count() >= botParams.MaxActiveBotGames) return null;
        if (FindFreeBot() is not { } bot) return null;
        if (await Create(bot, isBotInitiated: true, gameSource) is not { GameBlob: { } game } info) return null;
        if (refreshUI) GameManager.Instance.RefreshGamesUI();
        return info.IsValid ? (game.GameId, bot.Name) : null;
    }

    /// <summary>
    /// Lets every bot answer whose time has come. A bot has always guessed the drawing. True when one has.
    /// </summary>
    public bool UpdateBotGames()
    {
        if (!ovraLoadFinished) return false;
        var due = GameManager.Instance.GetBotGames().Where(IsDue).ToList();
        foreach (var game in due)
        {
            game.SwitchTurn();
            game.Data.LastMoveTime = PXTimeUtil.SystemTimeInSeconds;
            game.Data.UpdateStreak(reset: false);
            TurnSteps.StoreGame(game).LogIfAnyErrors(Log<BotManager>.Instance, "UpdateBotGames");
        }
        return due.Count > 0;
    }

    /// <summary>The player has sent a drawing: from now on the bot's answer is on its way.</summary>
    public void ScheduleBotLN(string gameId, long botID, long streakCount)
    {
        if (streakCount > botParams.BotMaxStreak || botParams.Find(botID) is not { } bot) return;
        UpdatePersistentBotData(gameId, botID, updateRecentBotDrawingParams: false, 0);
        var notices = LocalNotificationManager.Instance;
        var suffix = ConvertInvariant.ToString(botID);
        notices.ScheduleLocalNotification(
            BOT_SENT_TURN_LN, bot.Name, "", suffix, [GameBlobBotDataMapping[gameId].ResponseTime]);
        notices.ScheduleLocalNotification(BOT_NUDGE_LN, "", bot.Name, suffix, [botParams.BotNudgeInterval]);
    }

    /// <summary>The player has seen that the bot has answered, or their game is over.</summary>
    public void UnscheduleBotLN(long botID)
    {
        foreach (var kind in new[] { BOT_SENT_TURN_LN, BOT_NUDGE_LN })
            LocalNotificationManager.Instance.UnscheduleLocalNotification(kind, ConvertInvariant.ToString(botID));
    }

    /// <summary>Whoever has just sent a drawing, however old, is not asked to draw again.</summary>
    public void PutOffLapserLN()
    {
        LocalNotificationManager.Instance.UnscheduleLocalNotification(LAPSER_LN);
        ScheduleLapserLN();
    }

    /// <summary>Every start puts it off, so it comes only after so long without one.</summary>
    void ScheduleLapserLN()
    {
        if (botParams.BotLapsedPlayerInterval <= 0) return;
        var gap = (long)(botParams.BotLapsedPlayerInterval * 86400);
        LocalNotificationManager.Instance.ScheduleLocalNotification(LAPSER_LN, triggerGaps: [gap]);
    }

    /// <summary>With a game, after so long a time.</summary>
    void WelcomeBack()
    {
        if (!botParams.Enabled) return;
        ScheduleLapserLN();
        StartGameInBackground(GameSource.SEARCH, refreshUI: true)
            .LogIfAnyErrors(Log<BotManager>.Instance, "WelcomeBack");
    }

    /// <summary>None when the player has a game with each of them.</summary>
    BotMetaData? FindFreeBot()
    {
        if (!botParams.Enabled) return null;
        // The player may have met it by a card since it was chosen.
        if (!IsNextFree()) SetupRandomBot();
        return IsNextFree() ? NextActiveBot!.BotMetaData : null;

        bool IsNextFree() => NextActiveBot is { BotMetaData.ID: var id } && IsFree(id);
    }

    static bool IsFree(long bot) =>
        !GameListManager.Instance.IsGameExists(bot) && !FriendManager.Instance.IsFriendBlocked(bot);

    /// <summary>
    /// Whoever has a game with each of them begins anew with one, where nothing is lost by it. Without such a game he
    /// goes on with the bot that has waited longest.
    /// </summary>
    BotMetaData? FindKnownBot()
    {
        if (!botParams.Enabled) return null;
        var games = GameManager.Instance.GetBotGames().Reverse()
            .Where(game => !FriendManager.Instance.IsFriendBlocked(game.OpponentId)).ToList();
        var spare = games.Find(IsSpare);
        if (spare != null)
            GameListManager.Instance.DeleteGame(spare.GameId, isGameAlreadyDeleted: false)
                .LogIfAnyErrors(Log<BotManager>.Instance, "DeleteGame");
        var game = spare ?? games.Find(game => game.IsPlayerTurn) ?? games.FirstOrDefault();
        return game == null ? null : botParams.Find(game.OpponentId);
    }

    /// <summary>
    /// The player has no streak there, no drawing on its way or waiting to be watched, and nothing begun, at another
    /// computer either.
    /// </summary>
    static bool IsSpare(GameBlob game) =>
        game is { IsPlayerTurn: true, GameMode: not GameMode.MODE_PLAYBACK, Data.CurrentStreak: <= 1 }
        && !game.Data.GetAllWordOptions().Any() && BegunTurn.Find(game) is [];

    async Task<ActiveGameInfo?> Create(BotMetaData bot, bool isBotInitiated, GameSource gameSource)
    {
        var info = await GameManager.Instance.StartGame(bot.ID, createNewGame: true, GameType.BOT, gameSource);
        SetupRandomBot();
        if (!isBotInitiated || info is not { IsGameCreated: true, IsValid: true, GameBlob: { } game }) return info;
        game.GameMode = GameMode.MODE_GUESSING;
        game.Data.CurrentWord = nextWord.ToUpperInvariant();
        await GameManager.Instance.SaveTurn(game);
        return info;
    }

    bool IsDue(GameBlob game)
    {
        if (game is not { GameMode: GameMode.MODE_PLAYBACK, IsPlayerTurn: false, DoesNotExist: false }) return false;
        if (game.Data.CurrentStreak > botParams.BotMaxStreak) return false;
        // The program may have ended after the drawing was stored, and before the time of the answer was.
        if (GameBlobBotDataMapping.GetValueOrDefault(game.GameId) is not { ResponseTime: >= 0 })
            UpdatePersistentBotData(game.GameId, game.OpponentId, updateRecentBotDrawingParams: false, 0);
        return PXTimeUtil.SecondsSince(game.Data.LastMoveTime) > GameBlobBotDataMapping[game.GameId].ResponseTime;
    }

    /// <summary>Whoever waits at home, or for the bot, sees the answer come.</summary>
    void AnswerAtHome()
    {
        if (GameStateManager.Instance.CurrentState() is not (GameStateHome or GameStateNudge)) return;
        if (NetworkManager.Instance.IsInternetAvailable && UpdateBotGames()) GameManager.Instance.RefreshGamesUI();
    }
}
