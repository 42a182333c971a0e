using Pictaro.Backend.Actions;

namespace Pictaro.Backend.Records;

/// <summary>
/// Reads and writes records by the rules of who may. Every write names the token that it has seen: an empty one
/// creates, another one must still be current, and each write gives a new one.
/// </summary>
/// <param name="hangUp">Cuts a player's line. His game looks for what has changed as soon as it is back.</param>
sealed class RecordKeeper(Clock clock, Action<long> hangUp)
{
    public const string Secure = "secure_data";
    public const string Inbox = "inbox";
    public const string GameList = "gamelist";

    /// <summary>
    /// Two people play one game. Another may have been begun on a second device, or while the last one is being ended;
    /// with more than that one player could fill another's table.
    /// </summary>
    const int MostGamesWithOne = 3;

    /// <summary>
    /// Also those of which the other one, who is no bot, has not been told: whoever comes to a full table has to end as
    /// many.
    /// </summary>
    const int MostRecordsWithOne = 20;

    /// <summary>
    /// People at other computers who have invited a player and wait for his first answer. He will hardly get to know two
    /// classes at once.
    /// </summary>
    const int MostStrangers = 100;

    /// <summary>
    /// Three times as long as any that the game writes. Whoever starts loads all his games, also those that others have
    /// begun with him.
    /// </summary>
    const int LongestGame = 8 * 1024;

    /// <summary>
    /// Begins the name of what its owner had drawn before for the player whose id follows. Who has seen it may report it
    /// only after the next one has come, or when the game is over.
    /// </summary>
    const string Before = "before_";
    const long BeforeKept = 7 * 24 * 3600;

    /// <summary>So many for each, or a bad drawing would soon be covered by a flower.</summary>
    const int MostBefore = 3;

    const string Drawing = "drawing_";
    const string Guess = "guessing_";

    /// <summary>Games, drawings and guesses are read by whoever has been told their long random names.</summary>
    public static bool IsOpen(string name) => IsGame(name) || IsTrack(name);

    /// <summary>The last one comes first.</summary>
    public static string[] DrawnBeforeFor(long player) =>
        [.. Enumerable.Range(0, MostBefore).Select(age => age == 0 ? $"{Before}{player}" : $"{Before}{player}_{age}")];

    public static bool IsDrawing(string name) =>
        name.StartsWith(Drawing, StringComparison.Ordinal) || name.StartsWith(Before, StringComparison.Ordinal);

    /// <summary>What only the server writes and deletes.</summary>
    static bool IsKeptByServer(string name) => name == Secure || name.StartsWith(Before, StringComparison.Ordinal);

    static bool IsGame(string name) => name.StartsWith(Game.Prefix, StringComparison.Ordinal);

    static bool IsTrack(string name) =>
        name.StartsWith(Drawing, StringComparison.Ordinal) || name.StartsWith(Guess, StringComparison.Ordinal);

    public Outcome Read(Connection db, long caller, long owner, string name)
    {
        if (owner != caller && !(IsOpen(name) && (IsGame(name) || MayWatch(db, caller, name)))
            && !DrawnBeforeFor(caller).Contains(name))
            return Outcome.Denied;
        if (RecordTable.Get(db, owner, name, clock.Now) is not { } found)
            return Outcome.Missing;
        var value = name == Inbox ? InboxText.ForReader(found.Value)
            : IsGame(name) && Game.TryRead(found.Value) is { } game && !game.IsFor(caller) ? game.Seats
            : found.Value;
        return new Outcome { Cas = found.Cas, Value = value };
    }

    /// <summary>
    /// A game that was offered to everybody has told them its name. Whoever comes too late for the free seat may see
    /// that it is taken, but neither the word nor drawings.
    /// </summary>
    bool MayWatch(Connection db, long caller, string track) =>
        FindGame(db, GameOf(track)) is not { } game || game.IsFor(caller);

