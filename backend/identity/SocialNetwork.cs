using System.Net;
using System.Security.Cryptography;

using Pictaro.Backend.Players;

namespace Pictaro.Backend.Identity;

/// <summary>
/// A small social network: identities with a name, a picture and a password, all of them friends of each other. Its
/// token signs in to the account that the identity is attached to.
/// </summary>
sealed class SocialNetwork(ServerContext server)
{
    const int ShortestName = 2, ShortestPassword = 6, Iterations = 210_000;
    const string NoName = "noName", NameTaken = "nameTaken", WrongPassword = "wrongPassword";

    /// <summary>As long as anybody plays. Only older games look at it.</summary>
    const long TokenLife = 100 * 365 * 24 * 60 * 60L;

    /// <summary>Wrong passwords for one name, from one computer: its owner elsewhere is not shut out by them.</summary>
    const int MostTries = 10, SecondsForTries = 600;

    /// <summary>Each keeps a core busy for a while, and the others have to play on.</summary>
    const int MostHashedAtOnce = 2;

    /// <summary>Its keyboards have two letters of "i", and Caps Lock leaves the dot.</summary>
    static readonly CultureInfo turkish = CultureInfo.GetCultureInfo("tr");

    /// <summary>
    /// The game reads the same file, and offers nothing else. Read anew where its folder was just being emptied.
    /// </summary>
    readonly Lazy<JsonElement> offer = new(() =>
        JsonText.TryParse(File.ReadAllText(Path.Combine(server.ContentFolder, "data", "identities.json"))) ?? default,
        LazyThreadSafetyMode.PublicationOnly);

    readonly byte[] key = Secrets.Key(server.Database, "social");

    readonly SemaphoreSlim hashing = new(MostHashedAtOnce);
    readonly Pauses<(string Name, IPAddress Computer)> tries = new(server.Clock, SecondsForTries, MostTries);

    public int LongestName => (int)(offer.Value.Number("longest_name") ?? 0);

    public void Map(Routes routes)
    {
        routes.Post("/social/identities", async call => await call.Answer(await Create(call)));
        routes.Post("/social/login", async call => await call.Answer(await SignIn(call)));
        const string user = "/px-lambda:{alias}/friends/app/{app}/snId/{network}/userId/{user}";
        routes.Get(user + "/friends", call => Tell(call, Friends));
        routes.Get(user + "/userInfo", call => Tell(call, UserInfo));
    }

    /// <summary>
    /// As much of a name as the game takes where it is chosen. Whoever types a whole address there does not notice that
    /// its end is missing, and tells his friends all of it.
    /// </summary>
    public string Cut(string name)
    {
        if (name.Length <= LongestName)
            return name;
        var end = char.IsHighSurrogate(name[LongestName - 1]) ? LongestName - 1 : LongestName;
        return name[..end];
    }

    /// <summary>
    /// The identity that a token proves, however old it is. The games stay without one, but not the friends, nor the way
    /// to a new password for whoever has forgotten hers. A new password ends it.
    /// </summary>
    public long Verify(Connection db, string token) =>
        token.Split('.') is [var who, var until, var signature] && Secrets.Same(signature, Sign($"{who}.{until}"))
        && db.First("SELECT id FROM social_identities WHERE id = $1", row => (long?)row.GetInt64(0), who)
            is { } identity
            ? identity
            : throw NotValid();

    static IdentityRefusal NotValid() =>
        new(403, "cvis.auth.invalidExtToken", "The token of the social network is not valid.");

    /// <summary>
    /// The same for a player who has none yet. A token outlives what it was given for: meanwhile its owner may have let
    /// go of the identity, and still have the name.
    /// </summary>
    public long Claim(Connection db, string token, long caller)
    {
        var identity = Verify(db, token);
        var name = db.First("SELECT name FROM social_identities WHERE id = $1", row => row.GetString(0), identity)!;
        return IsOfAnother(name, caller) ? throw NotValid() : identity;
    }

