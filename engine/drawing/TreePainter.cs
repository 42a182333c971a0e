namespace Vaelo;

/// <summary>Draws the scene: parents before children, siblings in their order, lifted objects last.</summary>
public static class TreePainter
{
    static readonly List<Lifted> lifted = [];
    static readonly SKPaint fade = new();

    /// <summary>Draws the whole tree, with the canvas's top left corner where the canvas has its origin now.</summary>
    public static void Paint(SKCanvas canvas, float scale)
    {
        BakedPicture.BeginPainting(canvas);
        canvas.Save();
        var start = canvas.TotalMatrix.ToNumerics();
        var pass = new Pass
        {
            Canvas = canvas,
            Scale = scale,
            ToPixels =
                new Matrix3x2(scale, 0, 0, -scale, CanvasRoot.Width / 2 * scale, CanvasRoot.Height / 2 * scale) * start,
            MayBake = true,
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
        SpareMemory.GiveBackWhenDue();
    }

    /// <summary>
    /// Draws an object with all below it in its own units, from its upper left corner, without its own fading. False
    /// when that is not all of it, because something in it belongs above the rest of the scene.
    /// </summary>
    internal static bool TryRecord(SceneObject o, SKCanvas canvas, float scale)
    {
        if (!Matrix3x2.Invert(FromCorner(o.Box) * o.Box.ToWorldMatrix, out var toCorner)) return false;
        var before = lifted.Count;
        Rect everything = new(-1e6f, -1e6f, 2e6f, 2e6f);
        PaintWhole(new() { Canvas = canvas, Scale = scale, ToPixels = toCorner, MayBake = false }, o, everything, 1);
        if (lifted.Count == before) return true;
        lifted.RemoveRange(before, lifted.Count - before);
        return false;
    }

    static void Paint(in Pass pass, SceneObject o, Rect visible, float alpha, bool isLifted = false)
    {
        if (!o.Active) return;
        var visuals = o.Box.Visuals;
        if (!isLifted && visuals.Order > 0)
        {
            lifted.Add(new(o, visuals.Order, alpha));
            return;
        }
        var own = visuals.Group?.Alpha ?? 1;
        if (own <= 0) return;
        if (pass.MayBake)
        {
            var toPixels = FromCorner(o.Box) * o.Box.ToWorldMatrix * pass.ToPixels;
            if (visuals.Still.Draw(pass.Canvas, toPixels, visible, pass.Scale, own)) return;
        }
        var layer = BeginFade(pass.Canvas, own);
        PaintWhole(pass, o, visible, alpha * own);
        if (layer) pass.Canvas.Restore();
    }

    static void PaintWhole(in Pass pass, SceneObject o, Rect visible, float alpha)
    {
        var box = o.Box;
        var graphics = box.Visuals.Graphics;
        var clip = box.Visuals.Clip;
        if (graphics.Length > 0 || clip != null)
        {
            var toPixels = FromCorner(box) * box.ToWorldMatrix * pass.ToPixels;
            foreach (var graphic in graphics)
                if (graphic.Enabled)
                    graphic.Draw(pass.Canvas, toPixels, visible, pass.Scale * Magnification(box), pass.MayBake);
            if (clip != null)
            {
                pass.Canvas.Save();
                visible = Cut(pass.Canvas, clip, box.Rect, toPixels, visible);
            }
        }
        if (visible is { Width: > 0, Height: > 0 })
            foreach (var child in o.ChildArray)
                Paint(pass, child, visible, alpha);
        if (clip != null) pass.Canvas.Restore();
    }

    /// <summary>
    /// What is shown enlarged needs more pixels. In whole steps, so that a bounce is not painted anew in every frame.
    /// </summary>
    static float Magnification(Box box) => Math.Max(1, MathF.Round(MathF.Abs(box.ToWorldMatrix.M11)));

    /// <summary>From units measured from the upper left corner, y downwards, to those of the box.</summary>
    static Matrix3x2 FromCorner(Box box) => new(1, 0, 0, -1, box.Rect.X, box.Rect.YMax);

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

        /// <summary>Whether what stays the same may be drawn as a finished image.</summary>
        public required bool MayBake { get; init; }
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
