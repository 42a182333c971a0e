namespace Pictaro.Backend.Players;

/// <summary>What everybody may see of a player, kept in memory for searching.</summary>
sealed record PlayerDocument(long Player, long Version, JsonElement Json)
{
    /// <summary>Read once: a search looks at those of every player.</summary>
    readonly double[] numbers = [.. PlayerDocuments.NumberFields.Select(name => Json.Real(name) ?? 0)];

    public string Name { get; } = Json.Text("playerName") ?? "";

    /// <summary>Empty for a guest.</summary>
    string ConnectedName { get; } = Json.Text("displayName") ?? "";

    public bool IsConnected => ConnectedName != "";

    /// <summary>As others know him: whoever is connected goes by the name that he has there.</summary>
    public string ShownName => IsConnected ? ConnectedName : Name;

    /// <summary>He has chosen none.</summary>
    public bool IsNameless => ShownName == PlayerNames.Nameless + Player;

    /// <summary>
    /// He has left for good. Those with whom he has played go on seeing his name, which anybody can have.
    /// </summary>
    public bool IsAbandoned { get; } = Json.Flag(PlayerDocuments.Abandoned) == true;

    /// <summary>
    /// Before he was connected he was called quite differently, or somebody else was, whose games he goes on with.
    /// Those who know that name still find him by it, until another player wants it.
    /// </summary>
    bool HasFormerName => IsConnected && !IsPartOf(Name, ShownName);

    /// <summary>By these he is found.</summary>
    public string FoldedName => field ??= IsAbandoned ? "" : LookAlikes.Fold(Name);
    public string FoldedShownName => field ??= IsAbandoned ? "" : LookAlikes.Fold(ShownName);

    /// <summary>Whoever has chosen none has only his number, or "player" would mean him.</summary>
    public TypedName[] TypedNames => field ??=
    [
        .. new[] { Name, ShownName }.Distinct()
            .SelectMany(name => TypedName.AllOf(name == PlayerNames.Nameless + Player ? $"{Player}" : name)),
    ];

    /// <summary>By these nobody else is taken for him.</summary>
    public string Look => IsAbandoned || HasFormerName ? "" : LookAlikes.Look(Name);
    public string ShownLook => IsAbandoned ? "" : LookAlikes.Look(ShownName);

    /// <summary>Somebody means him by this, and not only by what he was called before.</summary>
    public bool IsCalled(string name) => !HasFormerName || IsPartOf(ShownName, name) || !IsPartOf(Name, name);

    /// <summary>The game makes "AnnaLena" of "Anna-Lena".</summary>
    static bool IsPartOf(string name, string other)
    {
        var (one, two) = (TypedName.LettersOf(name)[0], TypedName.LettersOf(other)[0]);
        return one.StartsWith(two, StringComparison.Ordinal) || two.StartsWith(one, StringComparison.Ordinal);
    }

    /// <summary>
    /// Reads one of the fields with numbers. A time in the future counts as none: the clock has been set back.
    /// </summary>
    public static Func<PlayerDocument, double> Value(string field, long now)
    {
        var place = Array.IndexOf(PlayerDocuments.NumberFields, field);
        var most = PlayerDocuments.IsTime(field) ? now : double.MaxValue;
        return document => document.numbers[place] is var value && value <= most ? value : 0;
    }
}

/// <summary>The players' search documents: one each, written by its owner.</summary>
sealed class PlayerDocuments
{
    public static readonly string[] NumberFields =
    [
        "lastUpdatedTimestamp", Ready, "lastGameAccessedTimestamp", "level", "XP",
        "drawingsCount", "gamesCount",
        "correctGuessCount", "failedGuessCount", "longestStreak", "pvpResponseTime", "randomMatchAcceptanceRate",
        "drawnWordGuessSuccessRate",
        "guessSuccessRate", "easyWordPicked", "mediumWordPicked", "hardWordPicked", "hardWordsCount",
        "specialWordPicked", "numOfActiveTurns",
        "quickMatchGameTimestamp", "autoStartGameTimestamp",
    ];

    public static readonly string[] GameFields = ["quickMatchGameID", "autoStartGameID"];

    /// <summary>Only the server says it of a player.</summary>
    public const string Abandoned = "isAbandoned";

    const string Ready = "quickMatchReadyTimestamp";

    /// <summary>With the most letters that each may have.</summary>
    static readonly Dictionary<string, int> TextFields = new()
    {
        ["playerName"] = 100,
        ["displayName"] = 100,
        ["playerPictureUrl"] = 2000,
        ["quickMatchGameID"] = 100,
        ["autoStartGameID"] = 100,
    };

