namespace Pictaro.App;

public static partial class Utils
{
    public static List<TOut> Map<T, TOut>(IEnumerable<T> list, Func<T, TOut> func) => [.. list.Select(func)];

    /// <summary>Takes out what the function says yes to.</summary>
    public static void Filter<T>(IList<T> list, Func<T, bool> func)
    {
        for (var i = list.Count - 1; i >= 0; i--)
            if (func(list[i])) list.RemoveAt(i);
    }

    /// <summary>Whether both hold the same, in any order. Each is left with what the other lacks.</summary>
    public static bool CompareLists<T>(IList<T> list1, IList<T> list2)
    {
        Filter(list1, list2.Remove);
        return list1.Count == 0 && list2.Count == 0;
    }

    public static void PrintList<T>(IEnumerable<T> list) => Engine.Log(LogKind.Info, string.Join(", ", list));

    public static void SwapValue<T>(ref T value1, ref T value2) => (value1, value2) = (value2, value1);

    /// <summary>By its name without the ending; a folder's own files come before those below it.</summary>
    public static string? FindFile(string fileName, string directory) =>
        Directory.EnumerateFiles(Path.GetFullPath(directory))
            .FirstOrDefault(file => Path.GetFileNameWithoutExtension(file) == fileName)
        ?? Directory.EnumerateDirectories(directory).Select(below => FindFile(fileName, below))
            .FirstOrDefault(file => file != null);

    /// <summary>Level by level.</summary>
    public static List<string> GetFilesRecursively(string path, string searchPattern) => Directory.Exists(path)
        ? [.. Directory.EnumerateFiles(path, searchPattern, SearchOption.AllDirectories)
            .OrderBy(file => file.Count(Path.DirectorySeparatorChar))]
        : [];
}