    public Outcome Save(Connection db, long caller, long owner, string name, string value, string cas, long life,
        bool mayCreate = true)
    {
        if (name == Inbox || IsKeptByServer(name) || (owner != caller && !IsOpen(name)))
            return Outcome.Denied;
        if (!long.TryParse(cas, NumberStyles.None, CultureInfo.InvariantCulture, out var seen) && cas.Length > 0)
            return Outcome.Malformed;

        var stored = RecordTable.Get(db, owner, name, clock.Now);
        if (stored is null && (seen != 0 || !mayCreate || IsOfDeletedGame(db, name)))
            return Outcome.Missing;
        var isCurrent = stored is null || stored.Cas == seen;
        // The same save may come again, because its answer was lost.
        if (!isCurrent && (stored!.Base != seen || stored.Value != value))
            return Outcome.Conflict;
        var game = IsGame(name) && value.Length <= LongestGame ? Game.TryRead(value) : null;
        var before = game is null || stored is null ? null : Game.TryRead(stored.Value);
        // The streak that was reached in a game ends with it.
        if (stored is null && game is not null)
            RecordTable.DeleteExpired(db, name, clock.Now);
        if (!MayWrite(db, caller, owner, name, value, game, before, stored))
            return Outcome.Denied;
        if (!isCurrent)
            return new Outcome { Cas = stored!.Cas };
        if (stored is null && game is { IsCopy: true })
            Turns.Copied(db, game);
        if (stored is not null && stored.Value != value && IsDrawing(name))
            KeepBefore(db, owner, FindGame(db, GameOf(name)), stored.Value);
        // What somebody has seen can be reported, however short its life was to be.
        if (life > 0 && IsDrawing(name))
            life = Math.Max(life, BeforeKept);
        var expires = life > 0 ? clock.Now + life : 0;
        var outcome = new Outcome { Cas = RecordTable.Put(db, owner, name, value, seen, expires, game?.Second) };
        if (game is { IsToGuess: false } && before is { IsToGuess: true } && IsForNobody(db, game, caller))
            EndFor(db, caller, game);
        return outcome;
    }

    /// <summary>He has guessed the last drawing of somebody who has left, and would draw the next one in vain.</summary>
    static bool IsForNobody(Connection db, Game game, long player) =>
        Turns.WasGuessedBy(db, game, player) && game.Other(player) is var other
        && Accounts.Exists(db, other) && !Accounts.CanBeReached(db, other);

    bool MayWrite(Connection db, long caller, long owner, string name, string value, Game? game, Game? before,
        StoredRecord? stored)
    {
        if (IsGame(name))
        {
            // Whoever is invited sees the first player's name.
            if (game is null || game.Id != name || game.Creator != owner || game.First != owner)
                return false;
            // The other player's game believes the streaks, and shows whoever has a long one with him among his friends.
            var reached = Turns.LongestStreak(db, game);
            if (game.Streak > reached || game.PreviousStreak > Math.Max(reached, before?.PreviousStreak ?? 0)
                || game.LongestStreak > Math.Max(reached, before?.LongestStreak ?? 0))
                return false;
            // An id is given once: whoever could copy it would have a say in another's game. And with a player who is yet
            // to come he could play alone, as with a bot, up to any streak.
            if (stored is null)
                return owner == caller && FindGame(db, name) is null && game.Second <= db.Last("id")
                    && (!Accounts.Exists(db, game.Second)
                        || Game.CountBegun(db, owner, game.Second, clock.Now) < MostRecordsWithOne);
            // A seat that is taken stays taken; a free one goes to whoever sits down first.
            return before is not null && game.First == before.First
                && (before.IsFree && game.Second == caller || before.Has(caller) && game.Second == before.Second);
        }
        if (owner == caller)
            return true;
        // Whoever has taken a seat in a pooled game stores its drawing anew so that it lasts, but draws nothing into
        // it.
        return name.StartsWith(Drawing, StringComparison.Ordinal) && stored?.Value == value
            && IsShared(db, name, owner, caller);
    }

    public Outcome Delete(Connection db, long caller, long owner, string name, string cas)
    {
        if (name == Inbox && owner == caller)
            return ClearInbox(db, owner, cas);
        if (IsKeptByServer(name) || !IsOpen(name) && owner != caller)
            return Outcome.Denied;
        if (RecordTable.Get(db, owner, name, clock.Now) is not { } stored)
            return Outcome.Missing;
        var game = IsGame(name) ? Game.TryRead(stored.Value) : null;
        if (owner != caller && !(game?.Has(caller) ?? IsShared(db, name, owner, caller)))
            return Outcome.Denied;
        if (cas.Length > 0 && cas != stored.Cas.ToString(CultureInfo.InvariantCulture))
            return Outcome.WrongToken;

        if (game is not null)
        {
            if (owner == caller)
                Turns.GiveWay(db, game);
            foreach (var player in new[] { game.First, game.Second })
                KeepBefore(db, player, game, RecordTable.Get(db, player, DrawingOf(game), clock.Now)?.Value);
            EndFor(db, caller, game);
        }
        if (IsDrawing(name))
            KeepBefore(db, owner, FindGame(db, GameOf(name)), stored.Value);
        RecordTable.Delete(db, owner, name);
        return new Outcome { Cas = stored.Cas };
    }

