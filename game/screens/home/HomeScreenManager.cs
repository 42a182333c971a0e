namespace Pictaro.Screens;

/// <summary>What the home screen offers and in which order. The experiments can change it.</summary>
public sealed class HomeScreenManager
{
    static readonly string[] everything =
        ["Activeturns", "Inactiveturns", "Recommendation", "Matchme", "Referral", "Facebook"];

    public static HomeScreenManager Instance => Game.Get<HomeScreenManager>();

    /// <summary>Called whenever the home screen opens.</summary>
    public Action? OnHomeScreenLoaded { get; set; }

    /// <summary>Called when the events may have news, or none any more.</summary>
    public Action? OnIndicatorChange { get; set; }

    /// <summary>The card that is in front at first.</summary>
    public string CarouselDefaultCard { get; private set; } = "Matchme";
    public IReadOnlyList<string> CarouselSortOrder { get; private set; } =
        ["Referral", "Matchme", "Recommendation", "Facebook", "Event"];

    /// <summary>A part of the list is shown only when both name it.</summary>
    public IReadOnlyList<string> TurnsListElements { get; private set; } = everything;
    public IReadOnlyList<string> TurnsListSortOrder { get; private set; } = everything;

    /// <summary>The most games that a player may have.</summary>
    public int MaxActiveGamesCap { get; private set; } = 50;
    public int GameExpiry { get; private set; }

    /// <summary>Days between two nudges in a game.</summary>
    public int NudgeNumDays { get; private set; } = 1;

    public void Initialize()
    {
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_CAROUSEL, variables =>
        {
            CarouselDefaultCard = variables.Text("carouselDefaultCard") ?? CarouselDefaultCard;
            CarouselSortOrder = variables.Names("carouselSortOrder", CarouselSortOrder);
        });
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_TURNSLIST, variables =>
        {
            TurnsListElements = variables.Names("turnsListElements", TurnsListElements);
            TurnsListSortOrder = variables.Names("turnsListSortOrder", TurnsListSortOrder);
            MaxActiveGamesCap = variables.Number("maxActiveGamesCap", MaxActiveGamesCap, least: 1);
            GameExpiry = variables.Number("gameExpiry", GameExpiry);
            NudgeNumDays = variables.Number("nudgeNumDays", NudgeNumDays);
        });
    }
}
