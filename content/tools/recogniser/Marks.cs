/*
 * Makes up marks for the decoy labels by lot, as strokes in units of their own that the callers
 * place and scale. Make picks the shape by label, and the helpers below it each return one stroke.
 * Luck holds the random draws that are used here, in Clutter, in Lessons and in Exam.
 */
namespace Pictaro.Content.Recogniser;

/// <summary>
/// What a player draws who only tries his luck. People's decoys are too few and too neat to cover that.
/// </summary>
static class Marks
{
    /// <summary>
    /// Any label without an arm of its own becomes a scribble, either jagged or looping, so an
    /// unknown label does not fail.
    /// </summary>
    public static Strokes Make(string decoy, Random random) => decoy switch
    {
        "line" => [.. Enumerable.Range(0, random.Next(1, 4)).Select(_ => Places(2, random))],
        "circle" => [Ring(40, random.Between(0.92f, 1.15f), random)],
        "triangle" => [Ring(3, 1, random)],
        "square" => [Square(random)],
        "zigzag" => [Zigzag(random)],
        _ => [random.Chance(0.5) ? Places(random.Next(5, 24), random) : Loops(random)],
    };

    static Vector2[] Places(int count, Random random) =>
        [.. Enumerable.Range(0, count).Select(_ => new Vector2(random.NextSingle(), random.NextSingle()))];

    /// <summary>
    /// Joins corners + 1 places on an ellipse. With 1 turn the last falls on the first and the ring
    /// is closed; 0.92 leaves a gap and 1.15 runs on over the beginning.
    /// </summary>
    static Vector2[] Ring(int corners, float turns, Random random)
    {
        var start = random.Between(0, MathF.Tau);
        var size = new Vector2(random.Between(0.7f, 1), random.Between(0.7f, 1));
        return [.. Enumerable.Range(0, corners + 1).Select(i =>
            size * Towards(start + MathF.Tau * turns * i / corners))];
    }

    static Vector2[] Square(Random random)
    {
        var (width, height) = (random.Between(0.65f, 1), random.Between(0.65f, 1));
        return [new(0, 0), new(width, 0), new(width, height), new(0, height), new(0, 0)];
    }

    static Vector2[] Zigzag(Random random)
    {
        var (corners, height) = (random.Next(5, 14), random.Between(0.15f, 1));
        var turn = Matrix3x2.CreateRotation(random.Chance(0.6) ? 0 : random.Between(0, MathF.PI));
        // Even corners lie at 0 and odd ones at 0.8 to 1 of the height, so the teeth differ in
        // length.
        Vector2 Corner(int i) => new((float)i / corners, i % 2 * height * random.Between(0.8f, 1));
        return [.. Enumerable.Range(0, corners).Select(i => Vector2.Transform(Corner(i), turn))];
    }

    /// <summary>
    /// A walk in steps of length 1 that starts at the origin.
    /// </summary>
    static Vector2[] Loops(Random random)
    {
        var way = new Vector2[random.Next(40, 200)];
        var (heading, bend) = (random.Between(0, MathF.Tau), 0f);
        for (var i = 1; i < way.Length; i++)
        {
            // The bend changes little by little, which gives curves and not corners, and the limit
            // of 0.6 radians keeps the loops from shrinking to a point.
            bend = Math.Clamp(bend + random.Between(-0.2f, 0.2f), -0.6f, 0.6f);
            // The factor draws the walk back to the origin: at a distance of 50 it takes away as
            // much as a step can add, so the scribble stays within that.
            way[i] = way[i - 1] * 0.98f + Towards(heading += bend);
        }
        return way;
    }

    static Vector2 Towards(float angle) => new(MathF.Cos(angle), MathF.Sin(angle));
}

static class Luck
{
    public static float Between(this Random random, float least, float most) =>
        least + (most - least) * random.NextSingle();

    public static bool Chance(this Random random, double share) => random.NextDouble() < share;

    /// <summary>
    /// The array must not be empty, or the index is out of range.
    /// </summary>
    public static T OneOf<T>(this Random random, T[] all) => all[random.Next(all.Length)];
}
