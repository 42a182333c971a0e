using System.Diagnostics;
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

    /// <summary>
    /// A game whose window was just closed still has something to save. With a slow server that takes two seconds.
    /// </summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(3);

    readonly string folder;
    readonly FileStream? used;

    public Profile(string name, bool isForVisit)
    {
        folder = Find(name);
        try
        {
            Directory.CreateDirectory(folder);
            CloseToOthers();
            used = Take(Path.Combine(folder, "in-use"));
            // After a start as another user they may be closed to this one, with his account in them.
            _ = ReadPreferences(folder);
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            var isPlayed = problem is IOException fault && DataFolder.IsHeldByAnother(fault);
            Refusal = !isPlayed ? new(StartProblem.NoPlaceForData, folder)
                : new(isForVisit ? StartProblem.InUseBeforeVisit : StartProblem.ProfileInUse, name);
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
    /// says that it has them, would keep it. So what a back end says of itself opens no folder that is there already.
    /// The profile's own is for the data that it met first; all others lie below it. That of home stays there, and
    /// whoever visits a copy of its data takes his account along: logging out on a visit leaves him his games here.
    /// </summary>
    /// <param name="mayBegin">Otherwise a back end without a folder counts as one that does not answer.</param>
    public async Task<string> FolderFor(Found backEnd, bool mayBegin)
    {
        var (note, elsewhere) = (Path.Combine(folder, "back-end"), Path.Combine(folder, "elsewhere"));
        try
        {
            // Somebody may have deleted all games, to begin anew, while the window was open.
            Directory.CreateDirectory(folder);
            var isFree = !File.Exists(PreferencesIn(folder))
                || backEnd is { IsUsual: true, IsElsewhere: false }
                    && NotesIn(folder).Length == 0;
            // One that a copy has left empty says nothing.
            var noted = File.Exists(note) ? File.ReadAllText(note) : "";
            if (noted == "" && isFree)
            {
                WholeFile.Write(note, Encoding.UTF8.GetBytes(backEnd.Identity));
                return Enter(folder, backEnd);
            }
            var isOwn = noted == "" || noted == backEnd.Identity;
            Directory.CreateDirectory(elsewhere);
            // The names of new ones follow those of earlier ones. An older game finds the first.
            var others = Directory.GetDirectories(elsewhere, backEnd.Identity + "*");
            Array.Sort(others, StringComparer.Ordinal);
            var begun = (isOwn ? others.Prepend(folder) : others)
                .OrderByDescending(each => backEnd.IsUsual && IsHome(each))
                .ToLookup(each => backEnd.IsVisit && IsHome(each));
            if (await FindKnown(backEnd, begun[false]) is { } known) return Enter(known, backEnd);
            if (!mayBegin) throw new StartException(StartProblem.ServerSilent, backEnd.Address.Host);
            var home = await FindKnown(backEnd, begun[true]);
            var name = others.Length == 0 ? backEnd.Identity : $"{backEnd.Identity}-{Guid.CreateVersion7():N}";
            var fresh = Path.Combine(elsewhere, name);
            if (home != null) TakeAlong(home, fresh);
            return Enter(fresh, backEnd);
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            throw new StartException(StartProblem.NoPlaceForData, folder);
        }
    }

    static async Task<string?> FindKnown(Found backEnd, IEnumerable<string> folders)
    {
        foreach (var folder in folders)
            if (await IsKnown(backEnd, folder)) return folder;
        return null;
    }

    /// <summary>
    /// The account, and before it what is half drawn: nobody is known yet in a folder that a full disk has cut short.
    /// </summary>
    static void TakeAlong(string from, string to)
    {
        Directory.CreateDirectory(to);
        var turns = new DirectoryInfo(Path.Combine(from, "turns"));
        foreach (var turn in turns.Exists ? turns.GetFiles("*", SearchOption.AllDirectories) : [])
        {
            var copy = Path.Combine(to, Path.GetRelativePath(from, turn.FullName));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            turn.CopyTo(copy, overwrite: true);
        }
        WholeFile.Write(PreferencesIn(to), File.ReadAllBytes(PreferencesIn(from)));
    }

    /// <summary>On other systems, too, "Mia" is who has played as "mia".</summary>
    static string Find(string name)
    {
        var profiles = Path.Combine(Home, "profiles");
        var own = Path.Combine(profiles, name);
        if (Directory.Exists(own) || !Directory.Exists(profiles)) return own;
        var inAnyCase = new EnumerationOptions { MatchCasing = MatchCasing.CaseInsensitive };
        return Directory.EnumerateDirectories(profiles, name, inAnyCase).FirstOrDefault(own);
    }

    static FileStream Take(string file)
    {
        for (var waited = Stopwatch.StartNew(); ; Thread.Sleep(50))
            try
            {
                return new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            }
            catch (IOException fault) when (DataFolder.IsHeldByAnother(fault) && waited.Elapsed < patience)
            {
            }
    }

    /// <summary>
    /// The folder notes where its back end is, unless that is the usual one. A full disk takes an empty note, but no
    /// account, and whoever is new there would lose it without a word.
    /// </summary>
    static string Enter(string folder, Found backEnd)
    {
        Directory.CreateDirectory(folder);
        if (backEnd is { IsUsual: true, IsElsewhere: false } && !IsHome(folder))
            File.Create(HomeNoteIn(folder)).Dispose();
        var note = NoteOf(backEnd, folder);
        if (backEnd.IsUsual) Array.ForEach(NotesIn(folder), File.Delete);
        else if (!File.Exists(note)) WholeFile.Write(note, Encoding.UTF8.GetBytes(backEnd.Identity));
        return folder;
    }

    static string PreferencesIn(string folder) => Path.Combine(folder, "preferences.json");
    static Preferences ReadPreferences(string folder) => new(PreferencesIn(folder));
    static string HomeNoteIn(string folder) => Path.Combine(folder, "home");
    static bool IsHome(string folder) => File.Exists(HomeNoteIn(folder));
    static string NoteOf(Found backEnd, string folder) => Path.Combine(folder, Known + backEnd.Place);
    static string[] NotesIn(string folder) => Directory.GetFiles(folder, Known + "*");

    /// <summary>
    /// The accounts in the folder are from this back end: it proves that it knows one. A copy of its data has the same
    /// certificate, but not whoever came later. Where nobody is signed in, and with older ones, which prove nothing, the
    /// note has to do. When a server's line is new, it proves that it knows who has logged out. At home only a folder
    /// with notes can have an account from elsewhere.
    /// </summary>
    static async Task<bool> IsKnown(Found backEnd, string folder)
    {
        var isTrusted = backEnd.IsUsual || File.Exists(NoteOf(backEnd, folder));
        var settings = new VaeloPreferences(ReadPreferences(folder));
        var accounts = new AccountStorePreferences(settings, GameConstants.AppId).GetAccounts()!;
        if (accounts.Count == 0 && isTrusted) return true;
        if (backEnd is { IsUsual: true, IsElsewhere: false } && NotesIn(folder).Length == 0) return true;
        try
        {
            if (accounts.Count == 0)
                return AuthenticationUtil.FindLastGivenUp(settings) is var (left, key)
                    && await Greeting.Proves(backEnd, left, key);
            foreach (var (id, secret) in accounts.Select(account => account.InstallCredentials))
                if (await Greeting.Proves(backEnd, id.ToString(), Proof.KeyOf(secret))) return true;
            return false;
        }
        catch (StartException refusal) when (refusal.Problem == StartProblem.OtherVersion && isTrusted)
        {
            return true;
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