    /// <summary>With the levels that each may have.</summary>
    static readonly Dictionary<string, int> ObjectFields = new()
    {
        ["badgeIconTypes"] = 4,
        ["frameIconTypes"] = 3,
        ["badgeSelected"] = 1,
        ["frameSelected"] = 1,
    };

    /// <summary>Two who have a game with each other are not matched again.</summary>
    const long SecondsBetweenMatches = 3600;

    /// <summary>
    /// Twice as long as that of a player who has every badge. All of them are in the memory, and a search answers with up
    /// to 200.
    /// </summary>
    const int LargestDocument = 8 * 1024;

    readonly ConcurrentDictionary<long, PlayerDocument> documents = new();
    readonly ConcurrentDictionary<long, bool> suspended = new();
    readonly Database database;
    readonly Clock clock;
    readonly RecordKeeper records;
    readonly Profanity profanity;
    readonly PlayerNames names;
    readonly Pauses<(long Caller, long Player)> matches;

    public PlayerDocuments(
        Database database, RecordKeeper records, Profanity profanity, PlayerNames names, Clock clock)
    {
        this.database = database;
        this.clock = clock;
        this.records = records;
        this.profanity = profanity;
        this.names = names;
        matches = new(clock, SecondsBetweenMatches);
        foreach (var document in database.Read(db => db.All("SELECT player, version, text FROM documents", row =>
            new PlayerDocument(row.GetInt64(0), row.GetInt64(1), JsonText.TryParse(row.GetString(2)) ?? default))))
            documents[document.Player] = document;
        foreach (var player in database.Read(db => db.All(
            "SELECT player FROM accounts WHERE suspended_at > 0", row => row.GetInt64(0))))
            Suspend(player, true);
    }

    /// <summary>
    /// Whoever can be found, to play with. One after another: all values together would be copied first.
    /// </summary>
    public IEnumerable<PlayerDocument> All => documents.Select(entry => entry.Value)
        .Where(document => !document.IsAbandoned && !IsSuspended(document.Player));

    /// <summary>The kind of each field that a document can have.</summary>
    public static IEnumerable<(string Field, string Kind)> Mapping =>
    [
        .. NumberFields.Select(name => (name, "number")),
        .. TextFields.Keys.Select(name => (name, "text")),
        .. ObjectFields.Keys.Select(name => (name, "object")),
    ];

    public static bool IsTime(string field) => field.EndsWith("Timestamp", StringComparison.Ordinal);

    /// <summary>Whoever is suspended cannot play, and is not found until he may again.</summary>
    public void Suspend(long player, bool isSuspended) => suspended[player] = isSuspended;

    public bool IsSuspended(long player) => suspended.GetValueOrDefault(player);

    public PlayerDocument? Find(long player) => documents.GetValueOrDefault(player);

    /// <summary>Also by one that looks the same.</summary>
    public IEnumerable<PlayerDocument> ShownAs(string name) => Where("shown_name = $1 OR shown_look = $2", name);

    /// <summary>Whoever others could take for somebody of this name.</summary>
    public IEnumerable<PlayerDocument> LookingLike(string name) =>
        Where("look <> '' AND (name = $1 OR look = $2) OR shown_name = $1 OR shown_look = $2", name);

    /// <summary>
    /// Who is shown by this name, and then who has it behind another. When nobody has it, whoever differs by what people
    /// leave out, or else whose name begins so, if there is but one.
    /// </summary>
    /// <param name="name">As somebody has typed it.</param>
    /// <param name="among">Only they can be meant.</param>
    public PlayerDocument[] Called(string name, Func<PlayerDocument, bool>? among = null)
    {
        among ??= _ => true;
        PlayerDocument[] found = [.. Where(
            "$1 <> '' AND (shown_name = $1 OR name = $1) ORDER BY shown_name <> $1", name).Where(among)];
        if (found.Length == 0) found = TheOnly((known, typed) => known.Letters == typed);
        if (found.Length == 0) found = TheOnly((known, typed) => known.IsBegunBy(typed));
        if (found.Length > 0) return found;
        // "Gerda und Karl" are "Gerda & Karl".
        var large = TypedName.WithoutSmallWords(name);
        return large != name ? Called(large, among) : Numbered(name);

        PlayerDocument[] TheOnly(Func<TypedName, string, bool> isMeant) =>
            UnlessSeveral(Search(name, isMeant).Where(among));
    }

