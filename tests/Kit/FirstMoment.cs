using System.Runtime.CompilerServices;
using Corvane.Core;

namespace Kit.Tests;

static class FirstMoment
{
    /// <summary>
    /// The kit counts seconds from its first look at the clock. Were that in a test that has set the clock by years,
    /// they would go in steps of eight for all others, which is as fine as a float gets that far out.
    /// </summary>
    [ModuleInitializer]
    internal static void LookAtTheClock() => _ = TimeUtil.CurrentTime;
}
