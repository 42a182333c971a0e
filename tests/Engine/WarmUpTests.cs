/*
 * Warms up the engine's types and two samples, then counts the methods compiled on this thread
 * before and after a first call; equal counts mean that the call found everything compiled.
 */
using System.Runtime;

namespace Vaelo.Tests;

public sealed class WarmUpTests
{
    [Fact]
    public async Task Generic_code_is_compiled_for_the_use_that_is_made_of_it()
    {
        await WarmUp.Compile([typeof(Sample), typeof(Unheard), .. typeof(Engine).Assembly.GetTypes()]);
        var before = JitInfo.GetCompiledMethodCount(currentThread: true);
        var last = Sample.Last();
        var after = JitInfo.GetCompiledMethodCount(currentThread: true);
        Assert.Equal((7, before), (last, after));
    }

    static class Sample
    {
        public static int Last() => LastOf([new Unheard(3), new Unheard(7)]).Number;

        /// <summary>
        /// For a struct such as Unheard the runtime needs machine code of its own, so compiling
        /// another use of this method would not help.
        /// </summary>
        static T LastOf<T>(T[] all) => all[^1];
    }

    readonly record struct Unheard(int Number);
}
