/*
 * Checks the web pages that the server hands out and what its host gets to see of reported
 * players. The tests share one running server, so those about reports sign up players of their own
 * and look results up by their ids. Such a test begins a game, stores a drawing under a key made
 * from the game's id, and sends a report. What the server has kept is then read as the host, from
 * the list or the drawing's page, or straight from the table reported_drawings. The last test
 * needs no server and reads the files of the pages.
 */
using System.Text.RegularExpressions;

namespace Backend.Tests;

public partial class PageTests(RunningServer server) : IClassFixture<RunningServer>
{
    /// <summary>
    /// The order matters: the last test expects the lines of each text in exactly this order.
    /// </summary>
    static readonly string[] languages = ["en", "de", "es", "fr", "pt", "ja", "zh"];

    /// <summary>
    /// Matches the beginning of a line such as "de  Hallo": a code of two small letters, exactly
    /// two spaces and one character more. With a single space the line is not counted, and the
    /// groups after it shift.
    /// </summary>
    [GeneratedRegex("^ *([a-z]{2})  .", RegexOptions.Multiline)]
    private static partial Regex Text();

    /// <summary>
    /// The language in the link wins over the reader's, so a French reader of web/de/terms gets
    /// German. Without one, the first language of the header that the pages have is taken: sv-SE is
    /// passed over and ja follows. Swedish in the link ends at English.
    /// </summary>
    [Theory]
    [InlineData("web/de/terms", "fr", "de", "Nutzungsbedingungen")]
    [InlineData("web/zh_CN/privacy", "", "zh", "隐私")]
    [InlineData("web/support?language=pt", "", "pt", "Ajuda")]
    [InlineData("mailboxKEY", "fr-FR", "fr", "Boîte aux lettres")]
    [InlineData("reportsKEY", "de", "de", "Meldungen")]
    [InlineData("portal", "sv-SE,ja;q=0.9,en;q=0.8", "ja", "あなたのデータ")]
    [InlineData("web/sv/terms", "", "en", "Terms of service")]
    public async Task A_page_speaks_the_language_of_its_link_or_else_of_its_reader(
        string path, string wanted, string language, string heading)
    {
        using var browser = new HttpClient();
        // Added without validation, so that the header is not parsed on this side and the server
        // gets the text as the row has it.
        browser.DefaultRequestHeaders.TryAddWithoutValidation("Accept-Language", wanted);
        // KEY stands in two rows only and becomes the query that opens the host's pages. An answer
        // that is no success throws here.
        var page = await browser.GetStringAsync(server.Server.Address + path.Replace("KEY", server.Server.Reports.Query));
        Assert.Contains($"<html lang=\"{language}\">", page);
        Assert.Matches($"<h1>\\s*{heading}\\s*</h1>", page);
    }

