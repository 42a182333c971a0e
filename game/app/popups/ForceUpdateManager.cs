namespace Pictaro.App;

/// <summary>Keeps those out of the game whose version is too old to play with others.</summary>
public static class ForceUpdateManager
{
    const string ForceUpdateVariable = "ForceUpdateVersion";

    /// <summary>True when the way home is closed. Then the player is told, each time.</summary>
    public static bool CheckForForceUpgrade() =>
        OnExpLoaded(OvraManager.Instance.GetExperimentResult(OVRAExperimentName.NEW_PX_FORCE_UPDATE));

    public static bool OnExpLoaded(OVRAAssignmentResult? result)
    {
        if (!AsksForNewerVersion(result)) return false;
        if (!PopupManager.Instance.IsPopUpActive("force_update")) PopupManager.Instance.Show("force_update");
        return true;
    }

    static bool AsksForNewerVersion(OVRAAssignmentResult? result) =>
        result != null && OvraManager.GetExperimentVariantAsInt(result.Variant) >= 1
        && GameConstants.CurrentAppVersion < new ExperimentVariables(result.Variables).Number(ForceUpdateVariable, 0);
}
