/*
 * Switches a page of the home screen between three states that share its space: a teaser, the list
 * of categories and the details of one category. Build creates all three once. A click on the tab
 * then picks the teaser or the list and fills it from ArtBookManager, so what is shown is as fresh
 * as the last click. A tile leads to the details through OpenDetailedView, and closing them leads
 * back to the list through OnCloseDetailView. Show does the switching for each of these paths.
 */
using static Pictaro.Economy.ArtBookBlocks;

namespace Pictaro.Economy;

/// <summary>The art book as a page of the home screen: all categories, or the ladder of one.</summary>
public sealed class ArtBookTabPage : TabPage
{
    /// <summary>
    /// Two columns of Half with one Gap between them fill PageParts.Width exactly; the buttons and
    /// the tiles both rely on it.
    /// </summary>
    const float Top = 172, Gap = 14, Half = (PageParts.Width - Gap) / 2, TileHeight = 212;

    readonly FriendManager friends = FriendManager.Instance;
    /// <summary>
    /// These are set by Build and its helpers, not by a constructor, so the page must come from
    /// Build before anything here is used.
    /// </summary>
    SceneObject LockedState = null!, UnlockedState = null!;
    ArtBookCategoryDetailView CategoryDetailsState = null!;
    ScrollList categories = null!;
    Portrait nextFrame = null!;
    TextGraphic FramesHeading = null!, FramesInfoMessage = null!, unlockInfoMessage = null!;

    static ArtBookManager ArtBook => ArtBookManager.Instance;

    public static ArtBookTabPage Build(SceneObject parent)
    {
        var page = parent.Group("ArtBook").Add<ArtBookTabPage>();
        GameMetaTopBar.Build(page);
        page.BuildTeaser();
        page.BuildList();
        page.CategoryDetailsState =
            ArtBookCategoryDetailView.Build(page.Group("Details").Fill(0, Top), page.OnCloseDetailView);
        return page;
    }

    /// <summary>
    /// An unknown id leaves the page in the state it was in. The details are made active before
    /// Init fills them.
    /// </summary>
    public void OpenDetailedView(int categoryId)
    {
        if (ArtBook.GetCategoryById(categoryId) is not { } category) return;
        Show(CategoryDetailsState.Object);
        CategoryDetailsState.Init(category);
    }

    protected internal override void onTabButtonClicked()
    {
        CvTrackManager.Instance.LogCounter("navigate", 1, "artbook", "view");
        Show(ArtBook.IsFeatureEnabled ? UnlockedState : LockedState);
        if (ArtBook.IsFeatureEnabled) PopulateArtBook();
        else if (ArtBook.IsInHoldoutOrControl || SessionManager.ServerTime < ArtBook.UnlockTimestamp)
            unlockInfoMessage.Text = T("art_book_teaser_coming_soon");
        else unlockInfoMessage.Text = T("art_book_teaser_unlock_message", ArtBook.UnlockLevel);
    }

    /// <summary>
    /// Listens only while the page is enabled; OnDisabled takes the same handler off again, so
    /// enabling it repeatedly does not add up to several calls per picture.
    /// </summary>
    protected override void OnEnabled() => friends.OnFacebookPicDownloaded += ShowInNextFrame;

    protected override void OnDisabled() => friends.OnFacebookPicDownloaded -= ShowInNextFrame;

    /// <summary>A game that starts again by itself comes back to this page before it has fetched the picture.</summary>
    void ShowInNextFrame(long player)
    {
        // The event also comes for pictures of other players, which do not belong in this header.
        if (player == LambdaService.PlayerId) nextFrame.Show(friends.GetProfilePic(player));
    }

    void BuildTeaser()
    {
        var teaser = this.Column("Teaser").Sized(840, null).Hug(height: true).Pin(Alignment.MiddleCenter, 0, 60);
        LockedState = teaser.Object;
        teaser.Image("Picture", "tab-art-book", 340, 340);
        teaser.Text("Title", T("art_book"), TextSize.Display);
        // Left empty here, as the text depends on the state at the time of the click on the tab.
        unlockInfoMessage = teaser.Paragraph("Unlock", "", TextSize.Head);
        teaser.Paragraph("Text", T("artbook_feature_info_text"), color: Theme.Soft);
    }

    void BuildList()
    {
        UnlockedState = this.Group("Overview").Fill(0, Top);
        var header = UnlockedState.Panel("ArtBookHeader", Theme.WaitingCard, Theme.CardRadius)
            .At(Theme.Margin, 8, PageParts.Width, 152);
        nextFrame = header.Portrait("NextFrame", 120).At(18, 16);
        FramesHeading = header.Text("Heading", "", TextSize.Head, align: Alignment.MiddleLeft).At(162, 24, 700, 56);
        FramesInfoMessage = header.Label("Line", "", align: Alignment.MiddleLeft).At(162, 84, 700, 42);
        header.IconButton("Info", "icon-info", clicked: OnInfoClick).Pin(Alignment.MiddleRight, -20);
        UnlockedState.Button("MyBadges", T("My_Badges"), Tone.White, ButtonSize.Medium, "icon-badge", OnBadgesClick)
            .At(Theme.Margin, 178, Half);
        UnlockedState.Button("MyFrames", T("My_Frames"), Tone.White, ButtonSize.Medium, "icon-frame", OnFramesClick)
            .At(Theme.Margin + Half + Gap, 178, Half);
        UnlockedState.Text("Title", T("Categories"), TextSize.Head, align: Alignment.MiddleLeft)
            .At(Theme.Margin, 316, PageParts.Width, 60);
        // The list starts below the title and fills the rest of the state; its rows come from
        // PopulateArtBook.
        categories = UnlockedState.List("ArtBookCategories").Fill(0, 376, 0, 6);
        // What the tutorial shows of the list, which reaches down behind the tab bar.
        UnlockedState.Group("FirstCategories").At(Theme.Margin, 390, PageParts.Width, TileHeight);
    }

