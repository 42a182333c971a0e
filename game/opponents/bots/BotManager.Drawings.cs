using System.Text;

namespace Pictaro.Opponents;

/// <summary>A word of which there are drawings, numbered from 1.</summary>
public sealed record BotWordPool(string Word, int PoolSize);

// A bot's drawings were recorded beforehand. One is always kept ready, and the one that a game has got stays with it.
public sealed partial class BotManager
{
    public const string BotDrawPlaybackBucketPath = "Bots/BotDrawPlaybacks/Easy";
    public const string BotEasyDrawPlaybackOptionsFile = "bot_easy.txt";

    /// <summary>So many drawings in a row that cannot be had mean that the server is away.</summary>
    const int MostTries = 8;

    /// <summary>Of one word. They are counted through, and a stranger's server may claim a billion.</summary>
    const int MostDrawings = 100;

    readonly Dictionary<string, PersistentBotData> GameBlobBotDataMapping = [];

    readonly DrawingParser parser = new();
    List<BotWordPool> BotEasyWords = [], BotEasyWordsForCurrentLevel = [];
    Task loadingNext = Task.CompletedTask;
    string nextWord = "";
    int nextDrawingIndex;
    Action? onNextDrawPlaybackLoaded;

    /// <summary>None until one has arrived.</summary>
    public byte[]? NextDrawTrack { get; private set; }

    /// <summary>
    /// What the player is to guess in this game, the same however often the turn is opened. None only when no drawing
    /// at all can be had.
    /// </summary>
    public async Task<byte[]?> TakeDrawing(GameBlob game)
    {
        UnscheduleBotLN(game.OpponentId);
        if (GameBlobBotDataMapping.GetValueOrDefault(game.GameId) is { } pinned) await LoadDrawPlayback(pinned);
        if (GetDrawingForBot(game.GameId, game.Data.CurrentStreak) is { } known) return known;
        // The player may have drawn that word himself since it was made ready.
        await (NextDrawTrack == null || HasHad(nextWord) ? LoadNextDrawPlayback() : loadingNext);
        if (NextDrawTrack is not { } track) return null;
        UpdatePersistentBotData(
            game.GameId, game.OpponentId, updateRecentBotDrawingParams: true, game.Data.CurrentStreak);
        PlayerManager.Instance.AddSeenBotDrawing(NameOf(nextWord, nextDrawingIndex));
        // Elsewhere he may be in the middle of a turn by now, and it would throw him out.
        PlayerManager.Instance.SavePlayerBlob(force: !Whereabouts.IsAsking);
        _ = LoadNextDrawPlayback();
        return track;
    }

    public byte[]? GetDrawingForBot(string gameId, int currentStreak) =>
        GameBlobBotDataMapping.TryGetValue(gameId, out var data) && data.CurrentStreak == currentStreak
            ? data.DrawingTrack
            : null;

    /// <summary>Pins the next drawing to a game; or else chooses when its bot is to answer.</summary>
    public void UpdatePersistentBotData(string gameId, long botId, bool updateRecentBotDrawingParams, int currentStreak)
    {
        var isAwaited = GameManager.Instance.GetYourTurnGames().Any(game => game.Data.GameType == GameType.REGULAR);
        var (least, most) = isAwaited
            ? (botParams.PvPResponseTimeMin, botParams.PvPResponseTimeMax)
            : (botParams.NoPvPResponseTimeMin, botParams.NoPvPResponseTimeMax);
        // With an answer on its way the old drawing is done with: a streak that was broken comes to its number again.
        PersistentBotData data = updateRecentBotDrawingParams
            ? new(botId, currentStreak, nextWord, nextDrawingIndex, -1, isAwaited) { DrawingTrack = NextDrawTrack }
            : new(botId, currentStreak, "", 0, Random.Shared.NextInt64(least, Math.Max(least, most) + 1), isAwaited);
        GameBlobBotDataMapping[gameId] = data;
        PlayerManager.Instance.UpdatePersistentBotDataPerGame(gameId, data);
    }

    /// <summary>Whenever the words that the player is offered have changed.</summary>
    public void ReInitBotWordsForCurrentLevel() => BotEasyWordsForCurrentLevel = BotEasyWords.FindAll(pool =>
        WordManager.Instance.FindLevelWord(pool.Word) is { } word
            && WordManager.Instance.CurrentLevel >= FirstLevelFor(word.Difficulty));

    /// <summary>A beginner guesses easy words first, although he may draw all kinds.</summary>
    static int FirstLevelFor(WordComplexity difficulty) => difficulty switch
    {
        WordComplexity.HARD => 12,
        WordComplexity.MEDIUM => 5,
        _ => 0,
    };

    /// <summary>Gets another drawing ready. When none can be had, the one before stays.</summary>
    public Task LoadNextDrawPlayback() => loadingNext.IsCompleted
        ? loadingNext = LoadNext().LogIfAnyErrors(Log<BotManager>.Instance, "LoadNextDrawPlayback")
        : loadingNext;

