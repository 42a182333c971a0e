using System.Collections.Concurrent;
using System.Text;

namespace Vaelo;

/// <summary>
/// Authored files below the content folder, by relative path with or without extension. What is missing gives null and
/// one log line.
/// </summary>
public static partial class Assets
{
    static readonly HashSet<string> missing = [];

    /// <summary>As it was last: an update may delete the program's folder under an open window.</summary>
    static readonly ConcurrentDictionary<string, byte[]> read = [];

    /// <summary>Its lines end the same way on every system.</summary>
    public static string? Text(string path) =>
        Bytes(path) is { } bytes ? new UTF8Encoding(false).GetString(WithoutMark(bytes)).Replace("\r\n", "\n") : null;

    public static byte[]? Bytes(string path)
    {
        try
        {
            if (Find(path) is { } file) return read[path] = File.ReadAllBytes(file);
            if (!read.ContainsKey(path) && missing.Add(path))
                Engine.Log(LogKind.Warning, $"There is no \"{path}\" in the content.");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            if (missing.Add(path)) Engine.LogException(e, "Content");
        }
        return read.GetValueOrDefault(path);
    }

    public static bool Has(string path) => Find(path) != null;

    /// <summary>
    /// Relative paths of the files below a folder that match a pattern such as "*.json", in alphabetical order.
    /// </summary>
    public static IEnumerable<string> List(string folder, string pattern)
    {
        var root = Inside(folder);
        if (root == null || !Directory.Exists(root)) return [];
        return Directory.EnumerateFiles(root, pattern, SearchOption.AllDirectories)
            .Select(file => Path.GetRelativePath(Engine.ContentFolder, file).Replace('\\', '/'))
            .Order(StringComparer.Ordinal);
    }

    static string? Find(string path)
    {
        if (Inside(path) is not { } file) return null;
        if (File.Exists(file)) return file;
        var folder = Path.GetDirectoryName(file)!;
        var name = Path.GetFileName(file);
        if (name == "" || Path.HasExtension(name) || !Directory.Exists(folder)) return null;
        // Not by a pattern: where the Windows program runs under Wine, those find nothing.
        return Directory.EnumerateFiles(folder).Where(each => each.StartsWith(file + '.', StringComparison.Ordinal))
            .Order(StringComparer.Ordinal).FirstOrDefault();
    }

    /// <summary>Names may come from outside, and none of them may lead out of the content.</summary>
    static string? Inside(string path)
    {
        var root = Path.GetFullPath(Engine.ContentFolder);
        var full = Path.GetFullPath(Path.Combine(root, path));
        return full == root || full.StartsWith(root + Path.DirectorySeparatorChar, StringComparison.Ordinal)
            ? full
            : null;
    }

    static ReadOnlySpan<byte> WithoutMark(ReadOnlySpan<byte> text) =>
        text.StartsWith(Encoding.UTF8.Preamble) ? text[3..] : text;
}
