using Pictaro.Backend.Actions;

namespace Pictaro.Backend.Identity;

/// <summary>
/// Somebody known by an e-mail address, an identity on the social network, or both. A guest's account belongs to no
/// person. Anybody can type any address: it is a person's own, and leads to his account, once it is verified.
/// </summary>
sealed record Person(long Id, string? Email, bool Verified, bool Marketing, long? Social);

/// <summary>One installation's proof that an account is its own.</summary>
sealed record Install(long Id, string Secret);

/// <summary>The accounts, the people they belong to, and the installations that hold them.</summary>
sealed class Accounts(SecureRecords secureRecords)
{
    const string PersonColumns = "id, email, verified, marketing, social";

    /// <summary>What "given_up" says: the player has left there, or a new password has shut him out.</summary>
    const int Left = 1, Ended = 2;

    /// <summary>Makes an account together with its wallet, which nobody but the server ever writes.</summary>
    public long Create(Connection db, long? person)
    {
        var player = db.Next("id");
        db.Run("INSERT INTO accounts (player, person) VALUES ($1, $2)", player, person);
        secureRecords.Create(db, player);
        return player;
    }

    /// <summary>Notes that he is still there.</summary>
    public static void Seen(Connection db, long player) =>
        db.Run($"UPDATE accounts SET day = {Schema.Today} WHERE player = $1", player);

    public static bool Exists(Connection db, long player) =>
        db.First("SELECT 1 FROM accounts WHERE player = $1 AND status <> 'delete'", row => true, player);

    public static bool IsSuspended(Connection db, long player) =>
        db.First("SELECT 1 FROM accounts WHERE player = $1 AND suspended_at > 0", row => true, player);

    public static Install AddInstall(Connection db, long player)
    {
        var install = new Install(db.Next("id"), Secrets.New());
        db.Run("INSERT INTO installs (id, player, secret) VALUES ($1, $2, $3)",
            install.Id, player, Secrets.Hash(install.Secret));
        return install;
    }

    /// <summary>What is kept of an installation's secret.</summary>
    public static string? KeyOf(Connection db, long install) =>
        db.First("SELECT secret FROM installs WHERE id = $1", row => row.GetString(0), install);

    /// <summary>The account that install credentials belong to.</summary>
    public static (long Player, Install Install) ByInstall(Connection db, JsonElement json)
    {
        if (json.Member("install_credentials") is not { } sent || sent.Number("id") is not { } id
            || sent.Text("secret") is not { } secret)
            throw new IdentityRefusal(400, "cvis.request.malformed", "No install credentials were sent.");
        var (player, hash, state, isDeleted) = db.First("""
            SELECT i.player, i.secret, i.given_up, a.status = 'delete'
            FROM installs i JOIN accounts a ON a.player = i.player WHERE i.id = $1
            """,
            row => (row.GetInt64(0), row.GetString(1), row.GetInt32(2), row.GetBoolean(3)), id);
        // The data may be an older copy that was put back. Whoever is connected can sign in again.
        if (isDeleted || hash is null && json.Text("sso_token") is null)
            throw new IdentityRefusal(404, "cvis.account.accountNotFound", "There is no such account.");
        return hash is not null && Secrets.Same(hash, Secrets.Hash(secret)) && state != Ended
            ? (player, new Install(id, secret))
            : throw new IdentityRefusal(403, "cvis.auth.invalidAccountCredentials",
                "The install credentials are not valid.");
    }

    /// <summary>
    /// Its credentials stay good: the player may have taken a copy of them along to another computer, or get them back
    /// from one.
    /// </summary>
    public static void GiveUp(Connection db, Install install) =>
        db.Run("UPDATE installs SET given_up = $1 WHERE id = $2", Left, install.Id);

    /// <summary>Says whether the account had been given up.</summary>
    public static bool TakeBack(Connection db, Install install) =>
        db.Run("UPDATE installs SET given_up = 0 WHERE id = $1 AND given_up = $2", install.Id, Left) > 0;

    /// <summary>Whoever holds the account elsewhere has to sign in again, also where it was given up.</summary>
    public static void EndOthers(Connection db, long player, Install own) =>
        db.Run("UPDATE installs SET given_up = $1 WHERE player = $2 AND id <> $3", Ended, player, own.Id);

    /// <summary>By an installation that holds the account, or by a login.</summary>
    public static bool CanBeReached(Connection db, long player) =>
        PersonOf(db, player) is { Verified: true } or { Social: not null } || IsHeld(db, player);

    /// <summary>False when he has logged out wherever he has played.</summary>
    public static bool IsHeld(Connection db, long player) =>
        db.First("SELECT 1 FROM installs WHERE player = $1 AND given_up = 0", row => true, player);

    public static long? OfPerson(Connection db, long person) =>
        db.First("SELECT player FROM accounts WHERE person = $1 AND status <> 'delete'",
            row => (long?)row.GetInt64(0), person);

    public static Person? PersonOf(Connection db, long player) =>
        db.First($"SELECT {PersonColumns} FROM people WHERE id = (SELECT person FROM accounts WHERE player = $1)",
            ReadPerson, player);

    /// <summary>Whose a verified address is.</summary>
    public static Person? PersonByEmail(Connection db, string email) =>
        db.First($"SELECT {PersonColumns} FROM people WHERE email = $1 AND verified = 1", ReadPerson, email);

    /// <summary>The last who has typed an address that is nobody's yet.</summary>
    public static Person? PersonByTypedEmail(Connection db, string email) =>
        db.First($"SELECT {PersonColumns} FROM people WHERE email = $1 ORDER BY id DESC LIMIT 1", ReadPerson, email);

    public static Person? PersonById(Connection db, long id) =>
        db.First($"SELECT {PersonColumns} FROM people WHERE id = $1", ReadPerson, id);

    public static Person? PersonBySocial(Connection db, long identity) =>
        db.First($"SELECT {PersonColumns} FROM people WHERE social = $1", ReadPerson, identity);

    public static Person Save(Connection db, Person person)
    {
        db.Run("INSERT OR REPLACE INTO people VALUES ($1, $2, $3, $4, $5)", person.Id, person.Email, person.Verified,
            person.Marketing, person.Social);
        return person;
    }

    /// <summary>Makes the address that a person has typed his own, unless it has become another's meanwhile.</summary>
    public static void Verify(Connection db, Person person)
    {
        if (person.Verified)
            return;
        if (PersonByEmail(db, person.Email!) is not null)
            throw new IdentityRefusal(409, "cvis.cvua.exists", "The address belongs to another account.");
        db.Run("UPDATE people SET verified = 1 WHERE id = $1", person.Id);
    }

    /// <summary>The account stays with its installations, and the identity is free for any account.</summary>
    public static void LetGoOfSocial(Connection db, long player)
    {
        if (PersonOf(db, player) is not { Social: { } identity } person)
            return;
        // It is still his, and has to go when he has everything deleted.
        db.Run("INSERT OR REPLACE INTO former_identities VALUES ($1, $2)", identity, player);
        if (person.Email is not null)
        {
            Save(db, person with { Social = null });
            return;
        }
        db.Run("UPDATE accounts SET person = NULL WHERE player = $1", player);
        db.Run("DELETE FROM people WHERE id = $1", person.Id);
    }

    static Person ReadPerson(Microsoft.Data.Sqlite.SqliteDataReader row) =>
        new(row.GetInt64(0), row.IsDBNull(1) ? null : row.GetString(1), row.GetBoolean(2), row.GetBoolean(3),
            row.IsDBNull(4) ? null : row.GetInt64(4));
}
