namespace Pictaro.Turns;

/// <summary>The paper and the recording as they were before a stroke.</summary>
public sealed class DrawingHistoryStep
{
    /// <summary>A drawing is mostly long runs of one colour. A copy of every pixel would take five megabytes.</summary>
    readonly List<(uint Colour, int Length)> runs = [];

    public DrawingHistoryStep(ReadOnlySpan<uint> pixels, DrawingRecorderState? recorder)
    {
        RecorderState = recorder;
        while (!pixels.IsEmpty)
        {
            var other = pixels.IndexOfAnyExcept(pixels[0]);
            var length = other < 0 ? pixels.Length : other;
            runs.Add((pixels[0], length));
            pixels = pixels[length..];
        }
    }

    public DrawingRecorderState? RecorderState { get; }

    public void CopyTo(Span<uint> pixels)
    {
        foreach (var (colour, length) in runs)
        {
            pixels[..length].Fill(colour);
            pixels = pixels[length..];
        }
    }
}

/// <summary>The last steps that can be taken back.</summary>
public sealed class DrawingHistory
{
    const int MostSteps = 6;

    readonly List<DrawingHistoryStep> steps = [];

    public int HistoryCount => steps.Count;

    /// <summary>Keeps the present; the oldest step goes when there are too many.</summary>
    public void AddToHistory(RenderTarget picture, DrawingRecorderState? recorder)
    {
        if (steps.Count == MostSteps) steps.RemoveAt(0);
        steps.Add(new(picture.Pixels, recorder));
    }

    /// <summary>Takes the newest step out; nothing when there is none.</summary>
    public DrawingHistoryStep? GetHistory()
    {
        if (steps.Count == 0) return null;
        var newest = steps[^1];
        steps.RemoveAt(steps.Count - 1);
        return newest;
    }

    public void ClearHistory() => steps.Clear();
}
