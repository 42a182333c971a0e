namespace Corvane.Ui;

/// <summary>
/// Everything that stands out of the ground: a rounded face over a thick lower edge, with a line of light and a shadow.
/// </summary>
public sealed class Block : StyledGraphic, IGround
{
    Tone tone = Tone.White;
    float edge = Theme.MediumEdge;
    float radius = Theme.BlockRadius;
    float sink;
    float highlight;
    bool shadow = true;
    bool light = true;
    bool disabled;
    bool lifted;
    Corners corners = Corners.All;

    public Tone Tone { get => tone; set => Set(ref tone, value); }

    /// <summary>The height of the edge at rest. It is a part of the block's height.</summary>
    public float Edge { get => edge; set => Set(ref edge, value); }

    public float Radius { get => radius; set => Set(ref radius, value); }

    /// <summary>Things that lie flat cast none.</summary>
    public bool Shadow { get => shadow; set => Set(ref shadow, value); }

    /// <summary>The line along the upper edge; bars and notices have none.</summary>
    public bool HasLight { get => light; set => Set(ref light, value); }

    /// <summary>Bars that touch the rim of the screen are round on one side only.</summary>
    public Corners Corners { get => corners; set => Set(ref corners, value); }

    /// <summary>In the air, as while it is dragged: the shadow lies further away.</summary>
    public bool IsLifted { get => lifted; set => Set(ref lifted, value); }

    /// <summary>How far the block is pressed, from 0 to 1; a little less than 0 while it springs back.</summary>
    public float Sink { get => sink; set => Set(ref sink, value); }

    /// <summary>How far the face has taken the colour that it has under the pointer, from 0 to 1.</summary>
    public float Highlight { get => highlight; set => Set(ref highlight, value); }

    public bool IsDisabled { get => disabled; set => Set(ref disabled, value); }

    /// <summary>What carries the things on the block, if there are any.</summary>
    public Face? Face { get; internal set; }

    public override SceneObject Inside => Face?.Object ?? Object;

    /// <summary>How far the top has gone down: what the edge has lost.</summary>
    public float Drop => disabled ? 0 : MathF.Max(0, edge - Theme.PressedEdge) * sink;

    /// <summary>The edge as it is now.</summary>
    public float VisibleEdge => disabled ? MathF.Min(edge, Theme.DisabledEdge) : edge - Drop;

    Color? IGround.InkFor(bool soft)
    {
        var shown = disabled ? Tone.Disabled : tone;
        return soft ? shown.SoftText : shown.Text;
    }

    protected override void Paint(Painter p)
    {
        var colors = disabled ? Tone.Disabled : tone;
        var rect = new Rect(0, Drop, p.Rect.Width, p.Rect.Height - Drop);
        var raised = !disabled && sink < 0.5f;
        if (lifted)
            p.Shadow(rect.Move(0, Theme.DragShadowDrop), radius, Theme.DragShadowSigma,
                Theme.Ink.WithAlpha(Theme.DragShadowStrength));
        else if (shadow && raised)
            p.Shadow(rect.Move(0, Theme.ShadowDrop), radius, Theme.ShadowSigma,
                Theme.Ink.WithAlpha(Theme.ShadowStrength));
        var top = disabled ? colors.Face : Highlighted(colors.Face);
        var strength = raised && light ? colors.Light : 0;
        if (corners == Corners.All)
        {
            p.Block(rect, radius, VisibleEdge, top, colors.Edge, strength, Theme.LightLine);
            return;
        }
        Part(p, rect, colors.Edge);
        rect = rect with { Height = rect.Height - VisibleEdge };
        if (strength > 0)
        {
            Part(p, rect, Color.Lerp(top, Color.White, strength));
            rect = new(rect.X, rect.Y + Theme.LightLine, rect.Width, rect.Height - Theme.LightLine);
        }
        Part(p, rect, top);
    }

    protected override void Altered() => Face?.Refresh();

    /// <summary>White cannot get lighter, so it gets darker.</summary>
    Color Highlighted(Color face) => tone == Tone.White || tone == Tone.Pale
        ? Color.Lerp(face, Theme.Well, 0.25f * highlight)
        : Color.Lerp(face, Theme.White, 0.10f * highlight);

    void Part(Painter p, Rect rect, Color color)
    {
        var upper = new SKPoint(corners.HasFlag(Corners.Upper) ? radius : 0,
            corners.HasFlag(Corners.Upper) ? radius : 0);
        var lower = new SKPoint(corners.HasFlag(Corners.Lower) ? radius : 0,
            corners.HasFlag(Corners.Lower) ? radius : 0);
        using var shape = new SKRoundRect();
        shape.SetRectRadii(rect, [upper, upper, lower, lower]);
        using var paint = new SKPaint { IsAntialias = true, ColorF = color };
        p.Canvas.DrawRoundRect(shape, paint);
    }
}

[Flags]
public enum Corners { None, Upper, Lower, All }
