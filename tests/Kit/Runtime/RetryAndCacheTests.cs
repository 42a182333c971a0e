/*
 * Checks how RetryHelper spaces, interrupts and ends its attempts, how WithTimeout ends with no
 * host running, and what AsyncCacheBase keeps, refuses and fetches again. The retry tests hand in
 * their own taskDelayer, so waits are noted down or held open and no real time goes by. Numbers is
 * the cache under test, and its Fetched list shows which keys memory could not answer.
 */
using Corvane.Core;
using Corvane.Runtime;

namespace Kit.Tests.Runtime;

public class RetryAndCacheTests
{
    [Theory]
    [InlineData(1, 5, 6, "1 2 4 5 5 5")]
    [InlineData(10, 5, 3, "10 5 5")]
    [InlineData(1, 5, 0, "")]
    public async Task Waits_grow_up_to_their_limit(int initial, int longest, int retries, string expected)
    {
        var waits = new List<double>();
        // Waits double until the limit cuts them: 1, 2, 4, then 5 in place of 8. The first wait is
        // not cut, so 10 stays 10 under a limit of 5.
        var helper = new RetryHelper<Result>(() => Task.FromResult(Result.Error("no")), retries,
            TimeSpan.FromSeconds(initial), 2, TimeSpan.FromSeconds(longest),
            taskDelayer: (delay, _, _) => { waits.Add(delay.TotalSeconds); return Task.CompletedTask; });
        Assert.False((await helper.RunTask()).IsSuccessful);
        Assert.Equal(expected, string.Join(" ", waits));
    }

    [Fact]
    public async Task A_wait_can_be_cut_short_and_a_stopped_helper_tries_once_more()
    {
        var attempts = 0;
        var helper = new RetryHelper<Result>(() => { attempts++; return Task.FromResult(Result.Error("no")); }, 9,
            TimeSpan.FromHours(1), 2, TimeSpan.FromHours(9), taskDelayer: (_, cancel, _) =>
            {
                // Ends only by cancellation, so the helper moves on only when the test tells it
                // to.
                var wait = new TaskCompletionSource();
                cancel.Register(() => wait.SetCanceled());
                return wait.Task;
            });
        var run = helper.RunTask();
        helper.ForceRetryNow();
        Assert.Equal((2, false), (attempts, run.IsCompleted));
        // After Stop the next failure is final, although 9 retries were allowed.
        helper.Stop();
        helper.ForceRetryNow();
        await run;
        Assert.Equal(3, attempts);
    }

    [Fact]
    public async Task Without_frames_a_time_out_comes_all_the_same()
    {
        var timedOut = new TaskCompletionSource<int>().Task.WithTimeout(TimeSpan.FromMilliseconds(20));
        // The ten seconds are only a bound, so that a missing time-out fails the test instead of
        // hanging it.
        Assert.Same(timedOut, await Task.WhenAny(timedOut, Task.Delay(10_000)));
        Assert.False((await timedOut).IsSet);
    }

    [Fact]
    public async Task The_cache_keeps_what_was_used_last_and_what_is_newer()
    {
        var cache = new Numbers(2);
        Assert.Equal(1, (await cache.Get("a")).Value);
        await cache.Get("bb");
        // Reading a makes bb the one unused for longest, so ccc pushes bb out of the two places.
        cache.GetDirect("a");
        await cache.Get("ccc");
        Assert.True(cache.GetDirect("bb").IsEmpty);
        Assert.True((await cache.Get("")).IsEmpty);

        Assert.False(cache.Update("a", 0));
        Assert.True(cache.Update("a", 7));
        var many = await cache.Get(new HashSet<string> { "a", "dddd", "" });
        Assert.Equal("a=7 dddd=4",
            string.Join(" ", many.OrderBy(pair => pair.Key).Select(pair => pair.Key + "=" + pair.Value)));
        // The empty text was fetched twice, because a fetch without a result is not kept; a came
        // from memory.
        Assert.Equal(["a", "bb", "ccc", "", "dddd+"], cache.Fetched);

        cache.Update(new Dictionary<string, int> { ["x"] = 1, ["y"] = 2, ["z"] = 3 });
        cache.Update("w", 4);
        // Three entries remain although the limit is 2, so a batch may exceed it.
        Assert.Equal((3, true), (cache.Count, cache.GetDirect("x").IsEmpty));
    }

    /// <summary>Knows the length of every text but the empty one.</summary>
    sealed class Numbers(int max) : AsyncCacheBase<string, int>(max)
    {
        public List<string> Fetched { get; } = [];

        protected override Task<Option<int>> Fetch(string key)
        {
            Fetched.Add(key);
            return Task.FromResult(key == "" ? default : Option<int>.Some(key.Length));
        }

        protected override Task<IReadOnlyDictionary<string, int>> Fetch(IReadOnlySet<string> keys)
        {
            Fetched.Add(string.Join("+", keys.OrderDescending()));
            return Task.FromResult<IReadOnlyDictionary<string, int>>(
                keys.Where(key => key != "").ToDictionary(key => key, key => key.Length));
        }

        protected override bool IsNewer(int cached, int incoming) => incoming > cached;
    }
}
