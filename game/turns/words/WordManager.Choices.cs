namespace Pictaro.Turns;

/// <summary>
/// Offers three words to choose from. The choice stays with the game, so that leaving the turn brings no new ones.
/// </summary>
public sealed partial class WordManager
{
    const int MostSpecialWords = 15;

    /// <summary>
    /// For whoever draws for the first time: words that everybody can draw, some of each difficulty. Sun, cat, house,
    /// fish, flower, snowman, tree; tornado, astronaut, pyramid, spaghetti, parachute, iceberg, sunflower; love, family,
    /// sleep, time, dream, spring.
    /// </summary>
    public static IReadOnlyList<int> DefaultFTUEWordIds { get; } =
        [5632, 9, 23, 4, 31, 33, 36, 92, 170, 207, 167, 176, 201, 203, 62, 360, 364, 382, 373, 370];
    public const int ArtBookFTUEWordId = 9;

    /// <summary>
    /// For each place the difficulties from which its word may come, the next one where there is none left.
    /// </summary>
    static readonly WordComplexity[][] regularPlaces =
    [
        [WordComplexity.EASY],
        [WordComplexity.MEDIUM, WordComplexity.EASY],
        [WordComplexity.HARD, WordComplexity.MEDIUM, WordComplexity.EASY],
    ];

    static readonly WordComplexity[][] artBookPlaces =
    [
        [WordComplexity.EASY, WordComplexity.MEDIUM, WordComplexity.HARD],
        [WordComplexity.MEDIUM, WordComplexity.HARD, WordComplexity.EASY],
        [WordComplexity.HARD, WordComplexity.EASY, WordComplexity.MEDIUM],
    ];

    /// <param name="refresh">The player has paid for new ones.</param>
    public List<WordModel> GetWordsToDraw(GameBlob gameBlob, bool refresh)
    {
        var stored = gameBlob.Data.GetCurrentPlayerRegularWordOptions();
        if (!refresh && FindOffered(stored) is { Count: > 0 } offered) return offered;
        var isFirst = !FTUEManager.Instance.CheckFTUECompleted("word_select_ftue");
        // The word that the turn began with is among those that are offered first.
        var kept = refresh || isFirst ? null : FindLevelWord(gameBlob.Data.CurrentWord);
        var place = kept == null
            ? -1
            : Array.FindIndex(difficulties, difficulty => levelWords[difficulty].Contains(kept));
        var chosen = Choose(regularPlaces, isFirst ? FirstWords() : levelWords, stored, place, kept);
        gameBlob.Data.UpdateCurrentPlayerRegularWordChoices(chosen.Select(word => word.ID));
        Save(gameBlob, "GetWordsToDraw");
        return chosen;
    }

    /// <summary>The same from the category of the art book that the player has chosen; none without one.</summary>
    public List<WordModel>? GetArtBookCategoryWordsToDraw(GameBlob gameBlob, bool refresh)
    {
        var player = PlayerManager.Instance;
        var categoryId = player.SelectedArtBookCategoryID;
        if (categoryId < 1) return null;
        var stored = gameBlob.Data.GetCurrentPlayerArtBookWordOptions(categoryId);
        if (!refresh && FindOffered(stored) is { } offered) return offered;

        var candidates = difficulties.ToDictionary(difficulty => difficulty,
            difficulty => words[difficulty].FindAll(word => word.CategoryId == categoryId));
        // Many never get to the end of the tutorial: its word may stand for another, but never for none, and no longer
        // once they have drops here, or it would come with every turn.
        var isFirst = !refresh && !FTUEManager.Instance.CheckFTUECompleted("art_book_choose_category")
            && player.ArtBookProgressDict.GetValueOrDefault(categoryId) is not { CurrentCredits: > 0 };
        var first = isFirst
            ? FindWords([ArtBookFTUEWordId]).Find(word => word.CategoryId == categoryId && IsFresh(word))
            : null;
        var chosen = Choose(artBookPlaces, candidates, stored, 0, first);
        gameBlob.Data.UpdateArtBookWordOptions(categoryId, chosen.ConvertAll(word => word.ID));
        Save(gameBlob, "GetArtBookWordsToDraw");
        return chosen;
    }

