namespace Pictaro.Backend.Services;

/// <summary>The files that the game fetches while it runs: pictures and drawings.</summary>
sealed class ContentFiles(string contentFolder)
{
    /// <summary>Only what is meant for players lies under here.</summary>
    string Root => Path.GetFullPath(Path.Combine(contentFolder, "files")) + Path.DirectorySeparatorChar;

    public void Map(Routes routes) => routes.Get("/files/{**path}", async call =>
    {
        var root = Root;
        var path = Path.GetFullPath(Path.Combine(root, call.Route("path")));
        // An empty file would be kept by the caller and served as a good one ever after.
        if (!path.StartsWith(root, StringComparison.Ordinal) || !File.Exists(path) || new FileInfo(path).Length == 0)
            throw Refusal.NotFound("There is no such file.");
        await call.AnswerFile(path, Path.GetExtension(path) switch
        {
            ".png" => "image/png",
            ".txt" => "text/plain; charset=utf-8",
            _ => "application/octet-stream",
        });
    });
}
