namespace Monkey;

enum OrderKind { Play, Part, Linger, Rest, Jump, Wake, CutOff, Connect, Settle, Compare }

/// <summary>One line to a copy.</summary>
sealed record Order(OrderKind Kind, int Seconds = 0)
{
    /// <summary>All three; 0 for whoever has no account yet.</summary>
    public long[] Players { get; init; } = [];

    /// <summary>A fault has been injected since things were last settled.</summary>
    public bool IsTroubled { get; init; }

    /// <summary>Answers get lost.</summary>
    public bool IsLineBad { get; init; }

    /// <summary>All players act on each other at once.</summary>
    public bool IsQuarrel { get; init; }
}

/// <summary>Its answer: what has happened since the last one.</summary>
sealed record Report(List<string> Steps, List<string> Faults, HashSet<string> Seen, int Turns, int Views)
{
    /// <summary>By the clock of the copy.</summary>
    public DateTime Time { get; init; }

    public long Player { get; init; }

    /// <summary>What he and one of the others both have to know, in the same words.</summary>
    public string[] Shared { get; init; } = [];
}
