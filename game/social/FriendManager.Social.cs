using System.Net;

namespace Pictaro.Social;

/// <summary>The error is none when the friends have come.</summary>
public sealed record GetFriendsResult(IReadOnlyList<FriendInfo> Friends, string? Error = null);

// The player's friends on the social network, and how he appears there himself.
public sealed partial class FriendManager
{
    const int SocialNetworkId = 1;

    readonly OrderedDictionary<long, FriendInfo> _facebookFriendInfos = [];
    FacebookUserInfo? _myFacebookUserInfo;

    /// <summary>The name that he has let go of since the start, until he connects again.</summary>
    public string? FormerName { get; private set; }

    /// <summary>By which he is known at this computer. Empty for whoever has chosen none.</summary>
    public string LastName => FormerName ?? OwnName;

    /// <summary>By which his friends know him, also after he has let go of it. Empty for whoever never had one.</summary>
    public static string LastPicture
    {
        get => Engine.Prefs.GetString(PictureKey, "");
        private set
        {
            Engine.Prefs.SetString(PictureKey, value);
            Engine.Prefs.Save();
        }
    }

    static string PictureKey => Preferences.KeyOf(LambdaService.PlayerId, "social_picture");

    /// <summary>Other friends have come than were known, with their documents.</summary>
    public event Action? OnFriendsFetched;

    /// <summary>He has chosen another name than the one that he has let go of, and connects by it.</summary>
    public void ChangeFormerName(string name)
    {
        if (FormerName != null) FormerName = name;
    }

    /// <summary>At the start, and whenever the player has connected or disconnected.</summary>
    public void RefreshSocial(bool isFacebookAttachFlow, bool hasPnToSend)
    {
        var me = GetMySnIdUserInfo();
        me.LogIfAnyErrors(Log<FriendManager>.Instance, "GetMySnIdUserInfo");
        GetMyFacebookFriendsInfos(isFacebookAttachFlow, hasPnToSend, me)
            .LogIfAnyErrors(Log<FriendManager>.Instance, "Facebook Friends FinderQueryResults");
        GiveName().LogIfAnyErrors(Log<FriendManager>.Instance, "social_name");

        async Task GiveName()
        {
            if (await me is { } identity && PlayerManager.Instance.ChosenName == "")
                await PlayerManager.Instance.TakeNameOf(identity);
        }
    }

    /// <param name="ownName">Awaited before the pushes: the server takes the name from the document.</param>
    public async Task GetMyFacebookFriendsInfos(bool isFacebookAttachFlow, bool hasPnToSend, Task? ownName = null)
    {
        var result = await GetMyFacebookFriendsInfoLambda();
        // What is known stays until there is something newer, so that no list flickers.
        if (result.Error != null && AuthenticationUtil.IsFacebookLoggedIn) return;
        FriendInfo[] known = [.. _facebookFriendInfos.Values];
        _facebookFriendInfos.Clear();
        foreach (var friend in result.Friends.Where(friend => !IsFriendBlocked(friend.PlayerId.Value)))
            _facebookFriendInfos[friend.PlayerId.Value] = friend;
        var finder = FinderManager.Instance;
        long[] unknown = [.. _facebookFriendInfos.Keys.Where(id => finder.GetPlayerDetails(id) == null)];
        var found = (await finder.LoadPlayerDocuments(unknown)).SuccessOrDefault();
        if (found is { Count: > 0 } || !known.SequenceEqual(_facebookFriendInfos.Values)) OnFriendsFetched?.Invoke();
        if (_facebookFriendInfos.Count == 0) return;
        await (ownName ?? Task.CompletedTask);
        if (isFacebookAttachFlow) SendPushNotifToFacebookFriends("sign_in");
        if (hasPnToSend)
        {
            SendPushNotifToFacebookFriendsIfLapserLogin();
            SendPushNotifToLowEngagedFacebookFriends();
        }
    }

    public static async Task<GetFriendsResult> GetMyFacebookFriendsInfoLambda()
    {
        if (AuthenticationUtil.SocialUserId is not { } user)
            return new([], "Service request failed - Fb user Id is null or empty");
        var friends = await LambdaService.Instance.GetFriendsInfo(user, SocialNetworkId);
        return friends.IsSuccessful ? new(friends.SuccessValue!) : new([], friends.ErrorValue);
    }

