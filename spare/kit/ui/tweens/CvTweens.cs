/*
 * Supplies the tweens for opacity, colour, position, size and scale. Each PlayTween does nothing
 * while its own tween is running; otherwise it reads the present value as the start and passes a
 * blending step to Play. Start and target are copied into locals, so a target property changed
 * during a run counts only from the next one.
 */
namespace Corvane.Ui;

/// <summary>Fades the canvas group of its object.</summary>
public sealed class CvTweenAlpha : CvTween
{
    CanvasGroup? group;

    public float Alpha { get; set; }

    public override void PlayTween()
    {
        if (IsPlaying) return;
        // A group found earlier is used again while it is alive; otherwise it is looked up, and
        // added if the object has none.
        group = group.Alive() ?? Object.Get<CanvasGroup>() ?? Object.Add<CanvasGroup>();
        var (from, to) = (group.Alpha, Alpha);
        Play(part => group.Alpha = float.Lerp(from, to, part));
    }

    /// <summary>Stops where it is, without completing.</summary>
    public void KillTween() => Kill();
}

/// <summary>What changes: the tint that lies over the graphic, or the graphic's own colour.</summary>
public enum ColorComponent { CanvasRenderer, Graphic }

public sealed class CvTweenColor : CvTween
{
    public Color Color { get; set; } = Theme.White;
    public ColorComponent ColorComponentType { get; set; }

    public override void PlayTween()
    {
        // An undefined component type ends here quietly, so the choice below is only between the
        // two named ones.
        if (IsPlaying || !Enum.IsDefined(ColorComponentType)) return;
        // Both kinds need the graphic, since the tint is reached through it as well; the type only
        // picks the message.
        if (Object.Get<Graphic>() is not { } graphic)
        {
            Log<CvTweenColor>.Error(ColorComponentType == ColorComponent.Graphic
                ? "Could not find an attached Graphic component"
                : "Could not find an attached CanvasRenderer component");
            return;
        }
        var (own, tint, to) = (graphic.Color, graphic.RendererTint, Color);
        if (ColorComponentType == ColorComponent.Graphic) Play(part => graphic.Color = Color.Lerp(own, to, part));
        else Play(part => graphic.RendererTint = Color.Lerp(tint, to, part));
    }
}

/// <summary>The rectangle that a moving one lines up with.</summary>
public enum ContainerType { Custom, ParentContainer, ParentCanvas, RootCanvas }

public enum Axis { Horizontal, Vertical }

/// <summary>Moves the object until one of its edges lies on an edge of a container.</summary>
public sealed class CvTweenRectTransformMove : CvTween
{
    public Box? Container { get; set; }
    public ContainerType ContainerSelection { get; set; }
    public Axis Axis { get; set; }
    public Edge MyEdge { get; set; }
    public Edge ContainerEdge { get; set; }

    /// <summary>
    /// Null if a custom container is unset or its owner is gone. The last arm serves RootCanvas and
    /// also any undefined value.
    /// </summary>
    public Box? GetContainerTransform() => ContainerSelection switch
    {
        ContainerType.Custom => Container?.Owner.Alive()?.Box,
        ContainerType.ParentContainer => Box.GetParent(),
        ContainerType.ParentCanvas => Box.GetParentCanvasRectTransform(),
        _ => Box.GetRootCanvasRectTransform(),
    };

    public override void PlayTween()
    {
        if (GetContainerTransform() is not { } container)
        {
            Log<CvTweenRectTransformMove>.Error(
                "Unable to get container RectTransform. Did you forget to assign one in the Inspector?");
            return;
        }
        if (IsPlaying) return;
        var from = Box.WorldPosition;
        // Measured once at the start, so a container that moves during the run is not followed.
        var offset = Box.AlignEdges(container, MyEdge, ContainerEdge);
        // Each step reads the position afresh and replaces one coordinate, which lets a second
        // tween move the other axis at the same time. The moved coordinate is counted from the
        // start: from 10 with an offset of 25, half way gives 22.5, or 22 when snapped.
        if (Axis == Axis.Vertical)
            Play(part => Box.WorldPosition = Box.WorldPosition with { Y = Snap(from.Y + offset.Y * part) });
        else if (Axis == Axis.Horizontal)
            Play(part => Box.WorldPosition = Box.WorldPosition with { X = Snap(from.X + offset.X * part) });
    }
}

public sealed class CvTweenRectTransformSize : CvTween
{
    public float Width { get; set; }
    public float Height { get; set; }
    public bool TweenWidth { get; set; } = true;
    public bool TweenHeight { get; set; } = true;

    public override void PlayTween()
    {
        if (IsPlaying) return;
        var from = Box.SizeDelta;
        // A side that is switched off gets its start as its target, so it holds still while the
        // other one changes.
        var to = new Vector2(TweenWidth ? Width : from.X, TweenHeight ? Height : from.Y);
        Play(part =>
        {
            var size = Vector2.Lerp(from, to, part);
            // Both sides are written at each step, so a change made elsewhere to either is
            // overwritten while the tween runs.
            Box.SizeDelta = new(Snap(size.X), Snap(size.Y));
        });
    }
}

public sealed class CvTweenTransformScale : CvTween
{
    public Vector3 Scale { get; set; } = Vector3.One;
    public bool TweenX { get; set; } = true;
    public bool TweenY { get; set; } = true;

    /// <summary>The scene is flat, so scaling its depth changes nothing that is seen.</summary>
    public bool TweenZ { get; set; } = true;

    public override void PlayTween()
    {
        if (IsPlaying) return;
        var from = Box.Scale;
        // From a scale of (1, 1) to (2, 3) with TweenY off, the target is (2, 1), and half way the
        // scale is (1.5, 1).
        var to = new Vector2(TweenX ? Scale.X : from.X, TweenY ? Scale.Y : from.Y);
        Play(part => Box.Scale = Vector2.Lerp(from, to, part));
    }
}
