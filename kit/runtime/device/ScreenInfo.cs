/*
 * Reads the screen's size and density from Machine at each access, through one method that logs an
 * exception and answers 0 instead.
 */
using System.Runtime.CompilerServices;

namespace Corvane.Runtime;

/// <summary>
/// Names the log, since a static class cannot be a type argument.
/// </summary>
public sealed class ScreenInfoLog;

/// <summary>The screen in pixels; 0 when the engine fails to tell.</summary>
public static class ScreenInfo
{
    public static int Width => (int)Read(() => Machine.ScreenSize.X);
    public static int Height => (int)Read(() => Machine.ScreenSize.Y);
    public static float Dpi => Read(() => Machine.ScreenDensity);

    static float Read(Func<float> read, [CallerMemberName] string fact = "")
    {
        try
        {
            return read();
        }
        catch (Exception e)
        {
            Log<ScreenInfoLog>.Error(e, "ScreenInfo.{0} threw an exception.", fact);
            return 0;
        }
    }
}
