using System.Reflection;
using Corvane.Core;
using Game.Tests;
using Vaelo;
using Xunit.v3;

[assembly: OwnLog]

namespace Game.Tests;

/// <summary>What a test logs without a game waits for a main thread, and would count against the next game.</summary>
sealed class OwnLogAttribute : BeforeAfterTestAttribute
{
    public override void After(MethodInfo methodUnderTest, IXunitTest test)
    {
        var outer = SynchronizationContext.Current;
        BetweenFrames.Enter();
        Logger.ProcessLoggedMessages();
        SynchronizationContext.SetSynchronizationContext(outer);
    }
}
