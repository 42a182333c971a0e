namespace Pictaro.Solo;

/// <summary>The shipped models and their lists of labels. Any thread may read them.</summary>
static class StreamingAssets
{
    static string Folder => Path.Combine(Engine.ContentFolder, "models");

    public static bool IsStreamingAssetsFileExists(string fileName) => File.Exists(Locate(fileName));

    public static string GetTextFileContentsFromStreamingAssets(string fileName) =>
        IsStreamingAssetsFileExists(fileName) ? File.ReadAllText(Locate(fileName)).Replace("\r\n", "\n") : "";

    /// <summary>A missing file has no bytes.</summary>
    public static byte[] LoadFile(string path) =>
        IsStreamingAssetsFileExists(path) ? File.ReadAllBytes(Locate(path)) : [];

    public static bool IsPathRooted(string path) =>
        path.StartsWith("jar:file:", StringComparison.Ordinal) || Path.IsPathRooted(path);

    static string Locate(string path) => IsPathRooted(path) ? path : Path.Combine(Folder, path);
}
