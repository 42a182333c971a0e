namespace Pictaro.Records;

/// <summary>What one player last drew in a game.</summary>
public sealed class DrawingBlob(Pid owner, string drawingKey, bool create)
    : SharedBlob<DrawingBlobData>(owner, drawingKey, create, new(owner.Value, drawingKey), "drawingBlob", "drawingKey")
{
    /// <summary>A copy to read from; empty when the record holds none.</summary>
    public ByteArray DrawingTrack => Track.Copy(Data.DrawingData);
}

public sealed class DrawingBlobData(long playerId, string drawingKey) : BaseBlobData
{
    public long Creator { get; set; } = playerId;
    public string DrawingKey { get; set; } = drawingKey;

    /// <summary>The recorded track; absent when the stored record holds none.</summary>
    public byte[]? DrawingData { get; set; } = [];

    public override string ToStringData() =>
        DrawingData == null ? "" : Track.Write(Creator, "DrawingKey", DrawingKey, "DrawingData", DrawingData);

    public override void MergeFrom(string text) => DrawingData = Track.Read(text);
    public void MergeFrom(byte[] data) => DrawingData = data;
}

/// <summary>How one player last guessed in a game.</summary>
public sealed class GuessBlob(Pid owner, string guessKey, bool create)
    : SharedBlob<GuessBlobData>(owner, guessKey, create, new(owner.Value, guessKey), "guessingBlob", "guessingKey")
{
    /// <summary>A copy to read from.</summary>
    public ByteArray GuessingTrack => Track.Copy(Data.GuessingData);
}

public sealed class GuessBlobData(long playerId, string guessingKey) : BaseBlobData
{
    public long Creator { get; set; } = playerId;
    public string GuessingKey { get; set; } = guessingKey;
    public byte[] GuessingData { get; set; } = [];

    public override string ToStringData() =>
        Track.Write(Creator, "GuessingKey", GuessingKey, "GuessingData", GuessingData);

    public override void MergeFrom(string text) => GuessingData = Track.Read(text) ?? GuessingData;
    public void MergeFrom(byte[] data) => GuessingData = data;
}

/// <summary>A recorded track is saved with its names around it, and read back alone.</summary>
static class Track
{
    public static string Write(
        long creator, string keyMember, string key, string trackMember, byte[] track) => RecordText.Write(new JsonObject
    {
        ["Creator"] = creator,
        [keyMember] = key,
        [trackMember] = Convert.ToBase64String(track),
    });

    public static byte[]? Read(string text) => text.Length == 0 ? null : Convert.FromBase64String(text);

    public static ByteArray Copy(ReadOnlySpan<byte> track)
    {
        var copy = new ByteArray(track.Length);
        copy.SetData(track);
        return copy;
    }
}
