namespace Vaelo;

/// <summary>Draws the scene: parents before children, siblings in their order, lifted objects last.</summary>
public static class TreePainter
{
    static readonly List<Lifted> lifted = [];
    static readonly SKPaint fade = new();

    /// <summary>Draws the whole tree, with the canvas's top left corner where the canvas has its origin now.</summary>
    public static void Paint(SKCanvas canvas, float scale)
    {
        canvas.Save();
        var start = canvas.TotalMatrix.ToNumerics();
        var pass = new Pass
        {
            Canvas = canvas,
            Scale = scale,
            ToPixels = new Matrix3x2(scale, 0, 0, -scale, CanvasRoot.Width / 2 * scale, CanvasRoot.Height / 2 * scale) * start,
        };
        var visible = CanvasRoot.Rect.Transform(pass.ToPixels);
        foreach (var root in Scene.Current.RootArray) Paint(pass, root, visible, 1);
        for (var next = Lifted.Next(lifted); next is { } one; next = Lifted.Next(lifted))
        {
            var layer = BeginFade(canvas, one.Alpha);
            Paint(pass, one.Object, visible, 1, true);
            if (layer) canvas.Restore();
        }
        canvas.Restore();
        BakedPicture.EndPainting();
    }

    static void Paint(in Pass pass, SceneObject o, Rect visible, float alpha, bool isLifted = false)
    {
        if (!o.Active) return;
        var box = o.Box;
        var visuals = box.Visuals;
        if (!isLifted && visuals.Order > 0)
        {
            lifted.Add(new(o, visuals.Order, alpha));
            return;
        }
        var own = visuals.Group?.Alpha ?? 1;
        if (own <= 0) return;
        var layer = BeginFade(pass.Canvas, own);

        var graphics = visuals.Graphics;
        var clip = visuals.Clip;
        if (graphics.Length > 0 || clip != null)
        {
            var rect = box.Rect;
            var toPixels = new Matrix3x2(1, 0, 0, -1, rect.X, rect.YMax) * box.ToWorldMatrix * pass.ToPixels;
            foreach (var graphic in graphics)
                if (graphic.Enabled)
                    graphic.Draw(pass.Canvas, toPixels, visible, pass.Scale);
            if (clip != null)
            {
                pass.Canvas.Save();
                visible = Cut(pass.Canvas, clip, rect, toPixels, visible);
            }
        }
        if (visible is { Width: > 0, Height: > 0 })
            foreach (var child in o.ChildArray)
                Paint(pass, child, visible, alpha * own);
        if (clip != null) pass.Canvas.Restore();
        if (layer) pass.Canvas.Restore();
    }

    static Rect Cut(SKCanvas canvas, Clip clip, Rect rect, in Matrix3x2 toPixels, Rect visible)
    {
        var whole = new Rect(0, 0, Math.Max(0, rect.Width), Math.Max(0, rect.Height));
        canvas.SetMatrix(toPixels.ToSkia());
        if (clip.Radius > 0)
        {
            using var round = new SKRoundRect(whole, clip.Radius);
            canvas.ClipRoundRect(round, antialias: true);
        }
        else
        {
            // An upright edge needs no smoothing, and without it the graphics card cuts for nothing.
            canvas.ClipRect(whole, antialias: toPixels.M12 != 0);
        }
        return whole.Transform(toPixels).Intersect(visible);
    }

    static bool BeginFade(SKCanvas canvas, float alpha)
    {
        if (alpha >= 1) return false;
        fade.ColorF = new SKColorF(1, 1, 1, alpha);
        canvas.SaveLayer(fade);
        return true;
    }

    readonly struct Pass
    {
        public required SKCanvas Canvas { get; init; }
        public required Matrix3x2 ToPixels { get; init; }
        public required float Scale { get; init; }
    }
}

/// <summary>An object that waits for its turn above the rest, with what its parents leave of its opacity.</summary>
readonly record struct Lifted(SceneObject Object, int Order, float Alpha)
{
    /// <summary>Takes out the first of the lowest order. Drawing it may add more.</summary>
    public static Lifted? Next(List<Lifted> waiting)
    {
        if (waiting.Count == 0) return null;
        var lowest = 0;
        for (var i = 1; i < waiting.Count; i++)
            if (waiting[i].Order < waiting[lowest].Order)
                lowest = i;
        var next = waiting[lowest];
        waiting.RemoveAt(lowest);
        return next;
    }
}
