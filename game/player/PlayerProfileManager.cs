namespace Pictaro.Player;

/// <summary>
/// Keeps a profile for every player who was looked at, and brings it up to date at each further look.
/// </summary>
public sealed class PlayerProfileManager
{
    readonly Dictionary<long, ProfileData> playerProfiles = [];

    public static PlayerProfileManager Instance => Game.Get<PlayerProfileManager>();

    /// <summary>The figures of the player with this id have arrived.</summary>
    public event Action<long>? PlayerProfileFetched;

    /// <summary>A search document has come from the server, whoever's it is.</summary>
    public event Action? OnSelfDocParsed;

    /// <summary>From this streak on an opponent counts as a friend.</summary>
    public int FriendsTabStreakLimit { get; set; } = 3;

    public void Initialize()
    {
        playerProfiles.Clear();
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_FRIENDS,
            variables => FriendsTabStreakLimit =
                variables.Number("friendsStreakLength", FriendsTabStreakLimit, least: 1));
    }

    /// <summary>Another player's figures may come later. A bot's are made up once.</summary>
    public ProfileData GetPlayerProfileData(long playerID, bool forceRefresh = false)
    {
        if (!playerProfiles.TryGetValue(playerID, out var profile))
        {
            profile = playerProfiles[playerID] = new()
            {
                PlayerID = playerID,
                IsBot = BotManager.Instance.CheckIfBot(playerID),
                IsSelf = playerID == LambdaService.PlayerId,
                PlayerPic = FriendManager.Instance.GetProfilePic(playerID),
            };
        }
        FillSelfPlayerGameStats(profile);
        if (!profile.IsSelf && (!profile.IsBot || profile.OpponentGameStatsData == null))
            GetOpponentData(profile, forceRefresh)
                .LogIfAnyErrors(Log<PlayerProfileManager>.Instance, "GetOpponentData");
        if (profile is { IsBot: true, OpponentGameStatsData: { } stats }) CountWhatBothHavePlayed(playerID, stats);
        return profile;
    }

    /// <summary>The player has been there: a bot cannot have less behind him than their own games.</summary>
    static void CountWhatBothHavePlayed(long bot, GameStatsData stats)
    {
        var streak = GameManager.Instance.GetKnownStreakWithPlayer(bot);
        stats.LongestStreak = Math.Max(stats.LongestStreak, streak);
        stats.DrawingsCount = Math.Max(stats.DrawingsCount, streak / 2);
        stats.DrawingsGuessed = Math.Max(stats.DrawingsGuessed, streak / 2);
    }

    /// <summary>None for a person.</summary>
    public GameStatsData? GetBotStats(long playerID) =>
        BotManager.Instance.CheckIfBot(playerID) ? GetPlayerProfileData(playerID).OpponentGameStatsData : null;

    /// <summary>0 while nothing is known of the player.</summary>
    public long GetLevel(long playerID) =>
        GetBotStats(playerID)?.PlayerLevel ?? FinderManager.Instance.GetPlayerDetails(playerID)?.PlayerLevel ?? 0;

    /// <summary>In percent, with two decimals.</summary>
    public static float GetGuessRate(long correct, long failed)
    {
        if (correct + failed < 1) return 0;
        if (failed == 0) return 100;
        var hundredths = (float)(correct * 100) / (correct + failed) * 100;
        return (float)Math.Round((double)hundredths) / 100;
    }

    public static void CalculateGuessRate(GameStatsData stats, long correct, long failed) =>
        stats.GuessRate = GetGuessRate(correct, failed);

    internal void TellOfDocument() => OnSelfDocParsed?.Invoke();

    static void FillSelfPlayerGameStats(ProfileData profile)
    {
        var player = PlayerManager.Instance;
        var document = new PlayerProfileDocument { PlayerName = player.PlayerName };
        document.Update(FinderManager.OwnProgress);
        Fill(profile.SelfGameStatsData, document);
        profile.SelfGameStatsData.PlayerEmailID = player.PlayerEmailID;
        // The bar of another player stays his, also when his figures do not come again.
        if (profile.OpponentGameStatsData == null)
            profile.LevelProgress = WordManager.Instance.GetLevelProgress(player.PlayerXP);
    }

    async Task GetOpponentData(ProfileData profile, bool getUpdatedDoc)
    {
        if (profile.IsBot)
        {
            BotManager.Instance.ComputeBotStats(GetPlayerProfileData(LambdaService.PlayerId), profile);
            return;
        }
        var finder = FinderManager.Instance;
        var isUnknown = finder.GetPlayerDetails(profile.PlayerID) == null;
        var found = await finder.LoadPlayerDocument(profile.PlayerID, getUpdatedDoc || isUnknown);
        if (found.SuccessOrDefault() is not { } document) return;
        FillOpponentPlayerGameStats(profile, document);
        PlayerProfileFetched?.Invoke(profile.PlayerID);
    }

    static void FillOpponentPlayerGameStats(ProfileData profile, PlayerProfileDocument document)
    {
        Fill(profile.OpponentGameStatsData ??= new(), document);
        profile.LevelProgress = WordManager.Instance.GetLevelProgress(document.PlayerXP);
    }

    static void Fill(GameStatsData stats, PlayerProfileDocument document)
    {
        stats.PlayerName = document.PlayerName ?? "";
        stats.PlayerLevel = document.PlayerLevel;
        stats.PlayerXP = document.PlayerXP;
        stats.DrawingsCount = document.NumDrawings;
        stats.GamesPlayedCount = document.NumGames;
        stats.LongestStreak = document.LongestStreak;
        stats.HardDrawings = document.HardDrawingsCount;
        stats.DrawingsGuessed = document.CorrectGuessesCount;
        CalculateGuessRate(stats, document.CorrectGuessesCount, document.FailedGuessesCount);
    }
}
