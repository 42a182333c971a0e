/*
 * Plays the game as its user would and then asks the back end which analytics records came in. The
 * first journey starts, pauses and kills whole programs on one port and checks how their sessions
 * are numbered; the second runs a game inside the test, spoils its calls and restarts it. Both
 * read the records through Reported with the player's token and pick kinds out of them with Of,
 * while Sessions turns the session counts into short lines such as "started 1". Inspect opens the
 * preferences of a program, which must have ended before.
 */
using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Backend.Tests;
using Bench;
using Corvane.Account;
using Pictaro.Records;
using Running = Pictaro.App.Game;

namespace Journeys.Tests;

/// <summary>What the back end knows of a player who plays, pauses, is killed and comes back.</summary>
public sealed class AnalyticsJourney
{
    [Fact]
    public async Task A_session_outlives_a_kill_for_a_quarter_of_an_hour()
    {
        var port = ServerProcess.FreePort();
        using var first = new PlayedProgram(port);
        first.AcceptTerms();
        // The script ends while minimised, so the kill leaves session 1 open and no end of it is
        // reported.
        foreach (var command in new[] { "wait 2", "minimise on", "wait 2", "minimise off", "wait 1", "minimise on",
            "wait 6" })
            first.Do(command);
        first.Kill();
        // The token stands in the program's preferences, so it can be read once the kill is done.
        // Reported needs it to ask for this player's records.
        var token = Inspect(first, prefs =>
            new AccountStorePreferences(prefs, GameConstants.AppId).GetLastUsedAccount()!.CvisToken.Token);
        var backEnd = new Uri($"http://127.0.0.1:{port}/");

        var records = await Reported(backEnd, token);
        Assert.Equal(["started 1", "backgrounded 1", "foregrounded 1", "backgrounded 1"], Sessions(records));
        string[] once =
        [
            "count.cold_app_load_id", "count.device_cpu_profile", "demographic.player_demographics", "install",
            "install.player_auth", "associate.appsflyer_device_tracking",
            "visit", "visit.player_active", "language", "demographic", "count notification", "count device_name",
            "metric.first_click", "metric.lobby", "metric.complete", "metric.analytics_load_time",
        ];
        Assert.All(once, kind => Assert.Single(Of(records, kind)));
        Assert.InRange(double.Parse((string)Of(records, "metric.first_click")[0]["loadTimeMS"]!), 1, 60_000);
        Assert.NotNull(Of(records, "visit")[0]["channel"]);
        // Of compares the whole kind, so these three do not include
        // "associate.appsflyer_device_tracking", which is checked above.
        Assert.Equal(3, Of(records, "associate").Length);
        Assert.Equal(KitPackage.All.Count + 1, Of(records, "count package_version").Length);
        // Two for the start of play, and two for each pause and resume.
        Assert.Equal(8, Of(records, "count.warm_app_load_counter").Length);
        Assert.Empty(Of(records, "log.error").Select(entry => entry["message"]));

        // Back within the quarter of an hour, the player goes on with session 1: the new run adds
        // neither a start nor an end, just one more pause as the fifth entry.
        PlayAndDie();
        records = await Reported(backEnd, token);
        Assert.Equal(["backgrounded 1"], Sessions(records)[4..]);

        // Twenty minutes, or 1200 seconds, are taken off three stored times, so the next start
        // finds the session older than a quarter of an hour without any waiting.
        foreach (var moment in new[] { "start", "active", "end" })
            Inspect(first, prefs =>
                Backdate(prefs, $"Corvane_Metrics_Analytics_previous_{moment}_utc_timestamp_{GameConstants.AppId}"));
        PlayAndDie();
        records = await Reported(backEnd, token);
        // Five entries are known by now, four from the first run and one from the second. The
        // start that finds session 1 too old ends it before it begins session 2.
        Assert.Equal(["ended 1", "started 2", "backgrounded 2"], Sessions(records)[5..]);
        var ended = Of(records, "count session").Single(count => (string?)count["realm"] == "ended");
        Assert.Equal((string?)ended["attribute"], (string?)Assert.Single(Of(records, "session"))["attribute1"]);
        Assert.All(new[] { "install", "install.player_auth", "language" }, kind => Assert.Single(Of(records, kind)));
        // Three programs were started, so there are three visits, but the package versions were
        // not told again.
        Assert.Equal((3, KitPackage.All.Count + 1),
            (Of(records, "visit").Length, Of(records, "count package_version").Length));

        void PlayAndDie()
        {
            // It goes on with the preferences of the first program, which is why backdating those
            // changes what this run does.
            using var again = new PlayedProgram(port, beside: first);
            foreach (var command in new[] { "wait LoginScreen 60", "wait 3", "minimise on", "wait 6" })
                again.Do(command);
            again.Kill();
        }

        static bool Backdate(PreferencesBase prefs, string key)
        {
            prefs.SetInt(key, prefs.GetInt(key) - 20 * 60);
            return true;
        }
    }

