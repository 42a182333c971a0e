namespace Pictaro.Turns;

/// <summary>
/// What the player has made of his turns so far: the tracks of drawings and guesses. He goes on with them when he comes
/// back, whatever has ended in between. Each has a file of its own, for a drawing may be large and is kept at every
/// stroke.
/// </summary>
static class BegunTurn
{
    const string Unfinished = ".new";

    /// <summary>Nobody misses what he began so long ago.</summary>
    const int MostDays = 365;

    /// <summary>A file is still open while the disk takes it.</summary>
    const FileShare Shared = FileShare.ReadWrite | FileShare.Delete;

    /// <summary>By path, what a full disk has not taken. Here it waits for as long as the program runs.</summary>
    static readonly Dictionary<string, (byte[] Contents, bool IsDrawing)> unwritten = [];

    /// <summary>On most disks it is shorter than the pause between two strokes.</summary>
    static readonly TimeSpan longestFlush = TimeSpan.FromSeconds(0.2);

    static Task flushing = Task.CompletedTask;

    /// <summary>The disk has no room for it still. A guess is soon made again.</summary>
    public static bool HasDrawingToLose => unwritten.ToArray().Any(turn => turn.Value.IsDrawing && !Write(turn.Key));

    static string Folder => Path.Combine(Engine.DataFolder, "turns");
    static string OwnFolder => FolderOf(LambdaService.PlayerId);

    /// <param name="isSent">The player waits for it to arrive.</param>
    public static void Keep(GameBlob game, ReadOnlySpan<byte> track, bool isSent = false)
    {
        // The opponent may have ended it, and then nobody would throw this away.
        if (!GameListManager.Instance.IsGameExists(game.GameId)) return;
        using var contents = new MemoryStream();
        using var writer = new BinaryWriter(contents);
        writer.Write(StepOf(game));
        writer.Write(isSent);
        writer.Write(track);
        var path = PathOf(game.GameId);
        unwritten[path] = (contents.ToArray(), game.GameMode != GameMode.MODE_GUESSING);
        Write(path);
    }

    static bool Write(string path)
    {
        FileStream? file = null;
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            file = new(path + Unfinished, FileMode.Create, FileAccess.Write, Shared, bufferSize: 0);
            file.Write(unwritten[path].Contents);
            // There nobody can replace a file that is still open.
            if (OperatingSystem.IsWindows()) flushing.Wait(longestFlush);
            File.Move(path + Unfinished, path, overwrite: true);
            return unwritten.Remove(path);
        }
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException)
        {
            Engine.LogException(problem, "The turn could not be kept");
            return false;
        }
        finally
        {
            if (file != null) flushing = flushing.ContinueWith(_ => OnDisk(() => Flush(file)));
        }
    }

    /// <summary>Or some disks would have an empty file after a power cut, and the one before would be gone.</summary>
    static void Flush(FileStream file)
    {
        using (file) file.Flush(flushToDisk: true);
    }

    /// <summary>Empty when there is none, or when the game has gone on since, here or elsewhere.</summary>
    public static byte[] Find(GameBlob game) => Read(game).Track;

    public static bool IsSent(GameBlob game) => Read(game).IsSent;

    public static void Forget(string gameId)
    {
        unwritten.Remove(PathOf(gameId));
        if (File.Exists(PathOf(gameId))) OnDisk(() => File.Delete(PathOf(gameId)));
    }

    public static void ForgetAllOf(long playerId)
    {
        foreach (var path in unwritten.Keys)
            if (Path.GetDirectoryName(path) == FolderOf(playerId)) unwritten.Remove(path);
        if (Directory.Exists(FolderOf(playerId))) OnDisk(() => Directory.Delete(FolderOf(playerId), recursive: true));
    }

    /// <summary>
    /// The games in which the player has begun something. Throws away what is too old, by the clock of that time: it may
    /// have been wrong, and what belongs to a game stays.
    /// </summary>
    public static HashSet<string> TakeStock()
    {
        HashSet<string> games = [];
        if (!Directory.Exists(OwnFolder)) return games;
        OnDisk(() =>
        {
            foreach (var file in new DirectoryInfo(OwnFolder).EnumerateFiles(GameListEntry.GamePrefix + "*"))
            {
                var game = Uri.UnescapeDataString(file.Name);
                var isOld = file.LastWriteTimeUtc < Engine.UtcNow.AddDays(-MostDays);
                if (isOld && !GameListManager.Instance.IsGameExists(game)) file.Delete();
                else games.Add(game);
            }
        });
        return games;
    }

    static (bool IsSent, byte[] Track) Read(GameBlob game)
    {
        var found = (false, Array.Empty<byte>());
        var path = PathOf(game.GameId);
        var waits = unwritten.TryGetValue(path, out var turn);
        if (!waits && !File.Exists(path)) return found;
        OnDisk(() =>
        {
            using var file = new BinaryReader(
                waits ? new MemoryStream(turn.Contents) : new FileStream(path, FileMode.Open, FileAccess.Read, Shared));
            if (file.ReadString() == StepOf(game))
                found = (file.ReadBoolean(), file.ReadBytes((int)file.BaseStream.Length));
        });
        return found;
    }

    /// <summary>
    /// A game in which nobody has moved yet may have been made anew since, because the server had never heard of it.
    /// </summary>
    static string StepOf(GameBlob game) =>
        (game.Data.LastMoveTime == game.Data.CreationTime ? game.Step with { LastMove = 0 } : game.Step).ToString();

    static string FolderOf(long playerId) => Path.Combine(Folder, ConvertInvariant.ToString(playerId));

    /// <summary>The ids of games come from other players, too.</summary>
    static string PathOf(string gameId) => Path.Combine(OwnFolder, Uri.EscapeDataString(gameId));

    static void OnDisk(Action work)
    {
        try
        {
            work();
        }
        // The last is what a damaged file gives.
        catch (Exception problem) when (problem is IOException or UnauthorizedAccessException or FormatException)
        {
            Engine.LogException(problem, "Begun turns");
        }
    }
}
