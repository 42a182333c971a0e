namespace Pictaro.App;

/// <summary>
/// Keeps copies of files that the game downloads from the back end: pictures and drawings of the robots. Start its
/// routines with the <see cref="DelayRoutineManager"/>; when a file cannot be had, nobody is called back.
/// </summary>
public static class FileCache
{
    const int MostFiles = 150, MostDays = 7;

    /// <summary>Bytes. No portrait or drawing has more, and a stranger's server must not fill the disk.</summary>
    public const int LargestFile = 1 << 20;

    /// <summary>Seconds for one download.</summary>
    public const int Patience = 60;
    const string Unfinished = ".new";

    public static string getCacheDirectory() => Path.Combine(Engine.DataFolder, "FileCache");

    public static string GetFilePath(string url) => getCacheDirectory() + "/" + ConvertInvariant.ToString(Hash(url));

    /// <summary>
    /// Throws away what is old, empty, unfinished or too much, and bears a name of the cache's own. Somebody may have
    /// linked the folder to another.
    /// </summary>
    public static void Init() => OnDisk(() =>
    {
        var kept = 0;
        if (!Directory.Exists(getCacheDirectory())) return;
        foreach (var file in new DirectoryInfo(getCacheDirectory()).EnumerateFiles().Where(IsOwn))
            if (kept < MostFiles && IsGood(file)) kept++;
            else file.Delete();

        static bool IsOwn(FileInfo file) => StringUtil.TryParseInvariant(file.Name.Replace(Unfinished, ""), out int _);

        static bool IsGood(FileInfo file) =>
            file.Length > 0 && file.Extension != Unfinished && file.LastAccessTime >= DateTime.Now.AddDays(-MostDays);
    });

    /// <summary>Hands over the name and the content. With override, the copy is ignored and renewed.</summary>
    public static IEnumerator<object?> DownloadOrLoadFile(string? fileName,
        Action<string, byte[]>? onLoadedFileCallback, bool overrideCache = false) =>
        Load(fileName, "DownloadOrLoadFile: No file name specified", overrideCache, bytes => bytes,
            onLoadedFileCallback);

    /// <summary>
    /// The same for whoever waits himself, and has to know when the file cannot be had: then there is none.
    /// </summary>
    public static Task<byte[]?> LoadFile(string fileName, bool overrideCache = false)
    {
        var file = new TaskCompletionSource<byte[]?>();
        DelayRoutineManager.Instance.StartRoutine(Wait());
        return file.Task;

        IEnumerator<object?> Wait()
        {
            using var load = DownloadOrLoadFile(fileName, (_, bytes) => file.SetResult(bytes), overrideCache);
            while (load.MoveNext()) yield return load.Current;
            file.TrySetResult(null);
        }
    }

    public static IEnumerator<object?> DownloadOrLoadImage(string? imgName,
        Action<string, Sprite>? onLoadedTextureCallback, bool overrideCache = false) =>
        Load(imgName, "DownloadOrLoadImage: No Image name specified", overrideCache, Sprite.FromBytes,
            onLoadedTextureCallback);

    /// <summary>When the player signs out.</summary>
    public static void ClearAll() => OnDisk(() =>
    {
        if (Directory.Exists(getCacheDirectory())) Directory.Delete(getCacheDirectory(), recursive: true);
    });

    /// <summary>A copy that cannot be read as what it should be is fetched anew, and never stored as such.</summary>
    static IEnumerator<object?> Load<T>(string? name, string complaint, bool overrideCache, Func<byte[], T?> read,
        Action<string, T>? callback)
        where T : class
    {
        if (string.IsNullOrEmpty(name))
        {
            Engine.Log(LogKind.Error, complaint);
            yield break;
        }
        var url = GameConstants.CdnRoot + name;
        var path = GetFilePath(url);
        if (!overrideCache && Stored(path) is { Length: > 0 } stored && read(stored) is { } known)
        {
            callback?.Invoke(name, known);
            yield break;
        }
        using var call = new WebCall(url) { Timeout = Patience, LongestAnswer = LargestFile };
        call.Send();
        yield return call;
        if (call.Error != null || read(call.Data) is not { } loaded) yield break;
        if (call.Data.Length > 0) Store(path, call.Data);
        callback?.Invoke(name, loaded);
    }

    static byte[] Stored(string path)
    {
        byte[] bytes = [];
        OnDisk(() => bytes = File.Exists(path) ? File.ReadAllBytes(path) : bytes);
        return bytes;
    }

    /// <summary>Under its name there is only ever a whole file.</summary>
    static void Store(string path, byte[] bytes) => OnDisk(() =>
    {
        Directory.CreateDirectory(getCacheDirectory());
        File.WriteAllBytes(path + Unfinished, bytes);
        File.Move(path + Unfinished, path, overwrite: true);
    });

    /// <summary>The game can do without the copies, so a disk that is full or refuses must not stop it.</summary>
    static void OnDisk(Action work)
    {
        try
        {
            work();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Engine.LogException(e, "File cache");
        }
    }

    /// <summary>The names must be the same in every run, so the hash is the game's own.</summary>
    static int Hash(string text)
    {
        uint even = 5381, odd = 5381;
        for (var i = 0; i < text.Length && text[i] != 0; i++)
            if (i % 2 == 0) even = even * 33 ^ text[i];
            else odd = odd * 33 ^ text[i];
        return (int)(even + odd * 1566083941);
    }
}