    [Fact]
    public async Task Errors_arrive_once_after_an_outage_and_a_restart_and_attribution_waits_for_its_leave()
    {
        await using var server = new RunningServer();
        await server.InitializeAsync();
        using var game = new GameWithoutWindow(server);
        // Comes before home is reached, and again after the restart, so that attribution stays
        // without its leave in both runs.
        WithholdLeave();
        game.ReachHome();
        Assert.InRange(AnalyticsManager.Instance.LoadTime, TimeSpan.FromTicks(1), TimeSpan.FromMinutes(10));

        Fail(Fault.AnswerLost, "heard, but never answered");
        Fail(Fault.Cut, "while away");
        Fail(Fault.Error, "refused for ann@example.org");
        // Three days and five seconds ago, so that "px_d3" is among the events told below.
        Running.Cvk.Preferences.SetLong("px_install_time_secs", TimeUtil.CurrentTimestamp() - 3 * 86400 - 5);
        var me = LambdaService.PlayerId;
        game.Restart();
        WithholdLeave();
        game.Line.Choose = _ => null;
        await SendPush(me);
        game.ReachHome();
        ClickPush();
        // Two drawings bring no event of their own; the third brings "px_drawing3".
        UAManager.Instance.TrackDrawingEvent(2);
        UAManager.Instance.TrackDrawingEvent(3);
        UAManager.Instance.LevelUpEvent(2);
        IDFAManager.Instance.AppTrackingTransparencyCallback("3");
        CvTrackManager.Instance.LogCounter("search", 1, "click", "ben@example.org");
        game.Host.Advance(11);
        var token = Running.Cvk.ServiceClient.Session!.Token!;
        var records = await Reported(server.Server.Address, token);
        // Sorted, since the order of arrival does not matter here. Equal lists also show that the
        // message whose answer was lost did not arrive twice.
        Assert.Equal(["heard, but never answered", "refused for ***", "while away"],
            Of(records, "log.error").Select(entry => (string)entry["message"]!).Order());
        Assert.All(Of(records, "log.error"), entry => Assert.NotNull(entry["modifiers"]!["DeviceOS"]));
        Assert.Equal(2, (int)Assert.Single(Of(records, "level"))["level"]!);
        Assert.Equal("***", (string?)Assert.Single(Of(records, "count search"))["sector"]);
        Assert.Equal("click_yes", (string?)Assert.Single(Of(records, "count idfa"))["class"]);
        Assert.NotEmpty((string)Assert.Single(Of(records, "messageClickSendKey"))["sendKey"]!);
        Assert.Empty(Of(records, "attribution"));

        Running.Instance.EnableInstallAttribution();
        game.Host.Advance(6);
        records = await Reported(server.Server.Address, token);
        // What happened before the leave was kept, and comes out once it is given. Joining the
        // names checks their order too.
        Assert.Equal("af_login px_d3 px_drawing3 af_level_achieved af_dau appsflyer_device_tracking af_app_open",
            string.Join(' ', Of(records, "attribution").Select(told => told["name"])));
        Assert.Single(Of(records, "associate.appsflyer_device_tracking"));
        Assert.DoesNotContain(records, record => record.Members.ToJsonString().Contains(token));

        async Task SendPush(long player)
        {
            var ann = await server.SignUp();
            var path = $"messaging/v1/app/{GameConstants.AppId}/channel/pn/id/{player}/send";
            await ann.Send("POST", path, """{"template_id":4}""");
        }

        void ClickPush()
        {
            var center = Running.Cvk.NotificationPackageManager;
            Assert.True(game.Host.WaitUntil(() => center.Due.Any()));
            center.Click(center.Due.Single().Id);
        }

        static void WithholdLeave() =>
            Pictaro.Account.RegionalAgeGateManager.Instance.OnRegionalAgeGateSuccess -= Running.Instance.EnableInstallAttribution;

        void Fail(Fault fault, string message)
        {
            // Spoils just the calls for the log. It stays in force after the return, until Choose
            // is set again.
            game.Line.Choose = request => request.Contains("log/v1") ? fault : null;
            Log<AnalyticsJourney>.Error(message);
            game.Host.Advance(5.5);
        }
    }

    /// <summary>Opens the preferences of a program that is not running.</summary>
    static T Inspect<T>(PlayedProgram program, Func<PreferencesBase, T> look)
    {
        using var host = new HeadlessHost(new() { DataFolder = Path.GetDirectoryName(program.Preferences("player"))! });
        return look(new VaeloPreferences());
    }

    /// <summary>
    /// The oldest first. Kinds are without their version; that of a plain count includes its counter.
    /// </summary>
    internal static async Task<(string Kind, JsonNode Members)[]> Reported(Uri backEnd, string token)
    {
        using var http = new HttpClient { DefaultRequestHeaders = { { "Authorization", "token " + token } } };
        var recent = await http.GetFromJsonAsync<JsonArray>(backEnd + "track/recent");
        // The back end answers with the newest first. Each record is JSON text within the JSON,
        // hence the second Parse.
        return [.. recent!.Reverse()
            .Select(row => Read((string)row!["kind"]!, JsonNode.Parse((string)row["record"]!)!))];

        // A count of "search" becomes "count search". Other kinds lose digits and dots at their
        // end, so "visit.1.0" would become "visit".
        static (string, JsonNode) Read(string kind, JsonNode members) =>
            (kind == "count" ? $"count {members["counter"]}" : kind.TrimEnd([.. ".0123456789"]), members);
    }

    internal static JsonNode[] Of((string Kind, JsonNode Members)[] records, string kind) =>
        [.. records.Where(record => record.Kind == kind).Select(record => record.Members)];

    /// <summary>What has happened to which session, numbered as they appear.</summary>
    static string[] Sessions((string Kind, JsonNode Members)[] records)
    {
        var counts = Of(records, "count session").Where(count => count["attribute"] is not null).ToList();
        // Sessions are numbered by first appearance: the ids a, a, b give 1, 1, 2.
        var ids = counts.Select(count => (string)count["attribute"]!).Distinct().ToList();
        return [.. counts.Select(count => $"{count["realm"]} {ids.IndexOf((string)count["attribute"]!) + 1}")];
    }
}
