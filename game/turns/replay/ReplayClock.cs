using System.Diagnostics;

namespace Pictaro.Turns;

/// <summary>
/// The time of a replay, in ticks of its track. It lives on the canvas or the rack that it moves: while another screen
/// lies over them the replay waits, and with them it ends.
/// </summary>
public abstract class ReplayClock : Component
{
    const double PLAYBACK_TARGET_PLAY_TIME = 8000, PLAYBACK_MIN_SPEED = 2;

    /// <summary>
    /// Frames, as far as each has time for so much. A track may have a million commands, and the turn only goes on
    /// after the last one.
    /// </summary>
    const int LongestFastPlay = 600;

    /// <summary>So much of a frame may go by before it shows no more than the usual commands.</summary>
    static readonly TimeSpan Share = TimeSpan.FromMilliseconds(2.5);

    uint elapsedTime;

    /// <summary>Seconds from one command to the next, where their own times do not count.</summary>
    float? evenPause;

    /// <summary>Shows the rest without regard to time, so many commands in each frame.</summary>
    public bool EnableFastPlay { get; set; }

    /// <summary>Ticks since the start, and when the next command is due.</summary>
    protected uint currentWindowTime { get; private set; }
    protected uint currentCommandsETA { get; set; }

    protected int currentCommandIndex { get; private set; }

    /// <summary>How many times faster than it was recorded.</summary>
    protected float Speed { get; set; }

    protected abstract int CommandCount { get; }

    /// <summary>Whoever puts the window away wants to see the rest later, unless he has hurried it.</summary>
    bool IsWatched => !PopupManager.Instance.IsScreenCovered && (!Engine.IsPaused || EnableFastPlay);

    /// <summary>Back to the first command, at the usual pace.</summary>
    public void Reset()
    {
        currentWindowTime = currentCommandsETA = elapsedTime = 0;
        currentCommandIndex = 0;
        EnableFastPlay = false;
    }

    protected static float SpeedFor(double milliseconds, float fastest) =>
        (float)Math.Clamp(milliseconds / PLAYBACK_TARGET_PLAY_TIME, PLAYBACK_MIN_SPEED, fastest);

    protected void Restart(float speed)
    {
        Reset();
        Speed = speed;
        evenPause = null;
        Enabled = true;
    }

    protected void RestartEvenly(float pause)
    {
        Restart(1);
        evenPause = pause;
    }

    /// <summary>What is there stays.</summary>
    public void StopPlayback() => Enabled = false;

    protected override void Created() => Enabled = false;

    protected sealed override void Update()
    {
        if (IsWatched && NetworkManager.Instance.IsInternetAvailable) GoOn();
    }

    /// <summary>By a frame.</summary>
    protected virtual void GoOn()
    {
        elapsedTime += (uint)(Engine.DeltaTime * Speed * 1000);
        currentWindowTime += elapsedTime / DrawingProcessor.SAMPLE_RATE;
        elapsedTime %= DrawingProcessor.SAMPLE_RATE;
        // A long drawing must not hold up a frame. What is left over is made up for in the next ones.
        var start = Stopwatch.GetTimestamp();
        for (var i = 0; currentCommandIndex < CommandCount && IsRoomFor(i, start); i++)
        {
            if (!EnableFastPlay && currentWindowTime <= currentCommandsETA) break;
            Play(currentCommandIndex++);
            if (evenPause is { } pause)
                currentCommandsETA = (uint)(currentCommandIndex * pause * 1000 / DrawingProcessor.SAMPLE_RATE);
        }
        Progressed();
    }

    bool IsRoomFor(int played, long start) => played < (int)GameConstants.PlaybackFFSpeed
        || played < CommandCount / LongestFastPlay && Stopwatch.GetElapsedTime(start) < Share;

    /// <summary>Shows a command, and sets when the next one is due.</summary>
    protected abstract void Play(int index);

    /// <summary>After the commands of a frame.</summary>
    protected abstract void Progressed();
}
