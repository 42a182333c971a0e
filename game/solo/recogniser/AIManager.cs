namespace Pictaro.Solo;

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
    /// What the network gets to see of the paper as it is now. None for a dot or a line without width or height.
    /// </summary>
    /// <param name="strokes">The box around them.</param>
    public static Task<float[]>? Look(DrawingSurface surface, Rect? strokes)
    {
        if (strokes is not { } box || ModelInput.IsTooSmall(box)) return null;
        var copy = surface.GetCurrentRenderTextureCopy();
        return Task.Run(() =>
        {
            using (copy) return ModelInput.GetAIModelInputArray(copy, box);
        });
    }

    /// <summary>
    /// None for a dot or a line without width or height, and while another drawing is being looked at.
    /// </summary>
    /// <param name="beforeLastStroke">From <see cref="Look"/>; it wins as well.</param>
    public async Task<Prediction?> ProcessCanvas(Rect strokes, DrawingSurface surface, string answer,
        string[] labelList, int topPredictions, Task<float[]>? beforeLastStroke)
    {
        if (predictionInProgress || ModelInput.IsTooSmall(strokes) || drawingPredictor is not { } loading) return null;
        predictionInProgress = true;
        try
        {
            // The player may draw on meanwhile.
            using var renderTexture = surface.GetCurrentRenderTextureCopy();
            var predictor = await loading;
            var earlier = beforeLastStroke == null ? null : await beforeLastStroke;
            var prediction = await Task.Run(() =>
            {
                var drawing = ModelInput.GetAIModelInputArray(renderTexture, strokes);
                return predictor.Judge(drawing, earlier, labelList, answer, topPredictions);
            });
            if (prediction.Won) SaveDrawingSurfaceTexture(renderTexture);
            return prediction;
        }
        finally
        {
            predictionInProgress = false;
        }
    }

    public void Dispose() => DrawTexture?.Dispose();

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
