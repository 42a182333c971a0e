/*
 * Pins the results of the general helpers: JSON writing and reading, shortened names, links, mail
 * addresses, list comparison, pointer state and colours. Most cases are plain input and output.
 * The helpers that depend on the canvas, the pointer or the loaded content get a running game of
 * their own. Many expected values sit on an edge, such as a number too large for a double or a cut
 * that would fall inside an emoji.
 */
namespace Game.Tests.App;

public class UtilsTests
{
    [Fact]
    public void Records_survive_being_written_and_read()
    {
        // The id is 2 to the power of 53 plus 1, which a double cannot hold, so it survives only
        // if whole numbers are read as long.
        var record = new Dictionary<string, object?>
        {
            ["name"] = "Ann \"the\\pen\" Müller\n",
            ["id"] = 9007199254740993,
            ["none"] = null,
            ["list"] = new List<object?> { 1, -2.5, true, new Dictionary<string, object?>() },
            ["empty"] = Array.Empty<string>(),
        };
        var text = Utils.ConvertToJsonString(record);
        Assert.Equal("""{"name":"Ann \"the\\pen\" Müller\n","id":9007199254740993,"none":null,"list":[1,-2.5,true,{}],"empty":[]}""", text);

        var read = (IDictionary<string, object?>)Json.Deserialize(text)!;
        Assert.Equal(record["name"], Utils.GetStringOrDefault(read, "name"));
        Assert.Equal(9007199254740993, Utils.GetLongOrDefault(read, "id"));
        // A key that is present with null gives the default, just as a null dictionary does below.
        Assert.Equal(7, Utils.GetIntOrDefault(read, "none", 7));
        Assert.Equal("", Utils.GetStringOrDefault(null, "name"));

        // With addQuoteEscapes the result fits between quotes: read as a JSON string, it gives
        // back the first text.
        Assert.Equal(text, Json.Deserialize($"\"{Utils.ConvertToJsonString(record, addQuoteEscapes: true)}\""));
        // Decimals get a point, a Pid becomes a bare number, and a StringBuilder is written as
        // quoted text.
        Assert.Equal("""[1.5,7,"1,5"]""",
            Utils.ConvertToJsonString(
                new object[] { 1.5m, new Corvane.Services.Pid(7), new System.Text.StringBuilder("1,5") }));
        Assert.Throws<ArgumentException>(() => Utils.ConvertToJsonString(new Dictionary<string, int> { ["a"] = 1 }));
    }

    /// <summary>
    /// Quotes around the body are removed only where they wrap an object. A plain quoted word keeps
    /// them, and text that is no JSON comes back unchanged.
    /// </summary>
    [Theory]
    [InlineData("""{"a":"b\"c"}""", """{"a":"b\"c"}""")]
    [InlineData(""" "{\"a\":\"b\\\"c\"}" """, """{"a":"b\"c"}""")]
    [InlineData("\"plain\"", "\"plain\"")]
    [InlineData("no json \\ at all", "no json \\ at all")]
    public void A_body_inside_a_text_is_taken_out_whole(string body, string clean) =>
        Assert.Equal(clean, Utils.CleanJsonResponseString(body));

    /// <summary>
    /// The limit is 10. A second word shrinks to its initial, and a small word such as "von" is
    /// passed over if a capitalised one follows. Names with digits or symbols are kept whole or
    /// cut. An emoji takes two chars, so the tenth place in "123456789🎨🎨" would split one, and nine
    /// chars remain.
    /// </summary>
    [Theory]
    [InlineData("Josephine Baker", "Josephine B.")]
    [InlineData("Maximilianisch Muster", "Maximilian...")]
    [InlineData("Abcdefghijk Lm", "Abcdefghijk L.")]
    [InlineData("Abcdefghijk", "Abcdefghij...")]
    [InlineData("Spieler 0042", "Spieler 0042")]
    [InlineData("Mia", "Mia")]
    [InlineData("Mia ", "Mia")]
    [InlineData(" Mia  Lee", "Mia L.")]
    [InlineData("Mama von  Lena", "Mama L.")]
    [InlineData("mama von lena", "mama v.")]
    [InlineData("Mia 🎨", "Mia 🎨")]
    [InlineData("Mia 🎨 Lee", "Mia 🎨 Lee")]
    [InlineData("Mama & Papa", "Mama & Pap...")]
    [InlineData("123456789🎨🎨", "123456789...")]
    [InlineData("", "")]
    public void Names_are_short_in_lists(string name, string shown) =>
        Assert.Equal(shown, Utils.formatPlayerName(name, 10));

    /// <summary>
    /// The placeholder stands directly before the page name, so its replacement brings its own
    /// slash, and English puts nothing there.
    /// </summary>
    [Theory]
    [InlineData("en_US", "https://x/privacy")]
    [InlineData("pt_BR", "https://x/pt/privacy")]
    [InlineData("zh_CN", "https://x/zh_CN/privacy")]
    [InlineData("zh_TW", "https://x/zh-hant/privacy")]
    public void Links_lead_to_the_page_in_the_players_language(string locale, string link) =>
        Assert.Equal(link, Utils.PreProcessLink("https://x/$$LANG$$privacy", locale));

