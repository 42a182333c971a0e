namespace Pictaro.Turns;

public sealed partial class GameManager
{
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
        if (GetGameFromCache(gameId) is not { } game || !CanBeNudged(game))
        {
            OnNudge?.Invoke(false);
            return;
        }
        game.Data.LastNudgeTime = PXTimeUtil.SystemTimeInSeconds;
        game.Data.Players.First(seat => seat.PlayerId == game.OpponentId).NudgeStatus = true;
        if (!BotManager.Instance.CheckIfBot(game.OpponentId)) PushNudge(game.OpponentId);
        SaveNudge(game).LogIfAnyErrors(Log<GameManager>.Instance, "NudgeOpponent");
        OnNudge?.Invoke(true);
    }

    /// <summary>Takes the mark of the player's nudge from every opponent who has moved since.</summary>
    public void ClearAnsweredNudges()
    {
        foreach (var game in GetYoursAndTheirTurn().Yours)
        {
            var nudged = game.Data.Players.FirstOrDefault(seat => seat.PlayerId == game.OpponentId);
            if (nudged is not { NudgeStatus: true }) continue;
            nudged.NudgeStatus = false;
            SaveNudge(game).LogIfAnyErrors(Log<GameManager>.Instance, "ClearAnsweredNudges");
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

    /// <summary>Somebody who has gone on meanwhile needs no nudge: then the game is as the server has it.</summary>
    async Task SaveNudge(GameBlob game)
    {
        if ((await SaveGame(game)).IsConflict)
            await LoadGame(game.Owner.Value, game.GameId, force: true);
    }
}
