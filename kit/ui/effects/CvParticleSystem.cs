namespace Corvane.Ui;

/// <summary>
/// Draws the particles of the system on its object among everything else of the interface, so that they are sorted and
/// cut like it.
/// </summary>
public sealed class CvParticleSystem : StyledGraphic
{
    ParticleSystem? system;
    Sprite? sprite;
    bool isAdditive = true;

    /// <summary>One picture or a sheet of them; plain squares without one.</summary>
    public Sprite? Sprite { get => sprite; set => Set(ref sprite, value); }

    /// <summary>Makes what lies behind brighter, as light does.</summary>
    public bool IsAdditive { get => isAdditive; set => Set(ref isAdditive, value); }

    /// <summary>False when there is no system to draw.</summary>
    public bool Initialize() => (system = system.Alive() ?? Object.Get<ParticleSystem>()) != null;

    protected override void Created()
    {
        BlocksPointer = false;
        if (!Initialize()) Enabled = false;
    }

    protected override void Update()
    {
        if (system.Alive() is not { } moving || moving.Particles.IsEmpty) return;
        moving.Simulate(Engine.RealDeltaTime);
        Changed();
    }

    protected override void Paint(Painter p)
    {
        if (system.Alive() is not { } shown) return;
        foreach (ref readonly var particle in shown.Particles)
        {
            using var turned = new SKAutoCanvasRestore(p.Canvas);
            var at = shown.IsInWorldSpace
                ? Box.ToLocal(CanvasRoot.ToScreen(particle.Position)) - Box.Rect.Center
                : particle.Position;
            p.Canvas.Translate(p.Rect.Center.X + at.X, p.Rect.Center.Y - at.Y);
            p.Canvas.RotateDegrees(particle.Rotation);
            Draw(p, particle, shown.Sheet);
        }
    }

    void Draw(Painter p, in Particle particle, SheetAnimation? sheet)
    {
        var to = new Rect(-particle.Size / 2, -particle.Size / 2, particle.Size, particle.Size);
        using var paint = Sprite.Tinted(particle.Color * Color);
        if (isAdditive) paint.BlendMode = SKBlendMode.Plus;
        var (across, down) = sheet == null ? (1, 1) : (sheet.TilesAcross, sheet.TilesDown);
        if (sprite?.Image(particle.Size * across * p.Scale, particle.Size * down * p.Scale) is not { } image)
        {
            (paint.ColorFilter, paint.ColorF) = (null, particle.Color * Color);
            p.Canvas.DrawRect(to, paint);
            return;
        }
        var frame = sheet?.FrameAt(particle) ?? 0;
        var (width, height) = ((float)image.Width / across, (float)image.Height / down);
        // The first row of a sheet is its lowest.
        var from = SKRect.Create(frame % across * width, (down - 1 - frame / across) * height, width, height);
        p.Canvas.DrawImage(image, from, to, new SKSamplingOptions(SKFilterMode.Linear), paint);
    }
}
