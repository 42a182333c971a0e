/*
 * Checks small helpers of Corvane.Core that have little to do with each other: options, flags,
 * type lookup, timestamps and the memory cost of guards.
 */
using Corvane.Core;

namespace Kit.Tests.Core;

public class SmallToolsTests
{
    [Fact]
    public void Nothing_is_found_in_an_empty_list_of_numbers()
    {
        // A first element of 0 counts as found, but a first element of null does not.
        Assert.Equal((false, true, false),
            (Array.Empty<int>().FirstOption().IsSet, new[] { 0, 1 }.FirstOption().IsSet,
                new string?[] { null }.FirstOption().IsSet));
        Assert.Equal([1, 3], new[] { Option<int>.Some(1), Option<int>.None, Option<int>.Some(3) }.Flatten());
    }

    /// <summary>
    /// The values count up from 0, so Purple is 3, the union of Red (1) and Blue (2), and Green is
    /// 4, a flag of its own.
    /// </summary>
    [Flags]
    enum Colours { None, Red, Blue, Purple, Green }

    /// <summary>
    /// Purple itself is listed only when unions are wanted, and None only when zero is.
    /// </summary>
    [Theory]
    [InlineData(false, false, "Red Blue")]
    [InlineData(true, false, "None Red Blue")]
    [InlineData(false, true, "Red Blue Purple")]
    public void Flags_are_taken_apart(bool includeZero, bool includeUnions, string expected) =>
        Assert.Equal(expected, string.Join(' ', EnumUtils.GetFlags(Colours.Purple, includeZero, includeUnions)));

    [Theory]
    [InlineData("Corvane.Core.ReflectionHelper", true)]
    [InlineData("Corvane.Core.Nothing", false)]
    [InlineData("", false)]
    public void Classes_are_found_by_their_names(string name, bool isThere) =>
        Assert.Equal(isThere, ReflectionHelper.TryResolveType(name, out _));

    [Fact]
    public void A_time_before_the_calendar_is_an_error() =>
        Assert.Throws<ArgumentOutOfRangeException>(() => TimeUtil.MillisecondsTimestampToDateTime(-8e14));

    [Fact]
    public void Passing_guards_allocate_nothing()
    {
        // Run once unmeasured, so that one-time setup is not counted.
        Check();
        var before = GC.GetAllocatedBytesForCurrentThread();
        Check();
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());

        static void Check()
        {
            Preconditions.True(true, "{0}", 1);
            // An empty text passes, as it is not null. The numbers must not be boxed for a message
            // that nobody needs.
            new MultiPreconditions().NotNull("", "{0} {1}", 1, 2.5);
        }
    }
}
