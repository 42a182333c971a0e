/*
 * Tests the word lists, the choice of words offered in a turn, and the experience levels, against
 * the data files that the game ships with. The constructor brings up a running game and
 * initialises the managers, which are singletons, so the tests work through WordManager.Instance
 * and PlayerManager.Instance and not through objects of their own. The words on offer are stored
 * in the GameBlob called round: asking again without refresh gives the stored ones, and tests
 * write to that store to bring about a special case.
 */
using Game.Tests.App;
using Pictaro.Records;
using Pictaro.Turns;

namespace Game.Tests.Turns;

/// <summary>The words and levels that come with the game.</summary>
public sealed class WordTests : IDisposable
{
    /// <summary>
    /// Initialisers run from top to bottom, so the game is up before the round is made, and both
    /// before the constructor body.
    /// </summary>
    readonly RunningGame game = new();
    readonly GameBlob round = new(new(7), "game_a", create: true);

    public WordTests()
    {
        // Nobody is taught who was not chosen, so the first tutorials count as seen. That of the art book is for
        // everybody, but many never get to its end.
        FTUEManager.Instance.Initialize();
        Me.PlayerBlob.Cas = new("1");
        WordLevelManager.Instance.Initialize();
        Words.InitializeWords();
        (round.Data.Creator, round.Data.CurrentPlayer) = (7, TurnPlayer.PlayerOne);
    }

    static WordManager Words => WordManager.Instance;
    static PlayerManager Me => PlayerManager.Instance;

    public void Dispose() => game.Dispose();

    /// <summary>
    /// Null becomes an empty array, so that offers can be compared by their IDs in order.
    /// </summary>
    static int[] Ids(IEnumerable<WordModel>? words) => [.. (words ?? []).Select(word => word.ID)];

    [Theory]
    [InlineData("en", "Hide and seek", "HIDEANDSEEK")]
    [InlineData("de", "Fußabdruck", "FUSSABDRUCK")]
    [InlineData("es", "León", "LEON")]
    [InlineData("fr", "Clin d'œil", "CLINDOEIL")]
    [InlineData("pt", "Coração", "CORACAO")]
    public void Whatever_is_written_otherwise_than_on_its_tiles_is_a_word(string language, string written, string tiles)
    {
        var locale = LocalizationManager.Instance.LoadTextsOf(language)!;
        var words = WordsOf("words", column: 1).Concat(WordsOf("specialwords", column: 0));
        Assert.Equal(written, Spelling.All[(language, tiles)]);
        // Each spelling has to belong to a word that is really in the lists of that language; a
        // misspelt key would otherwise never be found.
        Assert.Empty(Spelling.All.Keys.Where(key => key.Language == language).Select(key => key.Tiles).Except(words));

        // The first line of each file holds the headings and is skipped. The rest give the key of
        // a text, which is then looked up in the language under test.
        IEnumerable<string> WordsOf(string file, int column) => Assets.Text("data/" + file)!
            .Split('\n', StringSplitOptions.RemoveEmptyEntries).Skip(1)
            .Select(line => Texts.Translator.T(locale, file, "wordlist_" + line.Split(',')[column]));
    }

    [Fact]
    public void Three_words_are_offered_stay_with_the_game_and_are_new_when_they_are_paid_for()
    {
        var first = Words.GetRandomWordToDraw(round);
        round.Data.CurrentWord = first.WordText;
        var offered = Words.GetWordsToDraw(round, refresh: false);
        Assert.Equal([WordComplexity.EASY, WordComplexity.MEDIUM, WordComplexity.HARD],
            offered.Select(word => word.Difficulty));
        Assert.Contains(first, offered);
        // The order counts as well, so the same three words have to come back in the same places.
        Assert.Equal(Ids(offered), Ids(Words.GetWordsToDraw(round, refresh: false)));
        Assert.Same(first, Words.GetRandomWordToDraw(round));

        // A newer list has one of them no more.
        round.Data.UpdateCurrentPlayerRegularWordChoices([offered[0].ID, int.MaxValue, offered[2].ID]);
        offered = Words.GetWordsToDraw(round, refresh: false);
        Assert.Equal(3, offered.Count);

        (Me.LastDrawnWordsLimit, Me.LastGuessedWordsLimit) = (3, 3);
        // The hard word goes to the guessed ones and the other two to the drawn ones, so both
        // memories have to be heeded. The limits of 3 leave room for all of them. As the choice is
        // random, it is made fifty times.
        Me.AddToLastGuessedWords(offered[^1].WordText);
        foreach (var word in offered.SkipLast(1)) Me.AddToLastDrawnWords(word.WordText);
        for (var i = 0; i < 50; i++) Assert.Empty(Words.GetWordsToDraw(round, refresh: true).Intersect(offered));
    }

