namespace Vaelo;

/// <summary>A loudness that moves to its goal sample by sample, for a jump is heard as a click.</summary>
struct Glide(float start)
{
    float now = start, goal = start, step;

    public readonly bool IsSilent => now == 0 && goal == 0;

    public void To(float loudness, float seconds)
    {
        goal = loudness;
        step = Math.Abs(goal - now) / Math.Max(1, seconds * AudioClip.Rate);
    }

    public float Next() => now = now < goal ? Math.Min(now + step, goal) : Math.Max(now - step, goal);
}
