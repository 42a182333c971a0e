/*
 * Reads the localisation tables in the content folder and checks formats, words, grammar, widths,
 * speed and memory use. Load makes a fresh package for one locale and fails the test if the tables
 * cannot be read, so the tests share no translator. The expected texts are the shipped ones, so a
 * change to the tables may call for a change here.
 */
using System.Text.RegularExpressions;
using Corvane.Localisation;
using Vaelo;

namespace Kit.Tests.Localisation;

/// <summary>The tables that the game ships with, read as the game reads them.</summary>
public class ShippedTextsTests
{
    /// <summary>
    /// Climbs from the folder of the test build to the nearest ancestor with a content folder. If
    /// there is none, First throws and no test of this class can run.
    /// </summary>
    internal static readonly string content = Ancestors(AppContext.BaseDirectory)
        .Select(folder => Path.Combine(folder, "content")).First(Directory.Exists);

    static IEnumerable<string> Ancestors(string? folder)
    {
        // GetDirectoryName gives null above the root, which ends the climb.
        for (; folder is not null; folder = Path.GetDirectoryName(folder)) yield return folder;
    }

    static LocalizationPackage Load(string locale)
    {
        // A missing file throws here instead of giving an error result.
        var package = new LocalizationPackage(new LocalizationSettings(),
            path => new StreamResult(File.OpenRead(Path.Combine(content, path))));
        package.LocaleSelector.RegisterLocale(new Locale(locale));
        package.LocaleSelector.ChangeLocale(locale);
        var result = package.Translator.ReloadStrings();
        Assert.True(result.IsSuccessful, result.ToString());
        return package;
    }

    [Theory]
    [InlineData("en_US", "1 d 2 h ago|2 h|12,345.6|1M|12/24/2026|6:05 PM")]
    [InlineData("de_DE", "vor 1 Tg. 2 Std.|2 Std.|12.345,6|1 Mio.|24.12.2026|18:05")]
    [InlineData("es_ES", "hace 1 d 2 h|2 h|12.345,6|1 M|24/12/2026|18:05")]
    [InlineData("fr_FR", "il y a 1 j 2 h|2 h|12\u202f345,6|1 M|24/12/2026|18:05")]
    [InlineData("pt_BR", "há 1 d 2 h|2 h|12.345,6|1 mi|24/12/2026|18:05")]
    [InlineData("ja_JP", "1日2時間前|2時間|12,345.6|123万|2026/12/24|18:05")]
    [InlineData("zh_CN", "1天2小时前|2小时|12,345.6|123万|2026/12/24|18:05")]
    public void Numbers_and_times_follow_the_language(string locale, string expected)
    {
        var format = Load(locale).Formatter;
        var moment = new DateTime(2026, 12, 24, 18, 5, 0);
        // 93784 seconds are 1 day, 2 hours and 184 seconds, and only the two largest units are
        // shown. 7199 seconds are one second short of 2 hours and are rounded up to them. Short
        // numbers use the units of the language: 1234567 is 1M in English but 123万 in Japanese,
        // which counts in ten thousands.
        string[] texts =
        [
            format.formatRelativeTime(93784, "%-"), format.formatRelativeTime(7199, "$%hms"),
            format.formatNumber(12345.6, "number"),
            format.formatNumber(1234567, "shortNumber"), format.formatDate(moment, "date"),
            format.formatTime(moment, "time"),
        ];
        Assert.Equal(expected, string.Join('|', texts));
    }

    /// <summary>
    /// In these samples the words to draw keep to the capitals A to Z, as in KAPITAEN and CAPITAO,
    /// while the names of categories keep their own letters.
    /// </summary>
    [Theory]
    [InlineData("en_US", "CAT|CAPTAIN|Breakfast")]
    [InlineData("de_DE", "KATZE|KAPITAEN|Frühstück")]
    [InlineData("pt_BR", "GATO|CAPITAO|Café da manhã")]
    [InlineData("ja_JP", "CAT|CAPTAIN|朝ごはん")]
    public void Words_to_draw_are_there_in_every_language(string locale, string expected)
    {
        var translator = Load(locale).Translator;
        Assert.Equal(expected, string.Join('|', translator.T("words", "wordlist_cat"),
            translator.T("specialwords", "wordlist_captain"), translator.T("categories", "breakfast")));
    }

