namespace Pictaro.Records;

/// <summary>A game of two players: whose turn it is, what is to be done in it, and the word that is played.</summary>
public sealed class GameBlob : SharedBlob<GameData>
{
    public GameBlob(Pid owner, string gameId, bool create) : this(new(gameId), owner, gameId, create) { }
    public GameBlob(GameData data, Pid owner, string gameId, bool create)
        : base(owner, gameId, create, data, "gameBlob", "gameId") { }

    /// <summary>What lies on the server as far as is known, as this game would write it.</summary>
    string? stored;

    /// <summary>The step at which the stored game was last seen, and those sent since, which may have landed.</summary>
    readonly HashSet<GameStep> ownSteps = [];

    public string GameId => BlobId.BlobName;

    /// <summary>False until the record has been loaded, or filled by whoever created the game.</summary>
    public bool IsKnown => Data.Creator != 0;

    public bool IsStored => ToStringData() == stored;

    /// <summary>0 while the second seat is free.</summary>
    public long OpponentId => Data.Players[Data.Players[0].PlayerId == LambdaService.PlayerId ? 1 : 0].PlayerId;

    /// <summary>
    /// The player goes on with a drawing for this turn that he began before he chose another word for it, at another
    /// computer.
    /// </summary>
    public bool IsWordOvertaken { get; set; }

    /// <summary>Its creator has still to send the first drawing.</summary>
    public bool IsUnsent => Data.GameType == GameType.REGULAR_UNSENT;

    public TurnPlayer CurrentPlayer
    {
        get => Data.CurrentPlayer;
        set => Data.CurrentPlayer = value;
    }

    public GameMode GameMode
    {
        get => Data.GameMode;
        set => Data.GameMode = value;
    }

    public bool IsPlayerTurn => GetTurnType() == TurnType.YOUR_TURN;

    public TurnType GetTurnType() =>
        Data.PlayerToMove is { } player && player.PlayerId == LambdaService.PlayerId
            ? TurnType.YOUR_TURN
            : TurnType.THEIR_TURN;

    /// <summary>The streak as far as the player knows it: how his drawing was guessed he learns by watching.</summary>
    public int KnownStreak => !HasUnseenGuess ? Data.CurrentStreak
        : Data.PreviousStreak > 0 ? Data.PreviousStreak
        : Math.Max(1, Data.CurrentStreak - 1);

    /// <summary>The opponent has guessed, and draws or has drawn since.</summary>
    bool HasUnseenGuess => GameMode == (IsPlayerTurn ? GameMode.MODE_PLAYBACK : GameMode.MODE_WORD_SELECTION);

    public void SetGameMode(GameMode gameMode) => GameMode = gameMode;

    public void SetData(GameData data) => Data = data;

    public void SwitchTurn()
    {
        IsWordOvertaken = false;
        Data.ClearWordOptions();
        CurrentPlayer = CurrentPlayer == TurnPlayer.PlayerOne ? TurnPlayer.PlayerTwo : TurnPlayer.PlayerOne;
    }

    /// <summary>On to the next step of the turn: watch, guess, draw.</summary>
    public void UpdateGameMode() => GameMode = GameMode switch
    {
        GameMode.MODE_WORD_SELECTION => GameMode.MODE_PLAYBACK,
        GameMode.MODE_PLAYBACK => GameMode.MODE_GUESSING,
        GameMode.MODE_GUESSING => GameMode.MODE_WORD_SELECTION,
        var unset => unset,
    };

    /// <summary>A step was sent, and the server has not said that it is there.</summary>
    public bool IsStepOpen => ownSteps.Count > 1;

    /// <summary>
    /// This record holds something that is not stored yet, and nobody else has moved in the stored game: that is at a
    /// step at which this record has been.
    /// </summary>
    public bool IsNewerThan(GameBlob storedGame) => !IsStored && HasBeenAt(storedGame.Step);

    /// <summary>Since it was last stored. At any other step somebody else has moved, or another copy of the game.</summary>
    public bool HasBeenAt(GameStep step) => ownSteps.Contains(step);

    /// <summary>The game as it is now, whatever becomes of this record.</summary>
    public GameBlob Copy()
    {
        var copy = new GameBlob(Owner, GameId, create: false);
        copy.MergeFrom(ToStringData());
        return copy;
    }

    /// <summary>
    /// Back to where the game was before a move that got no answer. If that has landed after all, the stored game
    /// counts, and so it does when the opponent has gone on meanwhile: his step is not to be taken back as well.
    /// </summary>
    public void TakeBack(string before)
    {
        if (IsStored) return;
        Data.MergeFrom(before);
        ownSteps.RemoveWhere(later => later != Step);
    }

    /// <summary>Becomes the stored game, whatever was not saved.</summary>
    public void Adopt(GameBlob storedGame)
    {
        MergeFrom(storedGame.ToStringData());
        Cas = storedGame.Cas;
    }

    public override void MergeFrom(string text)
    {
        base.MergeFrom(text);
        stored = ToStringData();
        ownSteps.Clear();
        ownSteps.Add(Step);
    }

    internal override Action OnSaving(string text)
    {
        var step = Step;
        ownSteps.Add(step);
        return () =>
        {
            stored = text;
            ownSteps.RemoveWhere(earlier => earlier != step);
        };
    }

    /// <summary>Another one as soon as somebody has moved.</summary>
    public GameStep Step => new(CurrentPlayer, GameMode, Data.LastMoveTime, Data.Players[1].PlayerId);
}

/// <summary>Its text is on the players' disks: under other names nobody would find again what he has begun.</summary>
public readonly record struct GameStep(TurnPlayer Player, GameMode Mode, long LastMove, long SecondSeat);

/// <summary>A seat in the list of players; 0 when nobody's turn is known.</summary>
public enum TurnPlayer { PlayerOne = 1, PlayerTwo }

public enum TurnType { YOUR_TURN, THEIR_TURN }

/// <summary>What the player whose turn it is has to do; 0 when unset.</summary>
public enum GameMode { MODE_WORD_SELECTION = 1, MODE_GUESSING, MODE_PLAYBACK }

public enum GameType
{
    REGULAR,
    BOT,

    /// <summary>Waits for somebody to take the second seat.</summary>
    UNASSIGNED,

    /// <summary>Its creator has not sent the first drawing yet.</summary>
    REGULAR_UNSENT,
}

/// <summary>How the game was started.</summary>
public enum GameSource { SEARCH, QUICKMATCH, DX_AUTOSTART, TURNS_AUTOSTART }