    /// <summary>
    /// In .NET a pattern ending in $ also matches before a final line break, which is why the
    /// address followed by one is tested.
    /// </summary>
    [Theory]
    [InlineData("mia.lee+draw@mail.example", true)]
    [InlineData("MIA@MAIL.EXAMPLE", true)]
    [InlineData("mia@mail", false)]
    [InlineData("mia@mail.example\n", false)]
    [InlineData("", false)]
    public void Mail_addresses(string address, bool isValid) => Assert.Equal(isValid, Utils.IsValidEmailID(address));

    [Fact]
    public void Small_helpers()
    {
        // Equal entries cancel one for one: 1, 2 and 3 leave both lists, so the second 2 remains
        // in first and the 4 in second.
        List<int> first = [1, 2, 2, 3], second = [2, 1, 3, 4];
        (object? Expected, object? Actual)[] cases =
        [
            ("a%20b%2bc", Utils.EscapeURL("a b+c")),
            ("900150983cd24fb0d6963f7d28e17f72", Utils.CalculateMD5Hash("abc")),
            (('a', 'Ä'), (Utils.CharToLower('A'), Utils.CharToLower('Ä'))),
            ("a,,b\r|c", string.Join('|', Utils.ParseCSVFile("a;;b\r\nc", ';').Select(line => string.Join(',', line)))),
            ((6, 1, 1), (Utils.GCD(12, 18), Utils.GCD(0, 5), Utils.GCD(-4, 8))),
            (0.875f, Utils.EaseOut(0.5f)),
            (2f, MathF.Round(Utils.Rotate(new(2, 0), 90).Y)),
            ((false, 2, 4), (Utils.CompareLists(first, second), first.Single(), second.Single())),
            ("1 day ago", PXTimeUtil.GetTimeString(TimeSpan.FromHours(36), "ago")),
            ("2 hours ago", PXTimeUtil.GetTimeString(TimeSpan.FromMinutes(150), "ago")),
            ("1 min ago", PXTimeUtil.GetTimeString(TimeSpan.FromSeconds(30), "ago")),
        ];
        // The pairs are compared as objects, so their types must agree as well: 0.875f would not
        // equal 0.875.
        Assert.All(cases, each => Assert.Equal(each.Expected, each.Actual));
    }

    [Fact]
    public void Helpers_that_need_the_game()
    {
        using var game = new RunningGame();
        var root = UICanvasRoot.Instance.uiRoot;
        var (small, large) = (root.Group("Small").At(100, 100, 20, 20), root.Group("Large").At(50, 0, 200, 200));
        // Taking off the pivot leaves the corner of the small box. Across it is 100 - 50 = 50;
        // upwards it is counted from the lower edge, 200 - 120 = 80.
        var place = Utils.SwitchToRectangle(small.Box, large.Box) - small.Box.Pivot * 20;
        Assert.Equal((50, 80), (MathF.Round(place.X), MathF.Round(place.Y)));

        PointerInput.Feed(PointerAction.Down, new(5, 6));
        Assert.Equal((true, 5), (Utils.MouseDown, Utils.MousePosition.X));
        // The step ends the frame in which the pointer went down, so the release is seen in a
        // frame of its own.
        game.Host.Step();
        PointerInput.Feed(PointerAction.Up, new(5, 6));
        Assert.Equal((false, true, true), (Utils.MouseDown, Utils.MouseUp, Utils.MouseNone));

        Assert.All(LocalizationManager.SupportedLocaleList,
            locale => Assert.NotNull(
                Utils.FindFile(LocalizationManager.GetFontNameForLocale(locale), Engine.ContentFolder)));
        Assert.Null(UIManager.Instance.GetSprite("nothing"));
        Assert.Contains("UIManager::GetSprite sprite not found nothing", Assert.Single(game.TakeErrors()));
    }

    [Fact]
    public void Colours_keep_their_value()
    {
        Assert.Equal(0xFF0000FFu, Utils.ColorValue(new(1, 0, 0)));
        // A half becomes 0x80 here, rounded up from 127.5, and -1 is held at 0. ToRGBHex below
        // cuts the same half down to 7F.
        Assert.Equal(0x80000000u, Utils.ColorValue(new(0.5f, -1, 0, 0)));
        Assert.Equal("#7F0000", ColorTypeConverter.ToRGBHex(new(0.5f, 0, 0)));
        Assert.Equal(0x12345678u, Utils.ColorValue(Utils.GetColorFromValue(0x12345678)));
        // Six digits carry no alpha, and the colour is then opaque.
        Assert.Equal(Utils.GetColorFromValue(0x2A4BD0FF), Utils.GetColorFromHexString("2A4BD0"));
    }
}
