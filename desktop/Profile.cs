using System.Reflection;
using System.Runtime;
using System.Text;

using Corvane.Account;
using Pictaro.Account;
using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>
/// A player's own folder. Only one running game may have it, or two would overwrite each other's files.
/// </summary>
sealed class Profile : IDisposable
{
    /// <summary>Begins the name of a note; the place of a back end follows.</summary>
    const string Known = "known-";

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
            // A window that only says why not keeps nothing. This folder is there in any case.
            DataFolder = Refusal == null ? folder : AppContext.BaseDirectory,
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
    /// An account is good with one back end's data only. Another would refuse it for ever, and a false one, which only
    /// says that it has them, would keep it. The profile's own folder is for the data that it met first; for any other,
    /// and for each copy that doesn't know who came later, there is one below it.
    /// </summary>
    public async Task<string> FolderFor(Found backEnd)
    {
        var (note, elsewhere) = (Path.Combine(folder, "back-end"), Path.Combine(folder, "elsewhere"));
        try
        {
            var isFree = !File.Exists(Path.Combine(folder, "preferences.json"))
                || backEnd is { IsUsual: true, IsElsewhere: false };
            if (!File.Exists(note) && isFree)
                WholeFile.Write(note, Encoding.UTF8.GetBytes(backEnd.Identity));
            var own = File.Exists(note) && File.ReadAllText(note) == backEnd.Identity
                ? folder
                : Directory.CreateDirectory(Path.Combine(elsewhere, backEnd.Identity)).FullName;
            // At home the port can be another one tomorrow.
            for (var name = $"{backEnd.Identity}-{(backEnd.IsUsual ? "home" : backEnd.Place)}"; ; name += "+")
            {
                if (await IsKnown(backEnd, own)) return own;
                own = Directory.CreateDirectory(Path.Combine(elsewhere, name)).FullName;
            }
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            throw new StartException(StartProblem.NoPlaceForData, folder);
        }
    }

    /// <summary>
    /// The accounts in the folder are from this back end: it proves that it knows one. A copy of its data has the same
    /// certificate, but not whoever came later. Older ones prove nothing, so the folder notes where it is. At home only
    /// a folder with such notes can have an account from elsewhere. Whoever has logged out has left there what he has
    /// begun, and no longer an account that would ask for a proof: elsewhere the note has to do.
    /// </summary>
    static async Task<bool> IsKnown(Found backEnd, string folder)
    {
        var note = Path.Combine(folder, Known + backEnd.Place);
        var notes = Directory.GetFiles(folder, Known + "*");
        var settings = new VaeloPreferences(new Preferences(Path.Combine(folder, "preferences.json")));
        var accounts = new AccountStorePreferences(settings, GameConstants.AppId).GetAccounts()!;
        var isLeft = settings.GetBool(AuthenticationUtil.LoggedOut, false);
        var isKnown = accounts.Count == 0
            ? !isLeft || !backEnd.IsVisit || File.Exists(note)
            : backEnd.IsUsual && notes.Length == 0;
        try
        {
            foreach (var (id, secret) in accounts.Select(account => account.InstallCredentials))
                isKnown = isKnown || await Greeting.Proves(backEnd, id.ToString(), Proof.KeyOf(secret));
        }
        catch (StartException refusal)
            when (refusal.Problem == StartProblem.OtherVersion && (backEnd.IsUsual || File.Exists(note)))
        {
            return true;
        }
        if (!isKnown) return false;
        // Whoever came before there was an account has not made the one that follows, and is not to be shown it.
        if (backEnd.IsUsual || accounts.Count == 0) Array.ForEach(notes, File.Delete);
        if (backEnd.IsVisit) File.Create(note).Dispose();
        return true;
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
