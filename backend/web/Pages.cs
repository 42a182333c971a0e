namespace Pictaro.Backend.Web;

/// <summary>The few pages that open in a browser. Their texts lie in content/web and share one frame.</summary>
sealed class Pages(string contentFolder)
{
    readonly string folder = Path.Combine(contentFolder, "web");

    /// <summary>A link may name a language before the page.</summary>
    public void Map(Routes routes) =>
        routes.Get("/web/{**path}", call => Show(call, call.Route("path").Split('/')[^1]));

    public Task Show(Call call, string name)
    {
        var path = Path.Combine(folder, name + ".html");
        return name != "frame" && name.All(char.IsAsciiLetterLower) && File.Exists(path)
            ? Frame(call, File.ReadAllText(path))
            : throw Refusal.NotFound("There is no such page.");
    }

    public Task Frame(Call call, string page) =>
        call.Answer(File.ReadAllText(Path.Combine(folder, "frame.html")).Replace("<!--page-->", page),
            "text/html; charset=utf-8");
}
