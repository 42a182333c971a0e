using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Pictaro.Backend;

namespace Journeys.Tests;

/// <summary>The frame of the program against the real back end, from the first picture to the third restart.</summary>
public sealed class ShellJourney : IAsyncLifetime
{
    readonly string folder = Directory.CreateTempSubdirectory("pictaro-journey-").FullName;
    readonly List<string> errors = [];
    HeadlessHost host = null!;
    Server server = null!;

    public async ValueTask InitializeAsync()
    {
        host = new HeadlessHost();
        server = await StartServer(0);
    }

    public async ValueTask DisposeAsync()
    {
        host.Dispose();
        Engine.ReachabilitySource = null;
        await server.DisposeAsync();
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public async Task Start_home_popups_outage_and_three_restarts()
    {
        Engine.MessageLogged += (text, trace, kind) =>
        {
            if (kind is LogKind.Error or LogKind.Exception) errors.Add(text + trace);
        };
        AppSettings.BackEnd = server.Address;
        GameScene.Register();
        Scene.Load(Bootstrap.SceneName);
        host.Step();
        Assert.True(Shows("LoadingScreen"));

        var objects = new List<int>();
        for (var run = 0; run < 4; run++)
        {
            await SignIn();
            var ready = Pictaro.App.Game.Instance!.AcquiredSession;
            Assert.True(host.WaitUntil(() => ready.IsCompletedSuccessfully && SessionManager.ServerTime > 0));
            var experiments = OvraManager.Instance!.LoadExperimentVariantsAsync();
            Assert.True(host.WaitUntil(() => experiments.IsCompleted) && OvraManager.Instance.ExperimentsLoaded);

            GameStateManager.Home();
            host.Advance(0.5);
            Assert.True(Shows("HomeScreen/Pages/Home") && !Shows("LoadingScreen"));
            host.Click(Scene.Current.Find("TabBar/Friends")!);
            Assert.True(Shows("HomeScreen/Pages/Friends") && !Shows("HomeScreen/Pages/Home"));
            OpenAndCloseEveryPopup();
            objects.Add(Scene.Current.Roots.Sum(Count));
            Bootstrap.Reload();
            host.Step();
        }
        Assert.Equal(objects[0], objects[3]);

        var port = server.Address.Port;
        await server.DisposeAsync();
        Assert.True(host.WaitUntil(() => Shows("NoInternetConnection"), 30));
        server = await StartServer(port);
        Assert.True(host.WaitUntil(() => !Shows("NoInternetConnection"), 30));
        Assert.Empty(errors);
    }

    void OpenAndCloseEveryPopup()
    {
        const string folder = "Popups/";
        foreach (var path in Templates.Paths.Where(path => path.StartsWith(folder)).ToArray())
        {
            var id = path[folder.Length..];
            PopupManager.Instance!.Show(id);
            host.Advance(0.5);
            Assert.True(PopupManager.Instance.CloseActivePopup(id), id);
            host.Advance(0.3);
        }
        Assert.False(PopupManager.Instance!.IsAnyPopUpActive());
    }

    /// <summary>What the sign-in does in the end: an account, and its session on the service client.</summary>
    async Task SignIn()
    {
        using var http = new HttpClient();
        using var answer = await http.PostAsJsonAsync(server.Address + $"cvis/v2/app/{GameConstants.AppId}/account/create", new { });
        var account = (await answer.Content.ReadFromJsonAsync<JsonNode>())!["data"]!;
        var player = account["game_account"]!["player_id"]!.GetValue<string>();
        var session = new ServiceSession(null, new Cvid(player), Snid.CvisGameAccount, new Snuid(player), null);
        session.SetPlayerId(new Pid(player));
        session.SetToken(account["cvis_token"]!["token"]!.GetValue<string>(), DateTime.MaxValue);
        Pictaro.App.Game.Cvk!.ServiceClient.SetSession(session);
    }

    Task<Server> StartServer(int port) => Server.StartAsync(new ServerSettings { Port = port, DataFolder = folder, ContentFolder = Engine.ContentFolder });

    static bool Shows(string path) => Scene.Current.Find(path) is { ActiveInTree: true };

    static int Count(SceneObject o) => 1 + o.Components.Count + o.Children.Sum(Count);
}
