using System.Buffers.Text;

using Pictaro.Backend.Actions;
using Pictaro.Backend.Players;
using Pictaro.Backend.Talk;

namespace Pictaro.Backend;

/// <summary>What the calls share, made once for each running server.</summary>
sealed class ServerContext
{
    readonly PriceFiles prices;
    Catalogue? catalogue;

    public ServerContext(ServerSettings settings, Journal journal, Database database)
    {
        ContentFolder = settings.ContentFolder;
        Journal = journal;
        prices = new PriceFiles(ContentFolder, journal);
        Database = database;
        Clock = new Clock(Database.Read(db => db.Last(Clearing.DayBegan)));
        Identity = Database.Read(db => db.First("SELECT id FROM identity", row => row.GetString(0)))!;
        HostKey = Base64Url.EncodeToString(Secrets.Key(Database, "host"));
        Experiments = new Experiments(new ExperimentFile(
            settings.ExperimentsFile ?? Path.Combine(ContentFolder, "experiments.json"),
            Path.Combine(settings.DataFolder, "experiments.good"),
            fault =>
            {
                Journal.Write(fault);
                settings.Complain?.Invoke(fault);
            }));
        Sessions = new Sessions(Database, Clock);
        Pages = new Pages(ContentFolder);
        Profanity = new Profanity(ContentFolder);
        Mailbox = new Mailbox(Pages);
        Codes = new Codes(Mailbox, Pages, Clock);
        Realtime = new Realtime(this);
        Records = new RecordKeeper(Clock, Realtime.HangUp);
        Accounts = new Accounts(new SecureRecords(() => Catalogue));
        AdClaims = new AdClaims(this);
        Social = new SocialNetwork(this);
        Names = new PlayerNames(ContentFolder);
        Documents = new PlayerDocuments(Database, Records, Profanity, Names, Clock);
        Clearing = new Clearing(this);
    }

    /// <summary>Tells this data from any other, whose players have the same ids.</summary>
    public string Identity { get; }

    /// <summary>Only who may read the data can know it.</summary>
    public string HostKey { get; }

    /// <summary>Without this file the next opening has a new line. None while the server is closed to others.</summary>
    public string? CertificateFile { get; init; }
    public string ContentFolder { get; }
    public Journal Journal { get; }
    public Clock Clock { get; }
    public Database Database { get; }
    public Pages Pages { get; }
    public Profanity Profanity { get; }
    public Mailbox Mailbox { get; }
    public Codes Codes { get; }
    public Sessions Sessions { get; }
    public Accounts Accounts { get; }
    public SocialNetwork Social { get; }
    public RecordKeeper Records { get; }
    public AdClaims AdClaims { get; }
    public PlayerNames Names { get; }
    public PlayerDocuments Documents { get; }
    public Experiments Experiments { get; }
    public Realtime Realtime { get; }
    public Clearing Clearing { get; }

    /// <summary>Prices and rewards by the experiments and the files as they are now.</summary>
    public Catalogue Catalogue
    {
        get
        {
            var experiments = Experiments.Current;
            lock (prices)
            {
                if (catalogue?.Experiments != experiments || prices.HaveChanged)
                    catalogue = new Catalogue(prices, experiments, Journal);
                return catalogue;
            }
        }
    }

    /// <summary>An update may delete the program's folder while somebody plays, and has not needed these yet.</summary>
    public void ReadAhead()
    {
        _ = Catalogue;
        _ = Social.LongestName;
        _ = Names.IsOfGame("");
        _ = Profanity.Clean("", "");
    }

    /// <summary>He has reached no level and bought nothing.</summary>
    public bool HasOnlyLookedIn(Connection db, long player) =>
        SecureRecords.Read(db, player) is var record && record.Level <= Catalogue.Levels.For(0).Id
        && record.Part("PurchasedProductIDs").Count == 0;

    /// <summary>
    /// All that is kept of a player goes, but for the note that there was an account, and what proves it to his game: by
    /// that it knows this server again, and others who play there find what they have begun.
    /// </summary>
    public void Erase(Connection db, long player)
    {
        db.Run("DELETE FROM social_identities WHERE id = $1", Accounts.PersonOf(db, player)?.Social);
        db.Run("""
            DELETE FROM social_identities WHERE id IN (SELECT identity FROM former_identities WHERE player = $1)
                AND NOT EXISTS (SELECT 1 FROM people WHERE social = social_identities.id)
            """, player);
        db.Run("DELETE FROM people WHERE id = (SELECT person FROM accounts WHERE player = $1)", player);
        db.Run("UPDATE accounts SET person = NULL, data_sale = NULL, suspended_at = 0 WHERE player = $1", player);
        db.Run("DELETE FROM pushes WHERE sender = $1", player);
        foreach (var table in new[] { "steps", "answers", "contacts", "pushes", "former_identities" })
            db.Run($"DELETE FROM {table} WHERE player = $1", player);
        Records.Erase(db, player);
        Reports.Erase(db, player);
        Reported.Erase(db, player);
        ChatTables.Erase(db, player);
        Documents.Remove(db, player);
    }

    /// <summary>Ends whatever somebody still has open who was deleted or has left for good.</summary>
    public void SignOut(long player)
    {
        Sessions.Forget();
        Realtime.HangUp(player);
    }

    public void Map(Routes routes)
    {
        new IdentityCalls(this).Map(routes);
        Social.Map(routes);
        Mailbox.Map(routes.For(Audience.Host));
        Pages.Map(routes.For(Audience.Everybody));
        new RecordCalls(this).Map(routes);
        new StorageCalls(this).Map(routes);
        new ActionCalls(this).Map(routes);
        AdClaims.Map(routes);
        var players = new PlayerCalls(this);
        players.Map(routes);
        new FinderCalls(this, players).Map(routes);
        ChatCall.Map(routes);
        Realtime.Map(routes);
        Experiments.Map(routes);
        new Messaging(this).Map(routes);
        var pushes = new Pushes(this);
        pushes.Map(routes);
        new Messages(this, pushes).Map(routes);
        Profanity.Map(routes);
        new Reports(this).Map(routes);
        new ReportsPage(this).Map(routes.For(Audience.Host));
        new Compliance(this).Map(routes);
        new PrivacyPortal(this).Map(routes.For(Audience.Everybody));
        Tracking.Map(routes);
        RemoteLog.Map(routes);
        Reported.Map(routes);
        new ContentFiles(ContentFolder).Map(routes);
    }
}
