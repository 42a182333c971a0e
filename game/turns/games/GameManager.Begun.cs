namespace Pictaro.Turns;

// Turns that were under way when the program ended.
public sealed partial class GameManager
{
    /// <summary>Those of the last run in which something may have to be sent, until their games are there.</summary>
    HashSet<string> LeftOpen => field ??= BegunTurn.TakeStock();

    /// <summary>
    /// Opens the turn of a drawing that was being sent when the program ended, so that the player sees it arrive, and
    /// what he wins by it. False when there is none.
    /// </summary>
    public bool GoOnSending()
    {
        if (LeftOpen.Count == 0 || !GameStateManager.Instance.Current<GameStateHome>()) return false;
        var known = GetYourTurnGames().Where(game => LeftOpen.Contains(game.GameId)).ToArray();
        foreach (var game in known)
        {
            LeftOpen.Remove(game.GameId);
            if (!BegunTurn.IsSent(game)) continue;
            StartYourTurnGame(game.GameId, game.OpponentId, FriendManager.Instance.NameOf(game.OpponentId, ""), "");
            return true;
        }
        return false;
    }
}
