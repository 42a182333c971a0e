namespace Pictaro.Backend.Records;

/// <summary>How reading, saving or deleting one record went, in the form that callers read.</summary>
sealed record Outcome
{
    public static readonly Outcome Missing = new() { Reason = "No data." };
    public static readonly Outcome Conflict = new() { Reason = "Post save.Cannot create.Data present." };
    public static readonly Outcome WrongToken = new() { Reason = "Incorrect CAS", WrongTokenOnDelete = true };
    public static readonly Outcome Denied = new() { Reason = "Access denied." };
    public static readonly Outcome Malformed = new() { Reason = "Malformed record." };
    public static readonly Outcome Negative = new() { Reason = "Negative value is not allowed." };
    public static readonly Outcome Full = new() { Reason = "The record is full." };

    public long Cas { get; init; }
    public string? Value { get; init; }

    /// <summary>What a counter has in place of a text.</summary>
    public long? Count { get; init; }

    /// <summary>The length of a list that has grown.</summary>
    public long? Size { get; init; }
    public string? Reason { get; init; }
    bool WrongTokenOnDelete { get; init; }

    /// <summary>
    /// The status is a text on purpose: as a number, "0.0" would arrive as "0" and count as a success.
    /// </summary>
    public JsonObject ToJson(bool onlyToken = false, long? seen = null)
    {
        if (Reason is not null)
        {
            var error = new JsonObject { ["reason"] = Reason };
            if (WrongTokenOnDelete)
                error["deleteWithCas"] = "Incorrect CAS";
            return new JsonObject { ["status_code"] = "0.0", ["error_data"] = error };
        }
        var data = new JsonObject { ["cas"] = Cas };
        if (seen == Cas)
            return new JsonObject { ["status_code"] = "1.1", ["data"] = data };
        if (!onlyToken && (Count is not null || Value is not null))
            data["blob"] = Count is { } count ? count : Value;
        var entry = new JsonObject { ["status_code"] = "1.0", ["data"] = data };
        if (Size is { } size)
            entry["appendBlobSize"] = size;
        return entry;
    }

    public static JsonObject Answer(long owner, string name, JsonObject outcome) => Answer([(owner, name, outcome)]);

    public static JsonObject Answer(IEnumerable<(long Owner, string Name, JsonObject Outcome)> entries)
    {
        var data = new JsonObject();
        foreach (var (owner, name, outcome) in entries)
        {
            if (data[name] is not JsonObject owners)
                data[name] = owners = [];
            owners[owner.ToString(CultureInfo.InvariantCulture)] = outcome;
        }
        return new JsonObject { ["data"] = data };
    }
}
