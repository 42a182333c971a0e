using Backend.Tests;
using Corvane.Account;

namespace Journeys.Tests;

/// <summary>The whole game, signed in at a real back end over a line that can fail.</summary>
public sealed class GameWithoutWindow : IDisposable
{
    readonly RunningServer server;

    public GameWithoutWindow(RunningServer server)
    {
        this.server = server;
        Line = new(server.Server.Address);
        AppSettings.BackEnd = Line.Address;
        GameScene.Register();
        Restart();
    }

    public HeadlessHost Host { get; } = new();
    public FaultyLine Line { get; }

    /// <summary>The same program, started again.</summary>
    public void Restart()
    {
        Scene.Load(Bootstrap.SceneName);
        Host.Step();
    }

    /// <summary>Starts the game as this player, whose account it finds as if it had been played here before.</summary>
    public async Task<Player> SignIn(Player? player = null)
    {
        player ??= await server.SignUp();
        var accounts = new AccountStorePreferences(new VaeloPreferences(), GameConstants.AppId);
        accounts.DeleteAll();
        accounts.Save(new(
            new(long.Parse(player.Install["id"]!.GetValue<string>()), player.Install["secret"]!.GetValue<string>()), new(0, new(player.Id), true),
            new(player.Token, DateTime.UtcNow, DateTime.UtcNow, new HashSet<AuthenticationMethod>()), null, null));
        Restart();
        Wait(Pictaro.App.Game.Instance!.AcquiredSession);
        return player;
    }

    public T Wait<T>(Task<T> task)
    {
        Wait((Task)task);
        return task.Result;
    }

    public void Wait(Task task)
    {
        Assert.True(Host.WaitUntil(() => task.IsCompleted, 60));
        task.GetAwaiter().GetResult();
    }

    public void Dispose()
    {
        Host.Dispose();
        Engine.ReachabilitySource = null;
        Line.Dispose();
    }
}
