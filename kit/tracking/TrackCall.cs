namespace Corvane.Tracking;

[Flags]
public enum TrackCallTag
{
    None = 0,
    /// <summary>A statistic about the calls themselves.</summary>
    HeartbeatStat = 1,
    /// <summary>Has been counted already, when it was queued.</summary>
    ProcessedThroughBatchedTrackService = 2,
}

/// <summary>One of the older calls: of a fixed type, and without a version.</summary>
public abstract class TrackCallBase
{
    public string TrackType { get; protected init; } = "";
    public string BatchUuid { get; set; } = "";
    public int BatchIndex { get; set; }
    public TrackCallTag Tag { get; set; }
    public abstract bool IsValid { get; }

    /// <summary>The members of the call, without the braces around them.</summary>
    public abstract string SerializeData();
}

public sealed class JsonTrackCall : TrackCallBase, IEquatable<JsonTrackCall>
{
    /// <summary>Takes the members without braces. With a bad argument the call stays empty.</summary>
    public JsonTrackCall(JsonFragment json, string type, TrackCallTag tag)
    {
        if (!Given.All((json, "json"), (type, "!string.IsNullOrEmpty(type)"))) return;
        if (!Preconditions.True(json.ToString() is "" or ['"', ..], "serializedData is valid")) return;
        (Json, TrackType, Tag) = (json, type, tag);
    }

    public JsonTrackCall(JsonFragment json, string type, string batchUuid, int batchIndex, TrackCallTag tag)
        : this(json, type, tag)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(batchUuid, "batchUuid");
        checks.True(batchIndex >= 0, "batchIndex >= 0");
        if (checks.IsSuccessful) (BatchUuid, BatchIndex) = (batchUuid, batchIndex);
    }

    public JsonFragment? Json { get; }
    public override bool IsValid => Json is not null;
    public override string SerializeData() => Json?.ToString() ?? "";
    public override string ToString() => SerializeData();

    public static bool operator ==(JsonTrackCall? one, JsonTrackCall? other) => Equals(one, other);
    public static bool operator !=(JsonTrackCall? one, JsonTrackCall? other) => !Equals(one, other);

    public bool Equals(JsonTrackCall? other) =>
        other is not null && TrackType == other.TrackType && Equals(Json, other.Json);
    public override bool Equals(object? obj) => Equals(obj as JsonTrackCall);
    public override int GetHashCode() => Json?.GetHashCode() ?? 0;
}

public sealed class TrackCallEventArgs(TrackCallBase? trackCall) : EventArgs
{
    public TrackCallBase? TrackCall { get; } = Given.All((trackCall, "trackCall")) ? trackCall : null;
}
