namespace Pictaro.Backend.Records;

/// <summary>
/// Texts, lists and counters, which all lie among the records, each kind under a prefix. Only its owner creates or
/// deletes a list or a counter; once it is there, others may add to it, unless it is private.
/// </summary>
sealed record StorageKind(string Segment, string Prefix = "", bool IsCounter = false, bool IsPrivate = false)
{
    const int LongestList = 1024 * 1024;

    public static readonly StorageKind[] All =
    [
        new("blob"),
        new("privateBlob"),
        new("appendBlob", "list:"),
        new("incBlob", "counter:", IsCounter: true),
        new("privateIncBlob", "own counter:", IsCounter: true, IsPrivate: true),
    ];

    /// <summary>A write adds to what is there.</summary>
    public bool Grows => Prefix.Length > 0;

    /// <summary>Counters are there to be compared, so anybody reads one that is not private.</summary>
    public Outcome Read(RecordKeeper records, Connection db, long caller, long owner, string name)
    {
        var outcome = records.Read(db, IsCounter && !IsPrivate ? owner : caller, owner, Prefix + name);
        return IsCounter && outcome.Value is { } text ? outcome with { Count = Number(text) ?? 0 } : outcome;
    }

    public Outcome Create(
        RecordKeeper records, Connection db, long caller, long owner, string name, string value, long life) =>
        IsCounter && Number(value) is null ? Outcome.Malformed
        : IsCounter && Number(value) < 0 ? Outcome.Negative
        : records.Save(db, caller, owner, Prefix + name, value, "", life);

    /// <summary>What others add does not change how long the record lasts.</summary>
    public Outcome Add(
        Connection db, long now, long caller, long owner, string name, string value, long life, bool mayCreate)
    {
        if (IsPrivate && owner != caller)
            return Outcome.Denied;
        var stored = RecordTable.Get(db, owner, Prefix + name, now);
        if (stored is null && (owner != caller || !mayCreate))
            return Outcome.Missing;
        var count = IsCounter ? (Number(stored?.Value) ?? 0) + Number(value) : null;
        if (IsCounter && count is null or < 0)
            return count is null ? Outcome.Malformed : Outcome.Negative;
        var sum = count?.ToString(CultureInfo.InvariantCulture) ?? stored?.Value + value;
        if (sum.Length > LongestList)
            return Outcome.Full;
        var expires = owner == caller && life > 0 ? now + life : stored?.Expires ?? 0;
        var cas = RecordTable.Put(db, owner, Prefix + name, sum, expires: expires);
        return new Outcome { Cas = cas, Count = count, Size = IsCounter ? null : sum.Length };
    }

    static long? Number(string? text) =>
        long.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number)
            ? number
            : null;
}
