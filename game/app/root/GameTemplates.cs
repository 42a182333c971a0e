/*
 * Fills the registry from which screens, popups and smaller pieces are later built by name.
 * GameScene.Register calls Register before it names the scenes, and GameScene.Start does so ahead
 * of Bootstrap.Reload, so the names are known by the time a scene is built. Each entry pairs a key
 * with a builder that is handed over and not run here. Screens are keyed by their type, popups and
 * pieces by a string.
 */
using static Pictaro.App.AssetManifest;

namespace Pictaro.App;

/// <summary>Every screen, popup and other piece that the game asks for by name.</summary>
public static class GameTemplates
{
    /// <summary>
    /// GameScene.Start comes through here at each start that it makes, so whatever is added has to
    /// bear being registered again in the same program.
    /// </summary>
    public static void Register()
    {
        // House ads get their words through this delegate. The method itself is handed over, so a
        // text is looked up when an ad asks for it and not now.
        Corvane.Ads.HouseAd.Translate = T;

        // The type argument is what the screen is asked for by, and the builder has to make that
        // same screen. Nothing is built yet.
        AddScreen<LoadingScreen>(LoadingScreen.Build);
        AddScreen<LoginScreen>(LoginScreen.Build);
        AddScreen<RecoveryScreen>(RecoveryScreen.Build);
        AddScreen<CorvaneEmailSignUpScreen>(CorvaneEmailSignUpScreen.Build);
        AddScreen<CorvaneAuthCodeScreen>(CorvaneAuthCodeScreen.Build);
        AddScreen<HomeScreen>(HomeScreen.Build);
        AddScreen<GameNudgeScreen>(GameNudgeScreen.Build);
        AddScreen<StartGameLoadingScreen>(StartGameLoadingScreen.Build);

        AddScreen<SettingScreen>(SettingScreen.Build);
        AddScreen<AccountScreen>(AccountScreen.Build);
        // A literal name has to match, letter by letter, the one that callers ask for. The
        // spellings differ from entry to entry and are part of the names.
        AddPopup("social_login", SocialLoginPopup.Build);
        AddPopup("facebookDisconnect", FacebookDisconnectPopUp.Build);
        AddPopup("GDPRWelcome", GDPRWelcome.Build);
        AddPopup("GDPRWelcomeBack", GDPRWelcomeBack.Build);
        AddPopup("GDPRPersonalDataRequest", GDPRPersonalDataRequest.Build);
        AddPopup("GDPRAccountBlocked", GDPRAccountBlocked.Build);
        AddPopup("GDPRAccountSuspended", GDPRAccountSuspended.Build);
        AddPopup("accountDeleted", AccountDeletedPopup.Build);
        // The manager holds the names of both age gate popups, the question and the refusal, while
        // each popup class brings only its builder.
        AddPopup(RegionalAgeGateManager.Question, RegionalAgeGatePopup.Build);
        AddPopup(RegionalAgeGateManager.Blocked, AgeGateBlockedPopup.Build);
        AddScreen<ProfileScreen>(ProfileScreen.Build);
        AddPopup(EditUsernamePopup.Id, EditUsernamePopup.Build);
        AddPopup(ReportPlayerPopup.Id, ReportPlayerPopup.Build);
        AddPopup(ReportPlayerConfirmationPopup.Id, ReportPlayerConfirmationPopup.Build);
        AddPopup(BlockPlayerPopup.Id, BlockPlayerPopup.Build);

        AddScreen<DrawingScreen>(DrawingScreen.Build);
        AddPopup(DandGCoverPopup.Id, DandGCoverPopup.Build);
        AddPopup(WordSelectPopup.Id, WordSelectPopup.Build);
        AddPopup(SpecialWordSelectPopup.Id, SpecialWordSelectPopup.Build);
        AddPopup(SpecialWordBuyPopup.Id, SpecialWordBuyPopup.Build);
        AddPopup(DrawingSentPopup.Id, DrawingSentPopup.Build);
        // Renewal.IsChoosingNext asks for this popup by the same literal. Under another name here,
        // a player who is choosing who is next would count as busy outside home, and the game
        // would not start again by itself.
        AddPopup("next_players", NextPlayersPopup.Build);
        AddPopup("continue_later", ContinueLaterPopup.Build);

        AddPopup(LoadingIndicatorPopup.Id, LoadingIndicatorPopup.Build);
        AddPopup("network_interrupt", NoInternetConnection.Build);
        // Two names lead to the same popup, and callers may use either, so both entries have to
        // stay as long as both names are asked for.
        AddPopup("exitGame", ExitGamePopup.Build);
        AddPopup("quit_game", ExitGamePopup.Build);
        // This one goes straight to the registry and not through AddPopup, under the name that
        // WebViewManager holds.
        Templates.Register(WebViewManager.WEB_VIEW_TEMPLATE, WebView.Build);
        AddPopup(GenericInfoPopup.Id, GenericInfoPopup.Build);
        AddPopup(CopyPopup.Id, CopyPopup.Build);
        AddPopup("gameAlreadyDeleted", GameAlreadyDeleted.Build);
        AddPopup(InvalidTxBlobUpdatePopup.Id, InvalidTxBlobUpdatePopup.Build);
        // Renewal.IsIdle knows this popup by its type and not by its name, and lets the game start
        // again while it is open.
        AddPopup(MultiDevicePlayPopup.Id, MultiDevicePlayPopup.Build);
        // AdManager both names and builds this popup, so there is no popup class of its own to
        // look for.
        AddPopup(AdManager.NoAdPopup, AdManager.BuildNoAdPopup);
        AddPiece(adSection, AdSection.Build);
        AddPopup("force_update", ForceUpdatePopup.Build);
        AddPopup("CSAccountSuspended", CSAccountSuspended.Build);
        AddScreen<GuessingScreen>(GuessingScreen.Build);
        AddPopup(GuessResultPopup.Id, GuessResultPopup.Build);
        AddPopup("giveup_popup", GiveUpPopup.Build);
        AddPopup(AskHelpPopup.Id, AskHelpPopup.Build);
        AddPopup(RewardPopup.Id, RewardPopup.Build);
        AddPopup(LevelUpRewardPopup.Id, LevelUpRewardPopup.Build);
        AddPopup(NotEnoughCurrencyPopup.Id, NotEnoughCurrencyPopup.Build);
        AddPopup(PriceChangedPopup.Id, PriceChangedPopup.Build);
        AddScreen<ShopScreen>(ShopScreen.Build);
        AddPopup(ArtBookCategorySelectPopup.Id, ArtBookCategorySelectPopup.Build);
        AddPopup(ArtBookCategoryPurchasePopup.Id, ArtBookCategoryPurchasePopup.Build);
        AddPopup(ArtBookTierRewardPopup.Id, ArtBookTierRewardPopup.Build);
        AddPopup(ArtBookFeatureInfoPopup.Id, ArtBookFeatureInfoPopup.Build);
        // One class builds this popup and the next, each with its own method, so the names are
        // literals here and not an Id.
        AddPopup("artbook_credits_info", ArtBookInfoPopups.BuildCreditsInfo);
        AddPopup("badges_and_frames", ArtBookInfoPopups.BuildBadgesAndFrames);
        AddPopup(FrameRewardPopup.Id, FrameRewardPopup.Build);
        ArtBookBlocks.RegisterIcons();
        AddPopup(PurchaseFailedPopup.Id, PurchaseFailedPopup.Build);
        AddPopup(InventoryAddedPopup.Id, InventoryAddedPopup.Build);
        Templates.Register(LevelBar.StarTemplate, LevelBar.BuildStar);
        AddPopup(StartGamePopup.Id, StartGamePopup.Build);
        AddPopup(StartGameSearchPopup.Id, StartGameSearchPopup.Build);
        AddPopup(GameStartingPopup.Id, GameStartingPopup.Build);
        AddPopup("finding_player", FindingPlayerPopup.Build);
        AddPopup("quickmatch_player_not_found", PlayerNotFoundPopup.Build);
        AddPopup("OutOfTurns", OutOfTurnsPopup.Build);
        AddPopup(DeleteGamePopup.Id, DeleteGamePopup.Build);
        AddPopup("dummy_pop_up", InputBlocker.Build);
        // Built in place: a group under the given parent with a bare Popup on it. The builder has
        // to return the scene object, hence Object at the end of the chain and not the component.
        AddPopup("test_popup", parent => parent.Group("TestPopup").Add<Popup>().Object);
        AddPopup(DynamicPopup.Id, DynamicPopup.Build);
        AddPopup("intro_ftue", IntroFTUEPopup.Build);
        AddPopup(AuthenticationErrorPopUp.Id, AuthenticationErrorPopUp.Build);
        AddPopup(MarketingOptPopup.Id, MarketingOptPopup.Build);
        AddPopup("allLogout", LogoutPopUp.Build);
        AddPopup(GuestGamesPopup.Id, GuestGamesPopup.Build);
        AddPopup("guest_login_ftue", GuestLoginFTUEPopup.Build);
        AddPopup(WelcomePopup.Id, WelcomePopup.Build);

        // Both kinds of event bring their own shipped set, which registers itself, so an event's
        // entries are changed there and not in this list.
        SoloEventReferences.Shipped.Register();
        QuestEventReferences.Shipped.Register();
    }
}
