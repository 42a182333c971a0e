/*
 * Shows the shop, art book, badges and frames for one invented player. Show wraps nearly all
 * entries: it returns a builder that posts an action, which calls Furnish, lays a ground panel and
 * then draws. Tab, Credits and Collection are built on it and differ in what they draw. They run
 * while the table is being filled but merely return delegates, so no manager is touched before a
 * page is asked for. "art-book-closed" goes without Show, and so does not furnish the player.
 */
using Corvane.Ui;
using Pictaro.App;
using Pictaro.Economy;
using Pictaro.Player;
using Pictaro.Screens;
using Pictaro.Social;
using Pictaro.Turns;
using Vaelo;

namespace Gallery;

/// <summary>Shop, art book and collections of a player who has come some way.</summary>
static class ThingsPages
{
    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["shop"] = Tab(TabPageIndex.SHOP),
        ["shop-screen"] = Show(_ => GameStateManager.GoToShop(StoreProductType.COLORS)),
        ["art-book"] = Tab(TabPageIndex.ARTBOOK),
        ["art-book-category"] =
            Tab(TabPageIndex.ARTBOOK,
                home => home.Object.GetAllBelow<ArtBookTabPage>(true).First().OpenDetailedView(1)),
        ["art-book-closed"] = page => HomeScreen.Build(page).Get<HomeScreen>()!.GoToArtBookTab(),
        ["art-book-opens"] = Show(_ => ArtBookFeatureInfoPopup.Ask(hasOpened: true, canBackClose: false)),
        ["art-book-words"] = Show(_ => WordSelectPopup.Open(
            new(Words, 5, () => { }) { ArtBook = Offer, SpecialCategory = "Ocean" }, (_, _) => { })),
        ["art-book-choice"] = Show(_ => ArtBookCategorySelectPopup.Open(Offer)),
        ["art-book-repurchase"] = Show(_ => ArtBookCategoryPurchasePopup.Ask(new(Category(2), Offer))),
        ["art-book-credits"] = Credits(category: 1),
        ["art-book-last-credits"] = Credits(category: 8),
        ["art-book-badge"] = Show(_ => ArtBookTierRewardPopup.Open(new(1, 0, Category(1).Tiers[1], []))),
        ["art-book-frame"] = Show(_ => FrameRewardPopup.Open([new("frame-leaves")])),
        ["badges"] = Collection(frames: false),
        ["frames"] = Collection(frames: true),
    };

    static ArtBookOffer Offer => new((_, _, _) => { }, _ => { });

    /// <summary>
    /// Makes a new list at each read. Difficulty and payout rise with the position: OWL gets 1 and
    /// 4, HEDGEHOG 2 and 5, CHAMELEON 3 and 6.
    /// </summary>
    static List<WordModel> Words => [.. "OWL HEDGEHOG CHAMELEON".Split(' ').Select((word, i) => new WordModel
    {
        WordText = word, Difficulty = (WordComplexity)(i + 1), XPPayout = i + 4, CategoryId = 1,
    })];

    /// <summary>
    /// Works only after Furnish has initialized the art book, so call it inside the action given to
    /// Show, not while the table is built.
    /// </summary>
    static ArtBookCategoryMetaData Category(int id) => ArtBookManager.Instance.GetCategoryById(id)!;

    /// <summary>
    /// Selects the tab before the optional follow-up runs, since that may search the tab's page, as
    /// "art-book-category" does with First, which throws if there is none.
    /// </summary>
    static Action<SceneObject> Tab(TabPageIndex tab, Action<HomeScreen>? then = null) => Show(page =>
    {
        var home = HomeScreen.Build(page).Get<HomeScreen>()!;
        home.Select(tab);
        then?.Invoke(home);
    });

    static Action<SceneObject> Credits(int category) =>
        Show(_ => DrawingSentPopup.Open(new("OWL", 5, null, null) { ArtBook = new(category, 5, null, []) }));

    static Action<SceneObject> Collection(bool frames) =>
        Show(page => ProfileBadgesAndFramesListingMenu.Build(page.List("Profile"))
        .Init(new() { PlayerID = PlayerManager.Instance.PlayerId }, frames, false, default, "", null));

    /// <summary>
    /// The work is posted to run after the page's build. Furnish must come before the drawing,
    /// which reads the managers it fills, and the panel before the content that belongs on it.
    /// </summary>
    static Action<SceneObject> Show(Action<SceneObject> show) => page => Engine.Post(() =>
    {
        Furnish();
        page.Panel("Ground", Theme.Ground, 0);
        show(page);
    });

    static void Furnish()
    {
        LootBoxManager.Instance.Initialize();
        WordLevelManager.Instance.Initialize();
        // The player's data is merged in the form the blob takes, Base64 over UTF-8 JSON. This
        // happens before the store and art book are initialized, so that they find purchases and
        // progress in place.
        PlayerManager.Instance.SecurePlayerBlob.Data.MergeFrom(Convert.ToBase64String("""
            {"Coins": 1240, "Bombs": 8, "XP": 900, "SelectedArtBookCategoryID": 1,
             "PurchasedProductIDs": {"meadow": ["0"]}, "PurchasedProductExpiryTimestamps": {"meadow": [187200]},
             "ArtBookProgress": {"c-1": "1,90000,2,85,60,110", "c-2": "2,-9,4,200,180,270", "c-3": "3,7000,1,30,25,60", "c-8": "0,-9,6,400,400,400"}}
            """u8));
        StoreManager.Instance.Initialize();
        var book = ArtBookManager.Instance;
        book.Initialize();
        // With the clock at zero, the start time "0" below is just reached, and the purchase of
        // "meadow", ending at 187200 seconds, has 52 hours left.
        SessionManager.ServerTime = 0;
        var settings = new ExperimentVariables(new Dictionary<string, string>
        {
            ["startTimestamp"] = "0",
            ["level"] = "1",
            ["frameGrantInfo"] =
                """{"frame-leaves": 1, "frame-waves": 2, "frame-blocks": 3, "frame-pencils": 5, "frame-crown": 10}""",
        }, "variant1");
        book.artBookParams.ParseArtBookOnOffParamsFromOVRA(settings);
        book.artBookParams.ParseArtBookFramesParamsFromOVRA(settings);
        // The player's own document is updated first, because the badge and the frame are added to
        // it. With saveDoc false, none of the three calls asks for it to be saved.
        _ = FinderManager.Instance.UpdateSelfPlayerDocument([], saveDoc: false);
        _ = BadgeManager.Instance.AddBadgeToSelfFinderDoc(BadgeType.ART_BOOK, new("badge-animals-1"), "animals",
            saveDoc: false);
        _ = FrameManager.Instance.AddFramesToSelfFinderDoc(FrameType.ART_BOOK, new("frame-leaves"), autoEquip: true,
            saveDoc: false);
    }
}
