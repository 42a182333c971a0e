using System.Text.RegularExpressions;

namespace Pictaro.Backend.Web;

/// <summary>
/// The few pages that open in a browser. They lie in content/web and share one frame. A text stands there in every
/// language, a line for each that begins with the language; the reader gets one of them.
/// </summary>
sealed partial class Pages(string contentFolder)
{
    const string English = "en";

    /// <summary>No pages by themselves.</summary>
    static readonly string[] parts = ["frame", "mailbox", "reports"];

    readonly string folder = Path.Combine(contentFolder, "web");

    /// <summary>Those of the game, without their countries.</summary>
    public IReadOnlyList<string> Languages =>
        field ??= [.. File.ReadLines(Path.Combine(contentFolder, "data", "languages.txt")).Select(code => code[..2])];

    /// <summary>One text: English, and below it whatever other languages it has.</summary>
    [GeneratedRegex(@"^ *(?<language>en)  (?<text>.*\n)(?: *(?<language>(?!en)[a-z]{2})  (?<text>.*\n))*",
        RegexOptions.Multiline)]
    private static partial Regex Text();

    /// <summary>A link may name a language before the page.</summary>
    public void Map(Routes routes) =>
        routes.Get("/web/{**path}", call => Show(call, call.Route("path").Split('/')[^1]));

    public Task Show(Call call, string name)
    {
        var file = name + ".html";
        if (parts.Contains(name) || !name.All(char.IsAsciiLetterLower) || !File.Exists(Path.Combine(folder, file)))
            throw Refusal.NotFound("There is no such page.");
        var language = LanguageFor(call);
        return Frame(call, Read(file, language), language);
    }

    /// <summary>What a file of content/web says in one language.</summary>
    public string Read(string file, string language) =>
        Text().Replace(File.ReadAllText(Path.Combine(folder, file)), text =>
        {
            var place = text.Groups["language"].Captures.ToList().FindIndex(known => known.Value == language);
            return text.Groups["text"].Captures[Math.Max(0, place)].Value;
        });

    public Task Frame(Call call, string page, string language = English) => Frame(call, [page], language);

    /// <param name="page">In pieces, of which one after another lies in the memory.</param>
    public Task Frame(Call call, IEnumerable<string> page, string language = English)
    {
        var frame = File.ReadAllText(Path.Combine(folder, "frame.html")).Replace("<!--language-->", language)
            .Split("<!--page-->");
        return call.AnswerInPieces(page.Prepend(frame[0]).Append(frame[1]).Select(Encoding.UTF8.GetBytes),
            "text/html; charset=utf-8");
    }

    /// <summary>The one that the link names, or else the first that the browser asks for and that there is.</summary>
    public string LanguageFor(Call call) => FirstKnown(
        call.Route("path").Split('/')[..^1].Append(call.Query("language"))
            .Concat(call.Http.Request.Headers.AcceptLanguage.ToString().Split(',')));

    /// <summary>Of tags like "de", "pt-BR" or "zh_CN", the language of the first that the pages speak.</summary>
    public string FirstKnown(IEnumerable<string> tags) =>
        tags.Select(tag => tag.Trim())
            .Select(tag => tag[..Math.Min(2, tag.Length)].ToLowerInvariant())
            .FirstOrDefault(Languages.Contains, English);
}
