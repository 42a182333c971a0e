namespace Pictaro.App;

/// <summary>
/// Leads new players through the game, one tutorial at a time. A tutorial begins with its screen or when the game asks
/// for it, and is shown once for each player.
/// </summary>
public sealed partial class FTUEManager
{
    readonly Dictionary<string, FTUEFlowModel> ftues = [];
    int ftueStep;

    public FTUEManager() => ScreenManager.Instance.OnViewDoneLoading += OnViewDoneLoading;

    public static FTUEManager Instance => Game.Get<FTUEManager>();

    /// <summary>The tutorial that runs now, if one does.</summary>
    public string? activeFTUEid { get; private set; }

    /// <summary>The button or area that its step is about.</summary>
    public string? activeFTUEStep { get; private set; }

    /// <summary>Called once, when the running tutorial has been completed.</summary>
    public Action? ftueCompleteCallback { get; set; }

    /// <summary>The player has been chosen to see the base tutorials.</summary>
    public bool IsFTUEOVRAActive { get; private set; }

    /// <summary>Begins anew with the tutorials that belong to the game itself.</summary>
    public void Initialize()
    {
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_FTUE_ACTIVE, OnOVRAExperimentLoaded);
        ftues.Clear();
        AddFtueFromFile(AssetManifest.ftueDataFile);
    }

    /// <summary>Tutorials of an event. One that is known already is replaced.</summary>
    public void AddFtueFromFile(string? json)
    {
        foreach (var flow in FTUEFlowModel.ParseFTUEFlows(json)) ftues[flow.ID] = flow;
    }

    /// <summary>Starts a tutorial, unless one is running, it has been seen, or others have to come first.</summary>
    public void ShowFTUE(string ftueName)
    {
        if (activeFTUEid != null || !PlayerManager.Instance.KnowsTutorials || CheckFTUECompleted(ftueName)) return;
        if (!ftues.TryGetValue(ftueName, out var flow) || !flow.completedFTUEs.All(CheckFTUECompleted)) return;
        activeFTUEid = ftueName;
        CvTrackManager.Instance.LogMilestone(ftueName + "_start", "");
        StartStep(0);
    }

    /// <summary>Without an id: whether any tutorial runs.</summary>
    public bool IsFTUEActive(string? ftueId = null) => ftueId == null ? activeFTUEid != null : ftueId == activeFTUEid;

    public bool IsBaseFTUE(string ftueName) => ftues.TryGetValue(ftueName, out var flow) && flow.IsBase;

    public bool CheckFTUECompleted(string ftueName) => PlayerManager.Instance.CheckFTUECompleted(ftueName);

    public void MoveToNextStep()
    {
        if (activeFTUEid is not { } id) return;
        if (ftues.TryGetValue(id, out var flow) && ftueStep < flow.Steps.Count - 1)
        {
            StartStep(ftueStep + 1);
            return;
        }
        Complete(id);
    }

    /// <summary>Also before its last step, when the player does by himself what he would be told.</summary>
    public void Complete(string ftueName)
    {
        if (!IsFTUEActive(ftueName)) return;
        SetFTUECompleted(ftueName);
        EndStep();
        var completed = ftueCompleteCallback;
        ftueCompleteCallback = null;
        completed?.Invoke();
    }

    /// <summary>The game says that the step is over which it has shown itself.</summary>
    public void ResumeGenericFTUEFlow() => MoveToNextStep();

    public void SetFTUECompleted(string ftueName)
    {
        PlayerManager.Instance.SetFTUECompleted(ftueName);
        activeFTUEid = activeFTUEStep = null;
        CvTrackManager.Instance.LogMilestone(ftueName + "_complete", "");
    }

    /// <summary>Ends the tutorial without counting it as seen; it can begin again later.</summary>
    public void AbortFTUE()
    {
        activeFTUEid = activeFTUEStep = null;
        ftueCompleteCallback = null;
        EndStep();
    }

    public void SetFTUECallback(Action? callback) => ftueCompleteCallback = callback;

    /// <summary>Who shows a custom step, named by its button or area.</summary>
    public void SetOnShowCustomFTUEStep(string ftueName, string stepName, Action<int, FTUEFlowStep> handler)
    {
        if (CheckFTUECompleted(ftueName) || !ftues.TryGetValue(ftueName, out var flow)) return;
        var found = flow.Steps
            .FirstOrDefault(step => step.areaToHighlight == stepName || step.actionButton == stepName);
        if (found != null) found.onShowCustomFTUEStep = handler;
    }

    /// <summary>A screen or popup has come up.</summary>
    public void OnViewDoneLoading(string currentScreenId)
    {
        if (activeFTUEid != null)
        {
            if (currentScreenId == "gameAlreadyDeleted") AbortFTUE();
            return;
        }
        foreach (var (id, flow) in ftues)
            if (flow.StartingView == currentScreenId)
                ShowFTUE(id);
    }

    /// <summary>Players who were there before the tutorials are not taught what they know.</summary>
    void OnOVRAExperimentLoaded(ExperimentVariables variables)
    {
        if (OvraManager.GetExperimentVariantAsInt(variables.Variant) >= 1
            && SessionManager.Instance.InstallTimeSeconds >= variables.Number("ftueStartTimestamp", 0L))
            IsFTUEOVRAActive = true;
    }
}
