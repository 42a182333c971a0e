/*
 * Checks that a restart within one process leaves nothing of the earlier run behind: beats and
 * delays, tasks that the old game awaited, scene objects and handlers of static events. The tests
 * build a RunningGame, move its time on by hand through the host, call Reload and compare what is
 * seen before and after. Two helpers at the end turn the scene tree and the static event fields
 * into plain numbers, so that one run can be held against another.
 */
using System.Reflection;
using Corvane.Account;

namespace Game.Tests.App;

public class ReloadTests
{
    [Fact]
    public void Beats_and_delays_belong_to_one_scene()
    {
        using var game = new RunningGame();
        var (old, late, now) = (0, 0, 0);
        PeriodicUpdate.PerSecondBeat.HeartBeat += () => old++;
        DelayRoutineManager.Instance.DoAfterDelay(3, () => late++);
        var stopped = DelayRoutineManager.Instance.DoAfterDelay(1, () => late++);
        DelayRoutineManager.Instance.StopRoutine(stopped);
        game.Host.Advance(2.1);
        // At 2.1 s two beats have passed. The stopped delay was due at 1 s and the other is due at
        // 3 s, and as both raise the same counter, zero clears both.
        Assert.Equal((2, 0), (old, late));

        game.Reload();
        PeriodicUpdate.PerSecondBeat.HeartBeat += () => now++;
        // In all 6.2 s have now passed, well beyond the 3 s of the first delay, so a zero in late
        // shows that the reload dropped it.
        game.Host.Advance(4.1);
        Assert.Equal((2, 0, 4), (old, late, now));
    }

    [Fact]
    public void What_a_game_waits_for_ends_with_it_and_what_others_wait_for_goes_on()
    {
        using var game = new RunningGame();
        var answer = new TaskCompletionSource<Result>();
        var waits = new List<Task>();
        Engine.Post(() => waits.AddRange(
            game.Popups.ShowAndWait("exitGame"),
            answer.Task.Unresult(),
            AuthenticationUtil.Instance.OnAttachOrHandleConflictFlowCallback(Failing(), default),
            answer.Task.Callback(_ => { })));
        game.Host.Step();
        game.Reload();
        Engine.Post(() => answer.SetResult(Result.Success()));
        game.Host.Advance(0.1);
        // The answer came after the reload. The first three waits belong to the game that ended
        // and stay open for good; Callback alone goes on. Failing does throw once it is answered,
        // but no error may reach the new game.
        Assert.Equal([false, false, false, true], waits.Select(wait => wait.IsCompleted));
        Assert.Empty(game.TakeErrors());

        async Task<Result<AccountDetails, Either<AttachConflict, LoginErrorInfo>>> Failing()
        {
            await answer.Task;
            throw new InvalidOperationException("An error that the game would show.");
        }
    }

    [Fact]
    public void Nothing_piles_up_over_restarts()
    {
        using var game = new RunningGame();
        var counts = new List<(int Objects, int Subscriptions)>();
        for (var run = 0; run < 4; run++)
        {
            Engine.Post(() => GameStateManager.Home());
            game.Host.Step();
            game.Popups.Show("exitGame");
            game.Popups.Show("loading_spinner", ["One moment"]);
            game.Host.Advance(0.1);
            counts.Add((Scene.Current.Roots.Sum(Count), CountSubscriptions()));
            game.Reload();
        }
        // The first count precedes any reload and the last follows three, so even one handler left
        // behind per restart shows up as a difference of 3.
        Assert.Equal(counts[0], counts[3]);
        // Nobody is signed in, whose list of blocked players could be read.
        Assert.All(game.TakeErrors(), error => Assert.Contains("pid > 0", error));
    }

    /// <summary>
    /// An object with two components and one child without components gives 1 + 2 + 1 = 4.
    /// </summary>
    static int Count(SceneObject o) => 1 + o.Components.Count + o.Children.Sum(Count);

    /// <summary>
    /// All handlers of all static events: those outlive a scene, and with them whoever forgot to leave.
    /// </summary>
    static int CountSubscriptions() =>
        new[] { typeof(Engine), typeof(Log<>), typeof(PopupBox), typeof(Bootstrap) }.SelectMany(type => type.Assembly.GetTypes())
            .Distinct().Where(type => !type.ContainsGenericParameters && type != typeof(Config)) // every class that ever logs has a logger there
            .SelectMany(
                type => type.GetFields(
                    BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
            .Where(field => !field.IsLiteral && typeof(Delegate).IsAssignableFrom(field.FieldType)
                && !field.Name.StartsWith('<'))
            .Sum(field => (field.GetValue(null) as Delegate)?.GetInvocationList().Length ?? 0);
}
