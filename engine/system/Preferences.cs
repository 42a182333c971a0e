using System.Buffers;
using System.Diagnostics;
using System.Globalization;
using System.Text.Json;

namespace Vaelo;

/// <summary>
/// Small typed settings of one profile. Reading a key as another type gives the default. Changes reach the disk after
/// <see cref="Save"/>, or when the program ends, in a file that nobody but its user can read. What is kept for one of
/// several owners lies under a key of his own, and leaves with him alone.
/// </summary>
public sealed class Preferences
{
    const string Owned = "of/";
    const string Origin = "origin";

    static readonly TimeSpan patience = TimeSpan.FromSeconds(1);

    static int writing;

    readonly string path;
    readonly SortedDictionary<string, object> values = new(StringComparer.Ordinal);
    readonly Lock disk = new();
    bool changed;

    /// <summary>Ends when this frame's changes have been written; none when there is nothing to save.</summary>
    TaskCompletionSource? due;

    /// <summary>What the file is to hold, until it does.</summary>
    volatile Content? unwritten;

    /// <summary>
    /// Drawn for each new file, and kept by its copies. A file of another origin has been put there meanwhile by somebody
    /// who wants to go on with that one, and is not written over.
    /// </summary>
    string origin = Guid.NewGuid().ToString();

    /// <summary>The origin of the file that this one goes on with, empty when an earlier version has written it.</summary>
    string? known;

    /// <summary>
    /// A damaged file is set aside. One that is closed to this user, or held by others, may be whole, with his account in
    /// it: then there are no preferences.
    /// </summary>
    /// <exception cref="IOException">Others hold the file.</exception>
    /// <exception cref="UnauthorizedAccessException">Somebody else has written it, as after a start with "sudo".</exception>
    public Preferences(string path)
    {
        this.path = path;
        if (!File.Exists(path)) return;
        byte[] json = [];
        Patiently(() => json = File.ReadAllBytes(path));
        try
        {
            Read(json);
        }
        catch (Exception damage)
        {
            values.Clear();
            SetAside(damage);
        }
    }

    public int GetInt(string key, int fallback = 0) => Get(key, fallback);
    public float GetFloat(string key, float fallback = 0) => Get(key, fallback);
    public string GetString(string key, string fallback = "") => Get(key, fallback);
    public void SetInt(string key, int value) => Set(key, value);
    public void SetFloat(string key, float value) => Set(key, value);
    public void SetString(string key, string value) => Set(key, value);
    public IReadOnlyCollection<string> Keys => values.Keys;
    public bool Has(string key) => values.ContainsKey(key);
    public void Delete(string key) => changed |= values.Remove(key);

    /// <summary>The key for what is his.</summary>
    public static string KeyOf(long owner, string name) => $"{Owned}{owner}/{name}";

    /// <summary>
    /// All but what is somebody's own. What begins anew is another file: the earlier one may only have been out of
    /// reach, on a disk that was pulled out, and comes back.
    /// </summary>
    public void DeleteAll()
    {
        DeleteAll(key => !key.StartsWith(Owned, StringComparison.Ordinal));
        origin = Guid.NewGuid().ToString();
    }

    public void DeleteAllOf(long owner) =>
        DeleteAll(key => key.StartsWith(KeyOf(owner, ""), StringComparison.Ordinal));

    /// <summary>
    /// The changes are written after this frame, in one go with all others of it, and nobody waits for the disk. What
    /// that refuses is logged, and written by the next save.
    /// </summary>
    public void Save() => due ??= new();

    /// <summary>The same, for what has to be on the disk before the game goes on.</summary>
    public Task SaveAndWait()
    {
        Save();
        return due!.Task;
    }

    /// <summary>The disk is at work, and somebody may be waiting for it.</summary>
    internal static bool IsWriting => Volatile.Read(ref writing) > 0;

    /// <summary>Writes what has been saved in this frame.</summary>
    internal void EndFrame()
    {
        if (due is not { } saved) return;
        due = null;
        TakeChanges();
        Interlocked.Increment(ref writing);
        Task.Run(() =>
        {
            WriteOut();
            saved.SetResult();
            Interlocked.Decrement(ref writing);
        });
    }

