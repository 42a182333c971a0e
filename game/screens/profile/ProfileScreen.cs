namespace Pictaro.Screens;

/// <summary>One player: the own profile with the way to the settings, or another's with the way to a game.</summary>
public sealed class ProfileScreen : Screen
{
    const float Top = 164, RoomForButton = 200;

    ProfileMenu profileMenu = null!;
    Toast toast = null!;

    public PushButton Back { get; private set; } = null!;
    public PushButton settingsButton { get; private set; } = null!;
    public PushButton StartGame { get; private set; } = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("ProfileScreen");
        var view = screen.Add<ProfileScreen>();
        view.id = "profile_screen";
        screen.Panel("Ground", Theme.Ground, 0);
        view.profileMenu = ProfileMenu.Build(screen).Fill(0, Top, 0, 0);
        view.Back = screen.BackTitleBar(T("Profile"), () => { });
        view.settingsButton = screen.IconButton("Settings", "icon-settings").At(932, 28);
        view.StartGame = screen.Button("StartGame", "", Tone.Cobalt).Sized(PlayerCard.Width, null)
            .Pin(Alignment.LowerCenter, 0, -Theme.Margin);
        view.toast = screen.Toast("Toast");
        return screen;
    }

    public void Init(ProfileModel model, QuickAction edit)
    {
        settingsButton.Object.Active = model.ProfileData.IsSelf;
        ShowWayToGame(model.ProfileData);
        NameWayToGame();
        StartGame.Object.EverySecond(NameWayToGame);
        profileMenu.Init(model, edit, toast);

        // Nobody has two games with one player.
        void NameWayToGame() => StartGame.Text = GameListManager.Instance.IsGameExists(model.ProfileData.PlayerID)
            ? T("PlayButton_Play") : T("Start_Game");
    }

    /// <summary>There is none while one of the two blocks the other.</summary>
    public void ShowWayToGame(ProfileData profile)
    {
        var canStart = StartGame.Object.Active = !profile.IsSelf && !GameStateManager.Instance.IsInTurn
            && !FriendManager.Instance.IsFriendBlocked(profile.PlayerID);
        profileMenu.Fill(0, Top, 0, canStart ? RoomForButton : 0);
    }

    public override void Show(Action? opened, bool back, bool immediate)
    {
        base.Show(opened, back, immediate);
        // The player may have connected or disconnected in the settings.
        profileMenu.BasicStats?.Refresh();
        DelayRoutineManager.Instance.DoAfterDelay(0.2f, () => PopupManager.Instance.CloseActivePopup("next_players"));
    }

    public void UpdatePlayerName()
    {
        toast.Tell(T("User_Name_Edit_Success"));
        profileMenu.BasicStats?.Refresh();
    }
}

/// <summary>The panels of a profile below each other, and a spinner until the player's figures are known.</summary>
public sealed class ProfileMenu : Component
{
    readonly PlayerProfileManager profiles = PlayerProfileManager.Instance;
    ScrollList list = null!;
    SceneObject loadingIndicator = null!;
    Action<long>? onPlayerProfileFetched;

    public BasicStatsMenu? BasicStats { get; private set; }

    public static ProfileMenu Build(INode parent)
    {
        var menu = parent.Group("ProfileMenu").Add<ProfileMenu>();
        menu.list = menu.List("Scroll", 36);
        menu.loadingIndicator = menu.Spinner().Pin(Alignment.MiddleCenter).Object;
        return menu;
    }

    public void Init(ProfileModel model, QuickAction edit, Toast toast)
    {
        var profile = model.ProfileData;
        if (profile.IsSelf || profile.OpponentGameStatsData != null)
        {
            PopulateProfileMenu(model, edit, toast);
            return;
        }
        profiles.PlayerProfileFetched += onPlayerProfileFetched = playerId =>
        {
            // What was asked for before the game began anew may come first, and is not for this page.
            if (playerId == profile.PlayerID && profile.OpponentGameStatsData != null && BasicStats == null)
                PopulateProfileMenu(model, edit, toast);
        };
    }

    protected override void Destroyed() => profiles.PlayerProfileFetched -= onPlayerProfileFetched;

    void PopulateProfileMenu(ProfileModel model, QuickAction edit, Toast toast)
    {
        using var building = Scene.Build();
        loadingIndicator.Active = false;
        var profile = model.ProfileData;
        BasicStats = BasicStatsMenu.Build(list, profile, edit, toast);
        if (profile.IsSelf) SelfGameStatsMenu.Build(list, profile.SelfGameStatsData);
        else OpponentGameStatsCompareMenu.Build(list, profile, model.CurrentDrawing);
        if (!HasListing(profile)) return;
        ProfileBadgesAndFramesListingMenu.Build(list).Init(profile, model.HasFramesToShow, model.HasBadgeCategoryToShow,
            model.BadgeTypeToShow, model.BadgeCategory, BasicStats.Portrait);
    }

    /// <summary>Until the art book opens for the player, he sees only the badges that others have won.</summary>
    static bool HasListing(ProfileData profile)
    {
        var isOpen = ArtBookManager.Instance.IsFeatureEnabled;
        if (profile.IsSelf) return isOpen;
        return FinderManager.Instance.GetPlayerDetails(profile.PlayerID) is { } document
            && (isOpen || BadgeManager.Instance.GetRefreshedBadgeIcons(document.AllBadgeIconsAchieved).Count > 0);
    }
}
