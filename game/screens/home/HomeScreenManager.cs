namespace Pictaro.Screens;

/// <summary>
/// What the home screen offers and in which order, as the experiments have it. Until they do, nothing.
/// </summary>
public sealed class HomeScreenManager
{
    public static HomeScreenManager Instance => Game.Get<HomeScreenManager>();

    /// <summary>Called whenever the home screen opens.</summary>
    public Action? OnHomeScreenLoaded { get; set; }

    /// <summary>Called when the events may have news, or none any more.</summary>
    public Action? OnIndicatorChange { get; set; }

    /// <summary>The card that is in front at first.</summary>
    public string CarouselDefaultCard { get; private set; } = "";
    public IReadOnlyList<string> CarouselSortOrder { get; private set; } = [];

    /// <summary>A part of the list is shown only when both name it.</summary>
    public IReadOnlyList<string> TurnsListElements { get; private set; } = [];
    public IReadOnlyList<string> TurnsListSortOrder { get; private set; } = [];

    /// <summary>The most games that a player may have.</summary>
    public int MaxActiveGamesCap { get; private set; }
    public int GameExpiry { get; private set; }

    /// <summary>Days between two nudges in a game.</summary>
    public int NudgeNumDays { get; private set; }

    public void Initialize()
    {
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_CAROUSEL, OnOVRAPXCarouselExperimentLoaded);
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_TURNSLIST, OnOVRAPXTurnsListExperimentLoaded);
    }

    void OnOVRAPXCarouselExperimentLoaded(JsonObject variables)
    {
        CarouselDefaultCard = Utils.GetStringOrDefault(variables, "carouselDefaultCard");
        CarouselSortOrder = Names(variables, "carouselSortOrder");
    }

    void OnOVRAPXTurnsListExperimentLoaded(JsonObject variables)
    {
        TurnsListElements = Names(variables, "turnsListElements");
        TurnsListSortOrder = Names(variables, "turnsListSortOrder");
        MaxActiveGamesCap = Utils.GetIntOrDefault(variables, "maxActiveGamesCap");
        GameExpiry = Utils.GetIntOrDefault(variables, "gameExpiry");
        NudgeNumDays = Utils.GetIntOrDefault(variables, "nudgeNumDays");
    }

    static string[] Names(JsonObject variables, string key) =>
        variables.ContainsKey(key) ? Utils.GetStringOrDefault(variables, key).Split(',') : [];
}
