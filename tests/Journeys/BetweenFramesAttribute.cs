using System.Reflection;
using Journeys.Tests;
using Xunit.v3;

[assembly: BetweenFramesAttribute]

namespace Journeys.Tests;

/// <summary>Journeys also make their game in async methods. Each drives it from its first line on.</summary>
sealed class BetweenFramesAttribute : BeforeAfterTestAttribute
{
    public override void Before(MethodInfo methodUnderTest, IXunitTest test) => BetweenFrames.Enter();
}
