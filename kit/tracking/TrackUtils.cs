namespace Corvane.Tracking;

/// <summary>The ids of the tracking.</summary>
public static class TrackUtils
{
    public static string NewUuid() => Guid.NewGuid().ToString();

    /// <summary>Programs of players have odd ids, those of servers even ones.</summary>
    public static long GenerateAppLoadId(bool generateForServer)
    {
        var id = BitConverter.ToInt64(Guid.NewGuid().ToByteArray(), 8);
        return generateForServer ? ComputeServerLoadId(id) : id | 1;
    }

    /// <summary>
    /// What a server calls the run of a player's program. The smallest number of all is avoided: it has no positive
    /// twin.
    /// </summary>
    public static long ComputeServerLoadId(long appLoadId) =>
        (appLoadId & ~1) is var id && id == long.MinValue ? id + 2 : id;
}
