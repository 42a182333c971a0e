using Backend.Tests;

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

    public async Task<Player> SignIn(Player? player = null)
    {
        player ??= await server.SignUp();
        var session = new ServiceSession(null, new Cvid(player.Id), Snid.CvisGameAccount, new Snuid(player.Id.ToString()), null);
        session.SetPlayerId(new Pid(player.Id));
        session.SetToken(player.Token, DateTime.MaxValue);
        Pictaro.App.Game.Cvk!.ServiceClient.SetSession(session);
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
