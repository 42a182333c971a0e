namespace Vaelo;

/// <summary>
/// What is known about a press, from the button going down until it goes down again. Positions are screen pixels from
/// the bottom left.
/// </summary>
public sealed class PointerEvent
{
    public Vector2 Position { get; internal set; }
    public Vector2 PressPosition { get; internal set; }

    /// <summary>Movement since the notice before.</summary>
    public Vector2 Delta { get; internal set; }

    /// <summary>0 is the primary button; only that one clicks, drags and selects.</summary>
    public int Button { get; internal init; }

    /// <summary>The object that took the press, until it is released or a drag takes it away.</summary>
    public SceneObject? Pressed { get; internal set; }

    /// <summary>The object that is dragged, or would be.</summary>
    public SceneObject? Dragged { get; internal set; }

    /// <summary>The press has become a drag and will not click any more.</summary>
    public bool IsDragging { get; internal set; }

    /// <summary>
    /// It follows quickly on another one at the same place. Whoever goes on like this has not yet seen what he gets, so
    /// a button that pays counts all of them as one. Whoever has missed it by his first press means the next.
    /// </summary>
    public bool IsRepeated { get; internal set; }

    /// <summary>
    /// The second half of a double click. Whoever clicks on everything twice means one click.
    /// </summary>
    public bool IsSecondHalf { get; internal set; }

    /// <summary>
    /// What it is on has only just come under a hand that goes on clicking. A stroke is meant for it, a click is not.
    /// </summary>
    public bool IsBlind { get; internal set; }

    /// <summary>It may only light a dark screen, on which nothing was seen yet.</summary>
    public bool IsWaking { get; internal set; }

    /// <summary>The press ends where it is, but not because somebody has released the button.</summary>
    public bool IsCancelled { get; internal set; }

    /// <summary>What lies under the pointer.</summary>
    public SceneObject? Hit { get; internal set; }

    /// <summary>Notches of the wheel, up and right being positive.</summary>
    public Vector2 Wheel { get; internal set; }

    /// <summary>Where a selection is asked to go by the arrow keys.</summary>
    public Vector2 Direction { get; internal set; }
}

public interface IPointerEnter { void OnPointerEnter(PointerEvent e); }
public interface IPointerExit { void OnPointerExit(PointerEvent e); }
public interface IPointerDown { void OnPointerDown(PointerEvent e); }
public interface IPointerUp { void OnPointerUp(PointerEvent e); }
public interface IPointerClick { void OnPointerClick(PointerEvent e); }

/// <summary>The press may become a drag of this component.</summary>
public interface IPointerPrepareDrag { void OnPointerPrepareDrag(PointerEvent e); }
public interface IPointerBeginDrag { void OnPointerBeginDrag(PointerEvent e); }
public interface IPointerDrag { void OnPointerDrag(PointerEvent e); }
public interface IPointerEndDrag { void OnPointerEndDrag(PointerEvent e); }
public interface IPointerDrop { void OnPointerDrop(PointerEvent e); }
public interface IPointerWheel { void OnPointerWheel(PointerEvent e); }
public interface IPointerSelect { void OnPointerSelect(PointerEvent e); }
public interface IPointerDeselect { void OnPointerDeselect(PointerEvent e); }
public interface IPointerSubmit { void OnPointerSubmit(PointerEvent e); }
public interface IPointerMove { void OnPointerMove(PointerEvent e); }

/// <summary>
/// A drag of this component begins with the first pixel, not after the threshold: drawing areas need every bit of a
/// stroke.
/// </summary>
public interface IImmediateDrag : IPointerDrag;

/// <summary>Comes and goes as a whole, and hides what was there before.</summary>
public interface IView;

/// <summary>Says something over what can be pressed. Nobody who has just clicked on it has seen that.</summary>
public interface ICover : IView;

/// <summary>
/// Has much that can be pressed. Whoever still clicks as he did before it came has not seen yet what it is.
/// </summary>
public interface IPage : IView;

/// <summary>
/// Where a press costs or begins something. Nobody has read it a moment after his last click at that place, or after it
/// has come there.
/// </summary>
public interface IOffer : IPage
{
    double ShownAt { get; }

    /// <summary>It may have lain there before, covered, and does not catch the eye when it can be seen again.</summary>
    bool IsUncovered => false;
}

/// <summary>
/// Paid as soon as it is pressed. Whoever lights a dark screen does not mean to pay. Nor does he who has waited for
/// something else when an offer comes, and clicks for that once more.
/// </summary>
public sealed class PaidAtOnce : Component;