    /// <summary>His own records, and his games, whoever has begun them: nobody could play them on.</summary>
    public void Erase(Connection db, long player)
    {
        foreach (var game in Game.AllOf(db, player))
        {
            Bury(db, game);
            TellOfEnd(db, player, game.Other(player), game);
            Interrupt(db, game.Other(player));
        }
        db.Run("DELETE FROM records WHERE owner = $1", player);
    }

    /// <summary>Ends a game that both players have forgotten. It goes off their lists when they come back.</summary>
    /// <param name="day">Nobody may have touched it since.</param>
    public void EndForgotten(Connection db, string id, long day)
    {
        if (db.First("SELECT value FROM records WHERE name = $1 AND day < $2", row => row.GetString(0), id, day)
            is { } value && Game.TryRead(value) is { } game)
            End(db, game);
    }

    /// <summary>A player has left, and others would wait for him.</summary>
    /// <param name="hasOnlyLookedIn">
    /// Only what he has drawn for others is left. Otherwise he may come back for what he has played, and for who has
    /// chosen him. Then only those games end that he was given by chance and has not answered.
    /// </param>
    /// <param name="himself">
    /// Who plays at that computer now, if that may be the same one, who was a guest there until he signed in. He does
    /// not guess what he has drawn for a stranger. But a sister may have chosen or answered him.
    /// </param>
    public void EndAbandoned(Connection db, long player, bool hasOnlyLookedIn, long? himself)
    {
        foreach (var game in Game.AllOf(db, player))
        {
            var isBetweenStrangers = game.IsByChance && Turns.IsUnanswered(db, game);
            var isOver = hasOnlyLookedIn
                ? !game.IsWithBot
                    && (isBetweenStrangers && game.Other(player) == himself || !Turns.WasDrawnBy(db, game, player))
                : isBetweenStrangers && player == game.Second;
            if (isOver)
            {
                End(db, game);
                Interrupt(db, game.Other(player));
            }
        }
    }

    /// <summary>He may be in the middle of his turn, and would draw or guess it to the end in vain.</summary>
    void Interrupt(Connection db, long player) => db.AfterCommit(() => hangUp(player));

    /// <summary>
    /// Strangers could otherwise fill a table without end. When it is full, one of those leaves who share a computer with
    /// most of the others: neither the last ones, so that everybody gets in, nor the oldest accounts.
    /// </summary>
    void MakeRoom(Connection db, long player)
    {
        var strangers = Game.FindStrangers(db, player);
        if (strangers.Count <= MostStrangers)
            return;
        var crowd = strangers.GroupBy(stranger => stranger.Computer).MaxBy(some => some.Count())!.ToList();
        var leaving = crowd[..((crowd.Count + 1) / 2)].Max(stranger => stranger.Player);
        Game.AllBegun(db, leaving, player).ForEach(game => End(db, game));
    }

    void End(Connection db, Game game)
    {
        EndFor(db, game.First, game);
        TellOfEnd(db, game.Second, game.First, game);
    }

    /// <summary>His game says it as well, but to the other one perhaps not before he is back on this computer.</summary>
    void EndFor(Connection db, long player, Game game)
    {
        Bury(db, game);
        TellOfEnd(db, player, game.Other(player), game);
    }

    void TellOfEnd(Connection db, long sender, long recipient, Game game) =>
        Append(db, sender, recipient, $"CommandType-DeleteGame:UniqueID-{game.Id[Game.Prefix.Length..]}");

    /// <summary>
    /// The other player may be in the middle of his turn, and what he saves must not bring the game back. Nor may a notice
    /// that still waits ask him to go on with it. What else a notice says is still true, or his game knows.
    /// </summary>
    static void Bury(Connection db, Game game)
    {
        db.Run($"INSERT OR IGNORE INTO deleted_games VALUES ($1, {Schema.Today})", game.Id);
        db.Run("""
            DELETE FROM pushes WHERE player IN ($1, $2) AND sender IN ($1, $2)
                AND json_extract(text, '$.data.isOfGame') = 'true'
            """, game.First, game.Second);
        RecordTable.Delete(db, game.Creator, game.Id);
        foreach (var player in new[] { game.Creator, game.First, game.Second }.Distinct())
        {
            RecordTable.Delete(db, player, DrawingOf(game));
            RecordTable.Delete(db, player, Guess + game.Id[Game.Prefix.Length..]);
        }
    }

