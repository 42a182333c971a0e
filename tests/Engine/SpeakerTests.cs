/*
 * Plays music through a real PulseAudio server that a test starts in a temporary folder, and opens
 * SDL outputs while events are pumped. The test loads and unloads an output with pactl, records
 * what reaches it with parec, and steps the host and the speaker until the expected state appears.
 * Server, clients and speaker meet at the socket named by Address.
 */
using System.Diagnostics;
using static SDL.SDL3;

namespace Vaelo.Tests;

/// <summary>Against a sound server of their own, which has an output or none.</summary>
public sealed class SpeakerTests : IDisposable
{
    /// <summary>
    /// A null sink needs no sound hardware, and what is played into it can be recorded from its
    /// monitor.
    /// </summary>
    const string Output = "module-null-sink";

    readonly string folder = Directory.CreateTempSubdirectory("vaelo-sound-").FullName;
    readonly HeadlessHost host;
    Process? server;

    public SpeakerTests()
    {
        // The folder serves as the content folder, so Audio.Load("beep") finds the copy.
        File.Copy(Path.Combine(AppContext.BaseDirectory, "files", "beep.ogg"), Path.Combine(folder, "beep.ogg"));
        host = new(new EngineSettings { DataFolder = Path.Combine(folder, "data"), ContentFolder = folder });
    }

    string Address => $"unix:{folder}/socket";

    public void Dispose()
    {
        host.Dispose();
        // The server has its home and socket in the folder, so it must have ended before the
        // folder is deleted. It is null in tests that start none.
        server?.Kill();
        server?.WaitForExit();
        server?.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void Music_plays_on_whatever_output_comes_and_outlives_the_last_one()
    {
        Assert.SkipUnless(File.Exists("/usr/bin/pulseaudio"), "The package pulseaudio is missing.");
        // With -n the server loads no default modules, so it begins with the socket and no output.
        // The idle time of -1 keeps it running while no client is connected.
        server = Start("pulseaudio", "-n", "--daemonize=no", "--use-pid-file=no", "--exit-idle-time=-1",
            "-L", $"module-native-protocol-unix socket={folder}/socket auth-anonymous=1");
        using var speaker = new Speaker(() => PulseOutput.Find(Address, out var output) ? output : null);
        new AudioChannel().Play(Audio.Load("beep"), loop: true);
        // In the second round the same channel must be heard again without another Play, after its
        // first output was unloaded.
        for (var i = 0; i < 2; i++)
        {
            // The server may not have opened its socket yet, and pactl fails until then, so this
            // asks repeatedly.
            Assert.True(Soon(() => Ask("load-module", Output)), "The server takes no output.");
            Assert.True(Soon(IsHeard), $"Output {i + 1} stays silent.");
            host.SetMinimised(true);
            Assert.True(Soon(() => !IsHeard()), "A window that was put away plays on.");
            host.SetMinimised(false);
            Assert.True(Ask("unload-module", Output));
        }

        // Steps the engine and lets the speaker follow before each check, as neither moves by
        // itself here. It gives up after about 20 seconds.
        bool Soon(Func<bool> happens)
        {
            for (var since = Stopwatch.StartNew(); since.Elapsed.TotalSeconds < 20; Thread.Sleep(50))
            {
                host.Step();
                speaker.Follow();
                if (happens()) return true;
            }
            return false;
        }
    }

    /// <summary>SDL looks after its outputs at each reading. What disturbs it there ends the process.</summary>
    [Fact]
    public void An_output_is_looked_for_while_events_are_read()
    {
        // SDL reads the hint when its audio starts, so it is set before SdlOutput is used.
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "none");
        SdlOutput.Prepare();
        var search = new Thread(() =>
        {
            for (var i = 0; i < 10_000; i++) SdlOutput.Open()?.Dispose();
        });
        // This thread pumps events while the other opens and closes outputs. Nothing is asserted:
        // the test passes if the process survives until the search ends.
        search.Start();
        while (search.IsAlive) SDL_PumpEvents();
    }

    /// <summary>Listens to the output for a moment.</summary>
    bool IsHeard()
    {
        using var recorder = Start("parec", "--raw", "--device=@DEFAULT_MONITOR@");
        var heard = new byte[20_000];
        // Waits for 20,000 bytes or the end of the stream. Silence is all zeros, so one other byte
        // counts as sound, and a recorder that delivers nothing counts as silence.
        var count = recorder.StandardOutput.BaseStream.ReadAtLeast(heard, heard.Length, throwOnEndOfStream: false);
        recorder.Kill();
        return heard.AsSpan(0, count).ContainsAnyExcept((byte)0);
    }

    bool Ask(params string[] command)
    {
        using var asked = Start("pactl", command);
        asked.WaitForExit();
        return asked.ExitCode == 0;
    }

    /// <summary>
    /// The environment directs the clients to the test's own server and keeps them away from the
    /// settings and socket of the user's session.
    /// </summary>
    Process Start(string program, params string[] arguments) => Process.Start(new ProcessStartInfo(program, arguments)
    {
        Environment = { ["PULSE_SERVER"] = Address, ["HOME"] = folder, ["XDG_RUNTIME_DIR"] = folder },
        RedirectStandardOutput = true,
        RedirectStandardError = true,
    })!;
}
