using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Bench;
using Corvane.Runtime;
using Corvane.Social;
using Corvane.Tracking;
using Pictaro.Backend;

namespace Journeys.Tests;

/// <summary>What players tell each other and the back end, while the back end comes and goes.</summary>
public sealed class SignalJourney : IAsyncLifetime
{
    readonly string folder = Directory.CreateTempSubdirectory("pictaro-journey-").FullName;
    readonly HeadlessHost host = new();
    readonly List<Cvk> containers = [];
    readonly int port = ServerProcess.FreePort();
    Server server = null!;

    public async ValueTask InitializeAsync()
    {
        server = await StartServer();
        AppSettings.BackEnd = server.Address;
    }

    public async ValueTask DisposeAsync()
    {
        foreach (var container in containers) container.Dispose();
        ServicesSettings.CorvaneServicesUrls.Clear();
        host.Dispose();
        Engine.ReachabilitySource = null;
        await server.DisposeAsync();
        Directory.Delete(folder, recursive: true);
    }

    Task<Server> StartServer() => Server.StartAsync(new ServerSettings { Port = port, DataFolder = folder, ContentFolder = Engine.ContentFolder });

    Cvk Start(JsonNode account)
    {
        ServicesSettings.CorvaneServicesUrls[CorvaneServicesEnvironment.Production] = server.Address.AbsoluteUri;
        var builder = new Cvk.Builder(new(GameConstants.AppId, "1.0"));
        builder.Register<CvkDependencyCoreUtilVaelo>().Register<CvkDependencyCoreNetVaelo>().Register<CvkDependencyServicesTrack>().Register<CvkDependencyServicesConversationPalvin>();
        builder.SetFactory<NetStatusBase>(c => new ReachabilityNetStatus(() => Engine.Internet, c.Get<NetSettings>(), c.Get<ThreadDispatcherBase>()));
        builder.SetFactory(_ => new PalvinSettings { Port = port + 1, ReconnectionInterval = TimeSpan.FromSeconds(0.2), ReconnectionIntervalMax = TimeSpan.FromSeconds(0.5) });
        builder.SetFactory(_ => new TrackSettings
        {
            StoragePath = Path.Combine(folder, "player" + containers.Count),
            BatchedTrackSettings = new() { NormalPrioritySettings = new(1000, 1, 100, 0.1f, 5), HighPrioritySettings = new(1000, 1, 100, 0.1f, 5) },
        });
        var container = builder.Build(true);
        containers.Add(container);
        container.Get<NetStatusBase>().StartPeriodicCheck();
        var player = account["game_account"]!["player_id"]!.GetValue<string>();
        var session = new ServiceSession(null, new Cvid(player), Snid.CvisGameAccount, new Snuid(player), null);
        session.SetPlayerId(new Pid(player));
        session.SetToken(account["cvis_token"]!["token"]!.GetValue<string>(), DateTime.MaxValue);
        container.Get<ServiceClientBase>().SetSession(session);
        Assert.True(host.WaitUntil(() => container.Get<PalvinClient>().IsAuthenticated));
        return container;
    }

    T Wait<T>(Task<T> task)
    {
        Assert.True(host.WaitUntil(() => task.IsCompleted));
        return task.Result;
    }

    async Task<JsonNode> SignUp()
    {
        using var http = new HttpClient();
        using var answer = await http.PostAsJsonAsync(server.Address + $"cvis/v2/app/{GameConstants.AppId}/account/create", new { });
        return (await answer.Content.ReadFromJsonAsync<JsonNode>())!["data"]!;
    }

    async Task<string[]> GetReports(Cvk player, string counter)
    {
        var records = await AnalyticsJourney.Reported(server.Address, player.Get<ServiceClientBase>().Session!.Token!);
        return [.. AnalyticsJourney.Of(records, "count " + counter).Select(record => record["value"]!.ToString())];
    }

    [Fact]
    public async Task Signals_and_reports_survive_an_outage()
    {
        var (ann, ben) = (Start(await SignUp()), Start(await SignUp()));
        var heard = new List<string>();
        ben.Get<ConversationNotifier>().ChatMessageReceived += (_, message) => heard.Add($"{message.Sender} {message.ConversationId} {message.Meta!["MessageType"]}");
        var annsId = ann.Get<ServiceClientBase>().Session!.PlayerId;
        Pid[] both = [annsId, ben.Get<ServiceClientBase>().Session!.PlayerId];
        Assert.True(Wait(ann.Get<ConversationService>().Join("game_1", both, TimeSpan.FromDays(30))).IsSuccessful);
        Tell("GameUpdate");
        Assert.True(host.WaitUntil(() => heard.Count == 1));

        await server.DisposeAsync();
        Assert.True(host.WaitUntil(() => !ann.Get<PalvinClient>().IsConnected && Engine.Internet == Reachability.None, 30));
        var sent = 0;
        ann.Get<BatchedTrackService>().OnAfterSent += batch => sent += batch.Count(record => record.TrackCall is not null);
        for (var i = 0; i < 5; i++) _ = ann.Get<TrackServiceBase>().LogCount("drawn", i);
        host.Advance(1);
        server = await StartServer();
        Assert.True(host.WaitUntil(() => ben.Get<PalvinClient>().IsAuthenticated && ann.Get<NetStatusBase>().IsOnline, 30));
        Tell("BlockedMe");
        Assert.True(host.WaitUntil(() => heard.Count == 2));
        Assert.Equal([$"{annsId} game_1 GameUpdate", $"{annsId} game_1 BlockedMe"], heard);

        Assert.True(host.WaitUntil(() => sent == 5));
        Assert.Equal(["0", "1", "2", "3", "4"], (await GetReports(ann, "drawn")).Order());

        void Tell(string kind) => ann.Get<ConversationService>().Message("game_1", "", new() { ["MessageType"] = kind });
    }

    [Fact]
    public async Task Second_copy_of_a_player_takes_over_and_the_first_is_told()
    {
        var account = await SignUp();
        var first = Start(account).Get<PalvinClient>();
        var errors = new List<ErrorCode>();
        first.ErrorReceived += (_, error) => errors.Add(error.Code);
        var second = Start(account).Get<PalvinClient>();
        Assert.True(host.WaitUntil(() => errors.Count > 0));
        host.Advance(2);
        Assert.Equal((ErrorCode.SessionConflictClosePriorSessions, false, true), (Assert.Single(errors), first.IsConnected, second.IsAuthenticated));
    }
}
