namespace Pictaro.Records;

/// <summary>
/// A game that is being started, with the records its turn needs, and a flag for every one that the server has not
/// given yet.
/// </summary>
public sealed class ActiveGameInfo
{
    public GameBlob? GameBlob { get; set; }

    /// <summary>Only for a game that has just been created.</summary>
    public GameListEntry? GameListEntry { get; set; }
    public DrawingBlob? PlayerDrawingBlob { get; set; }
    public GuessBlob? PlayerGuessBlob { get; set; }
    public DrawingBlob? OpponentDrawingBlob { get; set; }
    public GuessBlob? OpponentGuessBlob { get; set; }

    public bool IsGameCreated { get; set; }

    /// <summary>Only of a copy that is offered to others: it is not complete.</summary>
    public bool IsGameBlobSaveError { get; set; }

    public bool IsSelfDrawingBlobLoadError => IsUnanswered(PlayerDrawingBlob);
    public bool IsSelfGuessingBlobLoadError => IsUnanswered(PlayerGuessBlob);
    public bool IsOpponentDrawingBlobLoadError => IsUnanswered(OpponentDrawingBlob);
    public bool IsOpponentGuessingBlobLoadError => IsUnanswered(OpponentGuessBlob);

    /// <summary>Something is still to be loaded for the turn.</summary>
    public bool IsUnfinished =>
        IsUnanswered(GameBlob) || IsSelfDrawingBlobLoadError || IsSelfGuessingBlobLoadError
        || IsOpponentDrawingBlobLoadError || IsOpponentGuessingBlobLoadError || HasJustCome;

    public bool IsPlayerTurn => GameBlob is { IsPlayerTurn: true };
    public TurnType TurnType => GameBlob?.GetTurnType() ?? TurnType.THEIR_TURN;
    public GameMode GameMode => GameBlob?.GameMode ?? default;

    public bool HasValidPlayerDrawingBlob => IsLoaded(PlayerDrawingBlob);
    public bool HasValidPlayerGuessBlob => IsLoaded(PlayerGuessBlob);
    public bool HasValidOpponentDrawingBlob => IsLoaded(OpponentDrawingBlob);
    public bool HasValidOpponentGuessBlob => IsLoaded(OpponentGuessBlob);

    /// <summary>
    /// Everything is there for what the player has to do. A bot's records are made up when they are needed.
    /// </summary>
    public bool IsValid
    {
        get
        {
            if (GameBlob is not { StorageError: null }) return false;
            var isBot = GameBlob.Data.GameType == GameType.BOT;
            return GameMode switch
            {
                GameMode.MODE_WORD_SELECTION => HasValidPlayerDrawingBlob,
                GameMode.MODE_GUESSING => isBot || HasValidOpponentDrawingBlob,
                GameMode.MODE_PLAYBACK => HasValidPlayerDrawingBlob && (isBot || HasValidOpponentGuessBlob),
                _ => false,
            };
        }
    }

    /// <summary>The opponent has moved since the game was loaded, so that nobody has asked for the records yet.</summary>
    bool HasJustCome => IsPlayerTurn && GameMode switch
    {
        GameMode.MODE_WORD_SELECTION or GameMode.MODE_PLAYBACK => PlayerDrawingBlob == null,
        GameMode.MODE_GUESSING => OpponentDrawingBlob == null && GameBlob!.Data.GameType != GameType.BOT,
        _ => false,
    };

    static bool IsLoaded(BaseBlob? blob) => blob is { HasError: false };
    static bool IsUnanswered(BaseBlob? blob) => blob is { StorageResponseErrorCode: not null };
}