    /// <summary>
    /// Fetches the player's own name and picture, and lets others see them. Whoever is not connected has neither.
    /// </summary>
    public async Task<FacebookUserInfo?> GetMySnIdUserInfo(int snId = SocialNetworkId)
    {
        FormerName = _myFacebookUserInfo?.UserName ?? FormerName;
        _myFacebookUserInfo = null;
        if (AuthenticationUtil.SocialUserId is not { } user)
        {
            var saved = SavePictureAndDisplayNameInFinder("", "");
            pictures.Remove(LambdaService.PlayerId);
            OnFacebookPicDownloaded?.Invoke(LambdaService.PlayerId);
            await saved;
            return null;
        }
        if (await GetSnIdUserInfo(user, snId) is not { } me || AuthenticationUtil.SocialUserId != user) return null;
        (_myFacebookUserInfo, FormerName, LastPicture) = (me, null, me.PictureUrl);
        DownloadPlayerPic(LambdaService.PlayerId, WebUtility.UrlEncode(me.PictureUrl), isRecommendedPlayer: false);
        await SavePictureAndDisplayNameInFinder(me.PictureUrl, me.UserName);
        return me;
    }

    public static Task<FacebookUserInfo?> GetSnIdUserInfo(string userId, int snId) =>
        userId == "" || snId < 1
            ? Task.FromResult<FacebookUserInfo?>(null)
            : LambdaService.Instance.GetSnIdUserInfo(userId, snId);

    public static async Task SavePictureAndDisplayNameInFinder(string pictureUrl, string displayName)
    {
        if (FinderManager.Instance.GetPlayerDetails(LambdaService.PlayerId) is not { } own) return;
        var picture = WebUtility.UrlEncode(pictureUrl);
        var playerName = PlayerManager.Instance.PlayerName;
        if ((own.PlayerPictureUrl, own.DisplayName, own.PlayerName) == (picture, displayName, playerName)) return;
        if (await FinderManager.Instance.UpdateSelfPlayerDocument(
            new() { ["displayName"] = displayName, ["playerPictureUrl"] = picture, ["playerName"] = playerName }))
            GameManager.Instance.TellOfNewName();
    }

    /// <summary>Mends an address that was stored in the old way, when the start has calmed down.</summary>
    public static async Task CheckForFinderDocUrlNotEncodedAndUpdate()
    {
        await DelayRoutineManager.Instance.Delay(6);
        var finder = FinderManager.Instance;
        if (AuthenticationUtil.SocialUserId is not { } user
            || !IsInOldForm(finder.GetPlayerDetails(LambdaService.PlayerId)?.PlayerPictureUrl)) return;
        if (await GetSnIdUserInfo(user, SocialNetworkId) is { } me)
            await finder.UpdateSelfPlayerDocument(new() { ["playerPictureUrl"] = WebUtility.UrlEncode(me.PictureUrl) });
    }

    /// <summary>Nobody can play with him. The server names him again when that has changed.</summary>
    public void Forget(long playerId) => _facebookFriendInfos.Remove(playerId);

    /// <summary>Without those whom a block hides.</summary>
    public OrderedDictionary<long, FriendInfo> GetCachedFacebookFriendInfo()
    {
        if (!AuthenticationUtil.IsFacebookLoggedIn) _facebookFriendInfos.Clear();
        return new(_facebookFriendInfos.Where(friend => !IsFriendBlocked(friend.Key)));
    }

    /// <summary>Puts the friends first, the last of them in front.</summary>
    public void AddFacebookFetchedFriends(List<long> playerIds)
    {
        var friends = GetCachedFacebookFriendInfo();
        playerIds.RemoveAll(friends.ContainsKey);
        playerIds.InsertRange(0, friends.Keys.Reverse());
    }

    /// <summary>Those of these players who count as friends and have the text in one of their names.</summary>
    public List<PlayerProfileDocument> GetOpponentDetailsList(IEnumerable<long> playerIds, string searchText = "")
    {
        return [.. playerIds.Where(id => !IsFriendBlocked(id)).Select(FinderManager.Instance.GetPlayerDetails)
            .OfType<PlayerProfileDocument>().Where(IsListed)];

        bool IsListed(PlayerProfileDocument player)
        {
            var socialName = GetLocalFacebookFriendCachedName(player.PlayerID);
            var streak = GameManager.Instance.GetLongestStreakWithPlayer(player.PlayerID);
            var isFriend = !string.IsNullOrEmpty(socialName)
                || streak >= PlayerProfileManager.Instance.FriendsTabStreakLimit;
            string?[] names = [player.PlayerName, player.ShownName, socialName];
            return isFriend
                && names.Any(name => name?.Contains(searchText, StringComparison.InvariantCultureIgnoreCase) == true);
        }
    }

    /// <summary>All friends: those from the social network, and those with a long streak.</summary>
    public List<PlayerProfileDocument> GetFriends(string searchText = "")
    {
        var ids = FinderManager.Instance.GetOpponentPlayerIDs();
        AddFacebookFetchedFriends(ids);
        return GetOpponentDetailsList(ids, searchText);
    }
}
