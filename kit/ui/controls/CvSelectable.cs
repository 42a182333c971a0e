namespace Corvane.Ui;

/// <summary>
/// Base of everything that can be pressed. It follows the pointer and shows its state through any number of
/// transitions. A press that moves further than the drag threshold is no click any more, so that scrolling a list of
/// buttons presses none.
/// </summary>
public class CvSelectable : Component,
    IPointerDown, IPointerUp, IPointerEnter, IPointerExit, IPointerSelect, IPointerDeselect, IPointerMove, IGroupWatcher
{
    static readonly List<CvSelectable> all = [];

    List<CvTransition> transitions = [];
    bool interactable = true;
    SelectionState shown;
    bool isDragging;

    /// <summary>Any control was clicked, or pressed.</summary>
    public static event Action<PointerEvent>? OnPointerUpFired, OnPointerDownFired;

    /// <summary>Raised before every transition, also when the state is the same as before.</summary>
    public event Action<SelectionState>? OnSelectionStateChanged;

    /// <summary>Every enabled control, in the order of enabling.</summary>
    public static IReadOnlyList<CvSelectable> AllSelectables => all;

    /// <summary>
    /// Each click of a quick hand counts, as on "Undo" and "Shuffle". Elsewhere a double click is one click, or whoever
    /// clicks on everything twice would close what he has just opened, and miss a page.
    /// </summary>
    public bool TakesQuickClicks { get; set; }

    public QuickEvent OnPointerDownEvent { get; } = new();

    /// <summary>The click.</summary>
    public QuickEvent OnPointerUpEvent { get; } = new();

    public SelectionState CurrentSelectionState { get; private set; }
    public bool IsPointerInside { get; private set; }
    public bool IsPointerDown { get; private set; }
    public bool HasSelection { get; private set; }

    /// <summary>The control's own switch.</summary>
    public bool Interactable
    {
        get => interactable;
        set
        {
            if (SetPropertyUtility.SetStruct(ref interactable, value)) ShowState(false);
        }
    }

    public List<CvTransition> Transitions
    {
        get => transitions;
        set
        {
            if (ReferenceEquals(transitions, value)) return;
            transitions = value ?? [];
            ShowState(false);
        }
    }

    /// <summary>Whether the control and all groups round it are switched on.</summary>
    public virtual bool IsInteractable() => interactable && CanvasGroup.AllowsInteraction(Object);

    /// <summary>Makes this the control that gets the keys.</summary>
    public virtual void Select() => PointerInput.Select(Object);

    public virtual void OnPointerDown(PointerEvent e)
    {
        if (e.Button != 0) return;
        if (IsInteractable() && !e.IsSecondHalf) Select();
        IsPointerDown = true;
        EvaluateAndTransitionToSelectionState(e);
        Run(CheckForDragging(e));
        if (!IsInteractable() || !IsPointerInside) return;
        OnPointerDownEvent.Invoke();
        OnPointerDownFired?.Invoke(e);
    }

    public virtual void OnPointerUp(PointerEvent e)
    {
        if (e.Button != 0) return;
        if (!isDragging && !e.IsDragging && IsPointerDown && IsPointerInside && IsInteractable()
            && (TakesQuickClicks || !e.IsSecondHalf))
        {
            OnPointerUpEvent.Invoke();
            OnPointerUpFired?.Invoke(e);
        }
        IsPointerDown = false;
        isDragging = false;
        EvaluateAndTransitionToSelectionState(e);
    }

    public virtual void OnPointerEnter(PointerEvent e)
    {
        IsPointerInside = true;
        EvaluateAndTransitionToSelectionState(e);
    }

    public virtual void OnPointerExit(PointerEvent e)
    {
        IsPointerInside = false;
        isDragging = false;
        EvaluateAndTransitionToSelectionState(e);
    }

    public virtual void OnPointerSelect(PointerEvent e)
    {
        HasSelection = true;
        EvaluateAndTransitionToSelectionState(null);
    }

    public virtual void OnPointerDeselect(PointerEvent e)
    {
        HasSelection = false;
        EvaluateAndTransitionToSelectionState(null);
    }

    /// <summary>An arrow key was pressed while this was selected. The selection stays where it is.</summary>
    public virtual void OnPointerMove(PointerEvent e) { }

    public void GroupsChanged()
    {
        if (State != shown) ShowState(false);
    }

    /// <summary>The best usable control in a direction on the canvas, or none.</summary>
    public CvSelectable? FindSelectable(Vector2 direction)
    {
        direction = direction == default ? default : Vector2.Normalize(direction);
        var right = Box.ToWorld(Vector2.UnitX) - Box.ToWorld(default);
        var turned = Vector2.Transform(direction, Matrix3x2.CreateRotation(-MathF.Atan2(right.Y, right.X)));
        var start = Box.ToWorld(GetPointOnRectEdge(Box, turned));
        CvSelectable? best = null;
        var bestScore = 0f;
        foreach (var other in all)
        {
            if (other == this || !other.IsInteractable()) continue;
            var way = other.Box.ToWorld(other.Box.Rect.Center) - start;
            var dot = Vector2.Dot(direction, way);
            if (dot <= 0 || dot / way.LengthSquared() <= bestScore) continue;
            (best, bestScore) = (other, dot / way.LengthSquared());
        }
        return best;
    }

    /// <summary>Where a line from the centre leaves the rectangle.</summary>
    public static Vector2 GetPointOnRectEdge(Box? box, Vector2 direction)
    {
        if (box == null) return default;
        if (direction.LengthSquared() >= 1e-10f) direction /= MathF.Max(MathF.Abs(direction.X), MathF.Abs(direction.Y));
        return box.Rect.Center + direction * 0.5f * box.Rect.Size;
    }

    protected override void OnEnabled()
    {
        all.Add(this);
        // A mouse that has rested here while the control was away does not enter again.
        IsPointerInside = PointerInput.HasEntered(Object);
        CurrentSelectionState = HasSelection ? SelectionState.Highlighted : SelectionState.Normal;
        ShowState(true);
    }

    protected override void OnDisabled()
    {
        all.Remove(this);
        InstantClearState();
    }

    protected virtual void InstantClearState()
    {
        IsPointerInside = IsPointerDown = HasSelection = isDragging = false;
        foreach (var transition in transitions) transition.Clear(Object.Get<Animator>());
    }

    /// <summary>Pressed: the pointer went down on the control and is still on it.</summary>
    protected bool IsPressed() => IsRunning && IsPointerInside && IsPointerDown;

    protected bool IsHighlighted(PointerEvent? e)
    {
        if (!IsRunning || IsPressed()) return false;
        if (e == null) return IsPointerInside;
        return IsPointerDown
            ? !IsPointerInside && e.Pressed == Object
            : IsPointerInside && (e.Pressed == null || e.Pressed == Object);
    }

    protected void UpdateSelectionState(PointerEvent? e) =>
        CurrentSelectionState = isDragging ? SelectionState.Normal
            : IsPressed() ? SelectionState.Pressed
            : IsHighlighted(e) ? SelectionState.Highlighted
            : SelectionState.Normal;

    protected void EvaluateAndTransitionToSelectionState(PointerEvent? e)
    {
        if (!IsRunning) return;
        UpdateSelectionState(e);
        ShowState(false);
    }

    SelectionState State => IsRunning && !IsInteractable() ? SelectionState.Disabled : CurrentSelectionState;

    protected void ShowState(bool instant)
    {
        shown = State;
        DoStateTransition(shown, instant);
    }

    protected virtual void DoStateTransition(SelectionState state, bool instant)
    {
        OnSelectionStateChanged?.Invoke(state);
        if (!Object.ActiveInTree) return;
        foreach (var transition in transitions) transition.Show(state, Object.Get<Animator>(), instant);
    }

    IEnumerator<object?> CheckForDragging(PointerEvent e)
    {
        while (!isDragging && IsPointerDown && IsPointerInside)
        {
            if (CvEventSystem.IsBeyondThreshold(e))
            {
                isDragging = true;
                EvaluateAndTransitionToSelectionState(e);
            }
            yield return WaitEndOfFrame.Instance;
        }
    }
}

/// <summary>A transition of its own kind, on the object of the control.</summary>
public abstract class CvCustomTransition : Component
{
    CvSelectable? selectable;

    protected CvSelectable? Selectable => selectable.Alive() ?? (selectable = Object.Get<CvSelectable>());

    protected abstract void DoStateTransition(SelectionState state);

    protected override void OnEnabled()
    {
        if (Selectable is { } control) control.OnSelectionStateChanged += DoStateTransition;
    }

    protected override void OnDisabled()
    {
        if (selectable is { } control) control.OnSelectionStateChanged -= DoStateTransition;
    }
}