    /// <summary>
    /// Fills the header and rebuilds the rows from the present state of the categories. It needs
    /// what BuildList has created.
    /// </summary>
    void PopulateArtBook()
    {
        var completed = ArtBook.GetNumberOfCategoriesCompleted();
        var toNext = ArtBook.GetNumCategoriesToNextFrame();
        FramesHeading.Text = T("art_book_categories_completed", completed, ArtBook.ArtBookCategoryList.Count);
        FramesInfoMessage.Text = toNext < 1
            ? T("art_book_frame_all_earned")
            : T("art_book_frame_earn_info", toNext, Counted("category", toNext));
        var frames = ArtBook.GetFrameIconsOfArtBook(LambdaService.PlayerId);
        // Takes the first frame that is not valid, which is how a frame still to be earned is
        // listed. With none left it shows the last one, and with no frames at all a plain one.
        nextFrame.FrameName = (frames.Find(frame => !frame.IsValid) ?? frames.LastOrDefault())?.Icon
            ?? "frame-plain-white";
        ShowInNextFrame(LambdaService.PlayerId);

        // The rows of the last click go first, or the list would grow with each visit.
        categories.Content.DestroyChildren();
        // False sorts before true, so open categories come first, and the sort is stable, so both
        // groups keep the order of the list. Chunks of two make the rows: five categories give
        // rows of 2, 2 and 1.
        foreach (var pair in ArtBook.ArtBookCategoryList.OrderBy(category => category.IsCompleted).Chunk(2))
        {
            var row = categories.Group("Row").Sized(PageParts.Width, TileHeight);
            foreach (var (side, category) in pair.Index()) AddCategoryItem(row, category).At(side * (Half + Gap), 0);
        }
        // Scrolls back to the start, since the new rows may stand in another order than the old
        // ones.
        categories.Content.Box.Position = default;
    }

    /// <summary>
    /// Builds one tile and returns it unplaced; the caller sets its column, at 0 or at Half + Gap.
    /// </summary>
    CardButton AddCategoryItem(SceneObject row, ArtBookCategoryMetaData category)
    {
        var tile = row.CardButton(category.Name, Tone.White, Half, TileHeight, radius: Theme.CardRadius, clicked: () =>
        {
            OpenDetailedView(category.ID);
            Count("tab", category.Name, "click");
        });
        tile.Text("Title", category.Title, TextSize.Head, align: Alignment.MiddleLeft).At(204, 36, 276, 60);
        // A completed category shows its last badge. Where it has none, it falls back to the pad
        // that open categories have.
        if (category.IsCompleted && category.Badges.LastOrDefault() is { } badge)
            tile.Image("Badge", badge, 172, 172).At(14, 14);
        else tile.CategoryPad(160).At(20, 20).UpdateStyling(category);
        if (category.IsCompleted)
        {
            tile.Tag("Completed", T("Complete"), Tone.Jade, "icon-check").Pin(Alignment.UpperLeft, 204, 108);
            return tile;
        }
        // A category without progress counts as 0 tiers done. The cast keeps the division from
        // being one of integers: 2 of 5 gives 0.4 and not 0.
        var (done, all) = (category.Progress?.CurrentTier ?? 0, category.Tiers.Count);
        tile.ProgressBar("ProgressValue", (float)done / all).At(204, 116, 192);
        tile.Label("ProgressText", $"{done}/{all}", TextSize.Text).At(402, 110, 84, 48);
        return tile;
    }

    /// <summary>
    /// Compares by reference, so passing one of the three states turns that one on and the other
    /// two off.
    /// </summary>
    void Show(SceneObject state)
    {
        foreach (var other in new[] { LockedState, UnlockedState, CategoryDetailsState.Object })
            other.Active = other == state;
    }

    /// <summary>
    /// Returns to the rows as they were last built; they are not filled anew here.
    /// </summary>
    void OnCloseDetailView(ArtBookCategoryMetaData category)
    {
        Count("tab", category.Name, "close");
        Show(UnlockedState);
    }

    static void OnInfoClick()
    {
        Count("tab", "helpMOTD", "click");
        // The task is dropped on purpose with the discard, as nothing here depends on how the
        // popup ends.
        _ = ArtBookFeatureInfoPopup.Ask(hasOpened: false);
    }

    static void OnBadgesClick()
    {
        Count("tab", "badgeicon", "click");
        GoToCollection(frames: false);
    }

    static void OnFramesClick()
    {
        Count("tab", "viewbutton", "click");
        GoToCollection(frames: true);
    }
}
