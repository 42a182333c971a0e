namespace Pictaro.Social;

/// <summary>
/// Keeps the portrait on the same object up to date with the player whom it shows. A list can have hundreds of them, so
/// a picture is fetched once its place comes into view.
/// </summary>
public sealed class PlayerPicture : Component
{
    static readonly string[] patterns = ["plain", "stripe", "studs"];
    static readonly string[] colors = ["cobalt", "jade", "tomato", "sun", "ink"];

    FriendManager? friends;
    FinderManager? finder;
    long playerId;
    bool hasPlace, isFetched;

    /// <summary>Somebody else says when a new frame is put on.</summary>
    public bool HoldsFrame { get; set; }

    public void Show(long player)
    {
        playerId = player;
        if (friends == null)
        {
            friends = FriendManager.Instance;
            friends.OnFacebookPicDownloaded += RefreshSocialProperties;
            finder = FinderManager.Instance;
            finder.OnDocumentLoaded += OnDocumentLoaded;
        }
        isFetched = false;
        RefreshSocialProperties(player);
        AttachFrameIcon();
        PinnedBadge.Show(this, player);
    }

    public void AttachFrameIcon() =>
        FrameManager.Instance.ProfileFrameIconManagement(Object.Get<Portrait>()!, playerId, PlainFrame(playerId));

    protected override void Update()
    {
        if (isFetched) return;
        // In its first frame a row is not in its place yet.
        if (hasPlace && CanvasRoot.Rect.Touches(Box.GetWorldRect()))
        {
            isFetched = true;
            RefreshSocialProperties(playerId);
        }
        hasPlace = true;
    }

    void OnDocumentLoaded(PlayerProfileDocument document)
    {
        if (document.PlayerID != playerId) return;
        RefreshSocialProperties(playerId);
        if (!HoldsFrame) AttachFrameIcon();
    }

    /// <summary>Always the same for a player, so that those without a picture can be told apart.</summary>
    static string PlainFrame(long player)
    {
        var number = (ulong)player;
        return $"frame-{patterns[number % (ulong)patterns.Length]}-{colors[number % (ulong)colors.Length]}";
    }

    void RefreshSocialProperties(long player)
    {
        if (player == playerId)
            Object.Get<Portrait>()!.Show(isFetched ? friends!.GetProfilePic(player) : friends!.GetKnownPic(player));
    }

    protected override void Destroyed()
    {
        friends?.OnFacebookPicDownloaded -= RefreshSocialProperties;
        finder?.OnDocumentLoaded -= OnDocumentLoaded;
    }
}

public static class PlayerPictures
{
    /// <summary>Picture, frame and badge of any player or bot.</summary>
    public static void ShowPlayer(this Portrait portrait, long playerId) =>
        (portrait.Object.Get<PlayerPicture>() ?? portrait.Object.Add<PlayerPicture>()).Show(playerId);

    /// <summary>Both players of a game, and their streak.</summary>
    public static void ShowGame(this Players players, GameBlob game)
    {
        players.Me.ShowPlayer(LambdaService.PlayerId);
        players.Opponent.ShowPlayer(game.OpponentId);
        players.Streak.Text = ConvertInvariant.ToString(game.KnownStreak);
    }
}
