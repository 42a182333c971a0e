/*
 * Keeps the current recommendation settings as five immutable records: one for the feature as a
 * whole, one of thresholds for player profiles and one for each place. LoadOVRAData hands the
 * experiments a callback for each, which parses the variables on top of the present record and
 * puts the result in its place. Other code reads through the flat properties, so it sees a new
 * record from its next read on, while a record it has already taken hold of stays unchanged.
 */
namespace Pictaro.Opponents;

/// <summary>
/// Where players are recommended, how many, and by which rules. All is off until the experiments say otherwise.
/// </summary>
public sealed class OvraMatchMakingManager
{
    MatchMakingMasterData master = new();
    MatchMakingPlayerProfileData profile = new();

    public static OvraMatchMakingManager Instance => Game.Get<OvraMatchMakingManager>();

    public MatchMakingSurface MatchMakingCarousel { get; private set; } = new();
    public MatchMakingSurface MatchMakingTurnsList { get; private set; } = new();
    public MatchMakingSurface MatchMakingFriendsTab { get; private set; } = new();

    public bool MMMasterDataRecoFeatureEnabled => master.RecoFeatureEnabled;
    /// <summary>
    /// In seconds. PlayerRecommendationManager waits this long after the experiments have loaded
    /// before it excludes the players shown so far; it removes nobody from the set of recent ones.
    /// </summary>
    public long MMMasterDataRecentRecommendRemoveInterval => master.RecentRecommendRemoveInterval;

    public int MMPlayerProfileRecentlyActiveTime => profile.RecentlyActiveTime;
    public float MMPlayerProfileHighRandomAcceptanceRate => profile.HighRandomAcceptanceRate;
    public int MMPlayerProfileFastResponseTime => profile.FastResponseTime;
    public int MMPlayerProfileOnlineTimeInterval => profile.OnlineTimeInterval;
    public float MMPlayerProfileEasyPickerScore => profile.EasyPickerScore;
    public float MMPlayerProfileMediumPickerScore => profile.MediumPickerScore;
    public float MMPlayerProfileHardPickerScore => profile.HardPickerScore;
    public float MMPlayerProfileSpecialPickerScore => profile.SpecialPickerScore;
    public float MMPlayerProfileGoodDrawerScore => profile.GoodDrawerScore;
    public float MMPlayerProfileGoodGuesserScore => profile.GoodGuesserScore;
    /// <summary>
    /// Counts to both sides: at level 12 a range of 3 asks for levels 9 to 15.
    /// </summary>
    public int MMPlayerProfileSimilarLevelRange => profile.SimilarLevelRange;
    public int MMPlayerProfileHighDrawingCount => profile.HighDrawingCount;

    public bool MMCarouselRecoFeatureEnabled => MatchMakingCarousel.RecoFeatureEnabled;
    public int MMCarouselMaxRecommended => MatchMakingCarousel.MaxRecommended;
    public int MMCarouselMinRecommended => MatchMakingCarousel.MinRecommended;
    /// <summary>
    /// The order matters: searches start in it. The label is written on the card that all places
    /// share, so the place that first asks for a rule in a round decides its text.
    /// </summary>
    public IReadOnlyList<(string Rule, string Label)> MMCarouselAllowedLabels => MatchMakingCarousel.AllowedLabels;
    public int MMCarouselRecommendRefreshTime => MatchMakingCarousel.RecommendRefreshTime;

    public bool MMTurnsListRecoFeatureEnabled => MatchMakingTurnsList.RecoFeatureEnabled;
    public int MMTurnsListMaxRecommended => MatchMakingTurnsList.MaxRecommended;
    public int MMTurnsListMinRecommended => MatchMakingTurnsList.MinRecommended;
    public IReadOnlyList<(string Rule, string Label)> MMTurnsListAllowedLabels => MatchMakingTurnsList.AllowedLabels;
    public int MMTurnsListRecommendRefreshTime => MatchMakingTurnsList.RecommendRefreshTime;

    public bool MMFriendsTabRecoFeatureEnabled => MatchMakingFriendsTab.RecoFeatureEnabled;
    public int MMFriendsTabMaxRecommended => MatchMakingFriendsTab.MaxRecommended;
    public int MMFriendsTabMinRecommended => MatchMakingFriendsTab.MinRecommended;
    public IReadOnlyList<(string Rule, string Label)> MMFriendsTabAllowedLabels => MatchMakingFriendsTab.AllowedLabels;
    public int MMFriendsTabRecommendRefreshTime => MatchMakingFriendsTab.RecommendRefreshTime;

    public void Initialize() => LoadOVRAData();

    /// <summary>
    /// Parsing starts from the present record, so values build up. If the carousel has a maximum of
    /// 10 and the next variables hold only "minRecommended" 2, it ends with 10 and 2; empty
    /// variables put it back to 0 and off.
    /// </summary>
    public void LoadOVRAData()
    {
        var experiments = OvraManager.Instance;
        // The lambda reads the field when it runs, not when it is handed over, so a later run
        // starts from what an earlier one has stored.
        experiments.UseVariables(OVRAExperimentName.NEW_PX_MATCHMAKING_MASTER,
            variables => master = master.ParseFromOVRA(variables));
        experiments.UseVariables(OVRAExperimentName.NEW_PX_MATCHMAKING_PLAYERPROFILE,
            variables => profile = profile.ParseFromOVRA(variables));
        experiments.UseVariables(OVRAExperimentName.NEW_PX_MATCHMAKING_CAROUSEL,
            variables => MatchMakingCarousel = MatchMakingCarousel.ParseFromOVRA(variables),
            "Match Making Carousel Params Exception ");
        experiments.UseVariables(OVRAExperimentName.NEW_PX_MATCHMAKING_TURNS_LIST,
            variables => MatchMakingTurnsList = MatchMakingTurnsList.ParseFromOVRA(variables),
            "Match Making Turns List Exception ");
        experiments.UseVariables(OVRAExperimentName.NEW_PX_MATCHMAKING_FRIENDS_TAB,
            variables => MatchMakingFriendsTab = MatchMakingFriendsTab.ParseFromOVRA(variables),
            "Match Making Friends Tab Params Exception ");
    }
}
