namespace Pictaro.Solo;

/// <summary>What the recogniser says: the answer if it has seen that, and else its best guess.</summary>
public readonly record struct Prediction(bool Won, string Result);

/// <summary>The recogniser. Its networks are loaded and run in the background, one drawing at a time.</summary>
public sealed class AIManager : IDisposable
{
    readonly Dictionary<string, Task<DrawingPredictor>> drawingPredictorMap = [];
    Task<DrawingPredictor>? drawingPredictor;

    public static AIManager Instance => Game.Get<AIManager>();

    public bool predictionInProgress { get; private set; }

    /// <summary>The last drawing that was recognised.</summary>
    public Sprite? DrawTexture { get; private set; }

    /// <summary>
    /// The next drawings go to this model. Fails when it cannot be loaded, and tries anew the next time.
    /// </summary>
    public Task SetUpDrawingPredictor(string modelPath, string[] labelList)
    {
        if (drawingPredictorMap.GetValueOrDefault(modelPath) is not { IsFaulted: false } known)
            drawingPredictorMap[modelPath] = known = Task.Run(() => Load(modelPath, labelList.Length));
        return drawingPredictor = known;
    }

    /// <summary>
    /// None for a dot or a line without width or height, and while another drawing is being looked at.
    /// </summary>
    public async Task<Prediction?> ProcessCanvas(Rect strokes, DrawingSurface surface, string answer,
        string[] labelList, int topPredictions)
    {
        var isTooSmall = (int)strokes.XMax - (int)strokes.X < 1 || (int)strokes.YMax - (int)strokes.Y < 1;
        if (predictionInProgress || isTooSmall || drawingPredictor is not { } loading) return null;
        predictionInProgress = true;
        try
        {
            // The player may draw on meanwhile.
            using var renderTexture = surface.GetCurrentRenderTextureCopy();
            var predictor = await loading;
            var result = await Task.Run(() =>
            {
                predictor.Invoke(ModelInput.GetAIModelInputArray(renderTexture, strokes));
                return answer == "" ? "" : predictor.GetResults(labelList, answer, topPredictions).Label;
            });
            var won = result.Replace('_', ' ') == answer.Replace('_', ' ');
            if (won) SaveDrawingSurfaceTexture(renderTexture);
            return new(won, result);
        }
        finally
        {
            predictionInProgress = false;
        }
    }

    public void Dispose()
    {
        DrawTexture?.Dispose();
        // One that is at work is left to the collector: releasing it under its thread would crash the program.
        if (predictionInProgress) return;
        foreach (var loaded in drawingPredictorMap.Values.Where(load => load.IsCompletedSuccessfully))
            loaded.Result.Dispose();
    }

    static DrawingPredictor Load(string modelPath, int classes)
    {
        var predictor = new DrawingPredictor(StreamingAssets.LoadFile(modelPath), classes);
        foreach (var line in predictor.IOInfo) Log<AIManager>.Debug("{0}", line);
        return predictor;
    }

    void SaveDrawingSurfaceTexture(RenderTarget drawing)
    {
        DrawTexture?.Dispose();
        DrawTexture = Sprite.FromImage(drawing.Snapshot());
    }
}
