namespace Game.Tests.App;

public class ReloadTests
{
    [Fact]
    public void Beats_and_delays_belong_to_one_scene()
    {
        using var host = new HeadlessHost();
        GameScene.Register();
        Scene.Load(Bootstrap.SceneName);
        host.Step();
        var (old, late, now) = (0, 0, 0);
        PeriodicUpdate.PerSecondBeat.HeartBeat += () => old++;
        DelayRoutineManager.Instance!.DoAfterDelay(3, () => late++);
        var stopped = DelayRoutineManager.Instance.DoAfterDelay(1, () => late++);
        DelayRoutineManager.Instance.StopRoutine(stopped);
        host.Advance(2.1);
        Assert.Equal((2, 0), (old, late));

        Bootstrap.Reload();
        Assert.Null(UpdateManager.Instance);
        host.Step();
        PeriodicUpdate.PerSecondBeat.HeartBeat += () => now++;
        host.Advance(4.1);
        Assert.Equal((2, 0, 4), (old, late, now));
    }
}
