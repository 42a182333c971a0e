namespace Pictaro.Turns;

public sealed partial class GameManager
{
    /// <summary>The last one of each game. While it is being stored, a second press means the same nudge.</summary>
    readonly Dictionary<string, Task> nudges = [];

    /// <summary>Whether the opponent has been asked to go on.</summary>
    public event Action<bool>? OnNudge;

    /// <summary>Seconds between two nudges in a game.</summary>
    static long NudgeInterval => HomeScreenManager.Instance.NudgeNumDays * 86400L;

    public bool CanOpponentBeNudged(string gameId) => GetGameFromCache(gameId) is not { } game || CanBeNudged(game);

    static bool CanBeNudged(GameBlob game) =>
        game.Data.LastNudgeTime <= 0 || PXTimeUtil.SecondsSince(game.Data.LastNudgeTime) >= NudgeInterval;

    /// <summary>
    /// Asks an opponent who lets the player wait to go on. Too soon after the last time nothing is sent.
    /// </summary>
    public void NudgeOpponent(string gameId, long opponentId, string opponentName, string gameSource)
    {
        if (nudges.GetValueOrDefault(gameId) is { IsCompleted: false }) return;
        if (GetGameFromCache(gameId) is { } game && CanBeNudged(game))
            nudges[gameId] = Nudge(game).LogIfAnyErrors(Log<GameManager>.Instance, "NudgeOpponent");
        else OnNudge?.Invoke(false);
    }

    /// <summary>
    /// Stored first, which shows what the opponent has done meanwhile. One who has only watched or guessed still lets
    /// the player wait; for one who has drawn or ended the game, that is shown in place of a nudge.
    /// </summary>
    async Task Nudge(GameBlob game)
    {
        var outcome = new Outcome();
        for (var tries = 0; tries < 2 && !outcome.HasError && IsOpponentsTurn(game) && CanBeNudged(game); tries++)
        {
            var before = game.ToStringData();
            game.Data.LastNudgeTime = PXTimeUtil.SystemTimeInSeconds;
            game.Data.Players.First(seat => seat.PlayerId == game.OpponentId).NudgeStatus = true;
            outcome = await SaveTurn(game);
            if (outcome.HasError) game.TakeBack(before);
        }
        if (outcome.DoesNotExist || !IsOpponentsTurn(game))
        {
            RefreshGames(false);
            return;
        }
        if (!outcome.HasError && !BotManager.Instance.CheckIfBot(game.OpponentId)) PushNudge(game.OpponentId);
        RefreshGamesUI();
        OnNudge?.Invoke(!outcome.HasError);
    }

    /// <summary>Takes the mark of the player's nudge from every opponent who has moved since.</summary>
    public void ClearAnsweredNudges()
    {
        foreach (var game in GetYoursAndTheirTurn().Yours)
        {
            var nudged = game.Data.Players.FirstOrDefault(seat => seat.PlayerId == game.OpponentId);
            if (nudged is not { NudgeStatus: true }) continue;
            nudged.NudgeStatus = false;
            SaveTurn(game).LogIfAnyErrors(Log<GameManager>.Instance, "ClearAnsweredNudges");
        }
    }

    static void PushNudge(long opponentId)
    {
        var name = FriendManager.Instance.GetFacebookFriendCachedName(Me.Value) ?? "";
        var experiment = OvraManager.GetExperimentName(OVRAExperimentName.NEW_PX_NUDGE_PN);
        PushNotifManager.Instance.SendPushNotification(
            opponentId, name, experiment, "nudge", () => Count("success"), () => Count("fail"));

        void Count(string outcome) => CvTrackManager.Instance.LogCounter(
            "social_actions", 1, "nudge", "click", "regular", ConvertInvariant.ToString(opponentId), outcome);
    }
}
