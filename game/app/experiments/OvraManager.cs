using System.Globalization;

namespace Pictaro.App;

/// <summary>
/// Gets the assignment of an experiment that was asked for before they were loaded, and again after each later load.
/// </summary>
public delegate void OVRALoadedCallback(OVRAAssignmentResult result);

/// <summary>Told after every load whether there are any assignments.</summary>
public delegate void OVRALoadCompletedCallback(bool experimentsLoaded);

public enum OVRALoadType { ALL, CCPA }

/// <summary>Settings from afar: which variants of its experiments the player sees, and with which variables.</summary>
public sealed class OvraManager(OVRAService ovra)
{
    const int RetryCount = 3;
    const string VariantPrefix = "variant";

    readonly Dictionary<string, OVRAAssignmentResult> experiments = [];
    readonly Dictionary<string, OVRALoadedCallback> loadedCallbacks = [];
    readonly List<OVRALoadCompletedCallback> loadCompletedCallbacks = [];
    readonly Dictionary<string, string> attributes = [];
    int currentRetryCount;

    public static OvraManager Instance => Game.Get<OvraManager>();

    public const string Holdout = "holdout";
    public const string Control = "control";

    /// <summary>As the player's actions name it in their header.</summary>
    public const string Environment = "production";

    /// <summary>A load has succeeded.</summary>
    public bool ExperimentsLoaded { get; private set; }

    /// <summary>A load has ended, in whatever way.</summary>
    public bool isFirstOvraCallDone { get; private set; }

    /// <summary>
    /// The assignment if it is known. Before the first load one callback for each experiment is kept until there is
    /// one.
    /// </summary>
    public OVRAAssignmentResult? GetExperimentResult(OVRAExperimentName name, OVRALoadedCallback? callback = null)
    {
        if (!ExperimentNames.All.TryGetValue(name, out var experiment)) return null;
        if (experiments.TryGetValue(experiment, out var known)) return known;
        if (callback != null && !ExperimentsLoaded) loadedCallbacks.TryAdd(experiment, callback);
        return null;
    }

    /// <summary>
    /// What the last load has brought of an experiment, and nothing while it is off. Prices are asked for here each
    /// time that they are shown: a copy would stay as it was when the server has another one.
    /// </summary>
    public ExperimentVariables Variables(OVRAExperimentName name) =>
        GetExperimentResult(name) is { } known ? new(known.Variables, known.Variant) : ExperimentVariables.None;

    /// <summary>
    /// Gives the variables of an experiment to whoever is set up by them, now or as soon as they are known.
    /// </summary>
    public void UseVariables(
        OVRAExperimentName name, Action<ExperimentVariables> apply, string complaint = "Parsing error : ") =>
        UseResult(name, result => apply(new(result.Variables, result.Variant, complaint)));

    /// <summary>The same with the whole assignment.</summary>
    public void UseResult(OVRAExperimentName name, OVRALoadedCallback apply)
    {
        if (GetExperimentResult(name, apply) is { } known) apply(known);
    }

    public static string GetExperimentName(OVRAExperimentName name) => ExperimentNames.All.GetValueOrDefault(name, "");

    /// <summary>Called after every load from now on; once, and now, when there has been a good one.</summary>
    public void AddOnOVRALoadCompletedCallback(OVRALoadCompletedCallback callback)
    {
        if (ExperimentsLoaded) callback(true);
        else loadCompletedCallbacks.Add(callback);
    }

    public void AddAttribute(string attributeName, string attributeValue) => attributes[attributeName] = attributeValue;

    public void UpdateAttributes()
    {
        AddAttribute("request.custom.appversion",
            GameConstants.CurrentAppVersion.ToString(CultureInfo.InvariantCulture));
        AddAttribute("request.custom.buildversion", GameConstants.Version);
    }

    /// <summary>Asks for these experiments, or for all. The callback hears of a success alone.</summary>
    public async Task<AssignmentsResult> LoadExperimentVariantsAsync(
        Action? callback = null, OVRALoadType loadType = OVRALoadType.ALL, IEnumerable<string>? names = null)
    {
        UpdateAttributes();
        NetworkManager.Instance.AddPostInternetRestoredCallback(LoadAgain);
        names = loadType == OVRALoadType.CCPA
            ? [GetExperimentName(OVRAExperimentName.CCPA_EXPERIMENT)]
            : names ?? ExperimentNames.All.Values;
        var result = await ovra.Assignments(names, attributes);
        if (result.IsSuccessful) Take(result.Assignments, callback);
        else Retry(result);
        isFirstOvraCallDone = true;
        foreach (var completed in loadCompletedCallbacks.ToArray()) Tell(() => completed(ExperimentsLoaded));
        return result;
    }

    /// <summary>"variant3" and "3" give 3; the holdout and control groups and everything else 0.</summary>
    public static int GetExperimentVariantAsInt(string? variantString)
    {
        TryParseIntFromVariantString(variantString, out var variant);
        return variant;
    }

    public static bool TryParseIntFromVariantString(string? variantString, out int result)
    {
        result = 0;
        var variant = (variantString ?? "").ToLowerInvariant();
        if (variant is Holdout or Control) return true;
        if (variant.StartsWith(VariantPrefix, StringComparison.Ordinal)) variant = variant[VariantPrefix.Length..];
        return int.TryParse(variant, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out result);
    }

    void Take(Dictionary<string, OVRAAssignmentResult> assignments, Action? callback)
    {
        NetworkManager.Instance.RemovePostInternetRestoredCallback(LoadAgain);
        foreach (var (name, assignment) in assignments)
        {
            if (assignment.IsSuccessful) experiments[name] = assignment;
            // It has been switched off. Any other error tells nothing, and the last assignment stays.
            else if (assignment.ErrorValue == AssignmentError.ExperimentDoesNotExist) experiments.Remove(name);
        }
        ExperimentsLoaded = true;
        Tell(callback);
        foreach (var (name, known) in experiments.ToArray())
            if (loadedCallbacks.TryGetValue(name, out var loaded))
                Tell(() => loaded(known));
    }

    /// <summary>
    /// A feature that cannot read its settings keeps neither the others nor the start of the game from going on.
    /// </summary>
    static void Tell(Action? callback) => EventsUtil.SafeInvoke(callback, Log<OvraManager>.Instance);

    void Retry(AssignmentsResult failed)
    {
        Log<OvraManager>.Error("Error retrieving experiment assignments : ErrorInfo: {0}", failed.ErrorInfo);
        if (currentRetryCount >= RetryCount) return;
        currentRetryCount++;
        LoadAgain(null);
    }

    void LoadAgain(object?[]? restoreData) =>
        LoadExperimentVariantsAsync().LogIfAnyErrors(Log<OvraManager>.Instance, "load_experiments");
}
