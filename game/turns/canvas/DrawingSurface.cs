namespace Pictaro.Turns;

/// <summary>The paper: a picture of the size of its box, and the ink on it.</summary>
public sealed class DrawingSurface : TargetGraphic
{
    Ink ink = null!;
    StrokeTip tip = null!;

    public static DrawingSurface Build(INode parent)
    {
        var surface = new SceneObject("DrawingSurface", parent.Inside).Fill().Add<DrawingSurface>();
        surface.BlocksPointer = false;
        surface.Object.Add<Clip>();
        surface.tip = new SceneObject("StrokeTip", surface.Object).Fill().Add<StrokeTip>();
        surface.tip.BlocksPointer = false;
        return surface;
    }

    /// <summary>Lays a new white sheet.</summary>
    public void Setup()
    {
        Target?.Dispose();
        Target = new((int)Box.Width, (int)Box.Height);
        ink = new(Target);
        ClearDrawing();
    }

    public void ClearDrawing()
    {
        Target!.Fill(Color.White);
        tip.Hide();
    }

    /// <summary>Begins a stroke with a dot.</summary>
    public void DrawPoint(Vector2 position, DrawingTool tool)
    {
        ink.Begin(tool.Size, tool.Color);
        ink.Draw([position]);
    }

    /// <summary>Goes on with the stroke.</summary>
    public void DrawLine(ReadOnlySpan<Vector2> positions) => ink.Draw(positions);

    /// <summary>A whole stroke through places that have not been smoothed yet.</summary>
    public void DrawLineV2(IReadOnlyList<Vector2> positions, DrawingTool tool)
    {
        ink.Begin(tool.Size, tool.Color);
        ink.Draw([.. positions.Count > 1 ? DrawingPoints.GetInterpolatedPositions(positions) : positions]);
    }

    /// <summary>
    /// Bridges what lies between the ink and the pen. It is only shown, until the line itself gets there.
    /// </summary>
    public void ShowTip(List<Vector2> way, DrawingTool tool) => tip.Show(way, tool);

    public void HideTip() => tip.Hide();

    /// <summary>The picture as it is now. Whoever takes it disposes of it.</summary>
    public RenderTarget GetCurrentRenderTextureCopy()
    {
        var copy = new RenderTarget(Target!.Width, Target.Height);
        Target.CopyTo(copy);
        return copy;
    }

    /// <summary>The same as an image, which any thread may read.</summary>
    public SKImage GetRenderTexture() => Target!.Snapshot();

    /// <summary>Brings back an earlier picture.</summary>
    public void ApplyHistory(DrawingHistoryStep step)
    {
        step.CopyTo(Target!);
        tip.Hide();
    }

    protected override void Destroyed()
    {
        Target?.Dispose();
        // Four megabytes, which a popup that was opened from here would keep until it is opened again.
        ink = null!;
        base.Destroyed();
    }
}

/// <summary>The newest bit of a line, which still follows the pen.</summary>
sealed class StrokeTip : Graphic
{
    List<Vector2> way = [];
    float width;

    public void Show(List<Vector2> way, DrawingTool tool)
    {
        (this.way, width, Color) = (way, tool.Size, tool.Color);
        Changed();
    }

    public void Hide()
    {
        if (width == 0) return;
        width = 0;
        Changed();
    }

    protected override void Paint(Painter p)
    {
        if (width <= 0) return;
        using var path = new SKPathBuilder();
        path.MoveTo(way[0].X, way[0].Y);
        foreach (var place in way) path.LineTo(place.X, place.Y);
        p.Line(path, width, Color);
    }
}
