namespace Pictaro.Opponents;

/// <summary>
/// The players that the game plays itself. A game with one of them is an ordinary record, but nothing is ever sent to a
/// bot: its drawings, guesses and answers are made up here.
/// </summary>
public sealed partial class BotManager
{
    public const string BotPicBucketPath = "Bots/BotPics", BotPicFileExtension = ".png";

    /// <summary>Without any bot until the manager is initialised.</summary>
    readonly BotParams botParams = new();
    readonly Dictionary<long, BotData> BotDataMapping = [];
    bool ovraLoadFinished;
    Action? onBotExpLoaded;

    /// <summary>A bot in use.</summary>
    public sealed class BotData(BotMetaData metaData)
    {
        public BotMetaData BotMetaData { get; } = metaData;

        /// <summary>None until it has arrived.</summary>
        public Sprite? BotPic { get; internal set; }

        internal Routine? PictureLoad { get; set; }
    }

    public static BotManager Instance => Game.Get<BotManager>();

    /// <summary>The bot for the next game.</summary>
    public BotData? NextActiveBot { get; set; }

    public bool Enabled => botParams.Enabled;

    public void Initialize()
    {
        botParams.ParseBotMetaData(AssetManifest.botMetaDataFile);
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_BOT_GAMES, OnOVRABotGamesExperimentLoaded);
        LoadPersistentBotData();
        LoadNextDrawPlayback();
        PeriodicUpdate.PerSecondBeat.HeartBeat += AnswerAtHome;
    }

    public void SetBotExpLoadedCallback(Action callback) => onBotExpLoaded = callback;

    public bool CheckIfBot(long playerId) => botParams.Find(playerId) != null;

    /// <summary>None for anybody else. A picture that is missing is asked for.</summary>
    public BotData? GetBotData(long id)
    {
        if (botParams.Find(id) is not { } metaData) return null;
        if (!BotDataMapping.TryGetValue(id, out var bot)) BotDataMapping[id] = bot = new(metaData);
        if (bot is { BotPic: null, PictureLoad: null or { IsDone: true } }) bot.PictureLoad = LoadBotPic(bot);
        return bot;
    }

    public Sprite? GetBotPic(long id) => GetBotData(id)?.BotPic;

    /// <summary>Chooses the next bot among those that the player has not played with lately.</summary>
    public void SetupRandomBot() => NextActiveBot = ChooseBots(1).FirstOrDefault();

    /// <summary>Different ones, as many of them as there are.</summary>
    public List<BotData> ChooseBots(int count)
    {
        var recent = GameManager.Instance.GetBotGames().Take(botParams.RecentlySeenBotLimit)
            .Select(game => game.OpponentId);
        var all = botParams.BotMetaDataList.Select(bot => bot.ID)
            .Where(id => !FriendManager.Instance.IsFriendBlocked(id)).ToArray();
        var candidates = all.Except(recent).ToArray() is { Length: > 0 } fresh ? fresh : all;
        Random.Shared.Shuffle(candidates);
        return [.. candidates.Take(count).Select(id => GetBotData(id)!)];
    }

    /// <summary>Now and then a bot shuffles its tiles, or takes them back.</summary>
    public GuessSimulationParams GetGuessSimulationParams(long botId)
    {
        var bot = botParams.Find(botId) ?? ChooseBots(1).FirstOrDefault()?.BotMetaData;
        return new(bot?.OverallGuessTimeLimit ?? -1, Random.Shared.Next(5) == 0, Random.Shared.Next(10) == 0);
    }

    /// <summary>
    /// Makes up the figures of a bot's profile: all a little above those of the player, or all a little below. The dice
    /// fall the same for a bot each time, so that he never seems to have lost a level since yesterday.
    /// </summary>
    public void ComputeBotStats(ProfileData playerData, ProfileData botProfileData)
    {
        if (GetBotData(botProfileData.PlayerID) is not { } bot) return;
        var dice = new Random((int)bot.BotMetaData.ID);
        var sign = dice.Next(2) * 2 - 1;
        var own = playerData.SelfGameStatsData;
        var stats = botProfileData.OpponentGameStatsData ??= new();
        stats.PlayerName = bot.BotMetaData.Name;
        stats.PlayerLevel = Math.Min(Near(own.PlayerLevel, 1), WordLevelManager.Instance.HighestLevel);
        var (least, most) = WordLevelManager.Instance.GetMinMaxXPForLevel(stats.PlayerLevel);
        stats.PlayerXP = Math.Max(1, dice.Next(least, most + 1));
        stats.DrawingsCount = Near(own.DrawingsCount, 5);
        stats.DrawingsGuessed = Near(own.DrawingsGuessed, 5);
        stats.GamesPlayedCount = Near(own.GamesPlayedCount, 5);
        stats.LongestStreak = Near(own.LongestStreak, 2);
        stats.GuessRate = Math.Clamp(own.GuessRate > 0 ? own.GuessRate + sign * UpTo(20) : 100 - UpTo(20), 0, 100);
        stats.HardDrawings = Math.Min(Near(own.HardDrawings, 5), stats.DrawingsCount);
        botProfileData.LevelProgress = WordLevelManager.Instance.GetCurrentLevelProgress(stats.PlayerXP);

        long Near(long figure, int farthest) => Math.Max(1, figure + sign * UpTo(farthest));
        int UpTo(int most) => dice.Next(most + 1);
    }

    void OnOVRABotGamesExperimentLoaded(ExperimentVariables variables)
    {
        ovraLoadFinished = true;
        botParams.ParseFromOVRA(variables);
        if (botParams.Enabled || GameManager.Instance.GetBotGames().Any())
        {
            DelayRoutineManager.Instance.StartRoutine(LoadPendingBotPics());
            GameManager.Instance.RefreshGamesUI();
            SetupRandomBot();
            Renewal.WhenPlayerIsThere(ScheduleLapserLN);
            LocalNotificationManager.Instance.SetPromise(LocalNotificationID.LAPSER_LN, _ => WelcomeBack());
            LocalNotificationManager.Instance.SetCallbackForAppResumeOnLNClick(
                LocalNotificationID.LAPSER_LN, _ => GameStateManager.TransitionBasedOnScreenType(SCREEN_TYPE.NONE));
        }
        onBotExpLoaded?.Invoke();
    }

    /// <summary>Of all bots, one a frame: any of them may be on the first cards of the home screen.</summary>
    IEnumerator<object?> LoadPendingBotPics()
    {
        foreach (var bot in botParams.BotMetaDataList.ToArray())
        {
            GetBotData(bot.ID);
            yield return null;
        }
    }

    static Routine LoadBotPic(BotData bot) => DelayRoutineManager.Instance.StartRoutine(FileCache.DownloadOrLoadImage(
        $"{BotPicBucketPath}/{bot.BotMetaData.ID}{BotPicFileExtension}", (_, picture) => bot.BotPic = picture));
}
