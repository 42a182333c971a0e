/*
 * Shows one player's profile and answers its buttons. The state makes a controller from the
 * context's model and the view; the controller hooks up the buttons, has the view fill itself from
 * the model, and updates the way to a game whenever somebody is blocked or unblocked. A new name
 * goes into the model first and then to the view.
 */
namespace Pictaro.Screens;

public sealed class ProfileContext : GameStateContextBase
{
    public required ProfileModel Model { get; init; }
}

public sealed class GameStateProfile : GameState<ProfileContext, ProfileScreen, ProfileController>
{
    protected override ProfileController Control(ProfileScreen view) => new(Context.Model, view);
}

public sealed class ProfileModel : ModelBase
{
    public required ProfileData ProfileData { get; init; }

    /// <summary>The drawing that is being guessed. It goes along with a report.</summary>
    public BlobId? CurrentDrawing { get; init; }

    /// <summary>The page of the home screen to go back to.</summary>
    public SCREEN_TYPE ScreenType { get; init; }

    /// <summary>Where the list of badges and frames opens.</summary>
    public bool HasFramesToShow { get; init; }
    public bool HasBadgeCategoryToShow { get; init; }
    public BadgeType BadgeTypeToShow { get; init; }
    public string BadgeCategory { get; init; } = "";
}

public sealed class ProfileController : BaseController<ProfileModel, ProfileScreen>
{
    public ProfileController(ProfileModel model, ProfileScreen view) : base(model, view)
    {
        view.Back.OnPointerUpEvent.AddListener(OnBackButtonClicked);
        view.settingsButton.OnPointerUpEvent.AddListener(GameStateManager.GoToSettingScreen);
        view.StartGame.OnPointerUpEvent.AddListener(CreateNewGame);
        view.Init(model, OnEditButtonClicked);
        CvTrackManager.Instance.LogCounter(Stats.Settings, 1, "profile", "view");
        view.InitializeAdSection();
        FriendManager.Instance.OnPlayerBlockedOrUnBlocked += ShowWayToGame;
    }

    protected override void Dispose(bool disposing)
    {
        // Undoes the subscription made in the constructor. Without this the shared FriendManager
        // would keep the controller alive and go on calling the view of a closed page.
        FriendManager.Instance.OnPlayerBlockedOrUnBlocked -= ShowWayToGame;
        base.Dispose(disposing);
    }

    void ShowWayToGame() => view.ShowWayToGame(model.ProfileData);

    void CreateNewGame()
    {
        var profile = model.ProfileData;
        GameManager.Instance.CreateNewGame(profile.PlayerID, BasicStatsMenu.NameOf(profile), nameof(GameSource.SEARCH));
    }

    void OnEditButtonClicked() => _ = EditUsernamePopup.Ask(UpdatePlayerDetails);

    /// <summary>
    /// Runs when the popup answers, which may be after the page has gone: the model takes the name
    /// in any case, the view only while the controller is not disposed.
    /// </summary>
    void UpdatePlayerDetails(string name)
    {
        model.ProfileData.SelfGameStatsData.PlayerName = name;
        if (!disposed) view.UpdatePlayerName();
        CvTrackManager.Instance.LogCounter(Stats.Settings, 1, "player_name", "edit");
    }

    void OnBackButtonClicked()
    {
        // NONE names no page, so the current state is popped; any other value is gone back to by
        // name.
        if (model.ScreenType == SCREEN_TYPE.NONE) GameStateManager.Instance.Pop();
        else GameStateManager.GoBackTo(model.ScreenType);
    }
}
