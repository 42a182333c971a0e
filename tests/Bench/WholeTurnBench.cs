using System.Numerics;
using Pictaro.App;
using Pictaro.Opponents;
using Pictaro.Records;
using Pictaro.Screens;
using Pictaro.Turns;
using Vaelo;
using static Bench.Figures;

namespace Bench;

/// <summary>Every frame of a first round with a bot: choosing, drawing, sending, watching and guessing.</summary>
sealed class WholeTurnBench(HeadlessHost host, WindowSurface surface)
{
    const int FramesPerSecond = 60;

    const string Reward = "LevelUpRewardPopup";

    static readonly string[] introductions = ["QuestEventMotdPopup", "SoloEventMotdPopup"];

    readonly List<(double Time, string View)> frames = [];
    string view = "";

    public static void Run() => GameBench.Play((host, surface) => new WholeTurnBench(host, surface).Measure());

    void Measure()
    {
        ReachHome();
        var calls = 0;
        using (GrowthBench.CountRequests(() => Interlocked.Increment(ref calls)))
        {
            Engine.Post(StartGame);
            PlayRound();
        }
        Report("a whole turn, calls to the back end", calls, 120, "");

        var times = frames.Select(frame => frame.Time).Order().ToArray();
        Report("a whole turn, median frame", times[times.Length / 2], 4, "ms");
        Report("a whole turn, 99 % of the frames", times[times.Length * 99 / 100], 10, "ms");
        foreach (var longest in frames.OrderDescending().DistinctBy(frame => frame.View).Take(3))
            Report($"a whole turn, longest frame of {longest.View}", longest.Time, 50, "ms");
    }

    public static void StartGame() =>
        BotManager.Instance.StartGame(isBotInitiated: false, createGameClones: true, GameSource.QUICKMATCH);

    /// <summary>From one choice of a word to the next.</summary>
    public void PlayRound()
    {
        DrawAndSend();
        WaitForBot();
        WatchAndGuess();
    }

    /// <summary>
    /// As a player rests: by the clock on the wall, which a round outruns. The card gives back by it what is no longer
    /// shown.
    /// </summary>
    public void Rest(int seconds)
    {
        for (var left = seconds * FramesPerSecond; left > 0; left--)
        {
            Frame();
            Thread.Sleep(1000 / FramesPerSecond);
        }
    }

    public void ReachHome()
    {
        GameBench.StartAsNewPlayer(host);
        Until(() => Game.Instance.isInitializationDone);
        GameBench.SkipTutorials();
        Until(() => Shows("HomeScreen"));
        Wait(2);
        frames.Clear();
        ScreenManager.Instance.OnViewDoneLoading += id => view = id;
    }

    void DrawAndSend()
    {
        Click("Words/Word1");
        Wait(3);
        for (var line = 0; line < 6; line++)
        {
            Click(line % 2 == 0 ? "ToolsHorizontalLayoutGroup/Pencil" : "ToolsHorizontalLayoutGroup/Color");
            Wait(0.3);
            var y = 400 + 130 * line;
            Drag([.. Enumerable.Range(0, 60).Select(i => new Vector2(100 + 15 * i, y + 80 * MathF.Sin(i / 5f)))]);
        }
        Click("SendButton/SendButton");
        Until(() => Shows("DrawingSentPopup"));
        Wait(4);
        Click("DrawingSentPopup/Window/Box/Buttons/Okay");
        CollectUntil("NextPlayersPopup");
        Click("NextPlayersPopup/Back");
    }

    void WaitForBot()
    {
        var game = GameManager.Instance.GetBotGames().First(game => game.Data.GameSource == GameSource.QUICKMATCH);
        if (!game.IsPlayerTurn)
        {
            // On a slow machine it may have answered by itself. Then the time stays: turns are told apart by it.
            game.Data.LastMoveTime = 1;
            Engine.Post(() => BotManager.Instance.UpdateBotGames());
        }
        Until(() => game.IsPlayerTurn);
        Engine.Post(() => GameManager.Instance.StartYourTurnGame(game.GameId, game.OpponentId, "", ""));
    }

    void WatchAndGuess()
    {
        Until(() => GameStateManager.Instance.Current<GameStateGuessing>() && !Shows("GuessingScreen/Shield"));
        Wait(5);
        var rack = Scene.Current.Find("GuessingScreen")!.Get<GuessingScreen>()!.TileRackHandler;
        var word = rack.TileRackModel.Word;
        foreach (var letter in word)
            Click(rack.LetterCells.First(cell => cell.LetterTile?.TileLetter == letter).Object);
        CollectUntil("WordSelectPopup");
    }

    /// <summary>Takes the reward of a new level and passes over what it opens, until this is shown.</summary>
    void CollectUntil(string path)
    {
        Until(() => Shows(path) || Shows(Reward) || introductions.Any(Shows));
        if (Shows(path)) return;
        if (Shows(Reward)) Click($"{Reward}/Window/Box/Buttons/Collect");
        else Keys.Feed(new Typing(Key.Escape));
        Wait(1);
        CollectUntil(path);
    }

    static bool Shows(string path) => Scene.Current.Find(path) is { ActiveInTree: true };

    void Click(string path)
    {
        Until(() => Shows(path));
        Wait(0.5);
        Click(Scene.Current.Find(path)!);
    }

    void Click(SceneObject target)
    {
        var (x, y) = HeadlessHost.Centre(target);
        Drag([new(x, y)]);
        Wait(0.3);
    }

    /// <summary>A place in each frame, from the top left.</summary>
    void Drag(Vector2[] way)
    {
        Feed(PointerAction.Down, way[0]);
        foreach (var place in way.Skip(1)) Feed(PointerAction.Move, place);
        Feed(PointerAction.Up, way[^1]);

        void Feed(PointerAction action, Vector2 place)
        {
            InputQueue.Feed(action, new Vector2(place.X, CanvasRoot.Height - place.Y) * CanvasRoot.ScaleFactor);
            Frame();
        }
    }

    void Wait(double seconds)
    {
        for (var left = seconds * FramesPerSecond; left > 0; left--) Frame();
    }

    void Until(Func<bool> condition)
    {
        for (var left = 120 * FramesPerSecond; !condition(); left--)
        {
            if (left == 0) throw new TimeoutException($"The turn does not go on after {view}.");
            Frame();
        }
    }

    /// <summary>Only frames in which something has changed count: the game draws no others.</summary>
    void Frame()
    {
        // The host would wait for answers within the frame.
        while (WebCall.UnderWay > 0) Thread.Sleep(0);
        Engine.NeedsDrawing = false;
        var time = EngineBench.Frame(host, surface);
        if (Engine.NeedsDrawing) frames.Add((time, view));
    }
}
