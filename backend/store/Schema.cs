/*
 * Brings a SQLite file up to the newest table layout and hands out the numbers of its named
 * counters. Prepare compares the version kept in the file with the length of Steps and runs the
 * steps still lacking in one transaction. It has to come before Next and Last, since the counters
 * they read are rows that those steps insert. Next raises a counter and reads it in one statement,
 * so two callers cannot get the same number. The counter 'id' begins at 20000000000, so the first
 * number it gives is 20000000001.
 */
namespace Pictaro.Backend.Store;

/// <summary>
/// The place of a text in Steps is its version: the one at index 0 takes a file from 0 to 1. So a
/// new one belongs at the end, and moving or removing one would make existing files skip or repeat
/// a step. Some rules live in the tables themselves. The indexes and the step that fills turns know
/// a game by its second not being null, and the trigger game_ended deletes the row in turns when
/// such a record goes. Of several people with the same email at most one can be verified, as
/// people_email covers verified rows alone.
/// </summary>
static class Schema
{
    /// <summary>
    /// The number of the present day, counted by <see cref="Clearing"/>. The age of what may leave is told by it.
    /// </summary>
    public const string Today = "(SELECT value FROM counters WHERE name = 'day')";

    /// <summary>No player has a lower id.</summary>
    public const long FirstId = 20_000_000_000;

    /// <summary>A step for whenever <see cref="LookAlikes"/> has learnt something.</summary>
    const string FoldNames = """
        WITH names AS (SELECT player AS id, coalesce(json_extract(text, '$.playerName'), '') AS own,
            nullif(json_extract(text, '$.displayName'), '') AS shown FROM documents)
        UPDATE documents SET name = folded_name(own), shown_name = folded_name(coalesce(shown, own)),
            look = look_of(own), shown_look = look_of(coalesce(shown, own))
            FROM names WHERE id = player AND json_extract(text, '$.isAbandoned') IS NULL;

        """;

