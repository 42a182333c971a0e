namespace Vaelo;

/// <summary>
/// Tells whether the display sets the pace of a movement. Drivers can be told not to wait for it, and a display that
/// does make pictures wait takes the first ones at once.
/// </summary>
sealed class DisplayPace
{
    const int MostAtOnce = 5;

    /// <summary>Nanoseconds. At 75 Hz a picture comes every 13 milliseconds.</summary>
    const ulong Soonest = 10_000_000;

    int early;

    /// <summary>To be asked after each picture, with the nanoseconds since the one before.</summary>
    public bool Sets(ulong sinceLast)
    {
        if (early <= MostAtOnce) early = sinceLast < Soonest ? early + 1 : 0;
        return early <= MostAtOnce;
    }

    /// <summary>Nothing moves any more. The next movement may be shown by another display.</summary>
    public void Rest() => early = 0;
}