    /// <summary>A drawing is about to go. For whom it was, he may have seen it.</summary>
    void KeepBefore(Connection db, long player, Game? game, string? drawing)
    {
        if (game?.Has(player) != true || !Accounts.Exists(db, game.Other(player)) || drawing is not { Length: > 0 })
            return;
        var names = DrawnBeforeFor(game.Other(player));
        for (var age = MostBefore - 1; age > 0; age--)
            RecordTable.Rename(db, player, names[age - 1], names[age]);
        RecordTable.Put(db, player, names[0], drawing, expires: clock.Now + BeforeKept);
    }

    /// <summary>Each of its players has one of this name, his last.</summary>
    public static string DrawingOf(Game game) => Drawing + game.Id[Game.Prefix.Length..];

    static bool IsOfDeletedGame(Connection db, string name) =>
        IsOpen(name) && db.First("SELECT 1 FROM deleted_games WHERE id = $1", row => true, GameOf(name));

    /// <summary>The names of a game and of its drawings and guesses end alike.</summary>
    static string GameOf(string name) => Game.Prefix + name[(name.IndexOf('_') + 1)..];

    internal Game? FindGame(Connection db, string id) =>
        id.StartsWith(Game.Prefix, StringComparison.Ordinal) && RecordTable.Get(db, id, clock.Now) is { } found
            ? Game.TryRead(found)
            : null;

    /// <summary>Whether a drawing or guess is part of a game that its owner and the other one play together.</summary>
    bool IsShared(Connection db, string track, long owner, long other) =>
        IsTrack(track) && FindGame(db, GameOf(track)) is { } game && game.Has(owner) && game.Has(other);

    /// <summary>
    /// Adds to somebody's inbox. Who sends it is what the session says, whatever the commands claim, and a game is only
    /// told of when it is as they say.
    /// </summary>
    /// <param name="computer">The caller's, unless he is at home.</param>
    public Outcome Append(Connection db, long caller, long recipient, string commands, Share? computer = null)
    {
        var stored = RecordTable.Get(db, recipient, Inbox, clock.Now);
        if (stored is null && !Accounts.Exists(db, recipient))
            return Outcome.Missing;
        var value = stored?.Value ?? "";
        var isInvitedInVain = false;
        var added = InboxText.Add(value, commands, caller, db, Admit, () => FindBegun(db, recipient));
        if (isInvitedInVain)
            return Outcome.Missing;
        if (added == value && stored is not null)
            return new Outcome { Cas = stored.Cas };
        var outcome = new Outcome { Cas = RecordTable.Put(db, recipient, Inbox, added) };
        if (computer is not null)
            MakeRoom(db, recipient);
        return outcome;

        bool Admit(string kind, string id)
        {
            var game = Game.Prefix + id;
            if (kind == "UpdateAndReassignGame")
                return IsOf(recipient, caller, game);
            if (kind != "AddGame")
                return true;
            if (!IsOf(caller, recipient, game)
                || Game.CountBegun(db, caller, recipient, clock.Now) > MostGamesWithOne)
                return false;
            // A guest who has given his account up never answers, and may still stand on a card.
            isInvitedInVain = !Accounts.CanBeReached(db, recipient);
            if (computer is not null)
                Game.Invited(db, game, computer.Number);
            return true;
        }

        bool IsOf(long creator, long second, string id) =>
            FindGame(db, id) is { } game && game.Creator == creator && game.Second == second;
    }

    List<string> FindBegun(Connection db, long player) => db.All("""
        SELECT name, owner, 0 FROM records WHERE second = $1 AND (expires = 0 OR expires > $2)
        UNION ALL SELECT name, second, 1 FROM records
            WHERE owner = $1 AND name GLOB 'game_*' AND second > 0 AND (expires = 0 OR expires > $2)
        """, row => InboxText.TellOf(row.GetString(0), row.GetInt64(1), isTaken: row.GetBoolean(2)), player, clock.Now);

    /// <summary>Removes what the reader has seen; a command that has arrived since then stays.</summary>
    Outcome ClearInbox(Connection db, long owner, string cas)
    {
        if (RecordTable.Get(db, owner, Inbox, clock.Now) is not { } stored)
            return Outcome.Missing;
        var seen = long.TryParse(cas, NumberStyles.None, CultureInfo.InvariantCulture, out var token)
            ? token
            : stored.Cas;
        return new Outcome { Cas = RecordTable.Put(db, owner, Inbox, InboxText.After(stored.Value, seen)) };
    }
}
