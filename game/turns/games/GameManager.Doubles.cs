namespace Pictaro.Turns;

// Two players may begin with each other at the same moment. They go on with one game: the one whose drawing was sent
// first. What the other player has in his own waits there for his turn to draw.
public sealed partial class GameManager
{
    /// <summary>
    /// The game that goes on in place of this one, which the player has begun. The server is asked, for the opponent's
    /// may not have come yet.
    /// </summary>
    public async Task<GameBlob?> FindQuickerGame(GameBlob game)
    {
        if (!game.IsUnsent || !IsBetweenPeople(game)) return null;
        await NetworkManager.Instance.AskUntilAnswered(
            () => BringUpToDate(withOwnRecords: false), haveCome => haveCome);
        return GameInPlaceOf(game);
    }

    /// <summary>
    /// The same for one that has just been sent. The opponent may have sent his while this was on its way, and then the
    /// refresh has settled which of them goes on.
    /// </summary>
    public async Task<GameBlob?> FindSuccessor(GameBlob game)
    {
        await BringUpToDate(withOwnRecords: false);
        return List.IsGameExists(game.GameId)
            ? null
            : GamesWith(game.OpponentId).FirstOrDefault(other => other.IsPlayerTurn);
    }

    /// <summary>
    /// Ends the player's own game for the other one, where his first drawing goes on with what he has in his own. False
    /// when that could not be stored there, or is not needed any more.
    /// </summary>
    public async Task<bool> GiveWay(GameBlob game, GameBlob other, byte[] drawing)
    {
        if (drawing.Length > 0 && IsFirstDrawingDue(other) && !await Move(drawing, other)) return false;
        // Over a bad line that takes long. The other game may have ended meanwhile, or the player gone on there.
        if (GameInPlaceOf(game) != other) return false;
        if (IsFirstDrawingDue(other))
        {
            OwnSeat(other).GoOnFrom(OwnSeat(game));
            await SaveTurn(other);
            List.NotePaidWords(game);
        }
        return await List.DeleteGame(game.GameId, isGameAlreadyDeleted: false);
    }

    /// <summary>
    /// The player is about to draw in this game. What he has begun in his own, and could not be moved yet, goes on here.
    /// </summary>
    async Task TakeAlong(GameBlob game)
    {
        var own = GamesWith(game.OpponentId).FirstOrDefault(own => own.IsUnsent && GameInPlaceOf(own) == game);
        if (own != null) await GiveWay(own, game, BegunTurn.Find(own));
    }

    /// <summary>
    /// Until the player is to draw there, the drawing waits in its record. Only an empty one is filled, as whoever opens
    /// the turn leaves one: the player may have drawn there at another computer.
    /// </summary>
    async Task<bool> Move(byte[] drawing, GameBlob other)
    {
        if (other.GameMode == GameMode.MODE_WORD_SELECTION)
        {
            if (BegunTurn.Find(other) is []) BegunTurn.Keep(other, drawing);
            return true;
        }
        var key = List.GetGameListEntry(other.GameId)!.DrawingKey;
        var outcome = await NetworkManager.Instance.AskUntilAnswered(Fill, filled => !filled.MayYetLand);
        // Nothing else need happen that brings a refresh.
        if (outcome.MayYetLand) NetworkManager.Instance.TryLater(RefreshAgain);
        return !outcome.HasError;

        async Task<Outcome> Fill()
        {
            var record = await BlobManager.LoadDrawingBlob(Me, key, create: true);
            if (record.HasError || record.Data.DrawingData is { Length: > 0 }) return record.LastLoad;
            record.Data.MergeFrom(drawing);
            return await BlobManager.SaveDrawingBlob(record);
        }
    }

    /// <summary>
    /// A drawing that waits for this turn. Beside one that was left there may be one of a game that gave way to this.
    /// </summary>
    static DrawingParser? FindBegunDrawing(GameBlob game, DrawingBlob drawing) =>
        ReadBegun(BegunTurn.Find(game)) ?? (IsFirstDrawingDue(game) ? ReadBegun(drawing.Data.DrawingData) : null);

