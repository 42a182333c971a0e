/*
 * Lists the player's friends or the hits of a search, above them the suggested players. Nearly
 * every change ends in Refresh, which starts Fill: it empties the list, adds friends, waits for
 * the search if there is a text, adds strangers, blocked players and bots, and then rebuilds the
 * suggestions. prevRefText remembers what is on show, listed what it was built from, and refreshes
 * which fill is the latest. Manager events and a look every twenty seconds refill the page, or
 * mark it old while it is covered.
 */
namespace Pictaro.Screens;

/// <summary>
/// The page of the home screen with the player's friends, a search for others, and somebody new to play with.
/// </summary>
public sealed partial class FriendsTabPage : TabPage
{
    /// <summary>Seconds after which an open page looks who is there.</summary>
    const int LookingTime = 20;

    readonly FriendManager friends = FriendManager.Instance;
    readonly AuthenticationUtil authentication = AuthenticationUtil.Instance;

    TextInput search = null!;
    TextGraphic friendsTitle = null!, noFriends = null!;
    Tag count = null!;
    SceneObject loadingIndicator = null!;
    /// <summary>
    /// The trimmed text that the list was last filled for; empty means the plain list of friends.
    /// RefreshView repeats it and FindFriends compares by it.
    /// </summary>
    string prevRefText = "";
    int secondsOpen;

    /// <summary>As the page shows them. What they do is often heard of elsewhere.</summary>
    (long Player, string Name, long Level)[] listed = [];

    /// <summary>Something has changed while the page was covered.</summary>
    bool isOld;

    /// <summary>Counts the lists that were begun. What is found for an earlier one is dropped.</summary>
    int refreshes;

    public SceneObject friendsMenu { get; private set; } = null!;

    public static FriendsTabPage Build(SceneObject parent)
    {
        var page = parent.Group("Friends").Add<FriendsTabPage>();
        page.Object.EverySecond(page.CountSeconds);
        GameMetaTopBar.Build(page);
        page.search = page.TextInput("Search", T("Friends_Search_Hint"), StartGameSearchPopup.LongestAddress)
            .At(Theme.Margin, 184, 838);
        page.search.Field.Submitted += _ => page.onSearchClick();
        page.search.Field.Changed += page.OnSearchChanged;
        page.IconButton("Find", "icon-search", clicked: page.onSearchClick).At(888, 184, 156);

        var list = page.List("Scroll", 14, new(0, 0, 0, 60)).Fill(0, 310, 0, 6);
        list.Object.Add<ScrollListener>();
        // Added before the heading and the friends, so the suggestions stand above them in the
        // scrolling list.
        page.BuildRecommendations(list);
        var head = list.Group("Head").Sized(CanvasRoot.Width, 96);
        var title = head.Row("Line", 16, Alignment.MiddleLeft).At(Theme.Margin, 16, 700, 56);
        page.friendsTitle = title.Text("Title", T("Your_Friends"), TextSize.Head);
        page.count = title.Tag("Count", "", Tone.Ink);
        head.Button("Invite", T("Invite"), Tone.White, ButtonSize.Small, "icon-invite", page.OnClickInviteButton)
            .At(784, 0, 260);
        var below = list.Column("Below", 24, new(Theme.Margin, Theme.Margin, 0, 0));
        page.friendsMenu = below.Column("FriendsMenu", 14).Object;
        page.loadingIndicator = below.Spinner().Object;
        page.noFriends = below.Paragraph("NoMatches", "", color: Theme.Soft);
        // Needs the heading, the count, the spinner and the paragraph, so it comes after them all.
        // It also turns the spinner off until a search begins.
        page.ShowCount(0, "");
        return page;
    }

    public void RefreshView()
    {
        // A covered page is only marked old; OnEnabled calls this again once the page is back, and
        // that clears the mark.
        isOld = !IsRunning;
        if (!isOld) Refresh(prevRefText);
    }

    /// <summary>
    /// Nobody waits for the fill, so its errors go to the log. Without a text nothing in it is
    /// awaited, and the page is complete when this returns.
    /// </summary>
    public void Refresh(string searchText) =>
        Fill(searchText.Trim()).LogIfAnyErrors(Log<FriendsTabPage>.Instance, "refresh_friends");

    public void Search(string name)
    {
        search.Text = name;
        onSearchClick();
    }