    /// <summary>
    /// Each text brings a file one version further. A released one is never changed, only followed by another.
    /// </summary>
    static readonly string[] Steps =
    [
        """
        CREATE TABLE counters (name TEXT PRIMARY KEY, value INTEGER NOT NULL) WITHOUT ROWID;
        INSERT INTO counters VALUES ('id', 20000000000), ('token', 0);

        CREATE TABLE keys (name TEXT PRIMARY KEY, secret BLOB NOT NULL) WITHOUT ROWID;

        CREATE TABLE people (id INTEGER PRIMARY KEY, email TEXT NOT NULL UNIQUE COLLATE NOCASE,
            verified INTEGER NOT NULL DEFAULT 0, marketing INTEGER NOT NULL DEFAULT 0);
        CREATE TABLE accounts (player INTEGER PRIMARY KEY, person INTEGER UNIQUE, status TEXT NOT NULL DEFAULT 'live',
            status_at INTEGER NOT NULL DEFAULT 0, pin TEXT, pin_tries INTEGER NOT NULL DEFAULT 0, data_sale TEXT);
        CREATE TABLE installs (id INTEGER PRIMARY KEY, player INTEGER NOT NULL, secret TEXT NOT NULL);
        CREATE TABLE tokens (hash TEXT PRIMARY KEY, kind TEXT NOT NULL, owner INTEGER NOT NULL, issued INTEGER NOT NULL,
            expires INTEGER NOT NULL, methods TEXT NOT NULL) WITHOUT ROWID;

        CREATE TABLE records (owner INTEGER NOT NULL, name TEXT NOT NULL, value TEXT NOT NULL,
            cas INTEGER NOT NULL, base INTEGER NOT NULL, expires INTEGER NOT NULL DEFAULT 0, UNIQUE (owner, name));
        CREATE INDEX records_expires ON records (expires) WHERE expires > 0;
        CREATE TABLE steps (player INTEGER NOT NULL, game TEXT NOT NULL, last TEXT NOT NULL, number INTEGER NOT NULL,
            PRIMARY KEY (player, game)) WITHOUT ROWID;

        CREATE TABLE seeds (player INTEGER PRIMARY KEY);
        CREATE TABLE documents (player INTEGER PRIMARY KEY, version INTEGER NOT NULL, name TEXT NOT NULL,
            text TEXT NOT NULL);
        CREATE INDEX documents_name ON documents (name);

        CREATE TABLE conversations (id TEXT PRIMARY KEY, creator INTEGER NOT NULL, subscribers TEXT NOT NULL,
            created INTEGER NOT NULL, modified INTEGER NOT NULL, expires INTEGER NOT NULL, lifetime INTEGER NOT NULL,
            last_message INTEGER NOT NULL DEFAULT 0);
        CREATE INDEX conversations_expires ON conversations (expires);
        CREATE INDEX tokens_expires ON tokens (expires);

        CREATE TABLE contacts (player INTEGER NOT NULL, channel TEXT NOT NULL, text TEXT NOT NULL,
            PRIMARY KEY (player, channel)) WITHOUT ROWID;
        CREATE TABLE reports (id TEXT PRIMARY KEY, reporter INTEGER NOT NULL, text TEXT NOT NULL,
            at INTEGER NOT NULL) WITHOUT ROWID;
        CREATE TABLE events (id INTEGER PRIMARY KEY, at INTEGER NOT NULL, kind TEXT NOT NULL, text TEXT NOT NULL);
        """,
        """
        ALTER TABLE steps ADD COLUMN action TEXT;
        ALTER TABLE steps ADD COLUMN cas INTEGER;
        ALTER TABLE steps ADD COLUMN answer TEXT;
        """,
        """
        ALTER TABLE events ADD COLUMN batch TEXT;
        ALTER TABLE events ADD COLUMN place INTEGER;
        CREATE UNIQUE INDEX events_place ON events (batch, place);
        """,
        """
        CREATE INDEX records_name ON records (name);
        ALTER TABLE accounts DROP COLUMN pin;
        ALTER TABLE accounts DROP COLUMN pin_tries;
        """,
        """
        ALTER TABLE steps DROP COLUMN action;
        ALTER TABLE steps DROP COLUMN cas;
        ALTER TABLE steps DROP COLUMN answer;
        CREATE TABLE answers (player INTEGER NOT NULL, id TEXT NOT NULL, answer TEXT NOT NULL, expires INTEGER NOT NULL,
            PRIMARY KEY (player, id)) WITHOUT ROWID;
        CREATE INDEX answers_expires ON answers (expires);
        """,
        """
        DELETE FROM documents WHERE player IN (SELECT player FROM seeds);
        DELETE FROM records WHERE owner IN (SELECT player FROM seeds);
        DELETE FROM accounts WHERE player IN (SELECT player FROM seeds);
        DROP TABLE seeds;
        """,
        """
        CREATE TABLE deleted_games (id TEXT PRIMARY KEY) WITHOUT ROWID;
        CREATE TABLE identity (id TEXT NOT NULL);
        INSERT INTO identity VALUES (lower(hex(randomblob(16))));
        """,
        """
        CREATE TABLE turns (game TEXT PRIMARY KEY, last INTEGER NOT NULL, player INTEGER NOT NULL,
            streak INTEGER NOT NULL, watcher INTEGER NOT NULL, watched INTEGER NOT NULL) WITHOUT ROWID;
        CREATE INDEX turns_player ON turns (player);
        """,
        """
        CREATE TABLE pushes (number INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL, sender INTEGER NOT NULL,
            template INTEGER NOT NULL, expires INTEGER NOT NULL, text TEXT NOT NULL, UNIQUE (player, sender, template));
        """,
        """
        DELETE FROM events;
        ALTER TABLE events ADD COLUMN player INTEGER;
        ALTER TABLE events ADD COLUMN sender INTEGER;
        ALTER TABLE events ADD COLUMN shelf INTEGER;
        CREATE INDEX events_sender ON events (sender, shelf, id);
        """,
        """
        DROP TABLE conversations;
        CREATE TABLE conversations (id TEXT PRIMARY KEY, expires INTEGER NOT NULL, text TEXT NOT NULL);
        CREATE TABLE chat_messages (conversation TEXT NOT NULL REFERENCES conversations ON DELETE CASCADE,
            number INTEGER NOT NULL, sender INTEGER NOT NULL, at INTEGER NOT NULL, text TEXT, meta TEXT NOT NULL,
            PRIMARY KEY (conversation, number));
        CREATE TABLE chat_settings (player INTEGER PRIMARY KEY, text TEXT NOT NULL);
        """,
        """
        CREATE TABLE social_identities (id INTEGER PRIMARY KEY, folded TEXT NOT NULL UNIQUE, name TEXT NOT NULL,
            picture TEXT NOT NULL, salt BLOB NOT NULL, hash BLOB NOT NULL);
        ALTER TABLE people RENAME TO people_with_email;
        CREATE TABLE people (id INTEGER PRIMARY KEY, email TEXT UNIQUE COLLATE NOCASE,
            verified INTEGER NOT NULL DEFAULT 0, marketing INTEGER NOT NULL DEFAULT 0, social INTEGER UNIQUE);
        INSERT INTO people SELECT *, NULL FROM people_with_email;
        DROP TABLE people_with_email;
        CREATE TABLE reported_drawings (player INTEGER NOT NULL, name TEXT NOT NULL, reporter INTEGER NOT NULL,
            track TEXT NOT NULL, PRIMARY KEY (player, name, track));
        """,
        """
        ALTER TABLE people RENAME TO people_before;
        CREATE TABLE people (id INTEGER PRIMARY KEY, email TEXT COLLATE NOCASE,
            verified INTEGER NOT NULL DEFAULT 0, marketing INTEGER NOT NULL DEFAULT 0, social INTEGER UNIQUE);
        INSERT INTO people SELECT * FROM people_before;
        DROP TABLE people_before;
        CREATE UNIQUE INDEX people_email ON people (email) WHERE verified = 1;
        """,
        """
        CREATE INDEX chat_messages_sender ON chat_messages (sender);
        CREATE INDEX conversations_creator ON conversations (json_extract(text, '$.Creator'));
        CREATE INDEX reports_reporter ON reports (reporter);
        CREATE INDEX reported_drawings_reporter ON reported_drawings (reporter);
        """,
        """
        INSERT INTO counters VALUES ('day', 0), ('day began', 0);
        ALTER TABLE accounts ADD COLUMN day INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE steps ADD COLUMN day INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE records ADD COLUMN day INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE records ADD COLUMN second INTEGER;
        UPDATE records SET second = second_seat(value) WHERE name GLOB 'game_*';
        CREATE INDEX records_second ON records (second, owner) WHERE second IS NOT NULL;
        CREATE INDEX records_day ON records (day) WHERE second IS NOT NULL;

        DELETE FROM turns WHERE NOT EXISTS (SELECT 1 FROM records WHERE name = game);
        CREATE TRIGGER game_ended AFTER DELETE ON records WHEN old.second IS NOT NULL
            BEGIN DELETE FROM turns WHERE game = old.name; END;

        CREATE INDEX conversations_expires ON conversations (expires);
        CREATE INDEX pushes_expires ON pushes (expires);
        CREATE INDEX pushes_sender ON pushes (sender);
        CREATE INDEX installs_player ON installs (player);
        CREATE INDEX events_player ON events (player);
        CREATE INDEX reports_reported ON reports (CAST(json_extract(text, '$.reportedCvid') AS INTEGER));
        DROP INDEX answers_expires;
        CREATE INDEX answers_expires ON answers (player, expires);
        """,
        """
        CREATE TABLE former_identities (identity INTEGER PRIMARY KEY, player INTEGER NOT NULL);
        CREATE INDEX former_identities_player ON former_identities (player);
        """,
        """
        WITH shown AS (SELECT a.player, s.name, '%2Ffiles%2FSocial%2F' || s.picture || '.png' AS picture
            FROM accounts a JOIN people p ON p.id = a.person JOIN social_identities s ON s.id = p.social)
        UPDATE documents SET name = folded_name(coalesce(json_extract(text, '$.playerName'), '')), text = json_set(text,
            '$.displayName', coalesce((SELECT name FROM shown WHERE player = documents.player), ''),
            '$.playerPictureUrl', coalesce((SELECT picture FROM shown WHERE player = documents.player), ''));
        """,
        """
        ALTER TABLE deleted_games ADD COLUMN day INTEGER NOT NULL DEFAULT 0;
        UPDATE deleted_games SET day = (SELECT value FROM counters WHERE name = 'day');
        """,
        """
        ALTER TABLE accounts ADD COLUMN suspended_at INTEGER NOT NULL DEFAULT 0;
        """,
        """
        ALTER TABLE documents ADD COLUMN shown_name TEXT NOT NULL DEFAULT '';
        UPDATE documents SET shown_name = folded_name(
            coalesce(nullif(json_extract(text, '$.displayName'), ''), json_extract(text, '$.playerName'), ''));
        CREATE INDEX documents_shown_name ON documents (shown_name);
        """,
        """
        UPDATE documents SET name = folded_name(coalesce(json_extract(text, '$.playerName'), '')),
            shown_name = folded_name(
                coalesce(nullif(json_extract(text, '$.displayName'), ''), json_extract(text, '$.playerName'), ''));
        """,
        """
        ALTER TABLE records ADD COLUMN computer INTEGER;
        """,
        """
        ALTER TABLE installs ADD COLUMN given_up INTEGER NOT NULL DEFAULT 0;
        """,
        """
        ALTER TABLE turns ADD COLUMN next_paid INTEGER NOT NULL DEFAULT 0;
        """,
        """
        CREATE INDEX tokens_owner ON tokens (owner);
        CREATE INDEX people_typed_email ON people (email);
        """,
        """
        INSERT INTO turns SELECT name, 0, 0, streak_of(value), 0, 0, 0 FROM records WHERE second IS NOT NULL
            ON CONFLICT DO UPDATE SET streak = max(streak, excluded.streak);
        """,
        """
        ALTER TABLE documents ADD COLUMN look TEXT NOT NULL DEFAULT '';
        ALTER TABLE documents ADD COLUMN shown_look TEXT NOT NULL DEFAULT '';
        CREATE INDEX documents_look ON documents (look);
        CREATE INDEX documents_shown_look ON documents (shown_look);
        """,
        FoldNames + "DROP INDEX turns_player;",
        FoldNames,
    ];

