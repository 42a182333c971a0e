using static Pictaro.App.AssetManifest;

namespace Pictaro.App;

/// <summary>Every screen, popup and other piece that the game asks for by name.</summary>
public static class GameTemplates
{
    public static void Register()
    {
        Corvane.Ads.HouseAd.Translate = T;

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
        AddPopup("social_login", SocialLoginPopup.Build);
        AddPopup("facebookDisconnect", FacebookDisconnectPopUp.Build);
        AddPopup("GDPRWelcome", GDPRWelcome.Build);
        AddPopup("GDPRWelcomeBack", GDPRWelcomeBack.Build);
        AddPopup("GDPRPersonalDataRequest", GDPRPersonalDataRequest.Build);
        AddPopup("GDPRAccountBlocked", GDPRAccountBlocked.Build);
        AddPopup("GDPRAccountSuspended", GDPRAccountSuspended.Build);
        AddPopup("accountDeleted", AccountDeletedPopup.Build);
        AddPopup(RegionalAgeGateManager.Question, RegionalAgeGatePopup.Build);
        AddPopup(RegionalAgeGateManager.Blocked, AgeGateBlockedPopup.Build);
        AddScreen<ProfileScreen>(ProfileScreen.Build);
        AddPopup("editUsernamePopup", EditUsernamePopup.Build);
        AddPopup("ReportPlayerPopup", ReportPlayerPopup.Build);
        AddPopup("ReportPlayerConfirmationPopup", ReportPlayerConfirmationPopup.Build);
        AddPopup("BlockPlayerPopup", BlockPlayerPopup.Build);

        AddScreen<DrawingScreen>(DrawingScreen.Build);
        AddPopup("d_and_g_cover", DandGCoverPopup.Build);
        AddPopup("word_select", WordSelectPopup.Build);
        AddPopup("special_word_select", SpecialWordSelectPopup.Build);
        AddPopup("special_word_buy", SpecialWordBuyPopup.Build);
        AddPopup("drawing_sent", DrawingSentPopup.Build);
        AddPopup("next_players", NextPlayersPopup.Build);
        AddPopup("continue_later", ContinueLaterPopup.Build);

        AddPopup("loading_spinner", LoadingIndicatorPopup.Build);
        AddPopup("network_interrupt", NoInternetConnection.Build);
        AddPopup("exitGame", ExitGamePopup.Build);
        AddPopup("quit_game", ExitGamePopup.Build);
        Templates.Register(WebViewManager.WEB_VIEW_TEMPLATE, WebView.Build);
        AddPopup("generic_info", GenericInfoPopup.Build);
        AddPopup("gameAlreadyDeleted", GameAlreadyDeleted.Build);
        AddPopup("invalid_tx_blob_update", InvalidTxBlobUpdatePopup.Build);
        AddPopup("Multideviceplay", MultiDevicePlayPopup.Build);
        AddPopup(AdManager.NoAdPopup, AdManager.BuildNoAdPopup);
        AddPiece(adSection, AdSection.Build);
        AddPopup("force_update", ForceUpdatePopup.Build);
        AddPopup("CSAccountSuspended", CSAccountSuspended.Build);
        AddScreen<GuessingScreen>(GuessingScreen.Build);
        AddPopup("guess_result", GuessResultPopup.Build);
        AddPopup("giveup_popup", GiveUpPopup.Build);
        AddPopup("askhelp_popup", AskHelpPopup.Build);
        AddPopup("RewardPopup", RewardPopup.Build);
        AddPopup("levelUpReward", LevelUpRewardPopup.Build);
        AddPopup("not_enough_currency", NotEnoughCurrencyPopup.Build);
        AddPopup(PriceChangedPopup.Id, PriceChangedPopup.Build);
        AddScreen<ShopScreen>(ShopScreen.Build);
        AddPopup(ArtBookCategorySelectPopup.Id, ArtBookCategorySelectPopup.Build);
        AddPopup(ArtBookCategoryPurchasePopup.Id, ArtBookCategoryPurchasePopup.Build);
        AddPopup("artbook_tier_reward", ArtBookTierRewardPopup.Build);
        AddPopup("artbook_feature_info", ArtBookFeatureInfoPopup.Build);
        AddPopup("artbook_credits_info", ArtBookInfoPopups.BuildCreditsInfo);
        AddPopup("badges_and_frames", ArtBookInfoPopups.BuildBadgesAndFrames);
        AddPopup("frames_reward", FrameRewardPopup.Build);
        ArtBookBlocks.RegisterIcons();
        AddPopup("purchaseFailed", PurchaseFailedPopup.Build);
        AddPopup("inventory_added", InventoryAddedPopup.Build);
        Templates.Register(LevelBar.StarTemplate, LevelBar.BuildStar);
        AddPopup("start_game", StartGamePopup.Build);
        AddPopup("start_game_search", StartGameSearchPopup.Build);
        AddPopup("starting_game", GameStartingPopup.Build);
        AddPopup("finding_player", FindingPlayerPopup.Build);
        AddPopup("quickmatch_player_not_found", PlayerNotFoundPopup.Build);
        AddPopup("OutOfTurns", OutOfTurnsPopup.Build);
        AddPopup("delete_game", DeleteGamePopup.Build);
        AddPopup("dummy_pop_up", InputBlocker.Build);
        AddPopup("test_popup", parent => parent.Group("TestPopup").Add<Popup>().Object);
        AddPopup("DynamicPopup", DynamicPopup.Build);
        AddPopup("intro_ftue", IntroFTUEPopup.Build);
        AddPopup("authenticationErrorPopUp", AuthenticationErrorPopUp.Build);
        AddPopup("marketing_opt", MarketingOptPopup.Build);
        AddPopup("allLogout", LogoutPopUp.Build);
        AddPopup("guest_login_ftue", GuestLoginFTUEPopup.Build);
        AddPopup("welcome_popup", WelcomePopup.Build);

        SoloEventReferences.Shipped.Register();
        QuestEventReferences.Shipped.Register();
    }
}
