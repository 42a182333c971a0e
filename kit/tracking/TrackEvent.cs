namespace Corvane.Tracking;

/// <summary>One thing that has happened, written out and ready to be queued.</summary>
public abstract class TrackEventBase
{
    public string EventName { get; protected init; } = "";
    public string EventVersion { get; protected init; } = "";
    public bool HighPriority { get; protected init; }

    /// <summary>The older form of call that this record carries, if any.</summary>
    public TrackCallBase? TrackCall { get; protected init; }

    /// <summary>
    /// With the index, what the server knows the record by. Given once, and kept over every attempt to send it.
    /// </summary>
    public string BatchUuid { get; private set; } = "";
    public int BatchIndex { get; private set; } = -1;

    public abstract bool IsValid { get; }

    /// <summary>The members of the record, without the braces around them.</summary>
    public abstract string SerializeData();

    public void BatchUuidAndIndex(string bUuid, int index) => (BatchUuid, BatchIndex) = (bUuid, index);
}

/// <summary>A record that keeps its text, which is only ever added to.</summary>
public sealed class TrackEvent : TrackEventBase, IEquatable<TrackEvent>
{
    /// <summary>Takes the text of a whole JSON object. With a bad argument the record stays empty.</summary>
    public TrackEvent(string? eventName, string? eventVersion, string? serializedData, bool highPriority)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(eventName, "eventName");
        checks.NotNullOrEmpty(eventVersion, "eventVersion");
        checks.True(IsSerializedDataValid(serializedData), "serializedData is valid");
        if (!checks.IsSuccessful) return;
        EventName = eventName!;
        EventVersion = eventVersion!;
        HighPriority = highPriority;
        Data = new(serializedData![1..^1]);
    }

    public TrackEvent(TrackCallBase? trackCall)
    {
        if (!Preconditions.NotNull(trackCall, "trackCall")
            || !Preconditions.True(trackCall!.IsValid, "trackCall.IsValid")) return;
        EventName = trackCall.TrackType;
        TrackCall = trackCall;
        Data = (trackCall as JsonTrackCall)?.Json;
        BatchUuidAndIndex(trackCall.BatchUuid, trackCall.BatchIndex);
    }

    public JsonFragment? Data { get; }
    public override bool IsValid => Data is not null;

    public static bool IsSerializedDataValid(string? data) => data is ['{', .., '}'];

    public override string SerializeData() => Data?.ToString() ?? "";
    public override string ToString() => SerializeData();

    public static bool operator ==(TrackEvent? one, TrackEvent? other) => Equals(one, other);
    public static bool operator !=(TrackEvent? one, TrackEvent? other) => !Equals(one, other);

    /// <summary>The same thing may happen twice: whoever keeps records apart goes by reference.</summary>
    public bool Equals(TrackEvent? other) =>
        other is not null && EventName == other.EventName && EventVersion == other.EventVersion
            && Equals(Data, other.Data);

    public override bool Equals(object? obj) => Equals(obj as TrackEvent);

    public override int GetHashCode() =>
        ((Data?.GetHashCode() ?? 0) * 397 ^ EventName.GetHashCode()) * 397 ^ EventVersion.GetHashCode();
}

/// <summary>What the service had against one record.</summary>
public sealed record TrackEventError(int ErrorCode, string ErrorMsg, bool EventHasBeenLogged)
{
    public static readonly TrackEventError UnknownTrackEventError = new(-1, "unknown error", false);
}

public sealed class TrackEventEventArgs(TrackEventBase? trackEvent) : EventArgs
{
    public TrackEventBase? TrackEvent { get; } = Given.All((trackEvent, "trackEvent")) ? trackEvent : null;
}
