/*
 * Checks that awaited work goes on only in frames of the host under which it began. Completing the
 * source on another thread leaves the wait open until the first host steps, and a wait left over
 * from a disposed host is not resumed by the next.
 */
using Pictaro.Account;

namespace Game.Tests.App;

public sealed class BetweenFramesTests
{
    [Fact]
    public async Task What_a_test_begins_of_the_game_goes_on_in_a_frame_and_ends_with_its_host()
    {
        TaskCompletionSource first = new(), second = new();
        Task leftOver;
        using (var host = new HeadlessHost())
        {
            var waiting = LoadingModel.WhenAnyFailOrAllSucceed(first.Task);
            leftOver = LoadingModel.WhenAnyFailOrAllSucceed(second.Task);
            await Task.Run(first.SetResult);
            Assert.False(waiting.IsCompleted);
            Assert.True(host.WaitUntil(() => waiting.IsCompleted));
        }

        using var next = new HeadlessHost();
        await Task.Run(second.SetResult);
        next.Advance(1);
        Assert.False(leftOver.IsCompleted);
    }
}
