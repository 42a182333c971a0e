using System.Globalization;

namespace Pictaro.Turns;

public sealed partial class GameManager
{
    /// <summary>Whether the opponent has been asked to go on.</summary>
    public event Action<bool>? OnNudge;

    /// <summary>Seconds between two nudges in a game.</summary>
    static long NudgeInterval =>
        OvraManager.Instance.GetExperimentResult(OVRAExperimentName.NEW_PX_TURNSLIST) is { IsSuccessful: true } turnsList
        && int.TryParse(turnsList.Variables.GetValueOrDefault("nudgeNumDays"), CultureInfo.InvariantCulture, out var days) ? days * 86400L : 0;

    public bool CanOpponentBeNudged(string gameId) => GetGameFromCache(gameId) is not { } game || CanBeNudged(game);

    static bool CanBeNudged(GameBlob game) =>
        game.Data.LastNudgeTime <= 0 || PXTimeUtil.SystemTimeInSeconds - game.Data.LastNudgeTime >= NudgeInterval;

    /// <summary>Asks an opponent who lets the player wait to go on. Too soon after the last time nothing is sent.</summary>
    public void NudgeOpponent(string gameId)
    {
        if (GetGameFromCache(gameId) is not { } game || !CanBeNudged(game))
        {
            OnNudge?.Invoke(false);
            return;
        }
        game.Data.LastNudgeTime = PXTimeUtil.SystemTimeInSeconds;
        game.Data.Players.First(seat => seat.PlayerId == game.OpponentId).NudgeStatus = true;
        // PushNotifManager.SendPushNotification, unless it is a bot
        SaveNudge(game).LogIfAnyErrors(Log<GameManager>.Instance, "NudgeOpponent");
        OnNudge?.Invoke(true);
    }

    /// <summary>Somebody who has gone on meanwhile needs no nudge: then the game is as the server has it.</summary>
    async Task SaveNudge(GameBlob game)
    {
        if ((await SaveGame(game)).StorageError == StorageError.CasMismatch) await LoadGame(game.Owner.Value, game.GameId, force: true);
    }
}
