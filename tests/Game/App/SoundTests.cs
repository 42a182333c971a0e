/*
 * Checks music, sounds and flying prizes through VFXManager in a running game. Its indexer gives
 * the source for an AudioSourceType, and the tests read Volume to follow a fade and Loudness to
 * see whether a switch or a long absence has silenced it. Time passes only through the host, so a
 * fade can be looked at halfway.
 */
namespace Game.Tests.App;

public class SoundTests
{
    [Fact]
    public void Music_gives_way_to_other_music_and_stays()
    {
        using var game = new RunningGame();
        var sounds = VFXManager.Instance;
        var (menu, loading) = (sounds[AudioSourceType.Menu], sounds[AudioSourceType.Loading]);
        sounds.PlayLoopingSound(VFXManager.LoadingMusic, AudioSourceType.Loading);
        sounds.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu, 2);
        game.Host.Advance(1);
        // One second into a fade of two gives 0.5, rounded because frames don't hit the second
        // exactly. Nobody stopped the loading music: starting the menu music did.
        Assert.Equal((0.5f, false), (MathF.Round(menu.Volume, 1), loading.IsPlaying));
        game.Host.Advance(1.1);
        Assert.Equal(1, menu.Volume);

        // Asked for again while it fades out, it must not be cut off by the fade.
        sounds.StopSound(AudioSourceType.Menu, 2);
        game.Host.Advance(1);
        sounds.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu, 2);
        // Three seconds outlast both the second that was left of the old fade and the two of the
        // new one, so a late stop would be noticed.
        game.Host.Advance(3);
        Assert.Equal((1, true), (menu.Volume, sounds.IsMenuMusicPlaying()));
        sounds.StopSound(AudioSourceType.Menu);
        Assert.False(sounds.IsMenuMusicPlaying());
        Assert.Empty(game.TakeErrors());
    }

    [Fact]
    public void Each_switch_silences_its_own_and_is_remembered()
    {
        using var game = new RunningGame();
        foreach (var (sound, music) in new[] { (false, true), (true, false), (true, true) })
        {
            VFXManager.Instance.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu, 3);
            VFXManager.Instance.ToggleSounds(sound);
            VFXManager.Instance.ToggleMusic(music);
            // The music was started with a fade of 3 s before the switches were set, so a fade
            // still under way must not undo a switch.
            game.Host.Advance(4);
            Check();
            game.Reload();
            Check();

            // The sources are fetched anew at each call, so that the second check reads those that
            // exist after the reload.
            void Check() => Assert.Equal((sound, music, music),
                (VFXManager.Instance[AudioSourceType.Stingers].Loudness > 0,
                    VFXManager.Instance[AudioSourceType.Menu].Loudness > 0,
                    VFXManager.Instance[AudioSourceType.Loading].Loudness > 0));
        }
    }

    [Fact]
    public void Nobody_s_music_goes_on_in_an_empty_room()
    {
        using var game = new RunningGame();
        var menu = VFXManager.Instance[AudioSourceType.Menu];
        VFXManager.Instance.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu);
        Assert.Equal(1, menu.Loudness);
        game.Host.Step(300);
        game.Host.Advance(1);
        // No input came in all that time, and that alone silences the music. One click anywhere
        // brings it back.
        Assert.Equal(0, menu.Loudness);
        game.Host.Click(1, 1);
        game.Host.Advance(1);
        Assert.Equal(1, menu.Loudness);
    }

    [Fact]
    public void Every_play_calls_back_for_itself()
    {
        using var game = new RunningGame();
        var ended = new List<string>();
        // Each round has its own name variable, so every callback notes the sound it was given
        // for. The unknown sound calls back as well, and first, or whoever waits for it would wait
        // for ever; the others follow as they end.
        foreach (var name in new[] { "fanfare", "tap1", "no such sound", "earn" })
            VFXManager.Instance.PlaySound(name, onAudioPlayFinished: () => ended.Add(name));
        game.Host.Advance(2);
        Assert.Equal(["no such sound", "tap1", "earn", "fanfare"], ended);
    }

    [Fact]
    public void Every_sound_of_the_table_can_be_played()
    {
        using var game = new RunningGame();
        var names = (Json.Deserialize(AssetManifest.soundsFile) as IDictionary<string, object?>)!.Keys;
        // This number has to change along with the table whenever a sound is added or removed.
        Assert.Equal(15, names.Count);
        Assert.All(names, name => Assert.True(VFXManager.Instance.GetAudioById(name) is { Seconds: > 0 }));
    }

    [Fact]
    public void What_was_won_arrives_piece_by_piece()
    {
        using var game = new RunningGame();
        var arrived = 0;
        VFXManager.Instance.FlyerSprite("coin", 50, default, new(300, 800), 1, () => arrived++);
        var container = UICanvasRoot.Instance.PopupContainer;
        // Of the 50 asked for, 30 pieces fly, and the callback comes once per piece. It can't be
        // used to count up the amount that was won.
        Assert.Equal(30, container.Children.Count);
        game.Host.Advance(0.4);
        Assert.Equal(0, arrived);
        game.Host.Advance(1.2);
        Assert.Equal((30, 0), (arrived, container.Children.Count));
    }
}
