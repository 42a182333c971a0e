namespace Pictaro.Records;

/// <summary>
/// The members of a record's JSON. A record names each of its members once, in their stored order; the same list writes
/// them, and reads them back. A member that is missing keeps its value, unless the record gives another one for that
/// case. What is stored beside them belongs to a newer version of the game, whose players use the same records: who
/// reads gets these others, and writes them again.
/// </summary>
sealed class Members
{
    readonly JsonObject? stored;
    readonly JsonObject written = [];

    Members(JsonObject? stored) => this.stored = stored;

    public static JsonObject Write(Action<Members> list, string others)
    {
        var members = new Members(null);
        list(members);
        foreach (var (key, value) in RecordText.ReadObject(others) ?? []) members.written.TryAdd(key, value);
        return members.written;
    }

    /// <summary>Gives the others as text, so that equal ones are equal.</summary>
    public static string Read(JsonObject stored, Action<Members> list)
    {
        list(new(stored));
        var known = Write(list, others: "");
        var others = stored.Where(member => !known.ContainsKey(member.Key)).ToDictionary();
        return others.Count > 0 ? RecordText.Write(others) : "";
    }

    public long Number(string key, long value, long? missing = null) =>
        stored == null ? Put(key, value) : Utils.GetLongOrDefault(stored, key, missing ?? value);

    public int Number(string key, int value, int? missing = null) =>
        stored == null ? Put(key, value) : Utils.GetIntOrDefault(stored, key, missing ?? value);

    public double Real(string key, double value) => stored == null ? Put(key, value) : stored.GetDouble(key, value);

    public bool Flag(string key, bool value, bool? missing = null) =>
        stored == null ? Put(key, value) : Utils.GetBoolOrDefault(stored, key, missing ?? value);

    /// <summary>Missing text is empty.</summary>
    public string Text(string key, string? value) =>
        stored == null ? Put(key, value)! : Utils.GetStringOrDefault(stored, key);

    /// <summary>Missing text is absent.</summary>
    public string? TextOrNone(string key, string? value) =>
        stored == null
            ? Put(key, value)
            : stored.GetValueOrDefault(key) == null ? null : Utils.GetStringOrDefault(stored, key);

    public List<string> Texts(string key, List<string> value) =>
        stored == null
            ? Put(key, value)
            : [.. (stored.GetValueOrDefault(key) as List<object?> ?? []).Select(ConvertInvariant.ToString)];

    public JsonObject Part(string key, JsonObject value) =>
        stored == null ? Put(key, value) : stored.GetValueOrDefault(key) as JsonObject ?? value;

    /// <summary>A value with a form of its own.</summary>
    public T Other<T>(string key, T value, Func<T, object?> write, Func<object?, T> read)
    {
        if (stored != null) return read(stored.GetValueOrDefault(key));
        written[key] = write(value);
        return value;
    }

    T Put<T>(string key, T value)
    {
        written[key] = value;
        return value;
    }
}