    /// <summary>
    /// The opponent has begun the game, and the player has still to send his first drawing. From then on its record is
    /// what the opponent guesses.
    /// </summary>
    static bool IsFirstDrawingDue(GameBlob game)
    {
        var hasGuessed = game.GameMode == GameMode.MODE_WORD_SELECTION;
        return game.IsPlayerTurn && game.Data.Creator != Me.Value
            && OwnSeat(game).NumGuesses == (hasGuessed ? 1 : 0);
    }

    /// <summary>
    /// The player has guessed. Home tells of a drawing that had to wait for that, also when he leaves before he sees it.
    /// </summary>
    public async Task TakeUpWaitingDrawing(GameBlob game)
    {
        if (!IsBetweenPeople(game) || !IsFirstDrawingDue(game)) return;
        var key = List.GetGameListEntry(game.GameId)!.DrawingKey;
        var drawing = (await BlobManager.LoadDrawingBlob(Me, key, create: false)).Data.DrawingData;
        if (ReadBegun(drawing) != null && BegunTurn.Find(game) is []) BegunTurn.Keep(game, drawing);
    }

    /// <summary>Something is on the paper, and the turn goes on with it.</summary>
    public static bool HasBegunDrawing(GameBlob game) =>
        game is { IsPlayerTurn: true, GameMode: GameMode.MODE_WORD_SELECTION }
        && ReadBegun(BegunTurn.Find(game)) != null;

    static DrawingParser? ReadBegun(byte[]? track)
    {
        var begun = new DrawingParser();
        begun.SetData(track);
        begun.ReadCommands();
        return begun is { IsValid: true, IsDrawingEmpty: false } ? begun : null;
    }

    /// <summary>
    /// After each refresh, and when the player comes home. The drawing that is on the screen is left to him until he
    /// sends it or goes, and what he has begun at another computer lies there.
    /// </summary>
    public async Task SettleDoubles()
    {
        foreach (var game in gameCache.Values.Where(game => game.Data.Creator == Me.Value).ToArray())
        {
            if (GameInPlaceOf(game) is not { } other) continue;
            var isOnScreen = GameStateManager.Instance.CurrentGameId == game.GameId;
            if (game.IsUnsent && (isOnScreen || Whereabouts.IsAsking)) continue;
            var drawing = game.IsUnsent
                ? null
                : await BlobManager.LoadDrawingBlob(Me, List.GetGameListEntry(game.GameId)!.DrawingKey, create: false);
            if (drawing is { LastLoad.MayYetLand: true })
            {
                // Nothing else need happen that brings a refresh.
                NetworkManager.Instance.TryLater(RefreshAgain);
                continue;
            }
            // The other game may have ended meanwhile.
            if (GameInPlaceOf(game) == other)
                await GiveWay(game, other, drawing?.Data.DrawingData ?? BegunTurn.Find(game));
        }
    }

    /// <summary>Whoever has begun the game may have ended it already, or is about to.</summary>
    string? GameInPlaceOf(GameListEntry entry, long opponentId) =>
        !List.IsGameExists(entry.GameID) ? List.GetGameIdWithPlayer(opponentId)
        : gameCache.TryGetValue(entry.GameID, out var game) ? GameInPlaceOf(game)?.GameId
        : null;

    /// <summary>Both players find the same one, also when both have sent a drawing at the same moment.</summary>
    GameBlob? GameInPlaceOf(GameBlob game) => GamesWith(game.OpponentId).FirstOrDefault(other => IsDouble(game, other)
        && !other.IsUnsent
        && (game.IsUnsent
            || IsUnanswered(game) && IsUnanswered(other) && string.CompareOrdinal(other.GameId, game.GameId) < 0));

    bool IsDouble(GameBlob game, GameBlob other) =>
        IsBetweenPeople(game) && IsBetweenPeople(other) && game.OpponentId == other.OpponentId
        && game.Data.Creator != other.Data.Creator;

    bool IsBetweenPeople(GameBlob game) => game is { IsKnown: true, OpponentId: > 0 }
        && game.Data.GameType is GameType.REGULAR or GameType.REGULAR_UNSENT && List.IsGameExists(game.GameId);

    /// <summary>Nobody has guessed in it yet.</summary>
    internal static bool IsUnanswered(GameBlob game) =>
        game.Data.Players.All(seat => seat.NumGuesses == 0);
}
