namespace Corvane.Ui;

public enum GifPlayerState { PreProcessing, Loading, Stopped, Playing, Error, Disabled }

/// <summary>Fetches an animated picture and plays it on a raw image.</summary>
public sealed class CvGifPlayer : Component
{
    WebCall? request;
    GifReel? reel;
    (bool Cache, bool BufferAll, bool Threaded) mode;
    bool hasFirstFrameBeenShown;
    int currentFrameNumber;
    float secondsTillNextFrame;
    double previousUpdateTime;

    /// <summary>The header is read, and decoding has begun.</summary>
    public event Action? OnReady;

    /// <summary>What was fetched is no picture.</summary>
    public event Action? OnLoadError;

    public bool Loop { get; set; } = true;
    public bool AutoPlay { get; set; } = true;

    /// <summary>An address on the web or of a file. This and the next three count from <see cref="Init"/> on.</summary>
    public string GifPath { get; set; } = "";

    /// <summary>Decodes each frame once, and keeps it.</summary>
    public bool CacheFrames { get; set; } = true;

    /// <summary>Shows nothing until all frames are in the cache.</summary>
    public bool BufferAllFrames { get; set; }
    public bool UseThreadedDecoder { get; set; } = true;

    /// <summary>Plays by the real time multiplied by <see cref="TimeScale"/>, not by the game's.</summary>
    public bool OverrideTimeScale { get; set; }
    public float TimeScale { get; set; } = 1;

    public GifPlayerState State { get; private set; }
    public Texture? GifTexture { get; set; }
    public int Width => reel?.Decoder.GetFrameWidth() ?? 0;
    public int Height => reel?.Decoder.GetFrameHeight() ?? 0;

    /// <summary>The one on the player's own object, unless another is named.</summary>
    public RawImage? TargetComponent { get => field ??= Object.Get<RawImage>(); set; }
    public int TargetMaterialNumber { get; set; }

    public Thread? DecodeThread => reel?.Thread;

    public static Texture CreateTexture(int width, int height) => new(width, height);

    /// <summary>Begins anew with the settings as they are now.</summary>
    public void Init()
    {
        Release();
        mode = (CacheFrames, CacheFrames && BufferAllFrames, UseThreadedDecoder);
        currentFrameNumber = 0;
        hasFirstFrameBeenShown = false;
        State = GifPlayerState.Disabled;
        Load();
    }

    public void Play()
    {
        if (State == GifPlayerState.Stopped) State = GifPlayerState.Playing;
    }

    public void Pause()
    {
        if (State == GifPlayerState.Playing) State = GifPlayerState.Stopped;
    }

    /// <summary>Decoded so far in this pass.</summary>
    public int GetNumberOfFrames() => reel?.Decoder.GetFrameCount() ?? 0;

    /// <summary>Keeps a texture of the right size, or makes one.</summary>
    public void CreateTargetTexture()
    {
        if (Width * Height == 0) GifTexture = Texture.Black;
        else if (GifTexture == Texture.Black || (GifTexture?.Width, GifTexture?.Height) != (Width, Height))
            GifTexture = CreateTexture(Width, Height);
        Layout.MarkDirty(Object);
    }

    public void SetTargetTexture()
    {
        CreateTargetTexture();
        SetTexture();
    }

    public void SetTexture() => TargetComponent?.Texture = GifTexture;

    protected override void Created()
    {
        if (State == GifPlayerState.PreProcessing) Init();
    }

    protected override void Update()
    {
        if (request is { IsDone: true }) FinishLoading(request);
        CheckFrameChange();
    }

    protected override void Destroyed() => Release();

    void Load()
    {
        if (string.IsNullOrEmpty(GifPath)) return;
        State = GifPlayerState.Loading;
        request = new(GifPath);
        request.Send();
    }

    void FinishLoading(WebCall answer)
    {
        Release();
        var decoder = new CvGifDecoder();
        if (answer.Error != null) State = GifPlayerState.Error;
        else if (decoder.Read(new MemoryStream(answer.Data)) != CvGifDecoder.Status.StatusOk) Fail();
        else StartDecoder(decoder);
    }

    void StartDecoder(CvGifDecoder decoder)
    {
        reel = new(decoder, mode.Cache, mode.BufferAll);
        CreateTargetTexture();
        if (mode.Threaded) reel.StartDecodeThread();
        reel.StartReadFrame();
        State = GifPlayerState.Stopped;
        OnReady?.Invoke();
        if (AutoPlay) Play();
    }

    void CheckFrameChange()
    {
        if (reel is not { IsReady: true }) return;
        if (!hasFirstFrameBeenShown)
        {
            hasFirstFrameBeenShown = reel.Show(0, UpdateTexture);
            if (hasFirstFrameBeenShown) SetTexture();
            else Fail();
        }
        else if (State == GifPlayerState.Playing)
        {
            UpdateFrameTime();
            if (secondsTillNextFrame <= 0) UpdateFrame(reel);
        }
    }

    void UpdateFrameTime()
    {
        if (!OverrideTimeScale)
        {
            secondsTillNextFrame -= Engine.DeltaTime;
            return;
        }
        secondsTillNextFrame -= (float)(Engine.RealTime - previousUpdateTime) * TimeScale;
        previousUpdateTime = Engine.RealTime;
    }

    void UpdateFrame(GifReel frames)
    {
        if (currentFrameNumber == frames.Decoder.NumberOfFrames)
        {
            currentFrameNumber = 0;
            if (!Loop)
            {
                Pause();
                return;
            }
        }
        frames.Show(currentFrameNumber, UpdateTexture);
    }

    void UpdateTexture(CvGifDecoder.GifFrame frame)
    {
        if (GifTexture != null && GifTexture != Texture.Black)
        {
            GifTexture.LoadRawTextureData(frame.Image);
            GifTexture.Apply();
        }
        secondsTillNextFrame = frame.Delay;
        currentFrameNumber++;
    }

    void Fail()
    {
        Release();
        State = GifPlayerState.Error;
        OnLoadError?.Invoke();
    }

    void Release()
    {
        request?.Dispose();
        request = null;
        reel?.Dispose();
        reel = null;
    }
}