    /// <summary>
    /// A new file has version 0 and runs through all 29 steps, one with version 27 through the last
    /// two, and one with 29 through none. The steps need the four functions defined here, so the
    /// definitions have to stay above the loop.
    /// </summary>
    public static void Prepare(Connection db)
    {
        // Only a new file takes this. It has to come before anything is written.
        db.Run("PRAGMA auto_vacuum = INCREMENTAL");
        // SQLite keeps such functions with the connection, not in the file, and a step that calls
        // an unknown one fails. This one fills documents.name from playerName and shown_name from
        // displayName, or from playerName where displayName is missing or empty. The results are
        // stored, so a change in Fold reaches the rows already there by a further step with
        // FoldNames.
        db.Define("folded_name", LookAlikes.Fold);
        // Fills look and shown_look from the same two names as folded_name does. FoldNames may run
        // twice over one file, as it does from version 27 on, because it computes from the text of
        // the document and not from the former result. It passes over documents whose text has
        // isAbandoned.
        db.Define("look_of", LookAlikes.Look);
        // A text that cannot be read as a game gives 0 and not null. The difference counts: a
        // record named game_* then still has a second that is not null and stays within the
        // indexes and the trigger for games, while records with other names keep null from that
        // step.
        db.Define("second_seat", (string game) => Game.TryRead(game)?.Second ?? 0);
        // Gives 1 where no game can be read, since turns.streak must not be null. The step that
        // uses it keeps the larger number where a game has a row in turns already: a stored 3
        // against a computed 5 becomes 5, and a stored 6 stays.
        db.Define("streak_of", (string game) => Game.TryRead(game)?.Streak ?? 1);
        db.First("PRAGMA journal_mode = WAL", row => row.GetString(0));
        // Counted in pages: with pages of 4096 bytes the log grows to about 82 MB before a commit
        // has to carry it over into the main file. SQLite forgets this limit with the connection,
        // so it is set at each call.
        db.Run("PRAGMA wal_autocheckpoint = 20000");
        // SQLite keeps this number in the header of the file for the program's own use, and it is
        // 0 in a new one.
        var version = (int)db.First("PRAGMA user_version", row => row.GetInt64(0));
        // A number above the count of steps comes from a program that knows more steps, so the
        // tables may differ from what this one expects. The slice below would also be out of
        // range.
        if (version > Steps.Length)
            throw new NewerDataException();
        // Nothing is left to write, so no write lock is taken. What holds for the connection
        // alone, the functions and the checkpoint limit, has been set above by now.
        if (version == Steps.Length)
            return;
        // All at once: each commit waits for the disk, and a slow one would keep a new player for a minute.
        db.Run("BEGIN IMMEDIATE");
        // The version is also the index of the first step still lacking: from 27 the slice holds
        // the texts at 27 and 28. They run in order because later ones alter or drop what earlier
        // ones made. One text holds several statements, so Run has to take more than one at a
        // time.
        foreach (var step in Steps[version..])
            db.Run(step);
        db.Run($"PRAGMA user_version = {Steps.Length}");
        db.Run("COMMIT");
    }

    /// <summary>The next number of a sequence that never repeats, not even after a deletion.</summary>
    public static long Next(this Connection db, string counter) =>
        db.First("UPDATE counters SET value = value + 1 WHERE name = $1 RETURNING value",
            row => row.GetInt64(0), counter);

    /// <summary>How far the sequence has come.</summary>
    public static long Last(this Connection db, string counter) =>
        db.First("SELECT value FROM counters WHERE name = $1", row => row.GetInt64(0), counter);
}
