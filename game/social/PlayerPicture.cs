namespace Pictaro.Social;

/// <summary>Keeps the portrait on the same object up to date with the player whom it shows.</summary>
public sealed class PlayerPicture : Component
{
    static readonly string[] patterns = ["plain", "stripe", "studs"];
    static readonly string[] colors = ["cobalt", "jade", "tomato", "sun", "ink"];

    FriendManager? friends;
    long playerId;

    public void Show(long player)
    {
        playerId = player;
        // Joins later: FrameManager for the frame that the player has chosen, BadgeManager for his badge
        Object.Get<Portrait>()!.FrameName = PlainFrame(player);
        if (friends == null)
        {
            friends = FriendManager.Instance;
            friends.OnFacebookPicDownloaded += RefreshSocialProperties;
        }
        RefreshSocialProperties(player);
    }

    /// <summary>Always the same for a player, so that those without a picture can be told apart.</summary>
    static string PlainFrame(long player)
    {
        var number = (ulong)player;
        return $"frame-{patterns[number % (ulong)patterns.Length]}-{colors[number % (ulong)colors.Length]}";
    }

    void RefreshSocialProperties(long player)
    {
        if (player == playerId) Object.Get<Portrait>()!.Show(friends!.GetProfilePic(player));
    }

    protected override void Destroyed() => friends?.OnFacebookPicDownloaded -= RefreshSocialProperties;
}

public static class PlayerPictures
{
    /// <summary>Picture and frame of any player or bot.</summary>
    public static void ShowPlayer(this Portrait portrait, long playerId) =>
        (portrait.Object.Get<PlayerPicture>() ?? portrait.Object.Add<PlayerPicture>()).Show(playerId);

    /// <summary>Both players of a game, and their streak.</summary>
    public static void ShowGame(this Players players, GameBlob game)
    {
        players.Me.ShowPlayer(LambdaService.PlayerId);
        players.Opponent.ShowPlayer(game.OpponentId);
        players.Streak.Text = ConvertInvariant.ToString(game.Data.CurrentStreak);
    }
}
