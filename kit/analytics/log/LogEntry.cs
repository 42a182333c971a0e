namespace Corvane.RemoteLog;

/// <summary>One line for the remote log.</summary>
public sealed class LogEntry : IEquatable<LogEntry>
{
    const string modifiersKey = "modifiers";

    /// <summary>Without a level the entry stays empty.</summary>
    public LogEntry(string level, JsonObject entry)
    {
        if (!Preconditions.NotNullOrEmpty(level, "string.IsNullOrEmpty(level)")) return;
        Level = level;
        Entry = entry;
    }

    /// <summary>From a stored line. One that cannot be read becomes an error that quotes it.</summary>
    public LogEntry(string source, string level)
    {
        var isWhole = Preconditions.NotNullOrEmpty(source, "string.IsNullOrEmpty(source)")
            & Preconditions.NotNullOrEmpty(level, "string.IsNullOrEmpty(level)");
        if (!isWhole) return;
        var read = Json.Deserialize(source) as JsonObject;
        if (read is not null && read.Remove(modifiersKey, out var modifiers)) Modifiers = modifiers as JsonObject;
        Level = read is null ? "error" : level;
        Entry = read ?? new() { ["DeserializationError"] = $"source = {source}; level = {level}" };
    }

    public string Level { get; } = "";
    public JsonObject Entry { get; } = [];

    /// <summary>
    /// What holds for the whole batch that it came with, such as the device. It goes along on every way that the entry
    /// takes: into another batch, and over the disk.
    /// </summary>
    public JsonObject? Modifiers { get; private init; }

    public LogEntry With(JsonObject? modifiers) =>
        modifiers is not { Count: > 0 } ? this : new(Level, Entry) { Modifiers = modifiers };

    /// <summary>Of two values for one key, the later entry's holds.</summary>
    public static JsonObject JoinModifiers(IEnumerable<LogEntry> entries)
    {
        var joined = new JsonObject();
        // Most entries share one object.
        foreach (var modifiers in entries.Select(entry => entry.Modifiers).OfType<JsonObject>().Distinct())
            foreach (var (key, value) in modifiers) joined[key] = value;
        return joined;
    }

    public string SerializeData()
    {
        var data = Modifiers is null ? Entry : new(Entry) { [modifiersKey] = Modifiers };
        return $"{Json.Serialize(data)},{Level}";
    }

    public bool Equals(LogEntry? other) => other is not null && SerializeData() == other.SerializeData();
    public override bool Equals(object? obj) => Equals(obj as LogEntry);
    public override int GetHashCode() => SerializeData().GetHashCode();
}

public sealed class LogJobSerializer : IJobSerializer<LogEntry>
{
    public string Serialize(LogEntry job) => job.SerializeData();
    public LogEntry Deserialize(string data, string additional) => new(source: data, level: additional);
}

public enum LogEntryDroppedCause
{
    QueueSizeExceeded,
    MaxRetriesReached,
    Canceled,
    CallsSentMaxFloodControl,
    CallsQueuedMaxFloodControl,
    BatchesSentMaxFloodControl,
    ServiceDisposed,
}

public sealed record LogEntryDroppedEventArgs(LogEntry DroppedCall, LogEntryDroppedCause Cause,
    string? CancelReason = null);