    /// <summary>When it returns, all changes are on the disk, or the log says why not.</summary>
    internal void SaveNow()
    {
        TakeChanges();
        WriteOut();
    }

    void TakeChanges()
    {
        if (changed) unwritten = ToJson();
        changed = false;
    }

    /// <summary>A new file takes the place of the old one, so that a crash leaves one of the two whole.</summary>
    void WriteOut()
    {
        using var alone = disk.EnterScope();
        if (unwritten is not { } content) return;
        var written = path + ".new";
        try
        {
            // Reading sets a damaged one aside, and this one takes its place.
            if (new Preferences(path).known != known && File.Exists(path)) return;
            using (var file = Create(written))
            {
                file.Write(content.Json);
                file.Flush(flushToDisk: true);
            }
            Patiently(() => File.Move(written, path, overwrite: true));
            known = content.Origin;
            Interlocked.CompareExchange(ref unwritten, null, content); // unless there is something newer by now
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Engine.LogException(e, "The preferences could not be saved");
        }
    }

    /// <summary>
    /// Whoever looks for viruses or makes a backup holds a file for a moment. On Windows nobody can change it then, or
    /// not even read it, and the player would begin anew.
    /// </summary>
    static void Patiently(Action use)
    {
        for (var waited = Stopwatch.StartNew(); ; Thread.Sleep(20))
            try
            {
                use();
                return;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException && waited.Elapsed < patience)
            {
            }
    }

    static FileStream Create(string path)
    {
        if (File.Exists(path)) Patiently(() => File.Delete(path)); // an old file would keep its rights
        var options = new FileStreamOptions
        {
            Mode = FileMode.CreateNew,
            Access = FileAccess.Write,
            // Some network disks take everything, and have no room only when it has to be there. Flushing says nothing.
            Options = FileOptions.WriteThrough,
        };
        // On Windows the user's own folder is closed to others.
        if (!OperatingSystem.IsWindows()) options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        return new(path, options);
    }

    void DeleteAll(Func<string, bool> isMeant)
    {
        foreach (var key in values.Keys.Where(isMeant).ToArray()) Delete(key);
    }

    T Get<T>(string key, T fallback) => values.TryGetValue(key, out var value) && value is T typed ? typed : fallback;

    void Set(string key, object value)
    {
        if (values.TryGetValue(key, out var old) && old.Equals(value)) return;
        values[key] = value;
        changed = true;
    }

    // Each value is kept with its type: {"volume": {"float": "0.5"}}.
    void Read(byte[] json)
    {
        using var document = JsonDocument.Parse(json);
        foreach (var entry in document.RootElement.EnumerateObject())
        {
            var value = entry.Value.EnumerateObject().First();
            var text = value.Value.GetString() ?? throw new FormatException($"There is no value for {entry.Name}.");
            values[entry.Name] = value.Name switch
            {
                "int" => int.Parse(text, CultureInfo.InvariantCulture),
                "float" => float.Parse(text, CultureInfo.InvariantCulture),
                "text" => text,
                _ => throw new FormatException($"Unknown kind of value: {value.Name}"),
            };
        }
        known = values.Remove(Origin, out var drawn) ? (string)drawn : "";
        if (known != "") origin = known;
    }

    Content ToJson()
    {
        var file = new ArrayBufferWriter<byte>();
        using var json = new Utf8JsonWriter(file, new JsonWriterOptions { Indented = true });
        json.WriteStartObject();
        foreach (var (key, value) in values.Append(new(Origin, origin)))
        {
            json.WriteStartObject(key);
            json.WriteString(value is int ? "int" : value is float ? "float" : "text",
                Convert.ToString(value, CultureInfo.InvariantCulture));
            json.WriteEndObject();
        }
        json.WriteEndObject();
        json.Flush();
        return new(file.WrittenSpan.ToArray(), origin);
    }

    // The player's identity may be in there, so it is never written over.
    void SetAside(Exception damage)
    {
        var aside = path + ".damaged";
        File.Move(path, aside, overwrite: true);
        Engine.Log(LogKind.Error, $"The preferences could not be read ({damage.Message}) and now lie in {aside}."
            + " The game starts with defaults.");
    }

    sealed record Content(byte[] Json, string Origin);
}