    /// <summary>The heading of the list, or why it is empty.</summary>
    public void ShowCount(int players, string searchText)
    {
        loadingIndicator.Active = false;
        friendsTitle.Object.Active = count.Object.Active = players > 0;
        count.Text = ConvertInvariant.ToString(players);
        noFriends.Object.Active = players == 0;
        noFriends.Text = T(searchText == "" ? "Friends_None_Yet"
            : Invitation.IsIn(searchText) ? "Search_Invitation" : "Friends_No_Matches");
    }

    /// <summary>
    /// Players with a name first, the latest of them first, and above all those who are called just that.
    /// </summary>
    public static List<PlayerProfileDocument> Sort(IEnumerable<PlayerProfileDocument> players, string searchText)
    {
        var friends = FriendManager.Instance;
        // False sorts before true, hence descending to get the named players to the front.
        var sorted = players.OrderByDescending(player => friends.GetFacebookFriendCachedName(player.PlayerID) != null)
            .ThenByDescending(player => player.LastUpdatedTimeStamp).ToList();
        var exact = sorted.FindAll(player =>
            searchText != "" && NamesOf(player).Contains(searchText, StringComparer.OrdinalIgnoreCase));
        // The exact matches are put on top in reverse: from A, B, C, D with B and D matching comes
        // D, B, A, C. An empty search matches nobody and leaves the order alone.
        return [.. Enumerable.Reverse(exact), .. sorted.Except(exact)];

        string?[] NamesOf(PlayerProfileDocument player) =>
            [player.PlayerName, player.DisplayName, friends.GetLocalFacebookFriendCachedName(player.PlayerID)];
    }

    protected internal override void onTabButtonClicked()
    {
        CvTrackManager.Instance.LogCounter(Stats.Navigate, 1, "friends", "view");
        prevRefText = search.Text = "";
        // Must come before Refresh, which reaches the suggestions before it returns. An empty list
        // no longer fits the shortfall, so new bots are drawn.
        bots.Clear();
        Refresh("");
        LookAround();
    }

    protected internal override void onTabFocusLost() => search.Field.Focused = false;

    protected override void Created()
    {
        // These managers are shared and outlive the page. Each handler added here has to be
        // removed in Destroyed, or they would go on calling a page that is gone.
        authentication.OnFacebookConnect += RefreshView;
        friends.OnPlayerBlockedOrUnBlocked += RefreshView;
        friends.OnFriendsFetched += RefreshView;
    }

    protected override void OnEnabled()
    {
        if (isOld) RefreshView();
    }

    protected override void Destroyed()
    {
        authentication.OnFacebookConnect -= RefreshView;
        friends.OnPlayerBlockedOrUnBlocked -= RefreshView;
        friends.OnFriendsFetched -= RefreshView;
    }

    void CountSeconds()
    {
        // Looks at 20, 40, 60 and so on. The count is not reset when the tab is opened, so the
        // first look after that may come sooner than twenty seconds.
        if (++secondsOpen % LookingTime == 0) LookAround();
    }

    /// <summary>Who connects, plays or leaves tells only those who have a game with him.</summary>
    void LookAround()
    {
        if (!NetworkManager.Instance.IsInternetAvailable) return;
        if (AuthenticationUtil.IsFacebookLoggedIn)
            friends.GetMyFacebookFriendsInfos(false, false)
                .LogIfAnyErrors(Log<FriendsTabPage>.Instance, "fetch_friends");
        LoadActivity().LogIfAnyErrors(Log<FriendsTabPage>.Instance, "load_activity");
    }

    async Task LoadActivity()
    {
        await FinderManager.Instance.LoadOpponentDocuments();
        // Compares id, name and level, in order, with what the list was built from, so an
        // unchanged list keeps its cards. Times are left out because each card renews its own
        // activity line every second.
        if (!listed.SequenceEqual(FindFriends())) RefreshView();
    }

    void OnSearchChanged(string text)
    {
        // Clearing the field brings the friends back at once, while other typing waits for the
        // button or a submit. Nothing is refilled if the friends are already shown.
        if (text == "" && prevRefText != "") Refresh("");
    }

    void onSearchClick()
    {
        // Only a field without any character stops here. Blanks go on to Refresh, are trimmed to
        // nothing and show the friends.
        if (search.Text == "") return;
        if (!Invitation.IsIn(search.Text)) CvTrackManager.Instance.LogCounter("search", 1, "click", search.Text);
        Refresh(search.Text);
    }

    void OnClickInviteButton() => Object.GetAbove<HomeScreen>()!.HomeTabPage.OnClickInviteButton();

    (long, string, long)[] FindFriends() =>
        [.. friends.GetFriends(prevRefText).Select(player => (player.PlayerID, player.ShownName, player.PlayerLevel))];

