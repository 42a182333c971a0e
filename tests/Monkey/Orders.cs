namespace Monkey;

enum OrderKind { Play, Jump, CutOff, Connect, Settle }

/// <summary>One line to a copy.</summary>
/// <param name="IsTroubled">A fault has been injected since things were last settled.</param>
sealed record Order(OrderKind Kind, int Seconds = 0, bool IsTroubled = false);

/// <summary>Its answer: what has happened since the last one.</summary>
sealed record Report(List<string> Steps, List<string> Faults, HashSet<string> Seen, int Turns, int Views)
{
    /// <summary>By the clock of the copy.</summary>
    public DateTime Time { get; init; }
}
