namespace Pictaro.Turns;

/// <summary>The paper and the recording as they were before a stroke.</summary>
public sealed record DrawingHistoryStep(uint[] Picture, DrawingRecorderState? RecorderState);

/// <summary>The last steps that can be taken back. Pictures are large, so those that are let go are used again.</summary>
public sealed class DrawingHistory
{
    const int MostSteps = 6;

    readonly List<DrawingHistoryStep> steps = [];
    uint[]? spare;

    public int HistoryCount => steps.Count;

    /// <summary>Keeps the present; the oldest step goes when there are too many.</summary>
    public void AddToHistory(RenderTarget picture, DrawingRecorderState? recorder)
    {
        if (steps.Count == MostSteps)
        {
            spare = steps[0].Picture;
            steps.RemoveAt(0);
        }
        var copy = spare?.Length == picture.Pixels.Length ? spare : new uint[picture.Pixels.Length];
        spare = null;
        picture.Pixels.CopyTo(copy);
        steps.Add(new(copy, recorder));
    }

    /// <summary>Takes the newest step out; nothing when there is none. Its picture is good until the next step is added.</summary>
    public DrawingHistoryStep? GetHistory()
    {
        if (steps.Count == 0) return null;
        var newest = steps[^1];
        steps.RemoveAt(steps.Count - 1);
        spare = newest.Picture;
        return newest;
    }

    public void ClearHistory()
    {
        steps.Clear();
        spare = null;
    }
}
