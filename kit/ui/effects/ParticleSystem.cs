namespace Corvane.Ui;

/// <summary>
/// One of many small things that fly. Places are canvas units from the middle of the system, y upwards.
/// </summary>
public struct Particle
{
    public Vector2 Position;
    public Vector2 Velocity;
    public float Size;

    /// <summary>Degrees, clockwise.</summary>
    public float Rotation;
    public float Spin;
    public Color Color;
    public float StartLifetime;
    public float RemainingLifetime;
}

/// <summary>How a sheet of pictures is played over the life of a particle.</summary>
public sealed record SheetAnimation(int TilesAcross, int TilesDown)
{
    /// <summary>Plays one row alone; -1 plays the whole sheet.</summary>
    public int Row { get; init; } = -1;
    public int Cycles { get; init; } = 1;

    /// <summary>
    /// The part of the sheet over the part of the life that has passed. Without a curve both are the same.
    /// </summary>
    public Curve? FrameOverTime { get; init; }

    /// <summary>Counts without a curve, when above 0: the part of the sheet at the end of the life.</summary>
    public float FrameConstant { get; init; }

    public int FrameAt(in Particle particle)
    {
        var life = 1 - particle.RemainingLifetime / particle.StartLifetime;
        var progress = (FrameOverTime?.At(life) ?? (FrameConstant > 0 ? FrameConstant - 1 + life : life)) * Cycles;
        progress -= MathF.Floor(progress);
        var frame = Row < 0
            ? (int)(progress * TilesAcross * TilesDown)
            : (int)(progress * TilesAcross) + Row * TilesAcross;
        return frame % (TilesAcross * TilesDown);
    }
}

/// <summary>Moves particles until their lives are over. It rests when there are none.</summary>
public sealed class ParticleSystem : Component
{
    readonly List<Particle> particles = [];

    /// <summary>Canvas units a second, every second.</summary>
    public Vector2 Gravity { get; set; }

    /// <summary>The part of its speed that a particle loses in a second.</summary>
    public float Drag { get; set; }

    /// <summary>Places are those of the canvas, so that the particles stay behind when the system moves.</summary>
    public bool IsInWorldSpace { get; set; }
    public int MaxParticles { get; set; } = 1000;
    public SheetAnimation? Sheet { get; set; }

    public ReadOnlySpan<Particle> Particles => System.Runtime.InteropServices.CollectionsMarshal.AsSpan(particles);

    public void Emit(Particle particle)
    {
        if (particles.Count < MaxParticles) particles.Add(particle);
    }

    /// <summary>Moves everything on by a time.</summary>
    public void Simulate(float seconds)
    {
        var slower = MathF.Pow(1 - Math.Clamp(Drag, 0, 0.999f), seconds);
        foreach (ref var particle in System.Runtime.InteropServices.CollectionsMarshal.AsSpan(particles))
        {
            particle.Velocity = particle.Velocity * slower + Gravity * seconds;
            particle.Position += particle.Velocity * seconds;
            particle.Rotation += particle.Spin * seconds;
            particle.RemainingLifetime -= seconds;
        }
        particles.RemoveAll(static p => p.RemainingLifetime <= 0);
    }
}