    async Task<JsonObject> Create(Call call)
    {
        var json = await call.Json();
        if (FindFault(json) is { } fault)
            return Error(fault);
        var (name, password) = (NameIn(json), PasswordIn(json));
        var caller = CallerOf(call);
        // Whoever has let go of a name may have left it to her brother, who knows her password.
        var meant = FormerOwnerOf(name) is null
            ? NameOfIdentity(name, known => known.IsConnected && known.IsCalled(name))
            : name;
        // Who types a free name once more after he was asked has answered.
        var isAnother = AccountOf(name) is null && json.Text("asked") == meant;
        if (!isAnother && AccountOf(meant) is { } owner)
        {
            // Whoever knows the password has games already, however he writes his name, or shares it with somebody.
            var known = await CheckPassword(call, meant, password, NameTaken);
            if (known.ContainsKey("token"))
                return caller == owner ? known : AskWhetherHeIs(meant);
            if (AccountOf(name) is not null)
                return known;
        }
        if (IsOfAnother(name, caller))
            return Error(NameTaken);
        var own = await CheckPassword(call, name, password, NameTaken);
        if (!own.ContainsKey("token"))
            return EasyPasswords.Has(password, name) ? TooEasy() : await Add(call, json) ?? own;
        // Letting go of it and taking it up again is the way to another animal, and from "leon" to "Leon".
        await call.ChangeInAnyCase(db => db.Run("UPDATE social_identities SET name = $1, picture = $2 WHERE id = $3",
            name, json.Text("picture"), (string?)own["userId"]));
        return own;
    }

    /// <summary>Many children are called by a single Chinese character or Korean syllable.</summary>
    static bool IsWord(string letter) => letter is [>= '\u3400' and <= '\u9FFF' or >= '\uAC00' and <= '\uD7A3'];

    /// <summary>What is wrong with the typed name or password.</summary>
    string? FindFault(JsonElement json)
    {
        var name = NameIn(json);
        if (name == "")
            return NoName;
        if (name.Length < ShortestName && !IsWord(name))
            return "shortName";
        if (name.Length > LongestName || name.Any(PlayerNames.MovesWhatFollows)
            || offer.Value.Items("animals").All(animal => animal.AsText() != json.Text("picture")))
            return "badName";
        // The game could not ask by itself: whoever is new may have no account yet.
        if (server.Profanity.Clean(name, json.Text("language") ?? "") != name)
            return "badName";
        return PasswordIn(json).Length < ShortestPassword ? "shortPassword" : null;
    }

    /// <summary>
    /// A name is taken only while an account has it: what was begun and given up keeps it from nobody. Gives nothing
    /// when one has got it in this moment.
    /// </summary>
    async Task<JsonObject?> Add(Call call, JsonElement json)
    {
        var name = NameIn(json);
        var salt = FormerSaltOf(CallerOf(call)) ?? RandomNumberGenerator.GetBytes(16);
        var hash = await Hash(PasswordIn(json), salt);
        var created = await call.ChangeInAnyCase(db => db.First("""
            INSERT INTO social_identities VALUES ($1, $2, $3, $4, $5, $6)
            ON CONFLICT (folded) DO UPDATE
            SET id = excluded.id, name = excluded.name, picture = excluded.picture, salt = excluded.salt,
                hash = excluded.hash
            WHERE NOT EXISTS (SELECT 1 FROM people WHERE social = social_identities.id)
            RETURNING id
            """,
            row => (long?)row.GetInt64(0), db.Next("id"), name.ToUpperInvariant(), name, json.Text("picture"), salt,
            hash));
        return created is { } identity ? Token(identity) : null;
    }

    /// <summary>With it the same password has the same hash again, also under another name.</summary>
    byte[]? FormerSaltOf(long? player) => server.Database.Read(db => db.First("""
        SELECT s.salt FROM former_identities f JOIN social_identities s ON s.id = f.identity
        WHERE f.player = $1 AND s.hash <> x'' ORDER BY s.id DESC
        """, row => (byte[])row.GetValue(0), player));

    /// <summary>Says whether she has connected with another password. Those before are good no more.</summary>
    public static bool ForgetFormerPasswords(Connection db, long player)
    {
        var isNew = db.First("""
            SELECT max(was.hash IS now.hash) = 0 FROM accounts a JOIN people p ON p.id = a.person
            JOIN social_identities now ON now.id = p.social JOIN former_identities f ON f.player = a.player
            LEFT JOIN social_identities was ON was.id = f.identity
            WHERE a.player = $1
            """, row => !row.IsDBNull(0) && row.GetBoolean(0), player);
        if (isNew)
            db.Run("""
                UPDATE social_identities SET hash = x''
                WHERE id IN (SELECT identity FROM former_identities WHERE player = $1)
                    AND NOT EXISTS (SELECT 1 FROM people WHERE social = social_identities.id)
                """, player);
        return isNew;
    }