    /// <summary>
    /// One true report comes first, then the reported player does what he can to push it out or
    /// cover it. After each attempt the page must still show what was reported.
    /// </summary>
    [Fact]
    public async Task Whoever_is_reported_hides_it_behind_no_reports_of_his_own()
    {
        const byte word = 0x0F, size = 0x1F, penSize = 0x2F, penColor = 0x3F, penDown = 0x4F, move = 0x7F;
        const byte eraser = 0x9F, clear = 0xCF;
        var (reported, victim) = (await server.SignUp(), await server.SignUp());
        // The id is "game_" and 24 hexadecimal digits, which hold no g or m, so only the beginning
        // is replaced.
        var drawing = (await PlayedGame.Begin(reported, victim.Id)).Id.Replace("game", "drawing");
        await Report(victim, "rude", [penDown, move, 99, 0]);
        // The counter is the coordinate of the line, which makes twelve different tracks. None of
        // them reaches 99, so "L99 0" below can only come from the victim's report.
        for (byte i = 0; i < 12; i++)
            await Report(reported, "nothing", [penDown, move, i, 0]);
        Assert.Contains("rude", (await server.SendAsHost("GET", "reports.json")).Text);
        Assert.Contains("L99 0", await Page());

        // The game knows no eraser, takes no sheet without a size, and limits its pens and words.
        byte[] longWord = [word, 255, 1, 1, .. Enumerable.Repeat((byte)'<', 128)];
        byte[] disguise = [.. longWord, eraser, size, 0, 0, 0, 0, penSize, 127, 0, 0, 0, penColor, 0, 0, 255, 0];
        await Report(victim, "hidden", [.. disguise, penDown, move, 77, 0]);
        Assert.Contains("viewBox=\"0 0 1080 960\"", await Page());
        // Any word can be sent, and is read by whoever guesses.
        var shownWord = $"<q>{string.Concat(Enumerable.Repeat("&lt;", 128))}</q>";
        // The 128 characters must come out escaped, or the browser would read them as markup.
        Assert.Contains(shownWord, await Page());
        // The color's bytes 0, 0, 255, 0 come out as #0000FF00, and the line to 77 is there
        // although all of the disguise precedes it.
        Assert.Contains("<path stroke=\"#0000FF00\" stroke-width=\"160\" d=\"M0 0h0L77 0", await Page());

        // What he has rubbed out shines through.
        await Report(victim, "rubbed out", [penColor, 255, 255, 255, 255, penDown, move, 55, 0]);
        // The pen asked for full opacity, 255, and the page draws it with C0, which is 192 of 255,
        // so the lines beneath stay visible.
        Assert.Contains("<path stroke=\"#FFFFFFC0\" stroke-width=\"16\" d=\"M0 0h0L55 0", await Page());

        // Nor does he keep anybody from looking at it.
        await Report(victim, "large", [.. Enumerable.Repeat((byte[])[penDown, clear], 500_000).SelectMany(dot => dot)]);
        // The track has a million bytes, 500,000 pairs. The page may neither drop it altogether
        // nor grow to many times its size.
        Assert.InRange((await Page()).Length, 1_000_000, 5_000_000);
        Assert.Contains("L99 0", await Page());

        // The word is there also when nothing was drawn.
        await Report(victim, "a word", longWord);
        // Three pieces mean that the word occurs twice: once from the disguised drawing and once
        // from the track that is nothing but the word.
        Assert.Equal(3, (await Page()).Split(shownWord).Length);

        async Task<string> Page() => (await server.SendAsHost("GET", $"px-drawing/0/{reported.Id}/{drawing}")).Text;

        // Whoever reports, the track is stored by the reported player, always in the same place.
        // The POST carries no cas, so the old track is deleted first. The report then points to
        // the drawing by its key, and the server has to take the track that lies there at that
        // moment.
        async Task Report(Player reporter, string reason, byte[] track)
        {
            var place = $"storage/v1/app/1/blob/{drawing}/user/{reported.Id}";
            await reported.Send("DELETE", place);
            await reported.Send("POST", place, $$$"""{"payload":{"value":"{{{Convert.ToBase64String(track)}}}"}}""");
            await reporter.Send("POST", "csreport/create", $$"""
                {"reporterCvid":{{reporter.Id}},"reportedCvid":{{reported.Id}},"reason":"{{reason}}",
                 "otherInfo":{"imageUrl":"/{{drawing}}"} }
                """);
        }
    }

    /// <summary>
    /// The report names no drawing and is sent between two renamings. The list must give the
    /// present name for the player, the former one for the report, and still find the drawing.
    /// </summary>
    [Fact]
    public async Task A_report_from_a_profile_shows_what_the_reporter_has_seen()
    {
        var (reported, victim) = (await server.SignUp(), await server.SignUp());
        var drawing = (await PlayedGame.Begin(reported, victim.Id)).Id.Replace("game", "drawing");
        await reported.Send(
            "POST", $"storage/v1/app/1/blob/{drawing}/user/{reported.Id}", """{"payload":{"value":"Tw=="}}""");
        // The first writing goes out with version 0. The second needs the version that the server
        // has answered with.
        var version = (long)(await Rename("rude_name", 0)).Json["data"]!["_version"]!;
        await victim.Send(
            "POST", "csreport/create", $$"""{"reporterCvid":{{victim.Id}},"reportedCvid":{{reported.Id}}}""");
        await Rename("nice_name", version);

        // Other tests report players on the same server, so the entry is picked by id. Single also
        // fails if the player is listed twice.
        var listed = (await server.SendAsHost("GET", "reports.json")).Json.AsArray()
            .Single(player => $"{player!["player"]}" == $"{reported.Id}")!;
        Assert.Equal("nice_name", (string?)listed["name"]);
        Assert.Equal("rude_name", (string?)Assert.Single(listed["reports"]!.AsArray())!["name"]);
        Assert.Equal(drawing, (string?)Assert.Single(listed["drawings"]!.AsArray()));

        Task<Answer> Rename(string name, long version) =>
            reported.Call("PUT", "blob/finderDoc", $$"""{"playerName":"{{name}}","version":{{version}}}""");
    }

