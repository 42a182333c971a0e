/*
 * Lists the badges and frames of one player under rows of tabs for section, type and category.
 * Build lays out the empty menu; Init must follow with a profile before there is anything to see.
 * Each choice changes one of the shared fields (badgeTypeSelected, category, areFramesChosen) and
 * ends in ShowItems, which destroys the items and builds them again from those fields. The items
 * handle their own clicks, and a timer keeps the expiry text up to date every second.
 */
namespace Pictaro.Economy;

/// <summary>What a player has collected, on his profile: badges by type and category, and frames by type.</summary>
public sealed class ProfileBadgesAndFramesListingMenu : Component
{
    const float Inner = 968, StripHeight = 88;

    SceneObject sectionSwitch = null!, types = null!, categories = null!, items = null!, info = null!;
    Choice badgeButton = null!, frameButton = null!;
    TextGraphic title = null!, expiryTimer = null!;
    Portrait? playerPic;
    long playerId;
    BadgeType badgeTypeSelected;
    /// <summary>
    /// Follows badgeTypeSelected: ShowItems sets it together with the frames, and the expiry timer
    /// reads it between clicks.
    /// </summary>
    FrameType currentFrameType;
    string category = "";
    bool areFramesChosen;

    static BadgeManager Badges => BadgeManager.Instance;
    static FrameManager Frames => FrameManager.Instance;

    /// <summary>
    /// A type without badge categories has only frames to show, so this decides both whether the
    /// section switch appears and what ShowItems lists.
    /// </summary>
    bool HasCategories => Badges.GetBadgeCategoriesInfo(badgeTypeSelected).Count > 0;

    /// <summary>For a column; it is as high as it has to be.</summary>
    public static ProfileBadgesAndFramesListingMenu Build(INode parent)
    {
        var menu = parent.Column("BadgesAndFrames").Object.Add<ProfileBadgesAndFramesListingMenu>();
        var strip = menu.ChoiceStrip("Sections");
        menu.sectionSwitch = strip.Object;
        menu.badgeButton = strip.AddChoice("Badges", T("Badges"), "icon-badge", menu.OnBadgeButtonClick);
        menu.frameButton = strip.AddChoice("Frames", T("Frames"), "icon-frame", menu.OnFrameButtonClick);

        var card = menu.Column("Card", 14, new(20, 20, 20, 32 + Theme.MediumEdge));
        card.Object.Add<Block>().Radius = Theme.CardRadius;
        menu.types = card.Shares("Types", StripHeight, 10).Object;
        menu.categories = card.Shares("Categories", StripHeight, 8).Object;
        var heading = card.Group("Heading").Sized(Inner, 96);
        menu.title = heading.Text("Title", "", TextSize.Head, align: Alignment.MiddleLeft).At(12, 4, 440, 88);
        menu.expiryTimer = heading.Label("Expiry", "", align: Alignment.MiddleRight).At(460, 4, 496, 88);
        menu.expiryTimer.Object.EverySecond(menu.RefreshFrameExpiryTimer);
        menu.info = heading.IconButton("Info", "icon-info", Tone.Pale, true, OnInfoCtaClick)
            .Pin(Alignment.MiddleRight).Object;
        menu.items = card.Group("Items").Sized(Inner, 0);
        return menu;
    }

    /// <param name="playerPic">What the player puts on flies there.</param>
    public void Init(
        ProfileData? profileData, bool hasFramesToShow, bool hasBadgeCategoryToShow, BadgeType badgeTypeToShow,
        string badgeCategoryToShow, Portrait? playerPic)
    {
        // Without a profile the menu stays as it was, with no tabs added and nothing counted.
        if (profileData == null) return;
        playerId = profileData.PlayerID;
        this.playerPic = playerPic;
        // These two fields have to be set before the calls below: AddTypes marks the tab of the
        // selected type, and ShowType ends in ShowItems, which reads the section.
        areFramesChosen = hasFramesToShow;
        badgeTypeSelected = hasBadgeCategoryToShow ? badgeTypeToShow : BadgeType.ART_BOOK;
        AddTypes();
        ShowType(badgeTypeSelected, hasBadgeCategoryToShow ? badgeCategoryToShow : "");
        (hasFramesToShow ? frameButton : badgeButton).ShowAsChosen();
        CountSection();
    }

    public void OnBadgeButtonClick() => ChooseSection(frames: false);

    public void OnFrameButtonClick() => ChooseSection(frames: true);

    public void OnClickBadgeType(BadgeType badgeType)
    {
        ShowType(badgeType, "");
        Count("profilesection", "badges", "click");
    }

    static void OnInfoCtaClick()
    {
        // The callback counts the closing of the help, while its view is counted once Show has
        // returned.
        PopupManager.Instance.Show("badges_and_frames", null, (_, _) => Count("profilesection", "help", "close"));
        Count("profilesection", "help", "view");
    }

    static void Count(string realm, string sector, string clazz) =>
        CvTrackManager.Instance.LogCounter("artmastery", 1, realm, sector, clazz);

    /// <summary>Events only for whoever has a frame of theirs.</summary>
    void AddTypes()
    {
        types.DestroyChildren();
        foreach (var type in Enum.GetValues<BadgeType>())
        {
            if (type != BadgeType.ART_BOOK && Frames.GetFrameIconsByBadgeType(type, playerId).Frames.Count == 0)
                continue;
            // Its frames are found under the name by which the player knows the mode.
            var name = type == BadgeType.SOLO_MODE ? T("Solo_Mode_Name") : Badges.GetBadgeTypeName(type);
            var tab = types.AddChoice($"{type}", name, "coin", () => OnClickBadgeType(type));
            tab.Icon!.Sprite = Badges.GetBadgeTypeIcon(type);
            if (type == badgeTypeSelected) tab.ShowAsChosen();
        }
        // One alone would look like a way into the art book.
        types.Active = types.Children.Count > 1;
    }

