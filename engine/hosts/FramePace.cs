using static SDL.SDL3;

namespace Vaelo;

/// <summary>
/// Waits between two frames. Waking up is most of what a still screen costs, so there the frames come further apart,
/// and any input brings the next one at once.
/// </summary>
sealed class FramePace
{
    const ulong Millisecond = 1_000_000, Second = 1000 * Millisecond;

    /// <summary>For so long nothing must have happened before a screen counts as still.</summary>
    const ulong Stillness = 250 * Millisecond;

    /// <summary>Pictures a second. A game that wants fewer keeps its own pace.</summary>
    const int SlowestDisplay = 50;

    const int RestMilliseconds = 100;

    /// <summary>Longer than a frame may count, so the game's time lags; it is paused, and only has to listen.</summary>
    const int MinimisedRestMilliseconds = 1000;

    /// <summary>This driver has no input to wait for, and would look for some a thousand times a second.</summary>
    readonly bool isOffscreen = SDL_GetCurrentVideoDriver() == "offscreen";

    readonly DisplayPace display = new();
    bool hasWaited;
    ulong due = SDL_GetTicksNS();
    ulong lastStir = SDL_GetTicksNS();

    /// <summary>There was input, or something to draw.</summary>
    public void Stir() => lastStir = SDL_GetTicksNS();

    /// <summary>A picture was shown, and the display has had its say about when.</summary>
    public void HasWaited() => hasWaited = true;

    public void Wait()
    {
        var now = SDL_GetTicksNS();
        var isDue = hasWaited && Engine.TargetFrameRate >= SlowestDisplay && display.Sets(now - due);
        hasWaited = false;
        due += Second / (ulong)Math.Clamp(Engine.TargetFrameRate, 1, 1000);
        if (isDue || now >= due) due = now;
        else if (now - lastStir < Stillness || WebCall.UnderWay > 0) SDL_DelayNS(due - now);
        else Rest(Engine.IsPaused ? MinimisedRestMilliseconds : RestMilliseconds);
    }

    unsafe void Rest(int milliseconds)
    {
        display.Rest();
        if (isOffscreen) SDL_Delay((uint)milliseconds);
        else SDL_WaitEventTimeout(null, milliseconds);
        var now = SDL_GetTicksNS();
        Engine.Rested = now > due ? (double)(now - due) / Second : 0;
        due = now;
    }
}