    /// <summary>What a turn begins with, until the player chooses.</summary>
    public WordModel GetRandomWordToDraw(GameBlob gameBlob)
    {
        if (GetPaidWords(gameBlob).Find(word => word.Is(gameBlob.Data.CurrentWord)) is { } paid)
            return CurrentWord = paid;
        if (gameBlob.Data.GetCurrentPlayerRegularWordOptions() is { Count: > 0 }
            && FindLevelWord(gameBlob.Data.CurrentWord) is { } current)
            return CurrentWord = current;
        var difficulty = (WordComplexity)Math.Clamp(PlayerManager.Instance.CurrentWordDifficulty,
            (int)WordComplexity.EASY, (int)WordComplexity.HARD);
        // A player who knows every word gets one of them again rather than none.
        return CurrentWord = Pick(levelWords[difficulty].FindAll(IsFresh)) ?? Pick(levelWords[difficulty])
            ?? Pick([.. AllWords])
            ?? throw new InvalidOperationException("There are no words to draw.");
    }

    /// <summary>Also one that the player is not offered any more, or began in another language.</summary>
    public WordModel GetDrawnWord(GameBlob gameBlob, DrawingParser drawing)
    {
        var text = drawing.DrawingWord;
        var language = text == gameBlob.Data.CurrentWord ? FindForeign(gameBlob.Data.WordLanguage) : null;
        var known = FindWord(text, language);
        if (known != null && language == null) return CurrentWord = known;
        return CurrentWord = new()
        {
            ID = known?.ID ?? 0,
            WordText = text,
            Language = language ?? "",
            Difficulty = (WordComplexity)drawing.DrawingWordDifficulty,
            XPPayout = drawing.CoinReward,
            IsSpecialWord = known?.IsSpecialWord ?? false,
            CategoryId = known?.CategoryId ?? 0,
        };
    }

    /// <summary>The player's own word for the one of a turn: his friend may play in another language.</summary>
    public WordModel? FindTurnWord(GameData turn) => FindWord(turn.CurrentWord, FindForeign(turn.WordLanguage));

    /// <param name="language">None for the player's own.</param>
    WordModel? FindWord(string? text, string? language)
    {
        var texts = language == null ? null : LocalizationManager.Instance.LoadTextsOf(language);
        return AllWords.Concat(specialWordDict.SelectMany(words => words))
            .FirstOrDefault(word => texts == null ? word.Is(text) : WordFile.TextIn(texts, word) == text);
    }

    /// <summary>
    /// The language of the words of somebody who plays in this one. None when the player has the same words.
    /// </summary>
    public string? FindForeign(string language)
    {
        const string english = "en";
        var localization = LocalizationManager.Instance;
        if (language == localization.GetCurrentLocaleParent() || localization.LoadTextsOf(language) is not { } texts
            || HaveSameWords(texts, Texts.LocaleSelector.CurrentLocale)) return null;
        // Some languages have no words of their own, and play with the English ones.
        return HaveSameWords(texts, localization.LoadTextsOf(english)!) ? english : language;
    }

    bool HaveSameWords(Locale texts, Locale others) =>
        AllWords.All(word => WordFile.TextIn(texts, word) == WordFile.TextIn(others, word));

    /// <summary>Some words of the special category, in the order of the alphabet.</summary>
    /// <param name="category">The one that the player was offered: meanwhile another day may have begun.</param>
    public List<WordModel> GetSpecialWordsToDraw(GameBlob gameBlob, WordCategoryModel? category)
    {
        if (FindSpecialWords(gameBlob.Data.GetSpecialWordOptions()) is { Count: > 0 } stored) return stored;
        var fresh = specialWordDict[category?.ID ?? 0].Where(word => !word.Is(CurrentWord?.WordText)).ToArray();
        Random.Shared.Shuffle(fresh);
        List<WordModel> chosen =
            [.. fresh.Take(MostSpecialWords).OrderBy(word => word.WordText, StringComparer.CurrentCulture)];
        gameBlob.Data.UpdateSpecialWordOptions(chosen.Select(word => word.Key));
        Save(gameBlob, "GetSpecialWordsToDraw");
        return chosen;
    }

