namespace Pictaro.Social;

// The name and the picture by which the game shows any player.
public sealed partial class FriendManager
{
    /// <summary>What an "&amp;" has become in addresses that were stored in the old way.</summary>
    const string OldAmpersand = "u0026";

    readonly Dictionary<long, (string Address, Sprite Picture)> pictures = [];
    readonly HashSet<long> downloading = [];

    /// <summary>With the id of the player whose picture has come.</summary>
    public event Action<long>? OnFacebookPicDownloaded, OnRecommendedPlayerPicDownloaded;

    /// <summary>None for somebody of whom nothing is known yet.</summary>
    public string? GetFacebookFriendCachedName(long playerId)
    {
        if (GetLocalFacebookFriendCachedName(playerId) is { Length: > 0 } social) return social;
        if (playerId == LambdaService.PlayerId) return OwnName is { Length: > 0 } own ? own : T("Player_You");
        return FinderManager.Instance.GetPlayerDetails(playerId)?.ShownName
            ?? BotManager.Instance.GetBotData(playerId)?.BotMetaData.Name;
    }

    /// <summary>By which others find the player; also whoever has chosen none has one.</summary>
    public string NameToSearch => _myFacebookUserInfo?.UserName ?? PlayerManager.Instance.PlayerName;

    /// <summary>
    /// That of the player's identity, which his document has also when this computer has no token of it, or else the one
    /// that he has chosen. Empty without either.
    /// </summary>
    public static string OwnName =>
        FinderManager.Instance.GetPlayerDetails(LambdaService.PlayerId)?.DisplayName is { Length: > 0 } social
            ? social
            : PlayerManager.Instance.ChosenName;

    /// <summary>The given name stands in for somebody of whom nothing is known yet.</summary>
    public string NameOf(long playerId, string given) =>
        GetFacebookFriendCachedName(playerId) is { Length: > 0 } known ? known : given;

    /// <summary>The player's own name on the social network, or that of a friend from there.</summary>
    public string? GetLocalFacebookFriendCachedName(long playerId)
    {
        if (playerId == LambdaService.PlayerId) return _myFacebookUserInfo?.UserName;
        if (IsFriendBlocked(playerId) || !_facebookFriendInfos.TryGetValue(playerId, out var friend)) return null;
        // His document follows him at once, also out of the network; the list of friends only where it is shown.
        return FinderManager.Instance.GetPlayerDetails(playerId)?.ShownName ?? friend.UserName;
    }

    /// <summary>
    /// The default picture stands in until the real one has been fetched, and the last one until there is a new one.
    /// </summary>
    public Sprite? GetProfilePic(long playerId)
    {
        if (AddressOfPicture(playerId) is { } address && !IsFriendBlocked(playerId))
        {
            if (address == "") pictures.Remove(playerId);
            DownloadPlayerPic(playerId, address, isRecommendedPlayer: false);
        }
        return GetKnownPic(playerId) ?? UIManager.Instance.GetSprite(UIManager.DefaultPicture);
    }

    /// <summary>Empty for somebody who has none; none while nothing is known of him.</summary>
    string? AddressOfPicture(long playerId) =>
        (playerId == LambdaService.PlayerId ? _myFacebookUserInfo?.PictureUrl : null)
        ?? FinderManager.Instance.GetPlayerDetails(playerId)?.PlayerPictureUrl
        ?? _facebookFriendInfos.GetValueOrDefault(playerId)?.PictureUrl;

    /// <summary>Fetches nothing.</summary>
    public Sprite? GetKnownPic(long playerId) =>
        BotManager.Instance.GetBotPic(playerId) ?? GetFacebookFriendCachedImage(playerId);

    public Sprite? GetFacebookFriendCachedImage(long playerId) =>
        pictures.TryGetValue(playerId, out var known) && !IsFriendBlocked(playerId) ? known.Picture : null;

    /// <summary>
    /// Anybody can write any address into his document, so only the back end's own files are fetched.
    /// </summary>
    public void DownloadPlayerPic(long playerId, string url, bool isRecommendedPlayer)
    {
        if (playerId < 1 || url == ""
            || !Uri.TryCreate(AppSettings.BackEnd, GetDecodedProfileUrl(url), out var address))
            return;
        if (!address.AbsoluteUri.StartsWith(GameConstants.CdnRoot, StringComparison.Ordinal)
            || pictures.TryGetValue(playerId, out var known) && known.Address == address.AbsoluteUri
            || !downloading.Add(playerId))
            return;
        DelayRoutineManager.Instance.StartRoutine(DownloadImage(address, playerId, isRecommendedPlayer));
    }

    public static string GetDecodedProfileUrl(string url) =>
        IsInOldForm(url) ? url.Replace(OldAmpersand, "&") : System.Net.WebUtility.UrlDecode(url);

    static bool IsInOldForm(string? url) => url.AsSpan().Count(OldAmpersand) > 3;

    IEnumerator<object?> DownloadImage(Uri address, long playerId, bool isRecommendedPlayer)
    {
        // On a line that has died without a word it would wait for ever, and nobody else would ask for this picture.
        using var call = new WebCall(address.AbsoluteUri)
        {
            Timeout = FileCache.Patience, LongestAnswer = FileCache.LargestFile,
        };
        call.Send();
        yield return call;
        downloading.Remove(playerId);
        if (call.Error != null)
        {
            Log<FriendManager>.Error(call.Error);
            yield break;
        }
        if (Sprite.FromBytes(call.Data) is not { } picture) yield break;
        pictures[playerId] = (address.AbsoluteUri, picture);
        if (isRecommendedPlayer) OnRecommendedPlayerPicDownloaded?.Invoke(playerId);
        OnFacebookPicDownloaded?.Invoke(playerId);
    }
}
