namespace Pictaro.Backend;

/// <summary>
/// The folder with a back end's files. One process has it at a time, and leaves word where it answers.
/// </summary>
public sealed class DataFolder : IDisposable
{
    const string LockFile = "server.lock", AddressFile = "server.address";

    readonly string folder;
    readonly FileStream ownership;
    Database? database;

    internal DataFolder(string folder)
    {
        this.folder = folder;
        try
        {
            if (OperatingSystem.IsWindows())
                Directory.CreateDirectory(folder);
            else
                Directory.CreateDirectory(
                    folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
            ownership = Own(folder) ?? throw new DataInUseException(folder);
            File.Delete(Path.Combine(folder, AddressFile));
            Journal = new Journal(folder);
        }
        catch (UnauthorizedAccessException error)
        {
            throw new IOException(error.Message, error);
        }
    }

    internal Journal Journal { get; }
    internal string DatabaseFile => Path.Combine(folder, "backend.db");
    internal bool Exists => File.Exists(ownership.Name);

    /// <summary>What the last back end of a folder has left; it may have ended since.</summary>
    public static Announcement? Announced(string folder)
    {
        try
        {
            return JsonSerializer.Deserialize<Announcement>(File.ReadAllText(Path.Combine(folder, AddressFile)));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or JsonException)
        {
            return null;
        }
    }

    internal void Announce(Announcement word)
    {
        File.WriteAllText(Path.Combine(folder, AddressFile), JsonSerializer.Serialize(word));
        Journal.Write($"Process {Environment.ProcessId} answers at {word.Address}");
    }

    internal Database OpenDatabase() => database = new Database(DatabaseFile);

    public void Dispose()
    {
        database?.Dispose();
        Journal.Dispose();
        ownership.Dispose();
    }

    static FileStream? Own(string folder)
    {
        var path = Path.Combine(folder, LockFile);
        try
        {
            return new FileStream(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException) when (File.Exists(path))
        {
            return null;
        }
    }
}

/// <summary>Where a back end answers, the port that it was asked to take, and which data it has.</summary>
public sealed record Announcement(Uri Address, int AskedPort, string Identity);

public sealed class DataInUseException(string folder)
    : IOException($"Another back end is running with the data in {folder}");