    [Theory]
    [InlineData("en_US", "apple", "Is it an apple?")]
    [InlineData("en_US", "scissors", "Is it scissors?")]
    [InlineData("de_DE", "apple", "Ich sage.. Apfel?")]
    public void The_robot_names_things_with_an_article_where_there_has_to_be_one(string locale, string key, string guess)
    {
        var translator = Load(locale).Translator;
        // The inner token asks for the indefinite form of the noun, and the sentence takes it in
        // as an argument. That yields "an apple", but no article for scissors or for the German
        // sentence.
        Assert.Equal(guess, translator.T("robot", "guess_5", translator.TK("robot", key, "indefinite", null)));
    }

    /// <summary>
    /// Places that do not grow with their text: its keys, the room for it, and the smallest size that is still read
    /// well.
    /// </summary>
    static readonly (Regex Keys, float Room, float Least)[] places =
    [
        (new("^(Tool|Action|Size)_"), 144, 26), (new("^New_Word$"), 138, 26), (new("^Tab_"), 182, 26),
        (new("^(Game_Guess|Game_Draw|Game_Watch|Nudged?|Nudge_Push|PlayButton_Play|StartGameButton_Start)$"), 160, 30),
        (new("^(Guess_Title|Draw_Intro|Guess_Intro)$"), 1008, 44), (new("_title$"), 888, 36), (new("_toast"), 874, 30),
    ];

    [Theory]
    [InlineData("en_US")]
    [InlineData("de_DE")]
    [InlineData("es_ES")]
    [InlineData("fr_FR")]
    [InlineData("pt_BR")]
    [InlineData("ja_JP")]
    [InlineData("zh_CN")]
    public void Texts_fit_their_places(string locale)
    {
        using var host = new HeadlessHost();
        // This setting is static and takes part in measuring, so it must be in place before the
        // first width is read.
        Fonts.Language = locale;
        var text = new SceneObject("text").Add<TextGraphic>();
        text.Weight = FontWeight.Bold;
        var translator = Load(locale).Translator;
        // Nothing is measured here yet: the query runs only at ToArray. That has to happen before
        // the language is set back and while the host still lives.
        var tooLong =
            from line in File.ReadLines(Path.Combine(content, "texts", "Gamekeys.txt"))
            where line.Length > 0 && char.IsLetter(line[0])
            from place in places
            where place.Keys.IsMatch(line)
                && WidthOf(translator.T("Gamekeys", line, "Alexandra"), place.Least) > place.Room
            select line;
        Assert.Empty(tooLong.ToArray());
        Fonts.Language = "";

        // One graphic serves for all texts, so both text and size are set anew before its width is
        // read.
        float WidthOf(string shown, float size)
        {
            (text.Text, text.Size) = (shown, size);
            return text.PreferredWidth;
        }
    }

    [Fact]
    public void Changing_the_language_takes_less_than_two_frames()
    {
        // The processor's time: on a busy machine the clock mostly measures the others.
        var best = Enumerable.Range(0, 10).Min(_ =>
        {
            var start = Environment.CpuUsage.TotalTime;
            Load("ja_JP");
            return Environment.CpuUsage.TotalTime - start;
        });
        Assert.True(best < TimeSpan.FromMilliseconds(30), $"It took {best.TotalMilliseconds} ms.");
    }

    [Fact]
    public void A_plain_lookup_allocates_nothing()
    {
        var translator = Load("de_DE").Translator;
        // The first lookup may set things up, so it is made before the measurement.
        translator.T("Gamekeys", "Okay");
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 100; i++) translator.T("Gamekeys", "Okay");
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void Nouns_follow_their_count()
    {
        var translator = Load("de_DE").Translator;
        // The count is given twice: TK uses it to choose between Münze and Münzen, and T needs it
        // for the sentence around the noun.
        Assert.Equal("1 Münze", translator.T("Gamekeys", "time", 1, translator.TK("Gamekeys", "coin", 1)));
        Assert.Equal("3 Münzen", translator.T("Gamekeys", "time", 3, translator.TK("Gamekeys", "coin", 3)));
        // Here the sentence has to show the article "eine" in place of the figure 1.
        Assert.Contains("eine Münze",
            translator.T("Gamekeys", "Special_Word_Buy_Coin_Message", 1, translator.TK("Gamekeys", "coin", 1)));
    }
}
