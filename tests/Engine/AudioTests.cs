/*
 * Checks that a channel calls back for each sound it is given, be it missing, played to its end or
 * replaced by another. The constructor fills a temporary content folder with one good and one
 * broken file, and the host plays from there in simulated time.
 */
namespace Vaelo.Tests;

public sealed class AudioTests : IDisposable
{
    readonly string content = Directory.CreateTempSubdirectory("vaelo-content-").FullName;
    readonly HeadlessHost host;
    readonly List<string> log = [];

    public AudioTests()
    {
        File.Copy(Path.Combine(AppContext.BaseDirectory, "files", "beep.ogg"), Path.Combine(content, "beep.ogg"));
        File.WriteAllText(Path.Combine(content, "broken.ogg"), "OggS, but no sound");
        host = new(new EngineSettings { DataFolder = Path.Combine(content, "data"), ContentFolder = content });
    }

    public void Dispose()
    {
        // The host goes first, because its data folder lies inside the one deleted next.
        host.Dispose();
        Directory.Delete(content, recursive: true);
    }

    [Fact]
    public void Whoever_waits_for_a_sound_is_always_told()
    {
        var beep = Audio.Load("beep");
        Assert.Equal(0.25f, beep!.Seconds, 0.001f);
        Assert.Null(Audio.Load("broken"));
        var channel = new AudioChannel { Volume = 0 };
        // A sound that failed to load is null, and its callback still comes with the next step.
        channel.PlayOneShot(Audio.Load("missing"), 1, () => log.Add("missing"));
        channel.PlayOneShot(beep, 1, () => log.Add("beep"));
        host.Step();
        Assert.Equal(["missing"], log);
        // One step and 0.2 seconds stay below the 0.25 of the sound; another 0.05 passes it.
        host.Advance(0.2);
        Assert.True(channel.IsPlaying);
        host.Advance(0.05);
        Assert.Equal(["missing", "beep"], log);
        Assert.False(channel.IsPlaying);

        // One second is four rounds of the loop without a callback. It comes only when the next
        // Play replaces the sound.
        channel.Play(beep, loop: true, ended: () => log.Add("music"));
        host.Advance(1);
        Assert.True(channel.IsPlaying);
        channel.Play(beep, loop: true);
        host.Step();
        Assert.Equal("music", log[^1]);
        channel.Stop();
        Assert.False(channel.IsPlaying);
    }
}
