namespace Pictaro.Screens;

/// <summary>Keeps the home screen in step with the games, and leads from it to the rest.</summary>
public sealed class HomeController : BaseController<HomeModel, HomeScreen>
{
    readonly GameManager games = GameManager.Instance;
    readonly GameListManager gameList = GameListManager.Instance;
    readonly AuthenticationUtil authentication = AuthenticationUtil.Instance;
    readonly FriendManager friends = FriendManager.Instance;
    readonly RecommendedPlayerCacheManager recommended = RecommendedPlayerCacheManager.Instance;

    /// <summary>Something has changed while another screen covered this one.</summary>
    bool isStale = true;

    /// <summary>Those that the lists show.</summary>
    int shownChanges;

    public HomeController(HomeModel model, HomeScreen view) : base(model, view)
    {
        games.OnGamesRefreshed += OnGamesRefreshed;
        games.OnNudge += view.OnNudge;
        gameList.OnGameDeleted += OnGameDeleted;
        friends.OnPlayerBlockedOrUnBlocked += RefreshView;
        recommended.PopulateCarouselPlayerDocs += OnPlayersFound;
        recommended.PopulateTurnsListPlayerDocs += OnPlayersFound;
        recommended.PopulateFriendsPlayerDocs += view.UpdateFriendsPlayerDocs;
        authentication.OnFacebookConnect += RefreshView;
        friends.OnFriendsFetched += RefreshView;
        HomeScreenManager.Instance.OnHomeScreenLoaded += OnShown;
        EventManager.OnReminder += view.ShowReminder;
        HomeScreenManager.Instance.OnIndicatorChange += view.HandleIndicators;
        if (model.IsFromLoadingScreen && !OvraManager.Instance.ExperimentsLoaded)
        {
            OvraManager.Instance.AddOnOVRALoadCompletedCallback(OnOVRALoadCompleted);
            OvraManager.Instance.LoadExperimentVariantsAsync()
                .LogIfAnyErrors(Log<HomeController>.Instance, "load_experiments");
        }
        var artBook = ArtBookManager.Instance;
        artBook.BypassFTUEsIfApplicable();
        if (!artBook.IsIntroductionDue) EventManager.CheckForEventInitialization();
        // After the events, for it counts in a quest as well.
        Renewal.WhenPlayerIsThere(UncountedDrawing.TakeUp);
        view.Init();
        Renewal.GoBack(view);
        if (NetworkManager.Instance.DidInternetGetInterrupted)
            NetworkManager.Instance.AddPostInternetRestoredCallback(onInternetRestoredCallback);
        RefreshRecommendedPlayers(isShownAgain: false);
    }

    public HomeScreen View => view;

    /// <summary>The state is the one that the player comes from, or is in.</summary>
    public void RefreshGames(bool reload, IGameState? gameState)
    {
        if (reload) PopupManager.Instance.CloseActivePopup("loading_spinner");
        isStale |= NeedsRefresh(gameState) || games.Changes != shownChanges;
        // Behind a turn nobody sees the lists, and building them would make the pencil stutter.
        if (!GameStateManager.Instance.Current<GameStateHome>()) return;
        if (BotManager.Instance.UpdateBotGames() || isStale) PopulateGames();
    }

    /// <summary>Whether games go on in this state.</summary>
    static bool NeedsRefresh(IGameState? gameState) =>
        gameState is GameStateHome or GameStateDrawing or GameStateGuessing or GameStatePlayback
            or GameStateLoadingScreen;

    void PopulateGames()
    {
        isStale = false;
        shownChanges = games.Changes;
        view.HomeTabPage.Rebuild();
        games.UpdateNumberOfActiveTurns();
    }

    void OnGamesRefreshed(bool reload, IGameState? gameState) => RefreshSoon(reload, gameState, isAwaited: reload);

    void RefreshSoon(bool reload, IGameState? gameState, bool isAwaited)
    {
        isStale = true;
        RefreshOnceLetGo(reload, gameState, isAwaited);
    }

