using System.Text.RegularExpressions;

namespace Pictaro.Backend.Web;

/// <summary>
/// The few pages that open in a browser. They lie in content/web and share one frame. A text stands there in every
/// language, a line for each that begins with the language; the reader gets one of them.
/// </summary>
sealed partial class Pages(string contentFolder)
{
    const string English = "en";

    static readonly string[] languages = [English, "de", "es", "fr", "pt", "ja", "zh"];

    readonly string folder = Path.Combine(contentFolder, "web");

    [GeneratedRegex("^ *([a-z]{2})  (.*)\n", RegexOptions.Multiline)]
    private static partial Regex Text();

    /// <summary>A link may name a language before the page.</summary>
    public void Map(Routes routes) =>
        routes.Get("/web/{**path}", call => Show(call, call.Route("path").Split('/')[^1]));

    public Task Show(Call call, string name)
    {
        var path = Path.Combine(folder, name + ".html");
        if (name == "frame" || !name.All(char.IsAsciiLetterLower) || !File.Exists(path))
            throw Refusal.NotFound("There is no such page.");
        var language = LanguageFor(call);
        var page = Text().Replace(File.ReadAllText(path),
            text => text.Groups[1].Value == language ? text.Groups[2].Value + "\n" : "");
        return Frame(call, page, language);
    }

    public Task Frame(Call call, string page, string language = English)
    {
        var frame = File.ReadAllText(Path.Combine(folder, "frame.html"));
        return call.Answer(frame.Replace("<!--language-->", language).Replace("<!--page-->", page),
            "text/html; charset=utf-8");
    }

    /// <summary>The one that the link names, or else the first that the browser asks for and that there is.</summary>
    static string LanguageFor(Call call) =>
        call.Route("path").Split('/')[..^1].Append(call.Query("language"))
            .Concat(call.Http.Request.Headers.AcceptLanguage.ToString().Split(','))
            .Select(tag => tag.Trim())
            .Select(tag => tag[..Math.Min(2, tag.Length)].ToLowerInvariant())
            .FirstOrDefault(languages.Contains, English);
}
