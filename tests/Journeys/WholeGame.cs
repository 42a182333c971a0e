using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Pictaro.Backend;

namespace Journeys.Tests;

/// <summary>The game without a window, and a back end of its own that can be stopped and started again.</summary>
public sealed class WholeGame : IAsyncLifetime
{
    readonly string folder = Directory.CreateTempSubdirectory("pictaro-journey-").FullName;
    readonly List<string> errors = [];
    Server server = null!;
    int port;

    public HeadlessHost Host { get; private set; } = null!;

    /// <summary>What the back end reads its data from, the game's own content when a test brings no other.</summary>
    public string? ContentFolder { get; init; }

    public async ValueTask InitializeAsync()
    {
        Host = new HeadlessHost();
        Engine.MessageLogged += Note;
        await StartServer();
        AppSettings.BackEnd = server.Address;
        GameScene.Register();
        Scene.Load(Bootstrap.SceneName);
        Host.Step();
    }

    public async ValueTask DisposeAsync()
    {
        Host.Dispose();
        Engine.ReachabilitySource = null;
        Engine.MessageLogged -= Note;
        await server.DisposeAsync();
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>What was logged as an error since the last look.</summary>
    public string[] TakeErrors()
    {
        var taken = errors.ToArray();
        errors.Clear();
        return taken;
    }

    /// <summary>On the port that it had before.</summary>
    public async Task StartServer()
    {
        server = await Server.StartAsync(new ServerSettings { Port = port, DataFolder = folder, ContentFolder = ContentFolder ?? Engine.ContentFolder });
        port = server.Address.Port;
    }

    public ValueTask StopServer() => server.DisposeAsync();

    /// <summary>What the sign-in does in the end: an account, and its session on the service client.</summary>
    public async Task SignIn()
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

    public static bool Shows(string path) => Scene.Current.Find(path) is { ActiveInTree: true };

    public T Wait<T>(Task<T> task)
    {
        Assert.True(Host.WaitUntil(() => task.IsCompleted, 60));
        return task.Result;
    }

    void Note(string text, string trace, LogKind kind)
    {
        if (kind is LogKind.Error or LogKind.Exception) errors.Add(text + trace);
    }
}
