namespace Vaelo;

public static partial class Engine
{
    static readonly Lazy<string> FoundContentFolder = new(() => FindContentFolder() ?? "content");

    /// <summary>
    /// A published copy has its content beside the program, a development build some folders further up. Null where it
    /// is missing.
    /// </summary>
    public static string? FindContentFolder()
    {
        for (var folder = AppContext.BaseDirectory; folder != null; folder = Path.GetDirectoryName(folder))
            if (Path.Combine(folder, "content") is var content && Directory.Exists(content))
                return content;
        return null;
    }
}
