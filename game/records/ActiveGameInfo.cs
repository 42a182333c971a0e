namespace Pictaro.Records;

/// <summary>A game that is being started, with the records its turn needs, and a flag for every step that the server has not answered.</summary>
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

    public bool IsGameBlobSaveError { get; set; }
    public bool IsGameListBlobSaveError { get; set; }
    public bool IsInboxBlobSaveError { get; set; }
    public bool IsFinderDocFetchError { get; set; }
    public bool IsPlayerBlobSaveError { get; set; }
    public bool IsSelfFinderDocUpdateError { get; set; }
    public bool IsSelfDrawingBlobLoadError { get; set; }
    public bool IsSelfGuessingBlobLoadError { get; set; }
    public bool IsOpponentDrawingBlobLoadError { get; set; }
    public bool IsOpponentGuessingBlobLoadError { get; set; }

    public bool IsPlayerTurn => GameBlob is { IsPlayerTurn: true };
    public TurnType TurnType => GameBlob?.GetTurnType() ?? TurnType.THEIR_TURN;
    public GameMode GameMode => GameBlob?.GameMode ?? default;

    public bool HasValidPlayerDrawingBlob => IsLoaded(PlayerDrawingBlob);
    public bool HasValidPlayerGuessBlob => IsLoaded(PlayerGuessBlob);
    public bool HasValidOpponentDrawingBlob => IsLoaded(OpponentDrawingBlob);
    public bool HasValidOpponentGuessBlob => IsLoaded(OpponentGuessBlob);

    /// <summary>Everything is there for what the player has to do. A bot's records are made up when they are needed.</summary>
    public bool IsValid
    {
        get
        {
            if (!IsLoaded(GameBlob)) return false;
            var isBot = GameBlob!.Data.GameType == GameType.BOT;
            return GameMode switch
            {
                GameMode.MODE_WORD_SELECTION => HasValidPlayerDrawingBlob,
                GameMode.MODE_GUESSING => isBot || HasValidOpponentDrawingBlob,
                GameMode.MODE_PLAYBACK => HasValidPlayerDrawingBlob && (isBot || HasValidOpponentGuessBlob),
                _ => false,
            };
        }
    }

    static bool IsLoaded(BaseBlob? blob) => blob is { StorageError: null };
}
