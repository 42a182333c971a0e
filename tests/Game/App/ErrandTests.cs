/*
 * Tests how ErrandManager orders, repeats and keeps errands. BuildRoads registers one handler for
 * all kinds, which notes each try in "tried" and replies from "answers", or with Done where
 * nothing is entered. A reload takes the game through a restart, after which the first test
 * registers its handlers again before TakeUp sends out what was left open.
 */
using Corvane.Services;

namespace Game.Tests.App;

public class ErrandTests
{
    static readonly Errand Invitation = new(ErrandKind.BeginGame, 7, "game_a");
    static readonly Errand Signal = new(ErrandKind.TellOfGame, 7, "game_a");
    static readonly Errand Other = new(ErrandKind.TellOfGame, 8, "game_b");

    readonly List<Errand> tried = [];
    readonly Dictionary<Errand, ErrandResult> answers = [];

    static ErrandManager Errands => ErrandManager.Instance;

    [Fact]
    public void Errands_go_out_in_order_for_each_opponent_until_they_are_answered_also_after_a_restart()
    {
        using var game = new RunningGame();
        BuildRoads();
        answers[Invitation] = ErrandResult.MayYetLand;
        answers[Other] = ErrandResult.Refused;
        Task[] begun = [Errands.Add(Invitation), Errands.Add(Signal), Errands.Add(Signal), Errands.Add(Other)];
        game.Host.Advance(2);
        // The signal has to wait behind the invitation to the same opponent, which is tried twice
        // in 2 s without success. The errand for opponent 8 is not held up, and a refusal also
        // completes its task.
        Assert.Equal([Invitation, Invitation], tried.Where(errand => errand.OpponentId == 7));
        Assert.Equal([false, false, false, true], begun.Select(errand => errand.IsCompleted));
        Assert.Empty(game.TakeErrors());

        game.Reload();
        BuildRoads();
        Errands.TakeUp();
        game.Host.Advance(2);
        Assert.True(Errands.IsOpen(Signal));
        // However long it has failed, the next try is never far.
        game.Host.Advance(150);
        // Emptied first, so that only the next 31 s count, in which exactly one try must fall.
        tried.Clear();
        game.Host.Advance(31);
        Assert.Equal([Invitation], tried);
        // Without entries each try is answered with Done, so Finish gets both errands out in
        // order. The signal was added twice but goes out once, because the equal one was still
        // waiting.
        answers.Clear();
        tried.Clear();
        var finished = Errands.Finish(TimeSpan.FromSeconds(40));
        game.Host.Advance(0.1);
        Assert.Equal([Invitation, Signal], tried);
        Assert.True(finished.IsCompletedSuccessfully);

        game.Reload();
        Assert.False(Errands.IsOpen(Signal));
    }

    [Fact]
    public void Errands_stay_with_their_player_whoever_signs_in()
    {
        using var game = new RunningGame();
        BuildRoads();
        answers[Invitation] = ErrandResult.MayYetLand;
        SignIn(3);
        Errands.Add(Invitation);
        // The first player's game still runs for a moment.
        SignIn(4);
        Errands.Add(Other);
        game.Host.Advance(0.1);
        // Player 4 comes first, to show that another player's visit neither reveals nor removes
        // the invitation of player 3.
        foreach (var player in new[] { 4, 3 })
        {
            game.Reload();
            SignIn(player);
            Assert.Equal(player == 3, Errands.IsOpen(Invitation));
        }

        static void SignIn(long player)
        {
            var session = new ServiceSession(null, new(player), Snid.CvisGameAccount, new($"{player}"), null);
            session.SetPlayerId(new(player));
            Pictaro.App.Game.Cvk.ServiceClient.SetSession(session);
        }
    }

    [Fact]
    public void An_errand_that_is_under_way_does_not_stand_for_the_next_equal_one()
    {
        using var game = new RunningGame();
        var answer = new TaskCompletionSource<ErrandResult>();
        Errands.Handle(ErrandKind.TellOfGame, errand =>
        {
            tried.Add(errand);
            return answer.Task;
        });
        // The first signal is under way at once and its answer is held back. The second must
        // therefore wait as an errand of its own, and the third joins the second, which makes two
        // tries of three calls.
        Errands.Add(Signal);
        Errands.Add(Signal);
        Errands.Add(Signal);
        answer.SetResult(ErrandResult.Done);
        game.Host.Advance(1);
        Assert.Equal([Signal, Signal], tried);
    }

    [Fact]
    public void Whoever_closes_the_window_keeps_no_opponent_waiting()
    {
        var isTold = false;
        using (var game = new RunningGame())
        {
            Errands.Handle(ErrandKind.TellOfGame, Tell);
            Errands.Add(Signal);
        }
        Assert.True(isTold);

        async Task<ErrandResult> Tell(Errand errand)
        {
            // The delay keeps the errand unfinished when the game is disposed, so disposing has to
            // carry it to its end.
            await DelayRoutineManager.Instance.Delay(0);
            isTold = true;
            return ErrandResult.Done;
        }
    }

    void BuildRoads()
    {
        foreach (var kind in Enum.GetValues<ErrandKind>()) Errands.Handle(kind, Try);

        Task<ErrandResult> Try(Errand errand)
        {
            tried.Add(errand);
            // The reply is looked up at each try, so a test can change it between two tries.
            return Task.FromResult(answers.GetValueOrDefault(errand, ErrandResult.Done));
        }
    }
}