    async Task<JsonObject> SignIn(Call call)
    {
        var json = await call.Json();
        var typed = NameIn(json);
        if (typed == "")
            return Error(NoName);
        var name = NameOfIdentity(typed, known => known.IsConnected);
        var known = await CheckPassword(call, name, PasswordIn(json), WrongPassword);
        if (!known.ContainsKey("token"))
            return known;
        if (AccountOf(name) is not null)
            return LookAlikes.Fold(name) == LookAlikes.Fold(typed) ? known : AskWhetherHeIs(name);
        // Whoever has let go of it takes it up again where she plays. Anybody else would find an empty game, as if his were
        // gone.
        if (CallerOf(call) is not { } caller || FormerOwnerOf(name) != caller)
            return Error(WrongPassword);
        // Meanwhile somebody else may have taken its name.
        return IsOfAnother(name, caller) ? Error(NameTaken) : known;
    }

    /// <summary>
    /// The children of a family or a club often have one password. So "Anna" may be "Anna Vogt", or another Anna, and
    /// only she knows. Nobody else can have a name that differs by capitals or blanks alone.
    /// </summary>
    static JsonObject AskWhetherHeIs(string name) => new() { ["error"] = "hasAccount", ["name"] = name };

    /// <summary>
    /// Whose identity has this very name, or had it last. If none ever had, the first of those who are connected and whom
    /// others find by it. A guest may have called herself "Lena" before she signs in as "Lena Vogt".
    /// </summary>
    string NameOfIdentity(string typed, Func<PlayerDocument, bool> among)
    {
        var owner = AccountOf(typed) ?? FormerOwnerOf(typed);
        var meant = owner is null
            ? server.Documents.Called(typed, among).Select(found => found.Player)
            : [owner.Value];
        return meant.Select(IdentityOf).FirstOrDefault(name => name is not null) ?? typed;
    }

    string? IdentityOf(long player) => server.Database.Read(db => db.First("""
        SELECT s.name FROM accounts a JOIN people p ON p.id = a.person JOIN social_identities s ON s.id = p.social
        WHERE a.player = $1
        """, row => row.GetString(0), player));

    /// <summary>None for somebody who has no account yet.</summary>
    static long? CallerOf(Call call) =>
        call.Http.Request.Headers.Authorization.Count > 0 ? call.Caller.Player : null;

    /// <summary>
    /// Nobody gets an identity by which others would take him for somebody else. Whoever is connected has a name of his
    /// own as well, under which he is known again when he lets go of his identity.
    /// </summary>
    bool IsOfAnother(string name, long? caller) =>
        server.Names.IsOfGame(name) || server.Documents.LookingLike(name).Any(found => found.Player != caller);

    /// <summary>The player to whom the identity of this name leads.</summary>
    long? AccountOf(string name) => server.Database.Read(db => db.First("""
        SELECT a.player FROM social_identities s
        JOIN people p ON p.social = s.id JOIN accounts a ON a.person = p.id
        WHERE s.folded = $1 AND a.status <> 'delete'
        """, row => (long?)row.GetInt64(0), name.ToUpperInvariant()));

    /// <summary>The player who was the last to let go of the identity of this name.</summary>
    long? FormerOwnerOf(string name) => server.Database.Read(db => db.First("""
        SELECT f.player FROM social_identities s JOIN former_identities f ON f.identity = s.id WHERE s.folded = $1
        """, row => (long?)row.GetInt64(0), name.ToUpperInvariant()));

    /// <summary>Answers with the refusal when the password is another.</summary>
    async Task<JsonObject> CheckPassword(Call call, string name, string password, string refusal)
    {
        var folded = name.ToUpperInvariant();
        var (identity, salt, hash) = server.Database.Read(db => db.First(
            "SELECT id, salt, hash FROM social_identities WHERE folded = $1",
            row => (row.GetInt64(0), (byte[])row.GetValue(1), (byte[])row.GetValue(2)), folded));
        if (hash is null)
            return Error(refusal);
        var attempt = (folded, call.Computer);
        var guesses = call.Share?.Guesses;
        if (!tries.Begin(attempt) || guesses?.TryTake(1) == false)
            return Error("tooManyTries");
        foreach (var meant in MeantBy(password))
        {
            var typed = await Hash(meant, salt);
            if (!CryptographicOperations.FixedTimeEquals(hash, typed))
                continue;
            tries.Forget(attempt);
            guesses?.Take(-1);
            return Token(identity);
        }
        return Error(refusal);
    }

    /// <summary>
    /// Dots show neither Caps Lock nor another layout of the keyboard, nor the blank in place of a copied line's end. So it
    /// may have been when he chose the password, and he would never get in again.
    /// </summary>
    static IEnumerable<string> MeantBy(string password) => new[]
    {
        password,
        WithCapsLock(password, CultureInfo.InvariantCulture),
        WithCapsLock(password, CultureInfo.InvariantCulture).Replace('ß', 'ẞ'),
        WithCapsLock(password, turkish),
        password.EndsWith(' ') ? password[..^1] : password + ' ',
        string.Concat(password.Select(WithOtherLayout)),
    }.Distinct();

