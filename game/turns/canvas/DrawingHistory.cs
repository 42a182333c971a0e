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

    /// <summary>Paints the picture as it was then. Where it still is, nothing has to be shown anew.</summary>
    public void CopyTo(RenderTarget picture)
    {
        var pixels = picture.Pixels;
        var changed = SKRectI.Empty;
        var at = 0;
        foreach (var (colour, length) in runs)
        {
            for (var end = at + length; at < end;)
            {
                var (row, left) = Math.DivRem(at, picture.Width);
                var part = pixels[at..Math.Min(end, at + picture.Width - left)];
                at += part.Length;
                var first = part.IndexOfAnyExcept(colour);
                if (first < 0) continue;
                var run = new SKRectI(left + first, row, left + part.LastIndexOfAnyExcept(colour) + 1, row + 1);
                changed = changed.IsEmpty ? run : SKRectI.Union(changed, run);
                part.Fill(colour);
            }
        }
        picture.Touched(new(changed.Left, changed.Top, changed.Width, changed.Height));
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