    /// <summary>The special words that the player can draw in this turn without paying again.</summary>
    public List<WordModel> GetPaidWords(GameBlob gameBlob) => FindSpecialWords(gameBlob.Data.GetPaidWordOptions());

    /// <summary>
    /// The turn ends with a drawing that was begun before the player chose another word for it, at another computer.
    /// Nobody will draw what he has bought there any more: the next words cost nothing.
    /// </summary>
    public void MakeUpForWords(GameBlob turn, string? drawn)
    {
        var player = PlayerManager.Instance;
        if (turn.Data.GetPaidWordOptions().Length > 0 && !GetPaidWords(turn).Exists(word => word.Is(drawn)))
            player.OnLost(PlayerManager.SpecialCategorySelected);
        if (turn.Data.PlayerToMove is { HasRefreshedWords: true }
            && !FindWords(turn.Data.GetAllWordOptions()).Exists(word => word.Is(drawn)))
            player.OnLost(PlayerManager.WordsRefreshed);
    }

    Dictionary<WordComplexity, List<WordModel>> FirstWords() => difficulties.ToDictionary(
        difficulty => difficulty, difficulty => words[difficulty].FindAll(word => DefaultFTUEWordIds.Contains(word.ID)));

    /// <param name="refused">The player has paid for others, so these only come when there are none.</param>
    /// <param name="place">Where a word is set already, if there is one.</param>
    List<WordModel> Choose(WordComplexity[][] places, Dictionary<WordComplexity, List<WordModel>> from,
        IEnumerable<int>? refused, int place = -1, WordModel? set = null)
    {
        var candidates = difficulties.ToDictionary(difficulty => difficulty,
            difficulty => from[difficulty].FindAll(word => word != set && IsFresh(word)));
        var chosen = new List<WordModel>();
        for (var i = 0; i < places.Length; i++)
        {
            var list =
                candidates[places[i].FirstOrDefault(difficulty => candidates[difficulty].Count > 0, places[i][0])];
            var others = list.FindAll(word => refused?.Contains(word.ID) != true);
            if (((i == place ? set : null) ?? Pick(others) ?? Pick(list)) is not { } word) continue;
            chosen.Add(word);
            list.Remove(word);
        }
        return chosen;
    }

    /// <summary>Neither drawn nor guessed lately, and not the word that the player does not want.</summary>
    bool IsFresh(WordModel word)
    {
        var player = PlayerManager.Instance;
        return word.ID != CurrentWord?.ID && !player.LastDrawnWords.Any(word.Is)
            && !player.LastGuessedWords.Any(word.Is);
    }

    /// <summary>None when the player is not offered this word at his level, in his language.</summary>
    public WordModel? FindLevelWord(string? text) => levelWordsByText.GetValueOrDefault(text ?? "");

    /// <summary>None when the list has lost one of the words since they were offered.</summary>
    List<WordModel>? FindOffered(List<int>? ids) =>
        ids != null && FindWords(ids) is var words && words.Count == ids.Count ? words : null;

    List<WordModel> FindWords(IEnumerable<int> ids) =>
        [.. ids.Select(id => AllWords.FirstOrDefault(word => word.ID == id)).OfType<WordModel>()];

    List<WordModel> FindSpecialWords(string[] keys) =>
        [.. keys.Select(key => specialWordDict.SelectMany(words => words).FirstOrDefault(word => word.Key == key))
            .OfType<WordModel>()];

    static WordModel? Pick(List<WordModel> words) => words.Count == 0 ? null : words[Random.Shared.Next(words.Count)];

    static void Save(GameBlob game, string label) =>
        GameManager.Instance.SaveTurn(game).LogIfAnyErrors(Log<WordManager>.Instance, label);
}
