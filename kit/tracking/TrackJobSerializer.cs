/*
 * Turns a queued record into one line of text and back. Serialize picks the form by whether the
 * record carries a call; Deserialize gets the line already cut into its JSON and the tail, and
 * picks the reader by the tail. Calls are rebuilt by the call factory, events by the TrackEvent
 * constructor. Batch uuid and index travel along in both forms, so a record read back keeps the
 * identity under which it may have been sent before.
 */
namespace Corvane.Tracking;

/// <summary>
/// A record as a line of the queue on disk. What follows the last comma names the form: "type|v1" for calls, "|v2" for
/// events.
/// </summary>
public sealed class TrackJobSerializer(TrackCallFactoryBase trackCallFactory) : IJobSerializer<TrackEventBase?>
{
    const string NoObject = "Json.Deserialize({0}/data) is Dictionary<string, object>";

    readonly TrackCallFactoryBase calls = Given.All((trackCallFactory, "trackCallFactory")) ? trackCallFactory : null!;

    public string? Serialize(TrackEventBase? job)
    {
        if (!Preconditions.NotNull(job, "job") || job is null) return null;
        var line = new JsonFragment();
        line.ObjectBegin();
        if (job.TrackCall is { } call)
        {
            // The call's text goes in as a string member, and its type into the tail, because the
            // factory needs the type to read the text.
            line.Put("trackCall", call.SerializeData());
            PutBatch(line, call.BatchUuid, call.BatchIndex);
            // Left out when there is none; ReadCall takes a missing tag as 0.
            if (call.Tag != TrackCallTag.None) line.Put("tag", (int)call.Tag);
            line.ObjectEnd();
            return $"{line},{call.TrackType}|v1";
        }
        line.Put("eventName", job.EventName);
        line.Put("eventVersion", job.EventVersion);
        line.Put("isHPEvent", job.HighPriority);
        line.Put("trackEvent", job.SerializeData());
        PutBatch(line, job.BatchUuid, job.BatchIndex);
        line.ObjectEnd();
        return $"{line},|v2";
    }

    /// <summary>Nothing, and a line in the log, for a line of another form.</summary>
    public TrackEventBase? Deserialize(string data, string additional)
    {
        // The single & runs both checks, so two missing arguments are both reported.
        if (!(Preconditions.NotNull(data, "data") & (bool)Preconditions.NotNull(additional, "additional"))) return null;
        // "install" alone means that the data is the call's text itself, without a wrapping
        // object. "install|v1" and "|v2" split into two parts, the first of them empty for events.
        // "a|b|c" has three and is refused with that count.
        return additional.Split('|') switch
        {
            [var type] => Wrap(calls.FromString(data, type, TrackCallTag.None)),
            [var type, "v1"] =>
                Json.Deserialize(data) is JsonObject members ? ReadCall(members, type) : Refuse(NoObject, "v1"),
            [_, "v2"] => Json.Deserialize(data) is JsonObject members ? ReadEvent(members) : Refuse(NoObject, "v2"),
            [_, var version] => Refuse("unknown version: {0}", version),
            var parts => Refuse("invalid additional attributes count; expected = 1 or 2, actual = {0}", parts.Length),
        };
    }

    /// <summary>
    /// The condition is false on purpose: the check is used to report the message. The result is
    /// null, so the switch can return it directly.
    /// </summary>
    static TrackEvent? Refuse(string message, object detail)
    {
        Preconditions.True(false, message, detail);
        return null;
    }

    TrackEvent? ReadCall(JsonObject members, string type)
    {
        var text = members.GetString("trackCall", "")!;
        var tag = (TrackCallTag)members.GetInt("tag", 0);
        return Wrap(TryGetBatch(members, out var uuid, out var index)
            ? calls.FromString(text, type, uuid, index, tag) : calls.FromString(text, type, tag));
    }

    /// <summary>A call that is not valid has said why already.</summary>
    static TrackEvent? Wrap(TrackCallBase call) => call.IsValid ? new(call) : null;

    /// <summary>
    /// SerializeData leaves out the outer braces and the constructor wants them, so they are put
    /// back: "a":1 becomes {"a":1}. A missing name or version gives a record with IsValid false,
    /// not null.
    /// </summary>
    static TrackEvent ReadEvent(JsonObject members)
    {
        var record = new TrackEvent(members.GetString("eventName", ""), members.GetString("eventVersion", ""),
            "{" + members.GetString("trackEvent", "") + "}", members.GetBool("isHPEvent", false));
        if (TryGetBatch(members, out var uuid, out var index)) record.BatchUuidAndIndex(uuid, index);
        return record;
    }

    /// <summary>
    /// An empty uuid means that the record has not been stamped; then neither member is written.
    /// </summary>
    static void PutBatch(JsonFragment line, string uuid, int index)
    {
        if (uuid.Length == 0) return;
        line.Put("bUuid", uuid);
        line.Put("bIndex", index);
    }

    /// <summary>
    /// Both members must be there for the identity to count. Index 0 is a valid first place; a
    /// missing index reads as -1 and fails.
    /// </summary>
    static bool TryGetBatch(JsonObject members, out string uuid, out int index)
    {
        uuid = members.GetString("bUuid", "")!;
        index = members.GetInt("bIndex", -1);
        return uuid.Length > 0 && index >= 0;
    }
}
