namespace Corvane.RemoteLog;

/// <summary>One line for the remote log.</summary>
public sealed class LogEntry : IEquatable<LogEntry>
{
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
        Level = read is null ? "error" : level;
        Entry = read ?? new() { ["DeserializationError"] = $"source = {source}; level = {level}" };
    }

    public string Level { get; } = "";
    public JsonObject Entry { get; } = [];

    public string SerializeData() => $"{Json.Serialize(Entry)},{Level}";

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
