namespace Corvane.Tracking;

/// <summary>Tells of a new id for the run of the program, and what has caused it.</summary>
public abstract class CvTrackAppLoadId(string schema, bool analyticsTriggered) : CvTrackRunCount(schema)
{
    /// <summary>What analytics has caused stands where the reports look for it; everything else beside it.</summary>
    public string? Action
    {
        set
        {
            if (analyticsTriggered) Carrier.Realm = value;
            else Carrier.Sector = value;
        }
    }
}

public sealed class CvTrackColdAppLoadId(bool analyticsTriggered = false)
    : CvTrackAppLoadId("cold_app_load_id", analyticsTriggered)
{
    public long? ColdAppLoadId { set => Carrier.Value = value; }
}

public sealed class CvTrackColdAppLoadCounter() : CvTrackRunCount("cold_app_load_counter")
{
    public long? ColdAppLoadCounter { set => Carrier.Value = value; }
}

public sealed class CvTrackWarmAppLoadId(bool analyticsTriggered = false)
    : CvTrackAppLoadId("warm_app_load_id", analyticsTriggered)
{
    public long? WarmAppLoadId { set => Carrier.Value = value; }
}

public sealed class CvTrackWarmAppLoadCounter() : CvTrackRunCount("warm_app_load_counter")
{
    public long? WarmAppLoadCounter { set => Carrier.Value = value; }
}

public sealed class CvTrackServerLoadId() : CvTrackRunCount("server_load_id")
{
    public long? ServerLoadId { set => Carrier.Value = value; }
}
