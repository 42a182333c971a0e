using Backend.Tests;
using Corvane.Account;
using Game.Tests.App;

namespace Journeys.Tests;

/// <summary>The whole game, signed in at a real back end over a line that can fail.</summary>
public sealed class GameWithoutWindow : HeadlessGame
{
    bool isDisposed, isCutOff;

    public GameWithoutWindow(RunningServer server) : this(server, new(server.Server.Address)) { }

    GameWithoutWindow(RunningServer server, FaultyLine line) : base(line.Address)
    {
        Line = line;
        AppSettings.RealtimePort = server.Server.RealtimePort;
        Restart();
    }

    public FaultyLine Line { get; }

    public static bool Shows(string path) => Scene.Current.Find(path) is { ActiveInTree: true };

    /// <summary>The same program, started again.</summary>
    public void Restart()
    {
        Scene.Load(Bootstrap.SceneName);
        Host.Step();
    }

    /// <summary>The next start finds this player's account, as if it had been played here before.</summary>
    public static void Remember(Player player)
    {
        var accounts = new AccountStorePreferences(new VaeloPreferences(), GameConstants.AppId);
        accounts.DeleteAll();
        accounts.Save(new(
            new(long.Parse(player.Install["id"]!.GetValue<string>()), player.Install["secret"]!.GetValue<string>()),
            new(0, new(player.Id), true),
            new(player.Token, DateTime.UtcNow, DateTime.UtcNow, new HashSet<AuthenticationMethod>()), null, null));
    }

    /// <summary>True when everything was loaded.</summary>
    public bool Start(Player player)
    {
        // First the end of what runs: it may be about to remember an account of its own.
        Scene.Load(Bootstrap.StageName);
        Host.Step();
        Remember(player);
        Bootstrap.Reload();
        Host.Step();
        var loaded = Pictaro.App.Game.Instance.BlobsLoaded;
        Assert.True(Host.WaitUntil(() => loaded.IsCompleted, 120));
        if (loaded.IsCompletedSuccessfully)
            Assert.True(Host.WaitUntil(() => Pictaro.App.Game.Instance.isInitializationDone));
        // The inbox is cleared after that, and nobody waits for it.
        Host.Advance(0.1);
        return loaded.IsCompletedSuccessfully;
    }

    /// <summary>By way of the login screen, if the game asks.</summary>
    public void ReachHome()
    {
        Assert.True(Host.WaitUntil(() => Shows("HomeScreen") || Shows("LoginScreen"), 30));
        if (Shows("LoginScreen")) Host.Click(Scene.Current.Find("LoginScreen/Guest")!);
        Host.Advance(0.5);
        Assert.True(Shows("HomeScreen"));
    }

    /// <summary>The answer to the next such request is held back until <see cref="LetGo"/>; time goes on.</summary>
    public void HoldNext(Predicate<string> isMeant)
    {
        var isHeld = false;
        Line.Choose = request =>
        {
            if (isHeld || !isMeant(request)) return null;
            Host.IsCallHeld = isHeld = true;
            return Fault.AnswerHeld;
        };
    }

    public void LetGo()
    {
        Host.IsCallHeld = false;
        Line.Release();
    }

    /// <summary>Such a request is the last one that this game makes: <see cref="Kill"/> waits for it.</summary>
    public void CutOffAt(string request, Fault fault = Fault.AnswerLost)
    {
        isCutOff = false;
        Line.Choose = asked =>
        {
            if (isCutOff) return Fault.Cut;
            isCutOff = asked.Contains(request);
            return isCutOff ? fault : null;
        };
    }

    /// <summary>The player can start again afterwards.</summary>
    public void Kill()
    {
        Assert.True(Host.WaitUntil(() => isCutOff, 60));
        Scene.Load(Bootstrap.StageName);
        // What the kit still repeats for a dead program must not get through.
        Host.Advance(20);
        Line.Choose = _ => null;
    }

    /// <summary>Waits until it is there and has come to rest.</summary>
    public void Click(string path)
    {
        Assert.True(Host.WaitUntil(() => Shows(path)), $"{path} is not shown.");
        Host.Advance(0.5);
        Host.Click(Scene.Current.Find(path)!);
        Host.Advance(0.5);
    }

    /// <summary>Clicks the letters that the answer still lacks.</summary>
    public void Solve()
    {
        var rack = Scene.Current.Find("GuessingScreen")!.Get<GuessingScreen>()!.TileRackHandler;
        Host.Advance(0.5);
        foreach (var cell in rack.WordCells.Where(cell => cell.LetterTile == null).ToArray())
            Host.Click(rack.LetterCells.First(
                pool => pool.LetterTile?.TileLetter == rack.TileRackModel.Word[cell.Index]).Object);
    }

    public void Do(Action action)
    {
        Engine.Post(action);
        Host.Step();
    }

    /// <summary>What is open reaches the others, if the line lets it.</summary>
    public void FinishErrands() => Play(async () =>
    {
        await ErrandManager.Instance.Finish(TimeSpan.FromMinutes(1));
        return true;
    });

    /// <summary>Does it in a frame, as the game does everything, and waits for its end.</summary>
    public T Play<T>(Func<Task<T>> action)
    {
        Task<T>? task = null;
        Engine.Post(() => task = action());
        Assert.True(Host.WaitUntil(() => task is { IsCompleted: true }, 120));
        return task!.GetAwaiter().GetResult();
    }

    public override void Dispose()
    {
        if (isDisposed) return;
        isDisposed = true;
        BetweenFrames.Enter();
        // What is under way has to end: the queues of writes outlive the host, and the next one has players of the same
        // ids.
        Line.Choose = _ => null;
        Host.Advance(0.5);
        base.Dispose();
        Line.Dispose();
    }
}
