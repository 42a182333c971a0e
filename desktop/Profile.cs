using System.Reflection;
using System.Runtime;

using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>
/// A player's own folder. Only one running game may have it, or two would overwrite each other's files.
/// </summary>
sealed class Profile : IDisposable
{
    readonly string folder;
    readonly FileStream? used;

    public Profile(string name)
    {
        folder = Path.Combine(Home, "profiles", name);
        try
        {
            Directory.CreateDirectory(folder);
            CloseToOthers();
            used = new FileStream(
                Path.Combine(folder, "in-use"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            var isPlayed = problem is IOException fault && DataFolder.IsHeldByAnother(fault);
            Refusal = isPlayed ? new(StartProblem.ProfileInUse, name) : new(StartProblem.NoPlaceForData, folder);
        }
        Settings = new EngineSettings
        {
            ProductName = "Pictaro",
            WindowTitle = name == Arguments.UsualProfile ? null : $"Pictaro ({name})",
            AppVersion = Assembly.GetExecutingAssembly().GetName().Version!.ToString(3),
            // A window that only says why not keeps nothing.
            DataFolder = Refusal == null ? folder : Path.GetTempPath(),
        };
    }

    /// <summary>Where the profiles and the back end's data lie. It need not exist.</summary>
    public static string Home => Path.Combine(
        Environment.GetFolderPath(
            Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
        "Pictaro");

    public EngineSettings Settings { get; }

    /// <summary>Why the profile cannot be played.</summary>
    public StartException? Refusal { get; }

    /// <summary>
    /// An account is good with one back end's data only. Another would refuse it for ever, and a stranger who says that
    /// he has the same data would keep it. The profile's own folder is for the back end that it met first; for any
    /// other there is one below it.
    /// </summary>
    public string FolderFor(Found backEnd)
    {
        var (note, elsewhere) = (Path.Combine(folder, "back-end"), Path.Combine(folder, "elsewhere"));
        var name = $"{backEnd.Identity}-{backEnd.Proof}";
        try
        {
            var isFree = backEnd.IsUsual || !File.Exists(Path.Combine(folder, "preferences.json"));
            var first = File.Exists(note) ? File.ReadAllText(note) : isFree ? backEnd.Identity : "";
            // Earlier versions noted no proof, and neither had the folders below it one in their names.
            if (first == backEnd.Identity) File.WriteAllText(note, first = name);
            if (first == name) return folder;
            var (own, before) = (Path.Combine(elsewhere, name), Path.Combine(elsewhere, backEnd.Identity));
            if (Directory.Exists(before) && !Directory.Exists(own)) Directory.Move(before, own);
            return Directory.CreateDirectory(own).FullName;
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            throw new StartException(StartProblem.NoPlaceForData, folder);
        }
    }

    /// <summary>
    /// Most of a start goes into compiling what runs for the first time. Each start notes what that was, and the next
    /// one has it compiled ahead on another core.
    /// </summary>
    public void CompileAhead()
    {
        if (Refusal != null) return;
        ProfileOptimization.SetProfileRoot(folder);
        ProfileOptimization.StartProfile("start.jit");
    }

    public void Dispose() => used?.Dispose();

    /// <summary>On Windows the user's own folder is closed anyway.</summary>
    void CloseToOthers()
    {
        if (OperatingSystem.IsWindows()) return;
        try
        {
            File.SetUnixFileMode(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            Engine.LogException(problem, "The profile stays open to others");
        }
    }
}