    [Fact]
    public void The_art_book_offers_words_of_its_chosen_category_alone()
    {
        // Without a chosen category there is no offer at all, which is null and not an empty list.
        Assert.Null(Words.GetArtBookCategoryWordsToDraw(round, refresh: false));
        Me.SecurePlayerBlob.Data.SelectedArtBookCategoryID = 3;
        var offered = Words.GetArtBookCategoryWordsToDraw(round, refresh: false)!;
        Assert.Equal((3, 3), (offered.Distinct().Count(), offered.Count(word => word.CategoryId == 3)));
        Assert.Equal(Ids(offered), Ids(Words.GetArtBookCategoryWordsToDraw(round, refresh: false)));
        // No word has this ID, so the stored choice is useless and three words have to be found
        // anew.
        round.Data.UpdateArtBookWordOptions(3, [int.MaxValue]);
        offered = Words.GetArtBookCategoryWordsToDraw(round, refresh: false)!;
        Assert.Equal(3, offered.Count);

        // The next turn has other words.
        Me.LastDrawnWordsLimit = 3;
        foreach (var word in offered) Me.AddToLastDrawnWords(word.WordText);
        // Switching twice brings the turn back to the same player. The stored words must be gone
        // by then, although no refresh is asked for.
        round.SwitchTurn();
        round.SwitchTurn();
        Assert.Empty(Words.GetArtBookCategoryWordsToDraw(round, refresh: false)!.Intersect(offered));

        // The word that the tutorial begins with is one like the others afterwards.
        Me.SecurePlayerBlob.Data.SelectedArtBookCategoryID = 1;
        // Word 9 comes first in category 1 as long as there is no progress in it.
        Assert.Equal(9, Words.GetArtBookCategoryWordsToDraw(round, refresh: false)![0].ID);
        Assert.Contains(9,
            Enumerable.Range(0, 500).SelectMany(_ => Ids(Words.GetArtBookCategoryWordsToDraw(round, refresh: true))));

        // Also for whoever has found the art book by himself, and never sees the tutorial.
        Me.SecurePlayerBlob.Data.ArtBookProgressDict[1] = new() { CurrentCredits = 6 };
        // Word 9 may still come first by chance, so one try out of fifty with another word is
        // enough. The useless ID makes each try choose again without a refresh.
        Assert.Contains(Enumerable.Range(0, 50), _ =>
        {
            round.Data.UpdateArtBookWordOptions(1, [int.MaxValue]);
            return Words.GetArtBookCategoryWordsToDraw(round, refresh: false)![0].ID != 9;
        });
    }

    [Fact]
    public void The_special_category_changes_with_the_day_but_not_in_a_turn_that_has_its_words()
    {
        SessionManager.ServerTime = 1_800_000_000;
        var today = Words.GetCategoryModel(round)!;
        // This call gives the round its special words, and from then on its category is fixed.
        // Without it the next day would change the category here as well.
        Assert.NotEmpty(Words.GetSpecialWordsToDraw(round, today));
        SessionManager.ServerTime += 86400;
        Assert.Equal(today, Words.GetCategoryModel(round));
        Assert.NotEqual(today, Words.GetCategoryModel(new(new(7), "game_b", create: true)));
    }

    [Fact]
    public void A_drawing_keeps_its_word_for_whoever_speaks_another_language()
    {
        var recorder = new DrawingRecorder();
        recorder.RecordCurrentDrawingData("GEN", "KATZE", 1, 4);
        var begun = new DrawingParser();
        // The word is taken from a track that was written and read back, as it is when a drawing
        // is continued.
        begun.SetData(recorder.DrawingBuffer.Contents);
        begun.ReadCommands();
        (round.Data.CurrentWord, round.Data.WordLanguage) = ("KATZE", "de");
        // KATZE is in none of the English lists, so its category has to come from CAT, the same
        // word in English.
        var (word, cat) = (Words.GetDrawnWord(round, begun), Words.GetWordModelForWord("CAT", false, 0)!);
        Assert.Equal(("KATZE", "de", cat.CategoryId), (word.WordText, word.Language, word.CategoryId));
        // Whoever guesses it has had his own word, and is not to be offered it next.
        Assert.Equal(cat, Words.FindTurnWord(round.Data));
        // In Japanese, too, the words are English ones.
        Assert.Equal([null, "fr", null, null], new[] { "en", "fr", "ja", "" }.Select(Words.FindForeign));
    }

    [Fact]
    public void Words_become_harder_after_five_drawings()
    {
        var easy = Words.GetRandomWordToDraw(round);
        var steps = new List<(int, int)>();
        for (var i = 0; i < 6; i++)
        {
            Words.UpdateCurrentWordDifficultyParams(easy.Difficulty);
            steps.Add((Me.CurrentWordDifficulty, Me.CurrentWordDifficultyCount));
        }
        // Four drawings are counted at difficulty 1. The fifth raises it to 2 and sets the count
        // back to 0, and the sixth counts from there.
        Assert.Equal([(1, 1), (1, 2), (1, 3), (1, 4), (2, 0), (2, 1)], steps);
    }

    [Theory]
    [InlineData(0, 1, 0f, 12)]
    [InlineData(22, 2, 0.5f, 32)]
    [InlineData(32, 3, 0f, 60)]
    [InlineData(16350, 50, 0.5f, 16744)]
    [InlineData(10_000_000, 51, 0f, 0)]
    public void Experience_leads_from_level_to_level(int xp, int level, float progress, int end)
    {
        var levels = WordLevelManager.Instance;
        // Progress is the share of the way between two levels: level 2 goes from 12 to 32, so 22
        // gives 10 / 20 = 0.5. At exactly 32 the next level has begun, with a progress of 0. The
        // last level has no end, which is told as 0.
        Assert.Equal((level, progress),
            (levels.GetLevelForXP(xp).ID, levels.GetCurrentLevelProgress(xp, out var maxScore)));
        Assert.Equal(end, maxScore);
    }
}
