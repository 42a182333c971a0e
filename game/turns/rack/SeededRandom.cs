namespace Pictaro.Turns;

/// <summary>
/// Knuth's subtractive generator. Shuffles are stored by their seed and repeated on another machine, perhaps years
/// later, so the numbers may never depend on what the platform takes for random.
/// </summary>
public sealed class SeededRandom
{
    const int Modulus = int.MaxValue, SeedBase = 161803398;

    readonly int[] table = new int[56];
    int next, other = 21;

    public SeededRandom(int seed)
    {
        var value = SeedBase - (seed == int.MinValue ? int.MaxValue : Math.Abs(seed));
        table[55] = value;
        for (int i = 1, following = 1; i < 55; i++)
        {
            var at = 21 * i % 55;
            table[at] = following;
            following = Wrapped(value - following);
            value = table[at];
        }
        for (var round = 0; round < 4; round++)
            for (var i = 1; i < 56; i++)
                table[i] = Wrapped(table[i] - table[1 + (i + 30) % 55]);
    }

    /// <summary>From 0 up to the count, without it.</summary>
    public int Next(int count)
    {
        next = next % 55 + 1;
        other = other % 55 + 1;
        var value = table[next] - table[other];
        if (value == Modulus) value--;
        table[next] = Wrapped(value);
        return (int)(table[next] * (1.0 / Modulus) * count);
    }

    static int Wrapped(int value) => value < 0 ? value + Modulus : value;
}