    /// <summary>
    /// An empty wish stands for the first category of the type. The category tabs are rebuilt, for
    /// each type has its own.
    /// </summary>
    void ShowType(BadgeType type, string wished)
    {
        badgeTypeSelected = type;
        var chosen = wished == "" ? Badges.GetFirstCategoryForBadgeType(type) : wished;
        categories.DestroyChildren();
        foreach (var name in Badges.GetBadgeCategoriesInfo(type).Select(entry => entry.CategoryName))
        {
            var tab = categories.AddChoice(name, "", "coin", () => ShowCategory(name));
            tab.Icon!.Sized(68, 68).Sprite = UIManager.Instance.GetSprite(name + "_icon");
            if (name == chosen) tab.ShowAsChosen();
        }
        // The switch is hidden where there are no badges to switch to. areFramesChosen is left
        // alone, so a later type with badges opens in the section that was chosen last.
        sectionSwitch.Active = HasCategories;
        info.Active = type == BadgeType.ART_BOOK;
        ShowCategory(chosen);
    }

    /// <summary>
    /// Runs for a click on a category and at the end of ShowType, so the category that a type opens
    /// with is counted too. ShowType calls it even for a type without categories, since this is
    /// what redraws the items.
    /// </summary>
    void ShowCategory(string name)
    {
        category = name;
        ShowItems();
        if (badgeTypeSelected == BadgeType.ART_BOOK) Count("badges_tab", name, "click");
    }

    void ChooseSection(bool frames)
    {
        areFramesChosen = frames;
        ShowItems();
        CountSection();
    }

    void CountSection()
    {
        if (badgeTypeSelected == BadgeType.ART_BOOK)
            Count("profilesection", areFramesChosen ? "frames" : "badges", "click");
    }

    void ShowItems()
    {
        // Frames also appear when badges are chosen but the type has none. The line after this one
        // has to come before the timer is refreshed, which reads currentFrameType.
        var showsFrames = areFramesChosen || !HasCategories;
        (currentFrameType, var frames) = Frames.GetFrameIconsByBadgeType(badgeTypeSelected, playerId);
        categories.Active = !showsFrames;
        // The timer is for frame types that have an entry in the length mapping; for others it is
        // hidden, though its text may still be refreshed.
        expiryTimer.Object.Active =
            showsFrames && FrameManager.frameIconsActiveLengthMapping.ContainsKey(currentFrameType);
        RefreshFrameExpiryTimer();
        // Only the type is put in lower case, not the category: ART_BOOK with the category "Birds"
        // gives the key "art_book_Birds".
        title.Text = showsFrames ? T("Frames") : T($"{badgeTypeSelected}_".ToLowerInvariant() + category);
        items.DestroyChildren();
        if (showsFrames) AddFrames(frames);
        else AddBadges();
        // The first item stands for the height of all. Five frames of 276 in four columns take two
        // rows, so 552; without items the height is 0.
        items.Sized(Inner, items.Children.Select(item => item.Box.Height).FirstOrDefault() * Rows(showsFrames ? 4 : 3));
    }

    void AddBadges()
    {
        // A category that the map lacks shows an empty list. Icons without a sprite are filtered
        // out before they are numbered, so they leave no gap in the grid or in the numbers on
        // locked badges.
        var icons = Badges.GetBadgeDisplayByBadgeType(badgeTypeSelected).GetValueOrDefault(category) ?? [];
        foreach (var (index, icon) in icons.Where(HasSprite).Index())
            Place(BadgeMenuItem.Build(items, badgeTypeSelected, category, icon, playerId, index, playerPic), index, 3);
    }

    void AddFrames(List<FrameIcon> frames)
    {
        // A frame that was won in two weeks is listed once.
        foreach (var (index, icon) in frames.Select(frame => frame.Icon).Distinct().Where(HasSprite).Index())
            Place(FrameMenuItem.Build(items, currentFrameType, icon, playerId, playerPic), index, 4);
    }

    /// <summary>
    /// Rounds up in whole numbers: 5 items in 4 columns give (5 + 3) / 4 = 2 rows, and none give 3
    /// / 4 = 0.
    /// </summary>
    int Rows(int columns) => (items.Children.Count + columns - 1) / columns;

    /// <summary>
    /// The remainder picks the column and the whole division the row. Index 5 in four columns is
    /// column 1, row 1: 242 from the left and one item height down, with a width of 968 / 4 = 242.
    /// </summary>
    static void Place(WearableItem item, int index, int columns) =>
        item.At(index % columns * Inner / columns, index / columns * item.Box.Height, Inner / columns);

    static bool HasSprite(string icon) => UIManager.Instance.GetSprite(icon) != null;

    /// <summary>
    /// Called every second and by ShowItems. The last frame of the list sets the time; with an
    /// empty list the text stays as it was.
    /// </summary>
    void RefreshFrameExpiryTimer()
    {
        if (Frames.GetFrameIconsOfFrameType(currentFrameType, playerId) is [.., var last])
            expiryTimer.Text = T("profile_frames_expiry", last.GetTimeLeftForFrameExpiryAsString());
    }
}
