using System.Runtime.Loader;

namespace Vaelo;

public static partial class Engine
{
    static readonly Lazy<string> FoundContentFolder = new(() => FindContentFolder() ?? "content");

    /// <summary>The folder with content and program, as it was called at the start.</summary>
    static string? followed;

    /// <summary>The content, seen from the working folder. None on Windows, where it stays in its place.</summary>
    public static string? FollowedContent => followed == null ? null : Path.GetFileName(FoundContentFolder.Value);

    /// <summary>Where the program was started. Whoever names a file to it there means it from there.</summary>
    internal static string StartFolder { get; private set; } = "";

    /// <summary>None once it is deleted.</summary>
    static string? WorkingFolder
    {
        get
        {
            try
            {
                return Environment.CurrentDirectory;
            }
            catch (IOException)
            {
                return null;
            }
        }
    }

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

    /// <summary>
    /// People move, rename or throw away the folder of a program that runs, and Windows alone keeps them from it. Much of
    /// it is read late. The working folder stays the same one, wherever it lies.
    /// </summary>
    public static void FollowContent()
    {
        if (OperatingSystem.IsWindows()) return;
        followed = Path.GetDirectoryName(FoundContentFolder.Value)!;
        StartFolder = WorkingFolder ?? followed;
        Environment.CurrentDirectory = followed;
        AssemblyLoadContext.Default.Resolving += static (context, name) =>
        {
            var library = PlaceOf(Path.Combine(AppContext.BaseDirectory, name.Name + ".dll"));
            return File.Exists(library) ? context.LoadFromAssemblyPath(library) : null;
        };
    }

    /// <summary>Where a file of the program lies by now.</summary>
    public static string PlaceOf(string file) =>
        followed != null && file.StartsWith(followed + '/', StringComparison.Ordinal) && WorkingFolder is { } now
            ? now + file[followed.Length..]
            : file;
}
