namespace Pictaro.App;

/// <summary>One tutorial: steps that are shown one after the other, once for each player.</summary>
public sealed class FTUEFlowModel
{
    public string ID { get; private set; } = "";

    /// <summary>Only for players whom the tutorial experiment has chosen.</summary>
    public bool IsBase { get; private set; }

    /// <summary>The screen or popup with which the tutorial begins by itself.</summary>
    public string? StartingView { get; private set; }

    /// <summary>Tutorials that have to be over before.</summary>
    public IReadOnlyList<string> completedFTUEs { get; private set; } = [];

    public IReadOnlyList<FTUEFlowStep> Steps { get; private set; } = [];

    /// <summary>
    /// Reads {"ftue": [...]} flow by flow; one that cannot be read ends it. A step that cannot be read is left out.
    /// </summary>
    public static List<FTUEFlowModel> ParseFTUEFlows(string? json)
    {
        var flows = new List<FTUEFlowModel>();
        if (json == null) return flows;
        try
        {
            var reader = new JsonReader(json);
            if (!reader.ReadObjectStart() || reader.ReadKey()?.ToString() != "ftue" || !reader.ReadArrayStart())
                return flows;
            for (var more = reader.ReadArrayInitial(); more; more = reader.ReadArrayNext())
                flows.Add(Parse(Members(reader.ReadObject())));
        }
        catch (Exception e)
        {
            Log<FTUEManager>.Error("Parsing error : " + e.Message);
        }
        return flows;
    }

    static FTUEFlowModel Parse(JsonObject members)
    {
        var flow = new FTUEFlowModel();
        foreach (var (key, value) in members)
            switch (key)
            {
                case "id": flow.ID = (string)value!; break;
                case "base": flow.IsBase = (bool)value!; break;
                case "startingView": flow.StartingView = (string?)value; break;
                case "completedFTUEs": flow.completedFTUEs = [.. ((List<object?>)value!).Cast<string>()]; break;
                case "steps": flow.Steps = [.. ParseSteps((List<object?>)value!)]; break;
                default: throw new FormatException($"A tutorial has no \"{key}\".");
            }
        return flow.ID is { Length: > 0 } ? flow : throw new FormatException("A tutorial has no id.");
    }

    static IEnumerable<FTUEFlowStep> ParseSteps(List<object?> steps)
    {
        foreach (var step in steps)
        {
            FTUEFlowStep read;
            try
            {
                read = FTUEFlowStep.Parse(Members(step));
            }
            catch (Exception e) when (IsMalformed(e))
            {
                Log<FTUEManager>.Error("Error parsing FTUEFlowStep: " + e.Message);
                continue;
            }
            yield return read;
        }
    }

    static JsonObject Members(object? value) =>
        value as JsonObject ?? throw new FormatException("An object is missing.");

    static bool IsMalformed(Exception e) =>
        e is FormatException or InvalidCastException or NullReferenceException or OverflowException;
}

/// <summary>
/// One step of a tutorial. It points at a button, explains a thing, opens a popup or is left to the game.
/// </summary>
public sealed class FTUEFlowStep
{
    /// <summary>Name or path of the button that the player has to press.</summary>
    public string? actionButton { get; private set; }

    /// <summary>Seconds before the step is shown.</summary>
    public float delay { get; private set; }

    /// <summary>Its closing ends the step.</summary>
    public string? popupToShow { get; private set; }

    /// <summary>Name or path of a thing to explain; any tap goes on.</summary>
    public string? areaToHighlight { get; private set; }

    /// <summary>Says that any tap goes on, which the kind of the step decides already.</summary>
    public bool tapAnywhere { get; private set; }

    /// <summary>Says the text that is called after the tutorial and the number of the step.</summary>
    public bool showMascot { get; private set; }

    /// <summary>"top" or "bottom": where the mascot speaks, seen from the thing.</summary>
    public string? mascotPosition { get; private set; }

    /// <summary>Degrees by which the pointer is turned; not at all, it comes from above.</summary>
    public int arrowRotation { get; private set; }
    public float arrowXOffset { get; private set; }
    public float arrowYOffset { get; private set; }

    /// <summary>The game shows the step itself, and says when it is over.</summary>
    public bool custom { get; private set; }

    /// <summary>Gets the number of a custom step, and the step.</summary>
    public Action<int, FTUEFlowStep>? onShowCustomFTUEStep { get; internal set; }

    /// <summary>Name or path of something that cannot be used during the delay.</summary>
    public string? canvasToFreeze { get; private set; }

    /// <summary>What the step is about: the button, else the area.</summary>
    public string? Target => actionButton ?? areaToHighlight;

    internal static FTUEFlowStep Parse(JsonObject members)
    {
        var step = new FTUEFlowStep();
        foreach (var (key, value) in members)
            switch (key)
            {
                case "actionButton": step.actionButton = (string?)value; break;
                case "delay": step.delay = Number(value); break;
                case "popupToShow": step.popupToShow = (string?)value; break;
                case "areaToHighlight": step.areaToHighlight = (string?)value; break;
                case "tapAnywhere": step.tapAnywhere = value is true; break;
                case "showMascot": step.showMascot = value is true; break;
                case "mascotPosition": step.mascotPosition = (string?)value; break;
                case "arrowRotation": step.arrowRotation = (int)Number(value); break;
                case "arrowXOffset": step.arrowXOffset = Number(value); break;
                case "arrowYOffset": step.arrowYOffset = Number(value); break;
                case "custom": step.custom = (bool)value!; break;
                case "canvasToFreeze": step.canvasToFreeze = (string?)value; break;
                default: throw new FormatException($"A step has no \"{key}\".");
            }
        return step;
    }

    static float Number(object? value) =>
        ConvertInvariant.ToSingle(value ?? throw new FormatException("A number is missing."));
}
