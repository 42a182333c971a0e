/*
 * Plays the weekly quest while the server's clock is moved a week on, a week back and on again,
 * restarting the game after each move. Restart signs the player in again and gives him enough
 * turns for two flags; WinFlag then fills the tasks of the current milestone, collects and checks
 * the payment. The start time of the first quest is kept as the measure by which the later ones
 * are told apart.
 */
using Backend.Tests;
using Pictaro.Turns;
using static Journeys.Tests.GameWithoutWindow;

namespace Journeys.Tests;

/// <summary>The clock of the host is days off, and later it is set right.</summary>
public sealed class ClockJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    const int Week = 604800;

    readonly GameWithoutWindow game = new(server);
    Player me = null!;

    static QuestEventManager Quest => QuestEventManager.Instance;

    /// <summary>
    /// Made at first use and kept, so that the clicks of a test go through one player.
    /// </summary>
    PlayingHere Play => field ??= new(game.Host);

    public void Dispose() => game.Dispose();

    [Fact]
    public async Task It_keeps_nobody_apart_and_takes_no_flag()
    {
        server.Edit(RunningServer.Quest);
        await server.PassToNextWeek();
        me = await server.SignUp();
        await QuestJourney.ReachQuestLevel(server, me);
        var stranger = await server.SignUp();
        // The stranger looks for a game by the server's clock, and the player must still find him
        // by way of a quick game.
        await LookForGame(stranger);
        await Restart();
        QuestJourney.OpenNewQuest(game);
        Play.Click("TabBar/Home");
        Play.Click("StartGameButton");
        Play.Click("QuickGameButton");
        Play.WaitUntil(() => GameListManager.Instance.IsGameExists(stranger.Id), "the stranger");

        await Restart();
        var first = Quest.startTime;
        await WinFlag(1);
        await server.Pass(Week);
        await Restart();
        Play.Click("QuestEventEndPopup/Window/Box/Buttons/Okay");
        Play.WaitUntil(() => Quest.startTime == first + Week && Quest.IsRunning, "the next quest");
        await WinFlag(1);

        // Back in the first week, the first quest must return with the one flag won in it, and not
        // start anew.
        await server.SetBack(Week);
        await Restart();
        Assert.Equal((first, 1), (Quest.startTime, Quest.CompletedMilestones));
        await WinFlag(2);

        await server.Pass(Week);
        await Restart();
        Play.Click("QuestEventEndPopup/Window/Box/Buttons/Okay");
        Play.WaitUntil(() => Quest.startTime == first + Week && Quest.IsRunning, "the next quest");
        // The flag won in this second quest before the clock went back still counts, so the next
        // one is number 2.
        await WinFlag(2);
    }

    async Task LookForGame(Player stranger)
    {
        await new RawGame(stranger, await server.SignUp()).Begin();
        var now = await server.Now();
        await stranger.Call("PUT", "blob/finderDoc",
            $$"""{"playerID":{{stranger.Id}},"playerName":"Stranger","quickMatchReadyTimestamp":{{now}} }""");
    }

    /// <summary>With the turns behind him that two flags take.</summary>
    async Task Restart()
    {
        me = await me.SignedInAgain();
        var other = await server.SignUp();
        var turns = new RawGame(me, other);
        await turns.Begin();
        // Each round is a drawing and a guess by both, so eight rounds give the player 8 drawings
        // and 8 guesses.
        for (var round = 0; round < 8; round++)
        {
            await turns.Draw(me);
            await turns.Guess(other);
            await turns.Draw(other);
            await turns.Guess(me);
        }
        Assert.True(game.Start(me));
        foreach (var tutorial in FTUEFlowModel.ParseFTUEFlows(AssetManifest.ftueDataFile))
            FTUEManager.Instance.SetFTUECompleted(tutorial.ID);
        game.ReachHome();
    }

    /// <summary>It is paid, and is not the one before.</summary>
    async Task WinFlag(int number)
    {
        var coins = (long)(await me.Wallet())["Coins"]!;
        // Sets the progress straight to its target; the check that follows then finds the
        // milestone complete.
        foreach (var entry in Quest.milestone!.milestoneTasks) entry.Task.TaskProgress = entry.Target;
        game.Do(() => EventManager.CheckForAllEventMilestoneProgress());
        Play.Click("QuestMilestoneCompletionPopup/Window/Box/Buttons/Collect");
        Play.Click("QuestNewMilestoneUnlockPopup/Window/Box/Buttons/Okay");
        Assert.Equal(number, Quest.CompletedMilestones);
        Assert.True((long)(await me.Wallet())["Coins"]! > coins, $"Flag {number} is not paid.");
    }
}
