/*
 * Measures a session by two snapshots of the player's counts. OnSessionStart keeps the first in
 * atStart, counts the session within its day and reports login and player; OnSessionEnd reports
 * the duration, then subtracts the first snapshot from a fresh one. The start has to come first,
 * since an empty atStart tells the end that there is nothing to compare. Both report inside Guard,
 * where an exception is logged and goes no further.
 */
namespace Pictaro.App;

// What a session brought: reported when the player has come home, and again when the game is put away.
public sealed partial class CvTrackManager
{
    const string Start = "session_start", End = "session_end", Stats = "player_stats";

    /// <summary>The game has started without the player: his session begins when he is back.</summary>
    readonly bool isAhead = Renewal.IsPlayerGone;
    long sessionStartTime = PXTimeUtil.SystemTimeInSeconds;
    Dictionary<string, long> atStart = [];

    static PlayerManager Player => PlayerManager.Instance;
    long SecondsSinceStart => PXTimeUtil.SystemTimeInSeconds - sessionStartTime;

    public void OnSessionStart()
    {
        // Otherwise the time runs from the making of this object, so that loading_complete
        // contains the wait since then; here it comes out near 0.
        if (isAhead) sessionStartTime = PXTimeUtil.SystemTimeInSeconds;
        Guard("start", () =>
        {
            // Taken before the reports: ReportPlayer reads from it, and if one of them throws, the
            // end can still compare.
            atStart = Standing();
            var today = ConvertInvariant.ToString(CountSession());
            ReportLogin(today);
            ReportPlayer(today);
        });
        Player.SavePlayerBlob(false);
    }

    public void OnSessionEnd() => Guard("end", () =>
    {
        if (isAhead && atStart.Count == 0) return;
        // An open window that its player has left is no longer his session.
        var seconds = SecondsSinceStart - (Renewal.IsPlayerGone ? (long)Engine.Untouched : 0);
        // With 50 seconds since the start and 80 untouched, the player gone, the difference is -30
        // and 0 is sent.
        LogCounter("session", Math.Max(0, seconds), End, Stats, "session_duration");
        // Before the player has come home there is nothing to compare with.
        if (atStart.Count == 0) return;
        // Spending gives a negative difference: 100 coins at the start and 70 now send -30, with
        // 70 as variety.
        foreach (var (name, value) in Standing())
            LogCounter("session", value - atStart[name], End, Stats, name, variety: ConvertInvariant.ToString(value));
    });

    public IReadOnlyCollection<long> GetFriendsList() =>
        FriendManager.Instance.GetFriends().ConvertAll(friend => friend.PlayerID);

    /// <summary>Which session of the day this is. A day begins with its first session.</summary>
    static long CountSession()
    {
        // A day is 86400 seconds from its first session, not a calendar date: after one at 20:00,
        // the next day's 19:59 still counts on, and 20:00 begins again at 1.
        if (PXTimeUtil.SecondsSince(Player.SessionDayStartTime) >= TimeSpan.SecondsPerDay)
        {
            Player.SessionDayStartTime = PXTimeUtil.SystemTimeInSeconds;
            Player.SessionDaySessionCount = 0;
        }
        return ++Player.SessionDaySessionCount;
    }

    void ReportLogin(string today)
    {
        var (account, kind) = AuthenticationUtil.IsAnonymousAccount ? ("guest", "guest") : ("logged_in", LoginKind());
        LogCounter("sku", 1, "login", GameConstants.Version, variety: today);
        LogCounter("session", SecondsSinceStart, "login", "loading_complete", Start);
        LogCounter("session", 1, "login", "login_info", Start, account, kind);
    }

    void ReportPlayer(string today)
    {
        Count("level_info", WordManager.Instance.CurrentLevel);
        Count("xp_info", Player.PlayerXP);
        // Each name has to be a key of Standing; a missing one throws, and Guard then drops the
        // reports that follow.
        foreach (var name in new[] { "coin_wallet", "bomb_wallet", "active_games", "num_drawings", "num_guesses" })
            Count(name, atStart[name]);
        Count("total_games_played", Player.NumGamesPlayed);
        var title = InDefaultLanguage(PlayerTitleManager.Instance.GetTitleLocValue(LambdaService.PlayerId));
        LogCounter("session", 1, Start, Stats, "player_details", Player.PlayerName, title);
        Count("game_streak", Player.OverallLongestStreak);
        var guessRate = PlayerProfileManager.GetGuessRate(Player.NumCorrectGuesses, Player.NumFailGuesses);
        Count("player_guess_rate", (int)guessRate);
        Count("sound_effects", 1, VFXManager.Instance.AreSoundsEnabled().ToString());
        Count("language", 1, LocaleCode);
        Count("num_friends", GetFriendsList().Count);

        void Count(string name, long value, string family = "") =>
            LogCounter("session", value, Start, Stats, name, family, today);
    }

    /// <summary>
    /// Facebook wins when both are true, and an account with neither gets an empty kind.
    /// </summary>
    static string LoginKind() =>
        AuthenticationUtil.IsFacebookLoggedIn ? "fb" : AuthenticationUtil.IsAppleSignedIn ? "apple" : "";

    /// <summary>What a session can change.</summary>
    static Dictionary<string, long> Standing() => new()
    {
        ["xp"] = Player.PlayerXP,
        ["coin_wallet"] = Player.Coins,
        ["bomb_wallet"] = Player.Bombs,
        ["color_wallet"] = Player.ColorList.Count,
        ["active_games"] = GameManager.Instance.GetNumberOfTotalGames(),
        ["num_drawings"] = Player.NumDrawings,
        ["num_guesses"] = Player.NumCorrectGuesses + Player.NumFailGuesses,
    };

    static void Guard(string when, Action report)
    {
        try
        {
            report();
        }
        catch (Exception e)
        {
            Log<CvTrackManager>.Error(e, $"Error while firing stats on session {when}:{e.Message}");
        }
    }
}
