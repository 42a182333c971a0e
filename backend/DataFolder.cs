using System.Diagnostics;

namespace Pictaro.Backend;

/// <summary>
/// The folder with a back end's files. One process has it at a time, and leaves word where it answers.
/// </summary>
public sealed class DataFolder : IDisposable
{
    const string LockFile = "server.lock", AddressFile = "server.address";

    const int LongestLock = 10_000;

    /// <summary>How long others may be reading a file that has to change.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(2);

    readonly string folder, address;
    readonly FileStream ownership;
    readonly bool wasKilled;
    readonly Announcement? left;
    readonly Reserve reserve;
    long lockLength;
    Database? database;
    int? mark;
    Announcement? announced;

    internal DataFolder(string folder)
    {
        this.folder = folder;
        address = Path.Combine(folder, AddressFile);
        try
        {
            if (OperatingSystem.IsWindows())
                Directory.CreateDirectory(folder);
            else
                Directory.CreateDirectory(
                    folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
            ownership = Own(folder) ?? throw new DataInUseException(folder);
            reserve = new(Path.Combine(folder, "server.reserve"));
            lockLength = ownership.Length;
            // That of a copy has another length, and so tells of it.
            if (!OperatingSystem.IsWindows())
                GiveLength(Random.Shared.Next(LongestLock));
            wasKilled = File.Exists(address);
            left = Announced(folder);
            Change(() => File.Delete(address));
            Journal = new Journal(folder);
        }
        catch (UnauthorizedAccessException error)
        {
            throw new IOException(error.Message, error);
        }
    }

    internal Journal Journal { get; }
    internal string DatabaseFile => Path.Combine(folder, "backend.db");
    internal string CertificateFile => Path.Combine(folder, "door.pfx");

    /// <summary>Only who may read the data knows it.</summary>
    internal string? Secret => announced?.Secret;

    /// <summary>
    /// Nobody has deleted the files, put a copy in their place or written one over them: the lock that is held grows at
    /// its path as well. A folder that is shared between computers gets the copy file by file, the lock perhaps first.
    /// </summary>
    internal bool IsInPlace()
    {
        // Files in use stay as they are there.
        if (OperatingSystem.IsWindows())
            return true;
        lock (ownership)
        {
            if (IsWrittenOver || database is { HasLostFile: true })
                return false;
            GiveLength(lockLength % LongestLock + 1);
            var found = new FileInfo(ownership.Name);
            return found.Exists && found.Length == lockLength;
        }
    }

    void GiveLength(long length)
    {
        try
        {
            ownership.SetLength(length);
            lockLength = length;
        }
        catch (IOException)
        {
            // The disk is full. The length that it has must do.
        }
    }

    /// <summary>What lies in the files is somebody's copy, and nothing older may be mixed into that.</summary>
    internal bool IsWrittenOver
    {
        get
        {
            lock (ownership)
                return ownership.Length != lockLength;
        }
    }

    /// <summary>Left by the back end that has the folder, or by one that was killed.</summary>
    public static Announcement? Announced(string folder)
    {
        try
        {
            // The back end may have to write meanwhile.
            using var file = new FileStream(Path.Combine(folder, AddressFile), FileMode.Open, FileAccess.Read,
                FileShare.ReadWrite | FileShare.Delete);
            return JsonSerializer.Deserialize<Announcement>(file);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or JsonException)
        {
            return null;
        }
    }

    public static bool IsInUse(string folder)
    {
        if (!Directory.Exists(folder))
            return false;
        using var free = Own(folder);
        return free is null;
    }

    internal void Announce(Announcement word)
    {
        announced = word with { Mark = mark };
        Change(() => WholeFile.Write(address, JsonSerializer.SerializeToUtf8Bytes(announced)));
        Journal.Write($"Process {Environment.ProcessId} answers at {word.Address}");
        reserve.Fill();
    }

    /// <param name="complain">Hears when the last back end was killed, and what it had stored has not come through.</param>
    internal Database OpenDatabase(Action<string> complain)
    {
        KeepDatabaseFromOthers();
        var log = new ChangeLog(DatabaseFile);
        var isOfAnother = left?.Mark is { } itsMark ? log.IsOfAnother(itsMark) : log.SetsBack();
        if (isOfAnother)
            log.Delete();
        var isWhole = !wasKilled || isOfAnother || log.IsWhole();
        database = new Database(DatabaseFile, reserve);
        mark = database.TakeMark();
        if (!isWhole)
            complain($"{log.File} is missing or damaged. The last changes before the back end was killed may be lost.");
        return database;
    }

    /// <summary>The files that SQLite makes beside it are as open as the first.</summary>
    void KeepDatabaseFromOthers()
    {
        OwnFile.Open(DatabaseFile, FileMode.OpenOrCreate, FileShare.ReadWrite).Dispose();
        // Left by one that was killed.
        OwnFile.KeepFromOthers(DatabaseFile + "-wal");
    }

    public void Dispose()
    {
        if (IsInPlace())
            database?.TakeLastMark();
        else
            database?.LeaveFiles(areOthers: !IsWrittenOver);
        database?.Dispose();
        Journal.Dispose();
        try
        {
            // Where the data was deleted, another back end may have begun anew in their place. Where a copy was written
            // over them, the next one learns from the mark that the log is not the copy's.
            if (!IsWrittenOver && Announced(folder) == announced) File.Delete(address);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The next game asks there in vain.
        }
        ownership.Dispose();
    }

    /// <summary>On Windows no file can change that somebody reads, if only to look for viruses.</summary>
    static void Change(Action change)
    {
        for (var waited = Stopwatch.StartNew(); ; Thread.Sleep(20))
            try
            {
                change();
                return;
            }
            catch (Exception error)
                when (error is IOException or UnauthorizedAccessException && waited.Elapsed < patience)
            {
            }
    }

    static FileStream? Own(string folder)
    {
        var path = Path.Combine(folder, LockFile);
        try
        {
            return OwnFile.Open(path, FileMode.OpenOrCreate);
        }
        catch (IOException error) when (IsHeldByAnother(error))
        {
            return null;
        }
    }

    /// <summary>A file can't be opened because it is open elsewhere, and not because of its disk.</summary>
    public static bool IsHeldByAnother(IOException error)
    {
        const int linux = 11, mac = 35, windows = unchecked((int)0x80070020);
        return error.HResult is linux or mac or windows;
    }
}

/// <summary>Where a back end answers, the port that it was asked to take, and which data it has.</summary>
/// <param name="EndWord">Ends one that makes way for another.</param>
/// <param name="Secret">For its <see cref="Proof"/>. Earlier versions have none.</param>
/// <param name="Mark">Of its database. Earlier versions don't tell.</param>
/// <param name="Content">The folder of its content, which earlier versions don't tell either.</param>
public sealed record Announcement(Uri Address, int AskedPort, string Identity, string? EndWord,
    string? Secret = null, int? Mark = null, string? Content = null);

public sealed class DataInUseException(string folder)
    : IOException($"Another back end is running with the data in {folder}, perhaps in another terminal");

/// <summary>Whoever opens a server in a terminal reads what the game's window says.</summary>
public sealed class NewerDataException()
    : Exception("Your games were saved by a newer version of this game. Get that version to go on playing.");
