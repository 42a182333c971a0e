namespace Pictaro.Turns;

/// <summary>Knows all words that can be drawn, and which of them the player is offered.</summary>
public sealed partial class WordManager
{
    static readonly WordComplexity[] difficulties = [WordComplexity.EASY, WordComplexity.MEDIUM, WordComplexity.HARD];

    readonly Dictionary<WordComplexity, List<WordModel>> words = difficulties.ToDictionary(difficulty => difficulty,
        _ => new List<WordModel>());

    /// <summary>Those of them that are meant for the player's level.</summary>
    Dictionary<WordComplexity, List<WordModel>> levelWords = [];

    /// <summary>The same, by what the player reads: the bots look for hundreds of words at once.</summary>
    Dictionary<string, WordModel> levelWordsByText = [];
    Dictionary<int, WordCategoryModel> categoryDict = [];
    ILookup<int, WordModel> specialWordDict = Array.Empty<(int Category, WordModel Word)>()
        .ToLookup(word => word.Category, word => word.Word);
    WordLevelModel currentLevel = new();

    /// <summary>How many words are drawn before harder ones are offered.</summary>
    int difficultyCount = 5;

    public static WordManager Instance => Game.Get<WordManager>();

    /// <summary>Coins for new words to choose from.</summary>
    public int wordShuffleFee => Fees.Number("wordlist_shuffle_fee", 5);

    /// <summary>Coins for a word of the day's special category.</summary>
    public int specialCategoryFee => Fees.Number("special_cat_fee", 5);

    /// <summary>Not in use: the films for new words have pauses of their own.</summary>
    public int w2eShuffleCount => Fees.Number("w2e_shuffle_count", 0);

    /// <summary>Of today, also in a window that has been open since yesterday. 0 on a day without one.</summary>
    public int SpecialWordCategoryID =>
        FindCategoryOfToday(OvraManager.Instance.Variables(OVRAExperimentName.NEW_PX_SPECIAL_WORD_CATEGORY)
            .Text("dayCategoryMapping"))
        ?? FindCategoryOfToday(AssetManifest.specialCategoriesMappingFile) ?? 0;

    /// <summary>That of the drawing under way, or of the last one; it is not offered again.</summary>
    public WordModel? CurrentWord { get; private set; }

    /// <summary>The player's level, or 0 before the words are loaded.</summary>
    public int CurrentLevel => currentLevel.ID;

    static ExperimentVariables Fees => OvraManager.Instance.Variables(OVRAExperimentName.PX_NEW_WORD_SELECT_FEE);

    /// <summary>Once the levels are known.</summary>
    public void InitializeWords()
    {
        LoadOVRAData();
        foreach (var list in words.Values) list.Clear();
        foreach (var word in WordFile.ReadWords(AssetManifest.wordsFile)) words[word.Difficulty].Add(word);
        categoryDict = WordFile.ReadCategories(AssetManifest.categoriesFile).ToDictionary(category => category.ID);
        specialWordDict = WordFile.ReadSpecialWords(AssetManifest.specialWordsFile, categoryDict)
            .ToLookup(word => word.Category, word => word.Word);
        InitLevelBasedWordLists();
    }

    /// <summary>Experience for a drawing.</summary>
    public static int GetXPPayoutForDifficulty(WordComplexity difficulty) =>
        Utils.GetIntOrDefault(WordLevelManager.Instance.XpToGrantOnDrawing, difficulty.ToString().ToLowerInvariant());

    /// <summary>The special category of today, if there is one.</summary>
    public WordCategoryModel? GetCategoryModel() => categoryDict.GetValueOrDefault(SpecialWordCategoryID);

    /// <summary>The one whose words the turn has got already, or today's: a turn may last longer than a day.</summary>
    public WordCategoryModel? GetCategoryModel(GameBlob gameBlob) =>
        gameBlob.Data.GetSpecialWordOptions() is [var key, ..]
        && specialWordDict.FirstOrDefault(words => words.Any(word => word.Key == key)) is { } words
            ? categoryDict.GetValueOrDefault(words.Key)
            : GetCategoryModel();

    /// <summary>The word that reads so: of a special category, or with 0 of all others.</summary>
    public WordModel? GetWordModelForWord(string? word, bool setAsCurrentWord, int categoryID)
    {
        var found = (categoryID != 0 ? specialWordDict[categoryID] : AllWords).FirstOrDefault(model => model.Is(word));
        if (setAsCurrentWord) CurrentWord = found;
        return found;
    }

    IEnumerable<WordModel> AllWords => difficulties.SelectMany(difficulty => words[difficulty]);

    /// <summary>Again whenever the levels or the player's experience have changed.</summary>
    internal void InitLevelBasedWordLists()
    {
        currentLevel = WordLevelManager.Instance.GetLevelForXP(PlayerManager.Instance.PlayerXP);
        levelWords = difficulties.ToDictionary(difficulty => difficulty, difficulty =>
            currentLevel.Filters.GetValueOrDefault(difficulty) is { } filter
                ? words[difficulty].FindAll(word => filter.Allows(word.Level))
                : words[difficulty]);
        levelWordsByText = levelWords.Values.SelectMany(list => list)
            .DistinctBy(word => word.WordText, StringComparer.OrdinalIgnoreCase)
            .ToDictionary(word => word.WordText, StringComparer.OrdinalIgnoreCase);
    }

    void LoadOVRAData() =>
        OvraManager.Instance.UseVariables(OVRAExperimentName.NEW_PX_WORD_SELECT_PARAMS, variables =>
        {
            var player = PlayerManager.Instance;
            player.LastDrawnWordsLimit = variables.Number("recentDrawnWordsLimit", player.LastDrawnWordsLimit);
            player.LastGuessedWordsLimit = variables.Number("recentGuessedWordsLimit", player.LastGuessedWordsLimit);
            difficultyCount = variables.Number("difficultyCount", difficultyCount);
        });

    /// <param name="mapping">
    /// A list of days of the month, each with its category, or 0 for none. It need not name them all.
    /// </param>
    static int? FindCategoryOfToday(string? mapping)
    {
        if (mapping == null) return null;
        var days = (Json.Deserialize(mapping) as List<object?>)?.OfType<JsonObject>()
            .Where(entry => entry.ContainsKey("day") && entry.ContainsKey("category_id")).Select(ReadDay).ToList();
        if (days == null || days.Exists(entry => entry.Day < 1 || entry.Category < 0))
        {
            Log<WordManager>.Error("Parsing error : the special categories of the days cannot be read.");
            return null;
        }
        var today = DateTimeOffset.FromUnixTimeSeconds(Math.Max(0, SessionManager.ServerTime)).Day;
        return days.Find(entry => entry.Day == today) is { Day: > 0 } found ? found.Category : null;
    }

    static (int Day, int Category) ReadDay(JsonObject entry) =>
        (Utils.GetIntOrDefault(entry, "day"), Utils.GetIntOrDefault(entry, "category_id", -1));
}
