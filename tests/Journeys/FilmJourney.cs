using Backend.Tests;
using Pictaro.Opponents;
using Pictaro.Turns;
using SkiaSharp;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>
/// Plays as others do, and looks at the whole screen ten times a second, as small as that the colours can be told.
/// </summary>
public sealed class Filming(HeadlessHost host) : Playing
{
    const int Width = 18, Height = 32;
    const float Interval = 0.1f;

    /// <summary>Nothing that fills a good part of the screen may come and go within twice this time.</summary>
    const float Glance = 0.8f;
    const float GoodPart = 0.2f;
    const int Contrast = 50;

    readonly LineScript script = new(host);
    readonly List<Shot> film = [];
    string lastClick = "";

    /// <summary>What came and went again by itself, before anybody could have seen what it was.</summary>
    public IEnumerable<string> Flashes()
    {
        const int longest = (int)(Glance / Interval);
        for (var now = longest; now < film.Count - longest; now++)
        {
            var (earlier, later) = (film[(now - longest)..now], film[(now + 1)..(now + longest + 1)]);
            if (earlier.Exists(before => later.Exists(after => film[now].IsFlashBetween(before, after))))
                yield return $"{film[now].Time:0.0} s, after {film[now].Click}";
        }
    }

    protected override string Answer(string command)
    {
        switch (command.Split(' '))
        {
            case ["wait", var time] when float.TryParse(time, out var seconds):
                for (var passed = 0f; passed < seconds; passed += Interval) Roll();
                return "ok";
            case [("wait" or "gone") and var what, var path, ..]:
                for (var tries = 0; Shows(path) != (what == "wait"); tries++)
                {
                    if (tries == 600) return $"failed: {command}";
                    Roll();
                }
                return "ok";
            case ["click" or "key", ..]:
                lastClick = $"{command} at {Engine.Time:0.0} s";
                break;
        }
        return script.Answer(command);
    }

    void Roll()
    {
        host.Advance(Interval);
        using var small = new SKBitmap(Width, Height);
        using var canvas = new SKCanvas(small);
        TreePainter.Paint(canvas, Width / CanvasRoot.Width);
        film.Add(new(Engine.Time, lastClick, small.Bytes));
    }

    sealed record Shot(float Time, string Click, byte[] Pixels)
    {
        /// <summary>
        /// Lighter or darker than both before and afterwards. What only changes from one to the other never is.
        /// </summary>
        public bool IsFlashBetween(Shot before, Shot after)
        {
            if (before.Click != after.Click) return false;
            var flashing = 0;
            for (var i = 0; i < Pixels.Length; i++)
            {
                var (low, high) = (Math.Min(before.Pixels[i], after.Pixels[i]), Math.Max(before.Pixels[i], after.Pixels[i]));
                if (Pixels[i] < low - Contrast || Pixels[i] > high + Contrast) flashing++;
            }
            return flashing > GoodPart * Pixels.Length;
        }
    }
}

/// <summary>What is left stays in sight until what follows can be seen.</summary>
public sealed class FilmJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    readonly GameWithoutWindow game = new(server);

    public void Dispose() => game.Dispose();

    [Fact]
    public async Task From_a_drawing_to_the_next_nothing_flashes_up()
    {
        Assert.True(game.Start(await server.SignUp()));
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        game.ReachHome();

        var play = new Filming(game.Host);
        play.Click("StartGameButton");
        play.Click("QuickGameButton");
        play.DrawAndSend();
        var bot = BotManager.Instance.GetBotData(GameManager.Instance.GetBotGames().Single().OpponentId)!;
        var card = "TurnsList/Card_" + bot.BotMetaData.Name;
        game.Host.Step(20);
        play.WaitUntil(() => play.Says(card, "Watch"), "the bot's answer");

        play.Click(card + "/Face/Button");
        play.Click("WatchFast");
        play.WaitForGuess();
        play.Spell(Scene.Current.Find("GuessingScreen")!.Get<GuessingScreen>()!.TileRackHandler.TileRackModel.Word);
        play.CollectUntil("WordSelectPopup");
        play.DrawAndSend();
        Assert.Empty(play.Flashes());
    }
}
