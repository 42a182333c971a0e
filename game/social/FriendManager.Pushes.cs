namespace Pictaro.Social;

// Notices that are to bring friends back into the game.
public sealed partial class FriendManager
{
    /// <summary>Some have hundreds of friends, and each notice covers a part of somebody's screen.</summary>
    const int MostPushed = 5;

    const int ACTIVE_TURN_THRESHOLD_FOR_LOW_ENGAGED_PLAYERS = 2, STREAK_THRESHOLD_FOR_LOW_ENGAGEMENT = 5;

    static bool HasEnoughToDo => GameManager.Instance.GetYourTurnGames()
        .Count(game => game.Data.GameType == GameType.REGULAR)
        >= ACTIVE_TURN_THRESHOLD_FOR_LOW_ENGAGED_PLAYERS;

    /// <summary>It says that somebody new is there, which is no news for those who play with him.</summary>
    public void SendPushNotifToFacebookFriends(string eventName) =>
        SendPushNotifTemplateToFacebookFriends(OVRAExperimentName.NEW_PX_PN_FACEBOOK_SIGNED, eventName,
            notTo: GameListManager.Instance.IsGameExists);

    public void SendPushNotifToFacebookFriendsIfLapserLogin() => SendPushNotifTemplateToFacebookFriends(
        OVRAExperimentName.NEW_PX_PN_FACEBOOK_SIGNED_LAPSER, "pn_lapser_14",
        () => !PlayerManager.Instance.IsLapser(), GameListManager.Instance.IsGameExists);

    public void SendPushNotifToLowEngagedFacebookFriends() => SendPushNotifTemplateToFacebookFriends(
        OVRAExperimentName.NEW_PX_PN_LOW_ENGAGED_FACEBOOK_FRIENDS, "low_engaged_facebook_friends",
        () => !PlayerManager.Instance.CanCheckLowEngagedFacebookFriends() || HasEnoughToDo,
        GameListManager.Instance.IsGameExists);

    /// <summary>
    /// To opponents with whom the player has had a long streak. Whoever waits for him has nothing to go on with.
    /// </summary>
    public void SendPushNotifToFriends()
    {
        if (HasEnoughToDo) return;
        var opponents = FinderManager.Instance.GetOpponentPlayerIDs().Where(id => !BotManager.Instance.CheckIfBot(id)
            && !GameManager.Instance.IsAwaitedBy(id)
            && GameManager.Instance.GetLongestStreakWithPlayer(id) > STREAK_THRESHOLD_FOR_LOW_ENGAGEMENT);
        Push(opponents, OVRAExperimentName.NEW_PX_PN_LOW_ENGAGED_FRIENDS, "low_engaged_friends");
    }

    public void SendPushNotifTemplateToFacebookFriends(
        OVRAExperimentName experiment, string eventName, Func<bool>? unless = null, Func<long, bool>? notTo = null)
    {
        if (_facebookFriendInfos.Count == 0 || unless?.Invoke() == true) return;
        Push(_facebookFriendInfos.Keys.Where(id => !IsFriendBlocked(id) && notTo?.Invoke(id) != true),
            experiment, eventName);
    }

    /// <summary>To those whom the player has played with last, and then to those who have been there last.</summary>
    void Push(IEnumerable<long> playerIds, OVRAExperimentName experiment, string eventName)
    {
        var closest = playerIds.OrderByDescending(GameManager.Instance.GetLastMoveWithPlayer)
            .ThenByDescending(id => FinderManager.Instance.GetPlayerDetails(id)?.LastUpdatedTimeStamp)
            .Take(MostPushed);
        foreach (var id in closest)
            PushNotifManager.Instance.SendPushNotification(
                id, GetFacebookFriendCachedName(LambdaService.PlayerId) ?? "",
                OvraManager.GetExperimentName(experiment), eventName);
    }
}