    /// <summary>Runs once, when the next drawing has arrived.</summary>
    public void SetOnNextDrawPlaybackLoadedForAutostartDeeplink(Action callback) => onNextDrawPlaybackLoaded = callback;

    /// <summary>
    /// A line is a word and the number of its drawings, parted by ":". The first line of a word counts.
    /// </summary>
    public static List<BotWordPool> ParseDrawPlaybackOptionsFile(byte[] file)
    {
        var pools = new List<BotWordPool>();
        foreach (var line in Encoding.UTF8.GetString(file).Split('\n'))
            if (line.Split(':') is [var word, var size, ..] && int.TryParse(size, out var poolSize) && poolSize > 0)
                pools.Add(new(word, Math.Min(poolSize, MostDrawings)));
        return [.. pools.DistinctBy(pool => pool.Word)];
    }

    async Task LoadNext()
    {
        if (BotEasyWords.Count == 0)
            BotEasyWords = ParseDrawPlaybackOptionsFile(
                await Fetch(BotEasyDrawPlaybackOptionsFile, afresh: true) ?? []);
        if (BotEasyWordsForCurrentLevel.Count == 0) ReInitBotWordsForCurrentLevel();
        var pools = BotEasyWordsForCurrentLevel.ToArray();
        Random.Shared.Shuffle(pools);
        foreach (var pool in pools.OrderBy(IsRecent).ThenBy(LastSeen).Take(MostTries))
        {
            var index = ChooseDrawing(pool);
            if (await FetchDrawing(pool.Word, index) is not { } track) continue;
            NextDrawTrack = track;
            nextWord = pool.Word;
            nextDrawingIndex = index;
            var waiting = onNextDrawPlaybackLoaded;
            onNextDrawPlaybackLoaded = null;
            waiting?.Invoke();
            return;
        }
    }

    static string NameOf(string word, int index) => $"{word}:{index}";

    /// <summary>Where the word stands among the drawings that the player has seen, the oldest at 0; -1 for none.</summary>
    static int LastSeen(BotWordPool pool) =>
        PlayerManager.Instance.SeenBotDrawings.FindLastIndex(seen => seen.StartsWith(pool.Word + ":"));

    /// <summary>One that is new to the player, or else the one that he has not seen for longest.</summary>
    static int ChooseDrawing(BotWordPool pool)
    {
        var all = Enumerable.Range(1, pool.PoolSize).ToArray();
        Random.Shared.Shuffle(all);
        return all.MinBy(index => PlayerManager.Instance.SeenBotDrawings.IndexOf(NameOf(pool.Word, index)));
    }

    bool IsRecent(BotWordPool pool) => pool.Word == nextWord || HasHad(pool.Word);

    static bool HasHad(string word) => PlayerManager.Instance.LastDrawnWords
        .Concat(PlayerManager.Instance.LastGuessedWords).Contains(word, StringComparer.OrdinalIgnoreCase);

    void LoadPersistentBotData()
    {
        PlayerManager.Instance.ForgetPersistentBotData(gameId => !GameListManager.Instance.IsGameExists(gameId));
        foreach (var entry in PlayerManager.Instance.PersistentBotDataPerGame)
        {
            if (PersistentBotData.Parse(entry) is not var (gameId, data)) continue;
            GameBlobBotDataMapping[gameId] = data;
            LoadDrawPlayback(data).LogIfAnyErrors(Log<BotManager>.Instance, "LoadDrawPlayback");
        }
    }

    async Task LoadDrawPlayback(PersistentBotData data)
    {
        if (data is { Word: not "", DrawingIndex: > 0 })
            data.DrawingTrack ??= await FetchDrawing(data.Word, data.DrawingIndex);
    }

    /// <summary>None when it is missing or damaged. Perhaps only the copy is, so the server is asked as well.</summary>
    async Task<byte[]?> FetchDrawing(string word, int index)
    {
        foreach (var afresh in new[] { false, true })
        {
            if (await Fetch($"{word}/{index}.bytes", afresh) is not { } track) return null;
            if (IsWhole(track, word)) return track;
        }
        return null;
    }

    /// <summary>A bot's track lifts the pen twice at its end, and nowhere else.</summary>
    public bool IsWhole(byte[] track, string word)
    {
        if (track.Length is 0 or > GameConstants.MaxDrawingBlobSizeBytes) return false;
        parser.SetData(track);
        parser.ReadCommands();
        return parser is { IsValid: true, IsDrawingEmpty: false }
            && parser.DrawingCommands
                is [.., { Type: DrawingCommandType.PenUp }, { Type: DrawingCommandType.PenUp }]
            && parser.DrawingWord.Equals(word, StringComparison.OrdinalIgnoreCase);
    }

    static Task<byte[]?> Fetch(string name, bool afresh) =>
        FileCache.LoadFile($"{BotDrawPlaybackBucketPath}/{name}", afresh);
}