    /// <summary>
    /// Each row makes the drawing go in another way before the report arrives. The track that was
    /// there first must be kept all the same.
    /// </summary>
    [Theory]
    [InlineData("ended")]
    [InlineData("drawn over")]
    [InlineData("drawn over by what is reported")]
    [InlineData("deleted")]
    [InlineData("run out")]
    [InlineData("called a bot's")]
    public async Task A_drawing_can_be_reported_when_it_has_just_gone(string way)
    {
        var (reported, victim) = (await server.SignUp(), await server.SignUp());
        var game = (await PlayedGame.Begin(reported, victim.Id, type: way == "called a bot's" ? 1 : 0)).Id;
        var drawing = $"storage/v1/app/1/blob/{game.Replace("game", "drawing")}/user/{reported.Id}";
        // Only a drawing that is to run out gets a life, 4, and the 60 that pass afterwards are
        // far beyond it.
        var life = way == "run out" ? 4 : 0;
        var stored = await reported.Send("POST", drawing, $$$"""{"payload":{"ttl":{{{life}}},"value":"Tw=="}}""");
        if (way == "run out") await server.Pass(60);
        // Only the record of the game is deleted here, and nobody asks for the drawing itself to
        // go.
        if (way is "ended" or "called a bot's")
            await reported.Send("DELETE", $"storage/v1/app/1/blob/{game}/user/{reported.Id}");
        if (way == "deleted") await reported.Send("DELETE", drawing);
        if (way.StartsWith("drawn over"))
        {
            // Writing over a stored drawing takes the cas that its first storing was answered
            // with.
            var cas = stored.Json["data"]!["cas"];
            await reported.Send("POST", drawing, $$$"""{"payload":{"cas":"{{{cas}}}","value":"Tx=="}}""");
        }
        await reported.Send("DELETE", $"storage/v1/app/1/blob/before_{victim.Id}/user/{reported.Id}");
        // A game's record is no drawing: both write it.
        var named = way == "drawn over by what is reported" ? game.Replace("game", "drawing") : game;
        // The link names the drawing itself in one row only. In the others it names the game, and
        // the server has to find the drawing on its own.
        await victim.Send("POST", "csreport/create", $$$"""
            {"reporterCvid":{{{victim.Id}}},"reportedCvid":{{{reported.Id}}},"otherInfo":{"imageUrl":"/{{{named}}}"}}
            """);
        // A drawing that was written over may leave a second row, so the oldest is taken, and it
        // must hold the first track.
        Assert.Equal("Tw==", RunningServer.Sql(server.DataFile,
            $"SELECT track FROM reported_drawings WHERE player = {reported.Id} ORDER BY rowid LIMIT 1"));
    }

    [Fact]
    public async Task Drawings_that_have_come_and_gone_are_each_reported_once()
    {
        var (reported, victim) = (await server.SignUp(), await server.SignUp());
        foreach (var track in new[] { "Tw==", "Tx==", "Ty==" })
        {
            var game = (await PlayedGame.Begin(reported, victim.Id)).Id;
            await reported.Send("POST", $"storage/v1/app/1/blob/{game.Replace("game", "drawing")}/user/{reported.Id}",
                $$$"""{"payload":{"value":"{{{track}}}"}}""");
            await reported.Send("DELETE", $"storage/v1/app/1/blob/{game}/user/{reported.Id}");
            // The first drawing goes unreported. The report in the second round has to bring in
            // both, and the one in the third may add only the newest, which makes three rows and
            // not five.
            if (track == "Tw==") continue;
            await victim.Send(
                "POST", "csreport/create", $$"""{"reporterCvid":{{victim.Id}},"reportedCvid":{{reported.Id}}}""");
        }
        Assert.Equal("Tw==, Tx==, Ty==", RunningServer.Sql(server.DataFile,
            $"SELECT group_concat(track, ', ' ORDER BY rowid) FROM reported_drawings WHERE player = {reported.Id}"));
    }

    [Fact]
    public async Task Nobody_is_shown_to_the_host_in_the_place_of_another()
    {
        var (reporter, innocent, reported) = (await server.SignUp(), await server.SignUp(), await server.SignUp());
        // The same member stands there twice, and readers of JSON may differ in which one they
        // take. The last must count everywhere, so that the host never sees the first player's id.
        await reporter.Send("POST", "csreport/create", $$"""
            {"reporterCvid":{{reporter.Id}},"reportedCvid":{{innocent.Id}},"reportedCvid":{{reported.Id}}}
            """);
        var listed = (await server.SendAsHost("GET", "reports.json")).Text;
        Assert.Contains($"{reported.Id}", listed);
        Assert.DoesNotContain($"{innocent.Id}", listed);
    }

    [Fact]
    public void Every_text_of_a_page_is_there_in_every_language()
    {
        // The matches are cut into groups of seven, one for each language. A missing translation
        // shifts every group behind it, and a last group that is too short fails as well. The
        // message shows where the first bad group begins.
        foreach (var file in Directory.GetFiles(Path.Combine(RunningServer.RealContent, "web")))
            foreach (var text in Text().Matches(File.ReadAllText(file)).Chunk(languages.Length))
                Assert.True(text.Select(line => line.Groups[1].Value).SequenceEqual(languages),
                    $"{Path.GetFileName(file)}, at \"{text[0]}\"");
    }
}
