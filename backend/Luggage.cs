namespace Pictaro.Backend;

/// <summary>
/// What lies in the memory for the calls of one computer, while it sends them and takes their answers. When it is too
/// much, a call of the guest is cut off who has kept most there for longest.
/// </summary>
sealed class Luggage
{
    const long Most = 64 << 20;

    readonly List<Piece> pieces = [];

    public void Add(Piece piece, long size)
    {
        var dropped = new List<Piece>();
        lock (pieces)
        {
            if (!pieces.Contains(piece))
                pieces.Add(piece);
            piece.Size = size;
            while (pieces.Sum(one => one.Size) > Most)
            {
                var heaviest = pieces.GroupBy(one => one.Guest).MaxBy(own => own.Sum(one => one.Weight))!;
                dropped.Add(heaviest.MaxBy(one => one.Weight)!);
                pieces.Remove(dropped[^1]);
            }
        }
        dropped.ForEach(one => one.Drop());
    }

    public void Remove(Piece piece)
    {
        lock (pieces)
            pieces.Remove(piece);
    }

    /// <param name="drop">Ends the call.</param>
    public sealed class Piece(Guest guest, Action drop)
    {
        readonly long since = Environment.TickCount64;

        public Guest Guest => guest;

        /// <summary>Bytes.</summary>
        public long Size { get; set; }

        public long Weight => Size * (Environment.TickCount64 - since + 1);

        public void Drop() => drop();
    }
}
