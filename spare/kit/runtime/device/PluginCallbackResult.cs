namespace Corvane.Runtime;

/// <summary>What native code answered. Without an identifier it holds nothing.</summary>
public class PluginCallbackResult
{
    readonly object? data;
    readonly object? error;

    public PluginCallbackResult(string? callbackId, object? data, object? error)
    {
        if (!Preconditions.NotNullOrEmpty(callbackId))
            return;
        CallbackId = callbackId;
        this.data = data;
        this.error = error;
    }

    public string? CallbackId { get; set; }
    public string? Data => data as string;
    public string? DataAsString => Data;
    public JsonObject? DataAsDictionary => data as JsonObject;
    public List<object?>? DataAsList => data as List<object?>;
    public string? Error => error as string;
    public string? ErrorAsString => Error;
    public JsonObject? ErrorAsDictionary => error as JsonObject;
    public List<object?>? ErrorAsList => error as List<object?>;
    public bool HasError => error is not null;

    /// <summary>None without data. Data and errors that are no texts are written as null.</summary>
    public string? AsJsonString() => Preconditions.NotNull(data)
        ? Json.Serialize(new JsonObject { ["callbackId"] = CallbackId, ["data"] = Data, ["error"] = Error })
        : null;

    public override string? ToString() => AsJsonString();
}

/// <summary>An answer of texts alone, for receivers of the older kind.</summary>
public sealed class PluginCallbackData(string? callbackId, string? data, string? error)
    : PluginCallbackResult(callbackId, data, error);
