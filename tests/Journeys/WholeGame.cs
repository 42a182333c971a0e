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

    /// <summary>The game signs in by itself at each start.</summary>
    public void AwaitSignIn() => Wait(Pictaro.App.Game.Instance!.AcquiredSession);

    /// <summary>The way a player goes: whoever comes back as a guest is asked first.</summary>
    public void ReachHome()
    {
        Assert.True(Host.WaitUntil(() => Shows("HomeScreen") || Shows("LoginScreen"), 30));
        if (Shows("LoginScreen")) Host.Click(Scene.Current.Find("LoginScreen/Guest")!);
        Host.Advance(0.5);
        Assert.True(Shows("HomeScreen"));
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
