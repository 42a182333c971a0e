namespace Pictaro.Backend.Identity;

/// <summary>A signed-in player, as proved by the token of this hash.</summary>
sealed record Session(long Player, long Expires, string Token);

/// <summary>The tokens that players are known by.</summary>
sealed class Sessions(Database database, Clock clock)
{
    public const string GameToken = "game";
    public const string SignOnToken = "sign-on";

    const long GameTokenLife = 24 * 60 * 60;
    const long SignOnTokenLife = 365 * 24 * 60 * 60L;
    const int MostRemembered = 10_000;

    volatile ConcurrentDictionary<string, Session> remembered = new();

    public IssuedToken Issue(Connection db, string kind, long owner, string methods)
    {
        var now = clock.Now;
        var token = new IssuedToken(
            Secrets.New(), now, now + (kind == GameToken ? GameTokenLife : SignOnTokenLife), methods);
        db.Run("INSERT INTO tokens VALUES ($1, $2, $3, $4, $5, $6)",
            Secrets.Hash(token.Text), kind, owner, token.Issued, token.Expires, methods);
        return token;
    }

    /// <summary>The stored side of a token, whether it has expired or not.</summary>
    public static (long Owner, IssuedToken Token)? Find(Connection db, string kind, string text)
    {
        var found = db.First("SELECT owner, issued, expires, methods FROM tokens WHERE hash = $1 AND kind = $2",
            row => (row.GetInt64(0), new IssuedToken(text, row.GetInt64(1), row.GetInt64(2), row.GetString(3))),
            Secrets.Hash(text), kind);
        return found.Item2 is null ? null : found;
    }

    public Session Authorise(string header) =>
        header.StartsWith("token ", StringComparison.Ordinal)
            ? Authenticate(header[6..])
            : throw new Refusal(403, "cvis.auth.NetworkTokenInvalid", "No session token was sent.");

    public Session Authenticate(string token)
    {
        var hash = Secrets.Hash(token);
        // Whoever is signed out while he is looked up here is remembered where nobody looks any more.
        var known = remembered;
        if (!known.TryGetValue(hash, out var session))
        {
            session = database.Read(db => Load(db, token));
            if (known.Count >= MostRemembered)
                known.Clear();
            known[hash] = session;
        }
        return session.Expires > clock.Now
            ? session
            : throw new Refusal(403, "cvis.auth.Expired", "The session has expired.");
    }

    static Session Load(Connection db, string token)
    {
        if (Find(db, GameToken, token) is not var (owner, found))
            throw new Refusal(403, "cvis.auth.NetworkTokenInvalid", "The session token is not known.");
        return Accounts.Exists(db, owner)
            ? new Session(owner, found.Expires, Secrets.Hash(token))
            : throw NoAccount();
    }

    public static Refusal NoAccount() => new(403, "cvis.auth.Exception", "cvis.account.accountNotFound");

    /// <summary>What he still has under way is refused, once he is forgotten as well.</summary>
    public static void Revoke(Connection db, long player) =>
        db.Run("DELETE FROM tokens WHERE kind = $1 AND owner = $2", GameToken, player);

    /// <summary>Only this session goes on. With a PIN, others could still see the data and delete them.</summary>
    public static void RevokeOthers(Connection db, Session own, long person) => db.Run($"""
        DELETE FROM tokens
        WHERE kind IN ('{GameToken}', '{SignOnToken}', 'pin') AND owner IN ($1, $2) AND hash <> $3
        """, own.Player, person, own.Token);

    /// <summary>The next call of each session looks its account up anew.</summary>
    public void Forget() => remembered = new();
}

sealed record IssuedToken(string Text, long Issued, long Expires, string Methods);
