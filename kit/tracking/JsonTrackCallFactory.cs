/*
 * Makes JsonTrackCall objects, either by wrapping a JSON source text or from members that are
 * already a JsonFragment.
 */
namespace Corvane.Tracking;

/// <summary>Makes calls that keep their members as JSON.</summary>
public sealed class JsonTrackCallFactory : TrackCallFactoryBase
{
    public override TrackCallBase FromString(string source, string type, TrackCallTag tag) =>
        new JsonTrackCall(new(source), type, tag);

    /// <summary>
    /// Takes over a given batch uuid and index, the pair by which TrackAnswer finds a record's
    /// result.
    /// </summary>
    public override TrackCallBase FromString(string source, string type, string batchUuid, int batchIndex,
        TrackCallTag tag) =>
        new JsonTrackCall(new(source), type, batchUuid, batchIndex, tag);

    protected override TrackCallBase FromMembers(JsonFragment members, string type) =>
        new JsonTrackCall(members, type, TrackCallTag.None);
}