    async Task Fill(string text)
    {
        // Takes a number for this fill. If fill 4 begins while fill 3 waits for its search, fill 3
        // finds 4 in the field afterwards and leaves the list to the newer one.
        var refresh = ++refreshes;
        prevRefText = text;
        listed = FindFriends();
        Empty(friendsMenu);
        // The limit holds for friends alone; strangers, blocked players and bots are added on top
        // of it.
        List<PlayerProfileDocument> players =
            [.. Sort(friends.GetFriends(text), text).Take(PlayerCard.MostInList)];
        players.ForEach(player => FriendMenuItem.Add(friendsMenu, player));
        var hasFailed = false;
        var hasBlocked = false;
        if (text != "")
        {
            // Neither the old reason for an empty list nor the suggestions may stand beside the
            // spinner. ShowCount and the last line of this method settle them again.
            noFriends.Object.Active = recommendations.Active = false;
            loadingIndicator.Active = true;
            var found = await FinderManager.Instance.SearchPlayerDocumentByPlayerNameSubstring(text);
            // The page may have been destroyed or filled anew during the wait, so nothing may be
            // touched before this check.
            if (refresh != refreshes || !IsAlive) return;
            hasFailed = !found.IsSuccessful;
            // Adds the strangers to players as well, so that they are counted and named below. A
            // failed search gives an empty list here, and the friends already found stay.
            AddStrangers(players, found.SuccessOrDefault() ?? []);
            hasBlocked = AddBlocked(text, found.SuccessOrDefault() ?? []);
        }
        List<string?> names = [.. players.Select(player => player.PlayerName), .. AddRelevantBotEntries(text)];
        // Has to come before the two lines that follow, since it sets the same paragraph. Blocked
        // players are not in the count, so with them alone it would claim that there are no
        // matches.
        ShowCount(names.Count, text);
        if (hasBlocked) noFriends.Object.Active = false;
        if (hasFailed) noFriends.Text = T("Player_Action_Failed");
        if (text != "")
            CvTrackManager.Instance.LogCounter("search", 1, "view_results", ConvertInvariant.ToString(names.Count),
                variety: string.Join(',', names));
        else if (names.Count == 0)
            FacebookMenuItem.Offer(FACEBOOK_CARD_TYPE.FRIENDS)?.Build(friendsMenu);
        UpdateFriendsTabRecommendedPlayer(clearVisited: true);
    }

    void AddStrangers(List<PlayerProfileDocument> listed, List<PlayerProfileDocument> found)
    {
        // Whoever is called exactly what was searched for comes first, then the latest active.
        foreach (var player in found
            .OrderByDescending(player => prevRefText.Equals(player.ShownName, StringComparison.OrdinalIgnoreCase))
            .ThenByDescending(player => player.LastUpdatedTimeStamp))
        {
            var id = player.PlayerID;
            // Leaves out the player himself, the blocked, who get their own cards from AddBlocked,
            // and those already listed. As each stranger joins the list, a second document with
            // the same id is skipped too.
            if (id == LambdaService.PlayerId || friends.IsFriendBlocked(id)
                || listed.Exists(known => known.PlayerID == id)) continue;
            listed.Add(player);
            FriendMenuItem.Add(friendsMenu, player);
        }
    }

    /// <summary>
    /// Bots count as friends by the same streak, and a search finds all with whom there is a game. Gives their names.
    /// </summary>
    List<string> AddRelevantBotEntries(string text)
    {
        var names = new List<string>();
        // A bot with several games gets one card, from the first game that passes the filters.
        var games = GameManager.Instance.GetBotGames()
            .Where(game => !game.Data.IsDxAutoStartReserved)
            .Where(game => text != "" || game.KnownStreak >= PlayerProfileManager.Instance.FriendsTabStreakLimit)
            .Where(game => !friends.IsFriendBlocked(game.OpponentId))
            .DistinctBy(game => game.OpponentId);
        foreach (var game in games.ToArray())
        {
            var name = BotManager.Instance.GetBotData(game.OpponentId)?.BotMetaData.Name ?? "";
            // Each name contains the empty text, so without a search no bot drops out here. A bot
            // without a name fails every search.
            if (!name.Contains(text, StringComparison.InvariantCultureIgnoreCase)) continue;
            FriendMenuItem.Add(friendsMenu, game, name);
            if (name != "") names.Add(name);
        }
        return names;
    }

    static void Empty(SceneObject menu)
    {
        // The children are copied first, so that destroying them cannot disturb the walk.
        foreach (var child in menu.Children.ToArray()) child.DestroyNow();
    }
}
