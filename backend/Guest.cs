namespace Pictaro.Backend;

/// <summary>
/// What one player at another computer has taken of late. Until he has said who he is, each connection is somebody.
/// </summary>
/// <param name="work">What those have in common: otherwise a new connection would have had nothing yet.</param>
sealed class Guest(long player, Stock? work = null)
{
    /// <summary>0 while nobody knows him.</summary>
    public long Player => player;

    /// <summary>A game that starts asks a hundred things at once.</summary>
    public Stock Calls { get; } = new(most: 300, aSecond: 30);

    /// <summary>Seconds for which the server has worked for him: below 0, and soon forgotten.</summary>
    public Stock Work { get; } = work ?? new(most: 0, aSecond: 0.05);

    /// <summary>Bytes that he may leave here when others have taken all that there was for their computer.</summary>
    public Stock Disk { get; } = new(most: 256 << 10, aSecond: 3);

    public bool IsAsNew => Calls.IsFull && Work.IsFull && Disk.IsFull;
}
