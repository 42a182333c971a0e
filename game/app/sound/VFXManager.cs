namespace Pictaro.App;

/// <summary>Plays the game's sounds and music by their names, and lets what was won fly to its place.</summary>
public sealed partial class VFXManager : SingletonComponent<VFXManager>
{
    public const string MenuMusic = "Menu_Music", LoadingMusic = "Menu_Music1";

    /// <summary>Seconds. Two tunes over each other are a muddle.</summary>
    const float LongestOverlap = 0.6f;

    const string Tap = "tap1";
    const string SoundKey = "SoundVolume", MusicKey = "MusicVolume";

    /// <summary>Names of sounds, and where their clips lie.</summary>
    IDictionary<string, object?> audioList = new JsonObject();
    GameAudioSource[] audioSources = [];
    AudioSourceType currentAudioSource = AudioSourceType.Stingers;
    (string Name, long Frame) last;

    public GameAudioSource this[AudioSourceType type] => audioSources[(int)type];

    protected override void Created()
    {
        base.Created();
        audioList = Json.Deserialize(AssetManifest.soundsFile) as IDictionary<string, object?> ?? audioList;
        Audio.ReadAhead([.. audioList.Values.OfType<string>().Where(path => path != "")]);
        audioSources = [.. Enum.GetValues<AudioSourceType>().Select(_ => new GameAudioSource(Object))];
        ApplySwitches();
        Run(FollowPlayer());
    }

    protected override void OnEnabled() => CvSelectable.OnPointerUpFired += OnClick;

    protected override void OnDisabled() => CvSelectable.OnPointerUpFired -= OnClick;

    /// <summary>
    /// With a fade the music of the menu; all else lies over what plays already. Each play calls back for itself, also
    /// when there is no such sound: whoever waits for the end must get on.
    /// </summary>
    public void PlaySound(string name, AudioSourceType type = AudioSourceType.Stingers, float fadeInTime = 0,
        float volume = 1, Action? onAudioPlayFinished = null)
    {
        var clip = GetAudioById(name);
        if (type == AudioSourceType.Menu && fadeInTime > 0)
            this[type].Play(clip, false, fadeInTime, volume, onAudioPlayFinished);
        // The same sound twice in one moment would only be louder.
        else if (onAudioPlayFinished != null || last != (name, Engine.FrameCount))
            this[type].PlayOneShot(clip, volume, onAudioPlayFinished);
        last = (name, Engine.FrameCount);
    }

    /// <summary>An effect that goes on until it is stopped.</summary>
    public Voice StartSound(string name) => this[AudioSourceType.Stingers].PlayOver(GetAudioById(name));

    /// <summary>Starts music in place of the one that plays. What plays already goes on.</summary>
    public void PlayLoopingSound(string name, AudioSourceType type, float fadeInTime = 0, float volume = 1)
    {
        if (!IsMusicEnabled() || GetAudioById(name) is not { } clip) return;
        if (currentAudioSource == type && this[type] is { IsPlaying: true, IsLeaving: false }) return;
        if (currentAudioSource != type) StopSound(currentAudioSource, Math.Min(fadeInTime, LongestOverlap));
        this[type].Play(clip, true, fadeInTime, volume);
        currentAudioSource = type;
    }

    /// <summary>A turn is played in silence.</summary>
    public void EndMenuMusic() => StopSound(AudioSourceType.Menu, 1);

    public void StopSound(AudioSourceType type, float fadeOut = 0) => this[type].Stop(fadeOut);

    public void SetSoundVolume(float volume, AudioSourceType type)
    {
        if (AreSoundsEnabled()) this[type].Volume = volume;
    }

    public void ToggleSounds(bool enabled)
    {
        this[AudioSourceType.Stingers].Volume = 1;
        Switch(SoundKey, enabled);
    }

    /// <summary>Music that plays goes on in silence.</summary>
    public void ToggleMusic(bool enabled) => Switch(MusicKey, enabled);

    /// <summary>For a log-out, which forgets all settings: the room is as quiet for whoever plays next.</summary>
    public void KeepSwitches()
    {
        Engine.Prefs.SetFloat(SoundKey, this[AudioSourceType.Stingers].IsOn ? 1 : 0);
        Engine.Prefs.SetFloat(MusicKey, this[AudioSourceType.Menu].IsOn ? 1 : 0);
    }

    /// <summary>The first visit to another server, which has settings of its own, is as quiet as the room was.</summary>
    public static void StayAsQuietAs(Preferences before)
    {
        foreach (var key in new[] { SoundKey, MusicKey })
            if (before.Has(key) && !Engine.Prefs.Has(key)) Engine.Prefs.SetFloat(key, before.GetFloat(key));
    }

    public bool AreSoundsEnabled() => Engine.Prefs.GetFloat(SoundKey, 1) > 0;

    public bool IsMusicEnabled() => Engine.Prefs.GetFloat(MusicKey, 1) > 0;

    public bool IsMenuMusicPlaying() =>
        IsMusicEnabled() && this[AudioSourceType.Menu] is { IsPlaying: true, IsLeaving: false };

    public bool IsStingerSoundPlaying => this[AudioSourceType.Stingers].IsPlaying;

    public AudioClip? GetAudioById(string id) =>
        Utils.GetStringOrDefault(audioList, id) is { Length: > 0 } clip ? Audio.Load(clip) : null;

    /// <summary>
    /// The music would go on all night, or begin with a start that the game makes by itself. A mouse that only crosses
    /// the window on its way to another one does not bring it back.
    /// </summary>
    IEnumerator<object?> FollowPlayer()
    {
        var beat = new WaitSeconds(0.5f);
        while (true)
        {
            var isUnheard = Renewal.IsRoomEmpty || Renewal.IsPlayerGone && !Engine.IsFocused;
            this[AudioSourceType.Menu].IsHushed = this[AudioSourceType.Loading].IsHushed = isUnheard;
            yield return beat;
        }
    }

    void Switch(string key, bool on)
    {
        Engine.Prefs.SetFloat(key, on ? 1 : 0);
        Engine.Prefs.Save();
        ApplySwitches();
    }

    void ApplySwitches()
    {
        this[AudioSourceType.Stingers].IsOn = AreSoundsEnabled();
        this[AudioSourceType.Menu].IsOn = this[AudioSourceType.Loading].IsOn = IsMusicEnabled();
    }

    /// <summary>Every control gives way with a sound, its own or the common one.</summary>
    void OnClick(PointerEvent e) => PlaySound(e.Pressed?.Get<AudioButtonOverride>()?.audioId ?? Tap);
}
