namespace Game.Tests.App;

public class UtilsTests
{
    [Fact]
    public void Records_survive_being_written_and_read()
    {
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
        Assert.Equal(7, Utils.GetIntOrDefault(read, "none", 7));
        Assert.Equal("", Utils.GetStringOrDefault(null, "name"));

        Assert.Equal(text, Json.Deserialize($"\"{Utils.ConvertToJsonString(record, addQuoteEscapes: true)}\""));
        Assert.Throws<ArgumentException>(() => Utils.ConvertToJsonString(new Dictionary<string, int> { ["a"] = 1 }));
    }

    [Theory]
    [InlineData("""{"a":"b\"c"}""", """{"a":"b\"c"}""")]
    [InlineData(""" "{\"a\":\"b\\\"c\"}" """, """{"a":"b\"c"}""")]
    [InlineData("\"plain\"", "\"plain\"")]
    [InlineData("no json \\ at all", "no json \\ at all")]
    public void A_body_inside_a_text_is_taken_out_whole(string body, string clean) =>
        Assert.Equal(clean, Utils.CleanJsonResponseString(body));

    [Theory]
    [InlineData("Josephine Baker", "Josephine B.")]
    [InlineData("Maximilianisch Muster", "Maximilian...")]
    [InlineData("Abcdefghijk Lm", "Abcdefghijk L.")]
    [InlineData("Abcdefghijk", "Abcdefghij...")]
    [InlineData("Mia", "Mia")]
    [InlineData("Mia ", "Mia")]
    [InlineData(" Mia  Lee", "Mia L.")]
    [InlineData("Mia 🎨", "Mia 🎨.")]
    [InlineData("123456789🎨🎨", "123456789...")]
    [InlineData("", "")]
    public void Names_are_short_in_lists(string name, string shown) => Assert.Equal(shown, Utils.formatPlayerName(name, 10));

    [Theory]
    [InlineData("en_US", "https://x/privacy")]
    [InlineData("pt_BR", "https://x/pt/privacy")]
    [InlineData("zh_CN", "https://x/zh_CN/privacy")]
    [InlineData("zh_TW", "https://x/zh-hant/privacy")]
    public void Links_lead_to_the_page_in_the_players_language(string locale, string link) =>
        Assert.Equal(link, Utils.PreProcessLink("https://x/$$LANG$$privacy", locale));

    [Theory]
    [InlineData("mia.lee+draw@mail.example", true)]
    [InlineData("MIA@MAIL.EXAMPLE", true)]
    [InlineData("mia@mail", false)]
    [InlineData("mia@mail.example\n", false)]
    [InlineData("", false)]
    public void Mail_addresses(string address, bool isValid) => Assert.Equal(isValid, Utils.IsValidEmailID(address));

    [Fact]
    public void Colours_keep_their_value()
    {
        Assert.Equal(0xFF0000FFu, Utils.ColorValue(new(1, 0, 0)));
        Assert.Equal(0x80000000u, Utils.ColorValue(new(0.5f, -1, 0, 0)));
        Assert.Equal("#7F0000", ColorTypeConverter.ToRGBHex(new(0.5f, 0, 0)));
        Assert.Equal(0x12345678u, Utils.ColorValue(Utils.GetColorFromValue(0x12345678)));
        Assert.Equal(Utils.GetColorFromValue(0x2A4BD0FF), Utils.GetColorFromHexString("2A4BD0"));
    }
}