    /// <summary>
    /// Everybody reads "Player 20000000001" on his own screen, or the same in his language, and some tell others that.
    /// </summary>
    PlayerDocument[] Numbered(string name)
    {
        var typed = TypedName.LettersOf(name)[0];
        return long.TryParse(typed.AsSpan(typed.AsSpan().LastIndexOfAnyExceptInRange('0', '9') + 1), out var player)
            && Find(player) is { IsAbandoned: false } found && !IsSuspended(player)
                ? [found]
                : [];
    }

    /// <summary>Of several, nobody can tell which one is meant.</summary>
    static PlayerDocument[] UnlessSeveral(IEnumerable<PlayerDocument> found)
    {
        PlayerDocument[] first = [.. found.Take(2)];
        return first.Length == 1 ? first : [];
    }

    /// <param name="condition">$1 is what the name is found by, and $2 how it looks.</param>
    IEnumerable<PlayerDocument> Where(string condition, string name) => database
        .Read(db => db.All($"SELECT player FROM documents WHERE {condition}", row => row.GetInt64(0),
            LookAlikes.Fold(name), LookAlikes.Look(name)))
        .Select(Find).OfType<PlayerDocument>();

    /// <summary>The shortest names first: they are closest to what was typed.</summary>
    public IEnumerable<PlayerDocument> WithInName(string text) =>
        Search(text, (known, typed) => known.Letters.Contains(typed, StringComparison.Ordinal))
            .OrderBy(document => document.ShownName.Length)
            .Concat(Numbered(text)).DistinctBy(document => document.Player);

    IEnumerable<PlayerDocument> Search(string text, Func<TypedName, string, bool> isMeant)
    {
        var typed = TypedName.LettersOf(text);
        return typed is [""]
            ? []
            : All.Where(document => document.TypedNames.Any(name => typed.Any(text => isMeant(name, text))));
    }

    /// <summary>
    /// Stores a document that was read at the given version. The owner writes all of it; anybody else may only take a
    /// player or a game out of a pool, once a match is made. Nothing is returned when another version is current.
    /// </summary>
    public Task<PlayerDocument?> Save(Call call, long player, JsonElement sent, long? version)
    {
        var caller = call.Caller.Player;
        var own = player == caller ? Read(player, sent) : null;
        return call.Change(db =>
        {
            var current = Load(db, player);
            if (current is null && player != caller)
                throw Refusal.NotFound("There is no such player document.");
            if (current is not null && current.Version != version)
                return null;
            var text = own is not null ? Own(db, player, own, current) : Matched(db, caller, current!, sent);
            // A new version would make the owner's next save fail.
            if (text is null)
                return current;
            if (text.Length > LargestDocument)
                throw new Refusal(413, "service.tooLarge", "The document is too large to be found by others.");
            return Store(db, player, current, text);
        });
    }

    static PlayerDocument? Load(Connection db, long player) =>
        db.First("SELECT version, text FROM documents WHERE player = $1",
            row => new PlayerDocument(player, row.GetInt64(0), JsonText.TryParse(row.GetString(1)) ?? default), player);

    PlayerDocument Store(Connection db, long player, PlayerDocument? current, string text)
    {
        var stored = new PlayerDocument(player, (current?.Version ?? 0) + 1, JsonText.TryParse(text) ?? default);
        db.Run("INSERT OR REPLACE INTO documents VALUES ($1, $2, $3, $4, $5, $6, $7)", player, stored.Version,
            stored.FoldedName, text, stored.FoldedShownName, stored.Look, stored.ShownLook);
        db.AfterCommit(() => documents[player] = stored);
        return stored;
    }

    JsonObject Read(long player, JsonElement sent)
    {
        var json = new JsonObject { ["playerID"] = player };
        foreach (var member in sent.EnumerateObject())
            if (IsField(member.Name, member.Value))
                json[member.Name] = IsTime(member.Name) && member.Value.AsReal() > clock.Now
                    ? clock.Now
                    : JsonNode.Parse(member.Value.GetRawText());
        // The game refuses bad names by itself, but whoever calls need not be the game. Nobody loses the name that he has
        // because the list of bad words has grown.
        if (sent.Text("playerName") is { } chosen && chosen != Find(player)?.Name)
            json["playerName"] = profanity.Clean(PlayerNames.OnOneLine(chosen), "en");
        return json;
    }

    string Own(Connection db, long player, JsonObject json, PlayerDocument? current)
    {
        var name = (string?)json["playerName"] ?? "";
        if (IsOfAnother(db, name, player, current))
            json["playerName"] = current is { Name.Length: > 0 } ? current.Name : PlayerNames.Nameless + player;
        else if (name != current?.Name)
            TakeFromFormerOwner(db, name, player);
        SocialNetwork.Introduce(db, player, json);
        return JsonText.Of(json);
    }

