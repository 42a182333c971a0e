namespace Pictaro.Social;

// Notices that are to bring friends back into the game.
public sealed partial class FriendManager
{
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

    /// <summary>To opponents with whom the player has had a long streak.</summary>
    public void SendPushNotifToFriends()
    {
        if (HasEnoughToDo) return;
        foreach (var id in FinderManager.Instance.GetOpponentPlayerIDs())
            if (!BotManager.Instance.CheckIfBot(id)
                && GameManager.Instance.GetLongestStreakWithPlayer(id) > STREAK_THRESHOLD_FOR_LOW_ENGAGEMENT)
                Push(id, OVRAExperimentName.NEW_PX_PN_LOW_ENGAGED_FRIENDS, "low_engaged_friends");
    }

    public void SendPushNotifTemplateToFacebookFriends(
        OVRAExperimentName experiment, string eventName, Func<bool>? unless = null, Func<long, bool>? notTo = null)
    {
        if (_facebookFriendInfos.Count == 0 || unless?.Invoke() == true) return;
        foreach (var id in _facebookFriendInfos.Keys)
            if (!IsFriendBlocked(id) && notTo?.Invoke(id) != true)
                Push(id, experiment, eventName);
    }

    void Push(long playerId, OVRAExperimentName experiment, string eventName) =>
        PushNotifManager.Instance.SendPushNotification(
            playerId, GetFacebookFriendCachedName(LambdaService.PlayerId) ?? "",
            OvraManager.GetExperimentName(experiment), eventName);
}
