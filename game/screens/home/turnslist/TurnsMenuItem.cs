namespace Pictaro.Screens;

public enum TurnMenuType { ACTIVECARD, YOUR_TURN, THEIR_TURN, RECOMMENDED, FACEBOOK_LOGIN, INVITEFRIENDS, MATCHME }

/// <summary>
/// A card was chosen. A recommended player has no game yet; the source names the place for the reports.
/// </summary>
public delegate void GameSelected(string gameId, long playerId, string playerName, string gameSource);

/// <summary>What a card of a turns list tells of a game or of a recommended player, and where it leads.</summary>
public sealed record TurnsMenuItem(TurnMenuType MenuType, long PlayerId, string PlayerName)
{
    public const int NameLength = 12;

    public string GameId { get; init; } = "";
    public int StreakLength { get; init; }

    /// <summary>What is to be done next, by whoever's turn it is.</summary>
    public GameMode Step { get; init; }

    /// <summary>The player has left his drawing half done.</summary>
    public bool HasBegunDrawing { get; init; }

    /// <summary>Until its first word is chosen, the opponent cannot be nudged.</summary>
    public bool HasWord { get; init; } = true;

    /// <summary>In place of the player's own picture.</summary>
    public Sprite? PlayerPicSprite { get; init; }

    /// <summary>Why a player is recommended.</summary>
    public CardProperties? CardProperties { get; init; }

    public GameSelected? OnSelect { get; init; }

    /// <summary>With the game and the opponent.</summary>
    public Action<string, long>? OnDeleteGameClick { get; init; }

    public Func<bool> CanBeNudged { get; init; } = () => true;

    /// <summary>None while the opponent is unknown, and when a block hides him.</summary>
    public static TurnsMenuItem? Of(GameBlob game, GameSelected onSelect)
    {
        var friends = FriendManager.Instance;
        var opponent = game.OpponentId;
        if (friends.IsFriendBlocked(opponent)
            || friends.GetFacebookFriendCachedName(opponent) is not { Length: > 0 } name)
            return null;
        var type = game.IsPlayerTurn ? TurnMenuType.YOUR_TURN : TurnMenuType.THEIR_TURN;
        return new(type, opponent, Utils.formatPlayerName(name, NameLength))
        {
            GameId = game.GameId,
            StreakLength = game.KnownStreak,
            Step = NextStep(game),
            HasBegunDrawing = GameManager.HasBegunDrawing(game),
            HasWord = !string.IsNullOrEmpty(game.Data.CurrentWord),
            OnSelect = onSelect,
            CanBeNudged = () => GameManager.Instance.CanOpponentBeNudged(game.GameId),
        };
    }

    /// <summary>Somebody to begin a game with.</summary>
    public static TurnsMenuItem Recommended(
        long playerId, string name, CardProperties? cardProperties, GameSelected onSelect)
    {
        var shown = FriendManager.Instance.NameOf(playerId, name);
        return new(TurnMenuType.RECOMMENDED, playerId, Utils.formatPlayerName(shown, NameLength))
        {
            CardProperties = cardProperties,
            OnSelect = onSelect,
        };
    }

    /// <summary>In the first turn of whoever plays second there is no guess to watch yet.</summary>
    static GameMode NextStep(GameBlob game) =>
        game is { GameMode: GameMode.MODE_PLAYBACK, Data.GameType: GameType.REGULAR } && GameManager.IsUnanswered(game)
            ? GameMode.MODE_GUESSING
            : game.GameMode;
}