    /// <summary>
    /// Cards that are made anew under a pressed button would lose the click, and one that comes while the hand is on its
    /// way to another would get it.
    /// </summary>
    void RefreshOnceLetGo(bool reload, IGameState? gameState, bool isAwaited)
    {
        if (disposed) return;
        if (!PointerInput.IsHeld && (isAwaited || !PointerInput.IsAiming)) RefreshGames(reload, gameState);
        else DelayRoutineManager.Instance.DoAfterDelay(0.1f, () => RefreshOnceLetGo(reload, gameState, isAwaited));
    }

    void RefreshView() => RefreshSoon(false, null, isAwaited: false);

    void OnGameDeleted(string gameId) => RefreshSoon(false, null, isAwaited: true);

    void OnPlayersFound(bool success) => RefreshView();

    void OnShown() => RefreshRecommendedPlayers(isShownAgain: true);

    /// <summary>
    /// Has each place look for other players whenever its time is up and the player is there, or as soon as somebody sees
    /// it again: who plays now will have left by then. One such wait at a time is enough.
    /// </summary>
    void RefreshRecommendedPlayers(bool isShownAgain)
    {
        var settings = OvraMatchMakingManager.Instance;
        var session = SessionManager.Instance;
        if (!settings.MMMasterDataRecoFeatureEnabled) return;
        if (session.refreshCarouselRecommendedPlayers)
            After(settings.MatchMakingCarousel, recommended.FetchCarouselRecommendedData,
                isDue => session.refreshCarouselRecommendedPlayers = isDue);
        if (session.refreshTurnsListRecommendedPlayers)
            After(settings.MatchMakingTurnsList, recommended.FetchTurnsListRecommendedData,
                isDue => session.refreshTurnsListRecommendedPlayers = isDue);
        if (session.refreshFriendsRecommendedPlayers)
            After(settings.MatchMakingFriendsTab, recommended.FetchFriendsRecommendedData,
                isDue => session.refreshFriendsRecommendedPlayers = isDue);

        void After(MatchMakingSurface place, Func<bool, bool, IEnumerator<object?>> fetch, Action<bool> setDue)
        {
            if (place.RecoFeatureEnabled) Wait(isShownAgain ? 0 : place.RecommendRefreshTime);

            void Wait(float seconds)
            {
                setDue(false);
                DelayRoutineManager.Instance.DoAfterDelay(seconds, () => Renewal.WhenPlayerIsThere(Look));
            }

            void Look()
            {
                var isSeen = GameStateManager.Instance.Current<GameStateHome>();
                if (isSeen) DelayRoutineManager.Instance.StartRoutine(fetch(true, true));
                if (isSeen && place.RecommendRefreshTime > 0) Wait(place.RecommendRefreshTime);
                else setDue(true);
            }
        }
    }

    void OnOVRALoadCompleted(bool experimentsLoaded)
    {
        if (disposed) return;
        view.RefreshShop();
        RefreshView();
    }

    static void onInternetRestoredCallback(object?[]? restoreData)
    {
        LoadingIndicatorPopup.Open(T("LoadingIndicatorPopup_ReloadingData"));
        GameManager.RefreshGames(true);
    }

    protected override void Dispose(bool disposing)
    {
        games.OnGamesRefreshed -= OnGamesRefreshed;
        games.OnNudge -= view.OnNudge;
        EventManager.OnReminder -= view.ShowReminder;
        HomeScreenManager.Instance.OnIndicatorChange -= view.HandleIndicators;
        gameList.OnGameDeleted -= OnGameDeleted;
        friends.OnPlayerBlockedOrUnBlocked -= RefreshView;
        recommended.PopulateCarouselPlayerDocs -= OnPlayersFound;
        recommended.PopulateTurnsListPlayerDocs -= OnPlayersFound;
        recommended.PopulateFriendsPlayerDocs -= view.UpdateFriendsPlayerDocs;
        authentication.OnFacebookConnect -= RefreshView;
        friends.OnFriendsFetched -= RefreshView;
        HomeScreenManager.Instance.OnHomeScreenLoaded -= OnShown;
    }
}
