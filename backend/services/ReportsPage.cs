using System.Net;

using Pictaro.Backend.Actions;

namespace Pictaro.Backend.Services;

/// <summary>Here the host of a server sees who was reported, and closes accounts or opens them again.</summary>
sealed class ReportsPage(ServerContext server)
{
    /// <summary>
    /// Reports about one player, and drawings of his. The last of each reporter comes first, or one who says much would
    /// hide what the others have said.
    /// </summary>
    const int MostOfEach = 10;

    /// <summary>Letters of a reason. The game gives none, but whoever calls need not be the game.</summary>
    const int LongestReason = 200;

    public void Map(Routes routes)
    {
        routes.Get("/reports", call =>
        {
            var language = server.Pages.LanguageFor(call);
            var page = server.Pages.Read("reports.html", language)
                .Replace("<!--certificate-->", WebUtility.HtmlEncode(server.CertificateFile));
            return server.Pages.Frame(call, page, language);
        });
        routes.Get("/reports.json", AnswerPlayers);
        routes.Post("/reports/{player}/suspend", call => Decide(call, isSuspended: true));
        routes.Post("/reports/{player}/restore", call => Decide(call, isSuspended: false));
    }

    /// <summary>
    /// All of them: whoever is reported could otherwise report so many others that he is no longer among them.
    /// </summary>
    Task AnswerPlayers(Call call)
    {
        var players = server.Database.Read(FindPlayers)
            .Select(found => server.Database.Read(db => Describe(db, found.Player, found.IsSuspended)));
        return call.AnswerInPieces(JsonText.Pieces(players));
    }

    /// <summary>Whoever was suspended stays on the list, and in his place, so that it can be taken back.</summary>
    static List<(long Player, bool IsSuspended)> FindPlayers(Connection db) => db.All("""
        SELECT player, suspended_at,
            (SELECT max(at) FROM reports WHERE CAST(json_extract(text, '$.reportedCvid') AS INTEGER) = player) AS reported_at
        FROM accounts WHERE status <> 'delete' AND (suspended_at > 0 OR reported_at IS NOT NULL)
        ORDER BY coalesce(reported_at, suspended_at) DESC
        """, row => (row.GetInt64(0), row.GetInt64(1) > 0));

    JsonObject Describe(Connection db, long player, bool isSuspended) => new()
    {
        ["player"] = player,
        ["name"] = NameOf(player),
        ["isSuspended"] = isSuspended,
        ["reports"] = ListReports(db, player),
        ["drawings"] = ListDrawings(db, player),
    };

    JsonArray ListReports(Connection db, long player) => [.. db.All("""
        SELECT at, reporter, substr(json_extract(text, '$.reason'), 1, $3), json_extract(text, '$.reportedName')
        FROM reports
        WHERE CAST(json_extract(text, '$.reportedCvid') AS INTEGER) = $1
        ORDER BY row_number() OVER (PARTITION BY reporter ORDER BY at DESC), at DESC LIMIT $2
        """, row => new JsonObject
        {
            ["at"] = row.GetInt64(0),
            ["by"] = NameOf(row.GetInt64(1)),
            ["reason"] = row.IsDBNull(2) ? null : row.GetString(2),
            ["name"] = row.IsDBNull(3) ? null : row.GetString(3),
        }, player, MostOfEach, LongestReason)];

    static JsonArray ListDrawings(Connection db, long player) => [.. db.All("""
        SELECT name FROM (
            SELECT name, rowid AS number, row_number() OVER (PARTITION BY reporter ORDER BY rowid DESC) AS place
            FROM reported_drawings WHERE player = $1)
        GROUP BY name ORDER BY min(place), max(number) DESC LIMIT $2
        """, row => (JsonNode)row.GetString(0), player, MostOfEach)];

    string NameOf(long player) => server.Documents.Find(player)?.ShownName ?? $"{player}";

    /// <summary>
    /// A game looks into the wallet when it begins, and whenever its line was cut. It also learns then which opponents
    /// are there, so the lines of those with whom he plays are cut as well.
    /// </summary>
    async Task Decide(Call call, bool isSuspended)
    {
        var player = call.RouteNumber("player");
        await server.Database.Change(db =>
        {
            if (!Accounts.Exists(db, player))
                throw Refusal.NotFound("There is no such player.");
            var wallet = SecureRecords.Read(db, player);
            wallet.Json["AccountSuspended"] = isSuspended;
            SecureRecords.Write(db, player, wallet);
            db.Run("UPDATE accounts SET suspended_at = $1 WHERE player = $2",
                isSuspended ? server.Clock.Now : 0, player);
            var opponents = Game.AllOf(db, player).Select(game => game.Other(player)).ToList();
            db.AfterCommit(() =>
            {
                server.Documents.Suspend(player, isSuspended);
                foreach (var concerned in opponents.Append(player).Distinct())
                    server.Realtime.HangUp(concerned);
            });
        });
        await AnswerPlayers(call);
    }
}
