namespace Pictaro.App;

public static partial class Utils
{
    public static float EaseIn(float t) => t * t * t;

    public static float EaseOut(float t) => 1 - EaseIn(1 - t);

    /// <summary>Above the lower bound, up to and including the upper one.</summary>
    public static bool InRange(float test, float min, float max) => test > min && test <= max;

    /// <summary>1 when either is below 2.</summary>
    public static int GCD(int a, int b) => Math.Min(a, b) < 2 ? 1 : (int)BigInteger.GreatestCommonDivisor(a, b);

    /// <summary>Against the clock.</summary>
    public static Vector2 Rotate(Vector2 v, float degrees) =>
        Vector2.Transform(v, Matrix3x2.CreateRotation(float.DegreesToRadians(degrees)));
}
