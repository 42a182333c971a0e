using static Corvane.Ui.CvGifDecoder;

namespace Corvane.Ui;

/// <summary>The frames of one file, decoded one ahead of the one that is shown, or all at once.</summary>
sealed class GifReel(CvGifDecoder decoder, bool isCaching, bool buffersAll) : IDisposable
{
    // Held while decoding and while a frame is shown: both use the decoder's one image.
    readonly Lock locker = new();
    readonly List<GifFrame> cache = [];
    SemaphoreSlim? wanted;
    volatile bool isReady;
    volatile bool isCanceled;

    public CvGifDecoder Decoder => decoder;
    public Thread? Thread { get; private set; }

    /// <summary>What was asked for is decoded, or will never be.</summary>
    public bool IsReady => isReady;

    bool HasEnded => decoder.AllFramesRead || decoder.Error();

    public void StartDecodeThread()
    {
        wanted = new(0);
        Thread = new(FrameDataThread) { IsBackground = true };
        Thread.Name = "gifDecoder" + Thread.ManagedThreadId;
        Thread.Start();
    }

    public void StartReadFrame()
    {
        if (HasEnded) return;
        isReady = false;
        if (wanted != null) wanted.Release();
        else Decode();
    }

    /// <summary>
    /// Lends a frame to whoever shows it, and asks for the next. False where the file has broken off.
    /// </summary>
    public bool Show(int number, Action<GifFrame> show)
    {
        lock (locker)
        {
            var frame =
                isCaching ? cache.ElementAtOrDefault(number) : decoder.Error() ? null : decoder.GetCurrentFrame();
            if (frame == null) return false;
            show(frame);
            StartReadFrame();
            return true;
        }
    }

    public void Dispose()
    {
        isCanceled = true;
        wanted?.Release();
    }

    void FrameDataThread()
    {
        do wanted!.Wait();
        while (!isCanceled && Decode());
    }

    /// <summary>Whether there is more to come.</summary>
    bool Decode()
    {
        lock (locker)
        {
            do
            {
                decoder.ReadNextFrame(loop: !isCaching);
                if (isCaching && !HasEnded && decoder.GetCurrentFrame() is { } frame)
                    cache.Add(frame with { Image = [.. frame.Image] });
            }
            while (buffersAll && !HasEnded && !isCanceled);
            isReady = true;
            return !HasEnded;
        }
    }
}
