/*
 * Runs the whole program through its frame: loading, home, tabs, the question on leaving, every
 * popup, three reloads and an outage. Each of the four runs does the same things and then counts
 * the objects left in the scene, so that what a reload leaves behind shows up as growth.
 * Afterwards the reports that reached the server are read, and finally the line is cut and
 * restored. It is done once in English and once in German.
 */
using System.Globalization;
using Backend.Tests;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>The frame of the program against the real back end, from the first picture to the third restart.</summary>
public sealed class ShellJourney
{
    [Theory]
    [InlineData("en-US")]
    [InlineData("de-DE")]
    public async Task Start_home_popups_outage_and_three_restarts(string language)
    {
        // Set before server and game start. German writes a decimal comma, so numbers formatted
        // for the machine without a fixed culture would come out differently.
        CultureInfo.CurrentUICulture = CultureInfo.CurrentCulture = new(language);
        await using var server = new RunningServer();
        await server.InitializeAsync();
        using var game = new GameWithoutWindow(server);
        Assert.True(Shows("LoadingScreen"));
        var objects = new List<int>();
        for (var run = 0; run < 4; run++)
        {
            game.ReachHome();
            Assert.True(SessionManager.ServerTime > 0 && Shows("HomeScreen/Pages/Home") && !Shows("LoadingScreen"));
            game.Host.Click(Scene.Current.Find("TabBar/Friends")!);
            Assert.True(Shows("HomeScreen/Pages/Friends") && !Shows("HomeScreen/Pages/Home"));
            // The first Escape on the home screen opens the question and the second closes it.
            foreach (var asks in new[] { true, false })
            {
                game.Host.Press(Key.Escape);
                Assert.Equal(asks, PopupManager.Instance.IsPopUpActive("exitGame"));
            }
            OpenAndCloseEveryPopup(game.Host);
            // Most of them would be given something.
            Assert.All(game.TakeErrors(), error => Assert.Contains("does not take []", error));
            // Counted after all popups have closed, so one that leaves something behind raises the
            // number.
            objects.Add(Scene.Current.Roots.Sum(Count));
            // The last run ends without a reload, which makes four counts and three reloads.
            if (run == 3) break;
            Bootstrap.Reload();
            game.Host.Step();
        }
        // The count of the very first start is left out; only runs that follow a reload are
        // compared.
        Assert.Equal(objects[1], objects[3]);
        Assert.Empty(game.TakeErrors());

        game.Host.SetMinimised(true);
        game.Host.SetMinimised(false);
        // The reports are read from the server, so they need time to be sent first.
        game.Host.Advance(8);
        var reports = (await server.Send("GET", "track/recent?kind=count",
            token: Pictaro.App.Game.Cvk.ServiceClient.Session!.Token)).Text;
        foreach (var part in new[] { "loading_start", "loading_complete", "player_guess_rate", "Fresh pencil", "session_duration", "color_wallet" })
            Assert.Contains(part, reports);
        // Once for each time that somebody came home, by whichever way.
        Assert.Equal(objects.Count, reports.Split("loading_complete").Length - 1);

        // The hook is asked about each request, so every one fails until it returns null again.
        game.Line.Choose = _ => Fault.Cut;
        Assert.True(game.Host.WaitUntil(() => Shows("NoInternetConnection"), 30));
        game.Line.Choose = _ => null;
        Assert.True(game.Host.WaitUntil(() => !Shows("NoInternetConnection"), 30));
    }

    static void OpenAndCloseEveryPopup(HeadlessHost host)
    {
        const string folder = "Popups/";
        foreach (var path in Templates.Paths.Where(path => path.StartsWith(folder)).ToArray())
        {
            // The id is the path without its folder: Popups/exitGame is shown as exitGame.
            var id = path[folder.Length..];
            PopupManager.Instance.Show(id);
            // Over the home screen the choice of who is next closes by itself, as does a pause that is over, which looks
            // at the clock every second.
            var hasClosed = id is "next_players" or "SoloRoundEndedPopup";
            // Popups that close by themselves get a little more than the second their clock needs.
            host.Advance(hasClosed ? 1.1f : 0.5f);
            // CloseActivePopup must return true for a popup still open and false for one that has
            // closed itself, so its result always has to differ from hasClosed.
            Assert.True(PopupManager.Instance.CloseActivePopup(id) != hasClosed, id);
            host.Advance(0.3);
        }
        Assert.False(PopupManager.Instance.IsAnyPopUpActive());
    }

    /// <summary>
    /// Counts the object, its components and everything below it: an object with two components and
    /// one bare child makes 4.
    /// </summary>
    static int Count(SceneObject o) => 1 + o.Components.Count + o.Children.Sum(Count);
}