    /// <summary>English and German keyboards differ in these.</summary>
    static char WithOtherLayout(char letter) => letter switch
    {
        'y' => 'z',
        'z' => 'y',
        'Y' => 'Z',
        'Z' => 'Y',
        _ => letter,
    };

    static string WithCapsLock(string password, CultureInfo keyboard) => string.Concat(password.Select(letter =>
        char.IsUpper(letter) ? char.ToLower(letter, keyboard) : char.ToUpper(letter, keyboard)));

    JsonObject Token(long identity)
    {
        var expires = server.Clock.Now + TokenLife;
        var claim = FormattableString.Invariant($"{identity}.{expires}");
        return new() { ["token"] = $"{claim}.{Sign(claim)}", ["userId"] = Number(identity), ["expires"] = expires };
    }

    /// <summary>
    /// A player is told about the identity that is attached to his own account, and about no other. His computer may
    /// still ask for the one before, or for that of a sign-in which was broken off.
    /// </summary>
    Task Tell(Call call, Func<Connection, long, JsonObject> about)
    {
        var player = call.Caller.Player;
        return call.AnswerEncoded(server.Database.Read(db =>
            Accounts.PersonOf(db, player)?.Social is { } identity
                ? new JsonObject { ["data"] = about(db, identity) }
                : Error("This social account is not attached to the player.")));
    }

    static JsonObject Friends(Connection db, long identity) => new()
    {
        ["friends"] = new JsonArray([.. db.All("""
            SELECT a.player, s.name, s.picture FROM social_identities s
            JOIN people p ON p.social = s.id JOIN accounts a ON a.person = p.id
            WHERE s.id <> $1 AND a.status = 'live' AND a.suspended_at = 0 ORDER BY s.id
            """,
            row => new JsonObject
            {
                ["playerId"] = Number(row.GetInt64(0)),
                ["name"] = row.GetString(1),
                ["pictureUrl"] = PictureUrl(row.GetString(2)),
            }, identity)]),
    };

    /// <summary>
    /// Whoever is connected stands in his document with the name and the picture of his identity, whatever he sends.
    /// </summary>
    public static void Introduce(Connection db, long player, JsonObject document)
    {
        var (name, picture) = db.First("""
            SELECT s.name, s.picture FROM social_identities s
            JOIN people p ON p.social = s.id JOIN accounts a ON a.person = p.id WHERE a.player = $1
            """,
            row => (row.GetString(0), row.GetString(1)), player);
        document["displayName"] = name ?? "";
        document["playerPictureUrl"] = picture is null ? "" : Uri.EscapeDataString(PictureUrl(picture));
    }

    static JsonObject UserInfo(Connection db, long identity)
    {
        var (name, picture) = db.First(
            "SELECT name, picture FROM social_identities WHERE id = $1",
            row => (row.GetString(0), row.GetString(1)), identity);
        var parts = name.Split(' ', 2);
        return new()
        {
            ["name"] = name,
            ["picture"] = PictureUrl(picture),
            ["first_name"] = parts[0],
            ["last_name"] = parts.ElementAtOrDefault(1) ?? "",
        };
    }

    /// <summary>
    /// Without host and port: it is kept in documents, and the next start may find another port free.
    /// </summary>
    static string PictureUrl(string picture) => $"/files/Social/{picture}.png";

    static string NameIn(JsonElement json) => (json.Text("name") ?? "").Trim();

    static string PasswordIn(JsonElement json) => json.Text("password") ?? "";

    static string Number(long id) => id.ToString(CultureInfo.InvariantCulture);

    static JsonObject Error(string reason) => new() { ["error"] = reason };

    /// <summary>Older games know only that they have to ask for a longer one.</summary>
    static JsonObject TooEasy() => new() { ["error"] = "shortPassword", ["isEasy"] = true };

    async Task<byte[]> Hash(string password, byte[] salt)
    {
        await hashing.WaitAsync();
        try
        {
            return Rfc2898DeriveBytes.Pbkdf2(password, salt, Iterations, HashAlgorithmName.SHA512, 32);
        }
        finally
        {
            hashing.Release();
        }
    }

    string Sign(string claim) => Convert.ToHexStringLower(HMACSHA256.HashData(key, Encoding.UTF8.GetBytes(claim)));
}
