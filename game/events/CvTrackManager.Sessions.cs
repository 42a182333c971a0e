/*
 * Reports one play session through LogCounter. OnSessionStart snapshots the player's totals with
 * Standing, updates the day's session count and reports both; OnSessionEnd takes a second snapshot
 * and reports the differences. They share atStart, so the start must run first for the end to have
 * a baseline. Guard logs a failing report instead of letting it throw.
 */
namespace Pictaro.Events;

// What a session brought: reported when the player has come home, and again when the game is put away.
public sealed partial class CvTrackManager
{
    const string Start = "session_start", End = "session_end", Player = "player_stats";
    const int SecondsPerDay = 86400;

    readonly long sessionStartTime = PXTimeUtil.SystemTimeInSeconds;
    Dictionary<string, long> atStart = [];

    public void OnSessionStart()
    {
        Guard("start", () =>
        {
            var player = PlayerManager.Instance;
            // Taken before the counters, so a failure among them still leaves the end its
            // baseline.
            atStart = Standing();
            var now = PXTimeUtil.SystemTimeInSeconds;
            // A day runs 86400 seconds from its first session: begun at 1000, it still counts one
            // at 87399, while one at 87400 opens a new day.
            if (now - player.SessionDayStartTime >= SecondsPerDay) (player.SessionDayStartTime, player.SessionDaySessionCount) = (now, 1);
            else player.SessionDaySessionCount++;

            var isGuest = AuthenticationUtil.IsAnnonymousAccount;
            var today = ConvertInvariant.ToString(player.SessionDaySessionCount);
            LogCounter("sku", 1, "login", GameConstants.Version, variety: today);
            LogCounter("session", now - sessionStartTime, "login", "loading_complete", Start);
            LogCounter("session", 1, "login", "login_info", Start, isGuest ? "guest" : "logged_in", isGuest ? "guest" : LoginKind());
            Count("level_info", WordManager.Instance.CurrentLevel);
            Count("xp_info", player.PlayerXP);
            // A name that Standing lacks would throw, and the counters after it would be lost.
            foreach (var name in new[] { "coin_wallet", "bomb_wallet", "active_games", "num_drawings", "num_guesses" }) Count(name, atStart[name]);
            Count("total_games_played", player.NumGamesPlayed);
            LogCounter("session", 1, Start, Player, "player_details", player.PlayerName,
                InDefaultLanguage(PlayerTitleManager.Instance.GetTitleLocValue(LambdaService.PlayerId)));
            Count("game_streak", player.OverallLongestStreak);
            // Whole percent: 2 right and 1 wrong give 200 / 3 = 66. Max avoids dividing by zero
            // before the first guess.
            Count("player_guess_rate", player.NumCorrectGuesses * 100 / Math.Max(1, player.NumCorrectGuesses + player.NumFailGuesses));
            Count("sound_effects", 1, VFXManager.Instance.AreSoundsEnabled().ToString());
            Count("language", 1, LocaleCode);
            Count("num_friends", GetFriendsList().Count);

            void Count(string name, long value, string family = "") => LogCounter("session", value, Start, Player, name, family, today);
        });
        // Outside Guard, so the day's count is saved even after a failed report.
        PlayerManager.Instance.SavePlayerBlob(false);
    }

    public void OnSessionEnd() => Guard("end", () =>
    {
        LogCounter("session", PXTimeUtil.SystemTimeInSeconds - sessionStartTime, End, Player, "session_duration");
        // Without a baseline only the duration goes out.
        if (atStart.Count == 0) return;
        // Spending shows as a negative value: 500 coins at the start and 320 now send -180, with
        // 320 as variety.
        foreach (var (name, value) in Standing()) LogCounter("session", value - atStart[name], End, Player, name, variety: ConvertInvariant.ToString(value));
    });

    public IReadOnlyCollection<long> GetFriendsList() => FriendManager.Instance.GetFriends().ConvertAll(friend => friend.PlayerID);

    static string LoginKind() =>
        AuthenticationUtil.IsFacebookLoggedIn ? "fb" : AuthenticationUtil.IsAppleSignedIn ? "apple" : "";

    /// <summary>What a session can change.</summary>
    static Dictionary<string, long> Standing()
    {
        var player = PlayerManager.Instance;
        return new()
        {
            ["xp"] = player.PlayerXP,
            ["coin_wallet"] = player.Coins,
            ["bomb_wallet"] = player.Bombs,
            ["color_wallet"] = player.ColorList.Count,
            ["active_games"] = GameManager.Instance.GetNumberOfTotalGames(),
            ["num_drawings"] = player.NumDrawings,
            ["num_guesses"] = player.NumCorrectGuesses + player.NumFailGuesses,
        };
    }

    /// <summary>
    /// The first exception ends the report; counters already sent stay sent.
    /// </summary>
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
