namespace Pictaro.Backend.Talk;

/// <summary>Conversations, their latest messages and the players' settings in the data file.</summary>
sealed class ChatTables(Connection db, long now)
{
    const int MessagesKept = 20;

    /// <summary>Letters. Every use reads and writes all that is said of the players, some hundreds of them.</summary>
    const int LargestList = 16 * 1024;

    const long SecondsBetweenLooks = 30 * 86400;

    /// <summary>Every use makes a conversation last anew, and that of a game lasts as long as the game.</summary>
    const string HasGame = "id GLOB 'game_*' AND EXISTS (SELECT 1 FROM records WHERE name = id)";
    const string Lasts = $"(expires > $1 OR {HasGame})";

    /// <summary>So many at a time, and gives how many there were. Those with a game need no look for a while.</summary>
    public static int DeleteExpired(Connection db, long now, int most)
    {
        const string expired = "rowid IN (SELECT rowid FROM conversations WHERE expires <= $1 LIMIT $2)";
        return db.Run($"UPDATE conversations SET expires = $3 WHERE {expired} AND {HasGame}", now, most,
                now + SecondsBetweenLooks)
            + db.Run($"DELETE FROM conversations WHERE {expired} AND NOT ({HasGame})", now, most);
    }

    public static void Erase(Connection db, long player)
    {
        db.Run("DELETE FROM chat_messages WHERE sender = $1", player);
        db.Run("DELETE FROM chat_settings WHERE player = $1", player);
    }

    public Conversation? Find(string id) =>
        db.First($"SELECT text FROM conversations WHERE {Lasts} AND id = $2", Read<Conversation>, now, id);

    /// <summary>
    /// Those in which the player's id occurs at all, the latest first: the caller looks at what for. Anybody can name him
    /// in thousands, so they come one by one.
    /// </summary>
    public IEnumerable<Conversation> Naming(long player) =>
        db.All($"SELECT id FROM conversations WHERE {Lasts} AND instr(text, $2) ORDER BY text ->> 'Modified' DESC",
                row => row.GetString(0), now, $"{player}")
            .Select(Find).OfType<Conversation>();

    public void Store(Conversation conversation)
    {
        conversation.Modified = now;
        var before = db.First("SELECT length(text) FROM conversations WHERE id = $1", row => row.GetInt64(0),
            conversation.Id);
        db.Run("INSERT INTO conversations VALUES ($1, $2, $3) ON CONFLICT DO UPDATE SET expires = $2, text = $3",
            conversation.Id, now + conversation.Lifetime, Write(conversation, before));
    }

    /// <summary>What is full takes no more players, and goes on for those who are there.</summary>
    static string Write<T>(T value, long lengthBefore)
    {
        const int aDigitOrTwo = 8;
        var text = JsonSerializer.Serialize(value);
        return text.Length <= Math.Max(LargestList, lengthBefore + aDigitOrTwo)
            ? text
            : throw new Refusal(400, "conversation.error.badInput", "These are too many players.");
    }

    /// <summary>Its messages go with it.</summary>
    public void Delete(string id) => db.Run("DELETE FROM conversations WHERE id = $1", id);

    public List<ChatMessage> Messages(string id, long first = 0, long last = long.MaxValue) => db.All(
        """
        SELECT number, sender, at, text, meta FROM chat_messages
        WHERE conversation = $1 AND number BETWEEN $2 AND $3 ORDER BY 1
        """,
        row => new ChatMessage(row.GetInt64(0), row.GetInt64(1), row.GetInt64(2), row[3] as string, row.GetString(4)),
        id, first, last);

    public long CountUnread(Conversation conversation, long reader) => db.First(
        "SELECT count(*) FROM chat_messages WHERE conversation = $1 AND number > $2 AND sender <> $3",
        row => row.GetInt64(0), conversation.Id, conversation.LastRead.GetValueOrDefault(reader), reader);

    public void Store(string id, ChatMessage message)
    {
        db.Run("INSERT OR REPLACE INTO chat_messages VALUES ($1, $2, $3, $4, $5, $6)",
            id, message.Number, message.Sender, message.At, message.Text, message.Meta);
        db.Run("DELETE FROM chat_messages WHERE conversation = $1 AND number <= $2", id, message.Number - MessagesKept);
    }

    public void Delete(string id, ChatMessage message) =>
        db.Run("DELETE FROM chat_messages WHERE conversation = $1 AND number = $2", id, message.Number);

    public ChatSettings SettingsOf(long player) =>
        db.First("SELECT text FROM chat_settings WHERE player = $1", Read<ChatSettings>, player) ?? new();

    public void Store(long player, ChatSettings settings)
    {
        settings.Modified = now;
        var before = db.First("SELECT length(text) FROM chat_settings WHERE player = $1", row => row.GetInt64(0), player);
        db.Run("INSERT OR REPLACE INTO chat_settings VALUES ($1, $2)", player, Write(settings, before));
    }

    public bool Ignores(long player, long other) => SettingsOf(player).Ignored.ContainsKey(other);

    static T Read<T>(Microsoft.Data.Sqlite.SqliteDataReader row) => JsonSerializer.Deserialize<T>(row.GetString(0))!;
}