    /// <summary>Also by the identity that goes with another's document. Whoever keeps his name is not asked again.</summary>
    bool IsOfAnother(Connection db, string name, long player, PlayerDocument? current) =>
        names.IsTaken(db, name, player)
        || name != current?.Name && ShownAs(name).Any(found => found.Player != player);

    /// <summary>The player has got another identity, or has none any more.</summary>
    public void Introduce(Connection db, long player) =>
        Change(db, player, json => SocialNetwork.Introduce(db, player, json));

    /// <summary>Nobody finds him, or is kept from his name, from now on.</summary>
    public void Abandon(Connection db, long player) => Change(db, player, json => json[Abandoned] = true);

    /// <summary>He is found again, under his old name if nobody has taken it meanwhile.</summary>
    public void Return(Connection db, long player) => Change(db, player, json =>
    {
        json.Remove(Abandoned);
        if (IsOfAnother(db, (string?)json["playerName"] ?? "", player, null))
            json["playerName"] = PlayerNames.Nameless + player;
    });

    /// <summary>What he has drawn for anybody goes to nobody else: it has hurt somebody, or he regrets it.</summary>
    public void WithdrawGames(Connection db, long player)
    {
        // A new version would make the owner's next save fail.
        if (GameFields.Any(pool => Find(player)?.Json.Text(pool) is { Length: > 0 }))
            Change(db, player, json =>
            {
                foreach (var pool in GameFields)
                    json[pool] = "";
            });
    }

    /// <summary>His profile would go on offering it to his friends.</summary>
    void TakeFromFormerOwner(Connection db, string name, long player)
    {
        foreach (var former in db.All("SELECT player FROM documents WHERE name = $1 AND look = '' AND player <> $2",
            row => row.GetInt64(0), LookAlikes.Fold(name), player))
            Change(db, former, json => json["playerName"] = PlayerNames.Nameless + former);
    }

    void Change(Connection db, long player, Action<JsonObject> change)
    {
        if (Load(db, player) is not { } current)
            return;
        var json = JsonNode.Parse(current.Json.GetRawText())!.AsObject();
        change(json);
        Store(db, player, current, JsonText.Of(json));
    }

    /// <summary>Refuses a value of the wrong kind: everybody who searches would have to read it.</summary>
    static bool IsField(string name, JsonElement value)
    {
        var isNone = value.ValueKind == JsonValueKind.Null;
        bool fits;
        if (NumberFields.Contains(name))
            fits = value.AsReal() is not null;
        else if (TextFields.TryGetValue(name, out var longest))
            fits = isNone || value.ValueKind == JsonValueKind.String && value.GetString()!.Length <= longest;
        else if (ObjectFields.TryGetValue(name, out var levels))
            fits = isNone || value.ValueKind == JsonValueKind.Object && Levels(value) <= levels;
        else
            return false;
        return fits ? true : throw Refusal.BadRequest($"\"{name}\" is not of its kind.");
    }

    static int Levels(JsonElement value) => value.ValueKind switch
    {
        JsonValueKind.Object =>
            1 + value.EnumerateObject().Select(member => Levels(member.Value)).DefaultIfEmpty().Max(),
        JsonValueKind.Array => 1 + value.EnumerateArray().Select(Levels).DefaultIfEmpty().Max(),
        _ => 0,
    };

    /// <summary>Nothing when there is no match that would take this player, or a game of his, out of a pool.</summary>
    string? Matched(Connection db, long caller, PlayerDocument current, JsonElement sent)
    {
        var left = GameFields
            .Where(pool => sent.Text(pool) == "" && current.Json.Text(pool) is { Length: > 0 } game
                && records.FindGame(db, game) is not { IsFree: true })
            .ToDictionary(pool => pool, _ => (JsonNode)"");
        if (sent.Number(Ready) == 0 && current.Json.Number(Ready) is not (null or 0)
            && Game.CountBegun(db, caller, current.Player, clock.Now) > 0 && matches.Begin((caller, current.Player)))
            left[Ready] = 0;
        if (left.Count == 0)
            return null;
        var json = JsonNode.Parse(current.Json.GetRawText())!.AsObject();
        foreach (var (field, none) in left)
            json[field] = none;
        return JsonText.Of(json);
    }

    public void Remove(Connection db, long player)
    {
        db.Run("DELETE FROM documents WHERE player = $1", player);
        db.AfterCommit(() => documents.TryRemove(player, out _));
    }
}
