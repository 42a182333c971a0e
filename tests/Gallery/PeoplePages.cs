/*
 * Maps page names to builders, which the gallery's program merges into its own table and calls
 * with a new page object. Friends, ConnectCards and Profile put made-up people straight onto that
 * page, whereas the popup and settings entries ignore it and go through the game's managers. Card
 * makes the login card that both ConnectCards and Friends use. The program signs in player 7
 * before it calls a builder, and Profile uses the same number for the player's own page.
 */
using Corvane.Ui;
using Pictaro.Account;
using Pictaro.App;
using Pictaro.Player;
using Pictaro.Screens;
using Vaelo;

namespace Gallery;

/// <summary>Friends, profiles, settings and the privacy popups, with somebody in them.</summary>
static class PeoplePages
{
    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["friends"] = Friends,
        ["connect-cards"] = ConnectCards,
        ["profile"] = page => Profile(page, isSelf: true),
        ["opponent-profile"] = page => Profile(page, isSelf: false),
        ["settings"] = _ => GameStateManager.GoToSettingScreen(),
        ["account"] = page =>
            AccountScreen.Build(page).Get<AccountScreen>()!.RefreshPropertiesAndObjects(20000000007, "Nora", false),
        ["age-blocked"] = _ => PopupManager.Instance.Show(RegionalAgeGateManager.Blocked),
        ["terms-changed"] = _ => PopupManager.Instance.Show("GDPRWelcomeBack"),
        ["guest-games"] = _ => PopupManager.Instance.Show(GuestGamesPopup.Id),
        ["on-hold"] = _ => PopupManager.Instance.Show("GDPRAccountSuspended"),
        ["change-name"] = _ => PopupManager.Instance.Show(EditUsernamePopup.Id, ["Nora"]),
    };

    static FacebookMenuItem Card(FACEBOOK_CARD_TYPE type) => new(type, new(new NewPXLoginCardParams
    {
        headerId = "login_card_header",
        bodyId = "login_card_body",
        ctaId = "login_card_cta",
        rewards = new() { ["Coins"] = 50 },
    }));

    static void ConnectCards(SceneObject page)
    {
        // The numeric value of the type, not its place in the loop, picks the slot: value 0 lies
        // at 36, value 1 at 506, value 2 at 976.
        foreach (var type in Enum.GetValues<FACEBOOK_CARD_TYPE>())
            Card(type).Build(page).At(Theme.Margin, 36 + 470 * (int)type);
    }

    static void Friends(SceneObject page)
    {
        var view = FriendsTabPage.Build(page);
        Card(FACEBOOK_CARD_TYPE.RECOMMENDED_FRIENDS).Build(view.friendRecommendedPlayersMenu);
        foreach (var name in new[] { "Ravi", "Konstantinos", "Sam", "Ida" })
            view.AddRecommended(name.Length, name, null);
        (string Name, string Animal)[] friends = [("Mia", "rabbit"), ("Jonas", "bear"), ("Theo", "frog"),
            ("Amara Okafor", "owl")];
        // The times lie 0, 9000, 72000 and 243000 seconds back, so the cards range from this
        // moment over 2.5 and 20 hours to almost three days.
        foreach (var (i, (name, animal)) in friends.Index())
        {
            var card = FriendMenuItem.Add(view.friendsMenu, 100 + i, name, 4 + 7 * i,
                PXTimeUtil.SystemTimeInSeconds - 9000 * i * i * i);
            card.Portrait.Show(Assets.Sprite("avatar-" + animal));
        }
        view.ShowCount(friends.Length, "");
    }

    static void Profile(SceneObject page, bool isSelf)
    {
        var profile = new ProfileData { PlayerID = isSelf ? 7 : 8, IsSelf = isSelf, LevelProgress = 0.64f };
        Fill(profile.SelfGameStatsData, "Nora", 14, 248, 27);
        // The assignment is itself the argument, so Fill writes into the very object that the
        // profile now holds.
        if (!isSelf) Fill(profile.OpponentGameStatsData = new(), "Mia", 16, 301, 12);
        ProfileScreen.Build(page).Get<ProfileScreen>()!.Init(new() { ProfileData = profile }, () => { });

        // Derives the other counts from games and streak, so the two players differ: 248 games and
        // a streak of 27 give Nora 612 drawings, 571 guessed and 94 hard ones.
        static void Fill(GameStatsData stats, string name, int level, int games, int streak)
        {
            stats.PlayerName = name;
            stats.PlayerLevel = level;
            stats.GamesPlayedCount = games;
            stats.DrawingsCount = 860 - games;
            stats.DrawingsGuessed = 323 + games;
            stats.LongestStreak = streak;
            stats.HardDrawings = 3 * streak + 13;
        }
    }
}
