/*
 * Opens the drawing screen for one solo level and loads the recogniser that judges the drawing.
 * SoloDrawingState takes the level from its context, wraps it in a SoloDrawingModel and gives
 * model and view to the controller. The model starts loading in its constructor, so whoever needs
 * the predictor has to await IsReady and look at its result first.
 */
namespace Pictaro.Solo;

public sealed class SoloDrawingContext : GameStateContextBase
{
    public required LevelData LevelData { get; init; }

    /// <summary>Has no effect: the network is small enough for the processor.</summary>
    public bool UseGPU { get; init; } = true;
}

public sealed class SoloDrawingState : GameState<SoloDrawingContext, SoloDrawingScreen, SoloDrawingController>
{
    protected override string ScreenName => "DrawingScreenSolo";

    /// <summary>
    /// Also false while there is no ViewController, because the pattern does not match null.
    /// </summary>
    public override bool HasDrawingToLose => ViewController is { HasDrawing: true };

    protected override SoloDrawingController Control(SoloDrawingScreen view) => new(new(Context.LevelData), view);
}

/// <summary>The level on the screen, and the network that judges it.</summary>
public sealed class SoloDrawingModel
{
    public SoloDrawingModel(LevelData level) => InitLevelRelatedParams(level);

    public LevelData LevelData { get; private set; } = null!;
    public string[] labelList { get; private set; } = [];
    /// <summary>
    /// An allowance of 5 with 3 labels gives 3; an allowance of 0, or an empty list, still gives 1.
    /// </summary>
    public int numberOfTopPredictions => Math.Max(1, Math.Min(LevelData.PredictionAllowance, labelList.Length));

    /// <summary>Ends when the network is loaded; false when the level cannot be judged, and the log says why.</summary>
    public Task<bool> IsReady { get; private set; } = null!;

    public void InitLevelRelatedParams(LevelData level)
    {
        // Has to be set before Load runs, which looks for LevelData.Answer among the labels.
        LevelData = level;
        IsReady = Load(level.AIModelFileName);
    }

    async Task<bool> Load(string name)
    {
        var (model, labels) = (name + ".onnx", name + ".txt");
        if (!StreamingAssets.IsStreamingAssetsFileExists(model))
            return Fail("AIMODEL : level specific model not found " + name);
        if (!StreamingAssets.IsStreamingAssetsFileExists(labels))
            return Fail("AIMODEL : level specific label list not found " + name);
        try
        {
            labelList = StreamingAssets.GetTextFileContentsFromStreamingAssets(labels).Split('\n');
            // Underscores and spaces count as equal, so "ice_cream" matches "ice cream", but case
            // matters. A network without the answer among its labels could never guess it.
            if (!labelList.Any(label => label.Replace('_', ' ') == LevelData.Answer.Replace('_', ' ')))
                return Fail($"AIMODEL : {name} has no label {LevelData.Answer}");
            await AIManager.Instance.SetUpDrawingPredictor(model, labelList);
            return true;
        }
        catch (Exception e)
        {
            // Turned into false here, so that whoever awaits IsReady gets an answer and not the
            // exception.
            return Fail($"AIMODEL : {name} cannot be loaded. {e.GetBaseException().Message}");
        }
    }

    static bool Fail(string why)
    {
        Log<SoloDrawingModel>.Error("{0}", why);
        return false;
    }
}
