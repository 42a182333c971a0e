using SDL;
using static SDL.SDL3;

namespace Vaelo;

/// <summary>What the mix is played on. It may go at any time, as when headphones are unplugged.</summary>
interface ISoundOutput : IDisposable
{
    /// <summary>Takes samples, left and right in turn, and waits until there is room for more. False when it is gone.</summary>
    bool Play(ReadOnlySpan<float> block);
}

/// <summary>
/// Mixes what the game plays, on a thread of its own, so that a slow frame is not heard. It rests while there is nothing
/// to hear, and looks for another output when there is none.
/// </summary>
sealed class Speaker : IDisposable
{
    /// <summary>So long it stays ready after the last sound, or the next one would come late.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(10);

    static readonly TimeSpan betweenTries = TimeSpan.FromSeconds(2), longestEnd = TimeSpan.FromSeconds(1);

    readonly Func<ISoundOutput?> open;
    readonly Thread thread;
    readonly ManualResetEventSlim isNeeded = new();
    readonly ManualResetEventSlim isEnding = new();
    readonly float[] block = new float[AudioClip.Rate / 100 * 2];
    double lastSound = double.NegativeInfinity;
    bool isMissed;

    /// <summary>Plays on the system's usual output. To be made on the main thread.</summary>
    public Speaker() : this(ChooseSystem()) { }

    public Speaker(Func<ISoundOutput?> open)
    {
        this.open = open;
        thread = new(Run) { Name = "Speaker", IsBackground = true };
        thread.Start();
    }

    /// <summary>To be called in every frame. A window that is put away is silent.</summary>
    public void Follow()
    {
        var now = Environment.TickCount64 / 1000.0;
        if (Audio.Playing.Any(static voice => voice.IsAudible)) lastSound = now;
        if (!Engine.IsPaused && now - lastSound < patience.TotalSeconds) isNeeded.Set();
        else isNeeded.Reset();
    }

    public void Dispose()
    {
        isEnding.Set();
        isNeeded.Set();
        thread.Join(longestEnd);
    }

    static Func<ISoundOutput?> ChooseSystem()
    {
        // Whoever names a driver of SDL, as for a recording, gets it.
        if (OperatingSystem.IsLinux() && Environment.GetEnvironmentVariable("SDL_AUDIO_DRIVER") == null)
            return static () => PulseOutput.Find(null, out var output) ? output : AlsaOutput.Open();
        SdlOutput.Prepare();
        return SdlOutput.Open;
    }

    void Run()
    {
        // The runtime's own priorities mean nothing on Linux.
        SDL_SetCurrentThreadPriority(SDL_ThreadPriority.SDL_THREAD_PRIORITY_TIME_CRITICAL);
        while (true)
        {
            isNeeded.Wait();
            if (isEnding.IsSet) return;
            using var output = open();
            Report(isThere: output != null);
            if (output == null) isEnding.Wait(betweenTries);
            else PlayOn(output);
        }
    }

    /// <summary>Until nobody listens or the output is gone.</summary>
    void PlayOn(ISoundOutput output)
    {
        bool goesOn;
        do
        {
            goesOn = isNeeded.IsSet && !isEnding.IsSet;
            Array.Clear(block);
            foreach (var voice in Audio.Playing) voice.Mix(block);
            if (!goesOn) FadeOut();
        }
        while (output.Play(block) && goesOn);
        foreach (var voice in Audio.Playing) voice.Interrupt();
    }

    void FadeOut()
    {
        for (var i = 0; i < block.Length; i++) block[i] *= 1 - (float)i / block.Length;
    }

    void Report(bool isThere)
    {
        if (isMissed != isThere) return;
        isMissed = !isThere;
        Engine.Log(LogKind.Info, isThere ? "There is sound again." : "There is no sound until an output appears.");
    }
}
