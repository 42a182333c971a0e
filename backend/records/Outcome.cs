namespace Pictaro.Backend.Records;

/// <summary>How reading, saving or deleting one record went, in the form that callers read.</summary>
sealed record Outcome
{
    public static readonly Outcome Missing = new() { Reason = "No data." };
    public static readonly Outcome Conflict = new() { Reason = "Post save.Cannot create.Data present." };
    public static readonly Outcome WrongToken = new() { Reason = "Incorrect CAS", WrongTokenOnDelete = true };
    public static readonly Outcome Denied = new() { Reason = "Access denied." };
    public static readonly Outcome Malformed = new() { Reason = "Malformed record." };

    public long Cas { get; init; }
    public string? Value { get; init; }
    public string? Reason { get; init; }
    bool WrongTokenOnDelete { get; init; }

    /// <summary>The status is a text on purpose: as a number, "0.0" would arrive as "0" and count as a success.</summary>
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
        if (Value is not null && !onlyToken)
            data["blob"] = Value;
        return new JsonObject { ["status_code"] = "1.0", ["data"] = data };
    }

    public static JsonObject Answer(long owner, string name, JsonObject outcome) => new()
    {
        ["data"] = new JsonObject
        {
            [name] = new JsonObject { [owner.ToString(CultureInfo.InvariantCulture)] = outcome },
        },
    };
}
