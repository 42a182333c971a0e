namespace Pictaro.Opponents;

/// <summary>Who stands on the cards of a place that recommends players.</summary>
public static class Recommendations
{
    /// <summary>
    /// Takes a player of each rule in turn, and says how many places stay empty. Those taken count as visited from now
    /// on, and as recently recommended; if wanted, so do those who were passed over.
    /// </summary>
    public static (List<(string Rule, PlayerProfileDocument Document)> Players, int Shortfall) Choose(
        IReadOnlyDictionary<string, List<PlayerProfileDocument>> playersByRule, int max, ISet<long> visited,
        bool recordSkipped = false)
    {
        var recent = PlayerRecommendationManager.Instance.RecentRecommendedPlayer;
        var chosen = new List<(string, PlayerProfileDocument)>();
        var turns = new Queue<(string Rule, Queue<PlayerProfileDocument> Left)>(
            playersByRule.Select(rule => (rule.Key, new Queue<PlayerProfileDocument>(rule.Value))));
        while (chosen.Count < max && turns.TryDequeue(out var turn))
        {
            while (turn.Left.TryDequeue(out var player))
            {
                var isNew = !PlayerManager.Instance.ExcludedPlayerIds.Contains(player.PlayerID)
                    && !GameListManager.Instance.IsGameExists(player.PlayerID)
                    && visited.Add(player.PlayerID);
                if (isNew || recordSkipped) recent.Add(player.PlayerID);
                if (!isNew) continue;
                chosen.Add((turn.Rule, player));
                FetchPicture(player);
                turns.Enqueue(turn);
                break;
            }
        }
        return (chosen, Math.Max(0, max - chosen.Count));
    }

    /// <summary>
    /// Different bots for the places that have stayed empty, none of whom the player has a game with. Each has the rule
    /// whose card it wears: always the same.
    /// </summary>
    public static List<(string Rule, BotManager.BotData Bot)> Bots(int shortfall)
    {
        if (!BotManager.Instance.Enabled) return [];
        var rules = PlayerRecommendationManager.Instance.RecommendedBotLabels.ToArray();
        return
        [
            .. BotManager.Instance.ChooseBots(int.MaxValue)
                .Where(bot => !GameListManager.Instance.IsGameExists(bot.BotMetaData.ID)).Take(shortfall)
                .Select(bot => (rules[(int)(bot.BotMetaData.ID % rules.Length)], bot)),
        ];
    }

    /// <summary>A stranger's document is in no cache, so his card would never learn the address.</summary>
    static void FetchPicture(PlayerProfileDocument player)
    {
        var friends = FriendManager.Instance;
        if (friends.GetFacebookFriendCachedImage(player.PlayerID) == null)
            friends.DownloadPlayerPic(player.PlayerID, player.PlayerPictureUrl, isRecommendedPlayer: true);
    }
}
