namespace Pictaro.App;

/// <summary>
/// Lies over everything during a tutorial: dark but for the thing that a step is about, with the mascot beside it.
/// </summary>
public sealed class FTUELayerScreen : UIComponentBase, IPointerClick
{
    /// <summary>Seconds in which a step takes no taps: they were meant for the one before.</summary>
    const float Guard = 0.5f;

    static readonly List<FTUELayerScreen> open = [];

    Spotlight light = null!;
    ThoughtBoxItem thoughtBox = null!;
    Lit? lit;
    Action? clickAction, clickBGAction;
    float readyAt;
    bool isFree;
    Tween? fading;

    /// <summary>
    /// Only what a tutorial points at can be used now. One that waits for its turn, or only tells something, holds
    /// nothing up.
    /// </summary>
    public static bool IsInTheWay => open.Exists(layer => layer.CG.BlocksPointer);

    bool IsReady => (clickAction ?? clickBGAction) != null && Engine.Time >= readyAt;

    public static FTUELayerScreen Build(SceneObject parent)
    {
        var light = parent.Spotlight("FTUELayer", null);
        var view = light.Object.Add<FTUELayerScreen>();
        view.light = light;
        view.CG.Alpha = 0;
        view.thoughtBox = ThoughtBoxItem.Build(light.Object);
        return view;
    }

    /// <summary>
    /// With a button, only that can be pressed, and its click ends the step. Without one, any tap does; one on the thing
    /// also does what it always does. When the thing is gone before, nobody could go on, so that is told as well.
    /// </summary>
    public void Show(
        SceneObject target, CvSelectable? button, FTUEFlowStep step, string? textKey, Action clicked, Action lost)
    {
        Show(target, step, textKey, hasPointer: button != null, tapToContinue: button == null);
        lit = new(target, button, lost);
        SetClickCallback(clicked);
        SetBGClickCallback(button == null ? clicked : null);
        button?.OnPointerUpEvent.AddListener(OnClick);
    }

    /// <summary>
    /// For custom steps: the thing can be used as ever, and whoever shows it takes the layer away with
    /// <see cref="Leave"/>.
    /// </summary>
    public void ShowFree(SceneObject target, FTUEFlowStep step, string? textKey)
    {
        Show(target, step, textKey, hasPointer: false, tapToContinue: false);
        isFree = true;
    }

    /// <summary>For custom steps that only tell something: no press is lost but those on the mascot.</summary>
    /// <returns>What it says.</returns>
    public SceneObject ShowOver(SceneObject target, FTUEFlowStep step, string? textKey)
    {
        ShowFree(target, step, textKey);
        CG.BlocksPointer = false;
        thoughtBox.TakePresses();
        return thoughtBox.Words;
    }

    void Show(SceneObject target, FTUEFlowStep step, string? textKey, bool hasPointer, bool tapToContinue)
    {
        SetToFullscreen();
        Object.MoveToFront();
        (light.PointerTurn, light.PointerOffset) = (step.arrowRotation, new(step.arrowXOffset, step.arrowYOffset));
        SetSizeAndPosition(target);
        light.Pointer.Object.Active = hasPointer;
        thoughtBox.Hide();
        if (textKey != null)
        {
            thoughtBox.Setup(textKey);
            if (tapToContinue) thoughtBox.ShowTapToContinue();
            thoughtBox.SetYPosition(light.Hole, light.Taken, step.mascotPosition);
        }
        Fade(1);
    }

    /// <summary>The hole takes the place and the shape of the thing.</summary>
    public void SetSizeAndPosition(SceneObject target)
    {
        ScrollTo(target);
        light.Target = target;
    }

    static void ScrollTo(SceneObject target) => target.Parent?.GetAbove<ScrollView>()?.Show(target);

    /// <summary>For a tap on the thing. Like the next one, it counts only after a moment.</summary>
    public void SetClickCallback(Action? callback)
    {
        clickAction = callback;
        readyAt = Engine.Time + Guard;
    }

    /// <summary>For a tap beside it.</summary>
    public void SetBGClickCallback(Action? callback)
    {
        clickBGAction = callback;
        readyAt = Engine.Time + Guard;
    }

    public void OnClick() => Finish(clickAction);

    public void OnBGClick() => Finish(clickBGAction);

    /// <summary>Fades, but nothing below can be pressed.</summary>
    public void SetToFullscreen()
    {
        lit?.Button.Alive()?.OnPointerUpEvent.RemoveListener(OnClick);
        lit = null;
        clickAction = clickBGAction = null;
        light.IsOpen = isFree = false;
        Fade(0);
    }

    /// <summary>Neither does anything: only its tutorial takes the layer away.</summary>
    public void Hide() { }

    public void onBackButtonClicked() { }

    /// <summary>Fades and is no more.</summary>
    public void Leave()
    {
        SetToFullscreen();
        CG.BlocksPointer = false;
        fading!.Then(Object.Destroy);
    }

    public void OnPointerClick(PointerEvent e)
    {
        if (!IsReady) return;
        if (lit?.Button is not { } button)
        {
            VFXManager.Instance.PlaySound("tap1");
            if (light.IsOnTarget(e.Position)) OnClick();
            else OnBGClick();
        }
        // The button takes its clicks itself, through the hole; one that is switched off must not hold the player up.
        else if (light.IsOnTarget(e.Position))
        {
            button.OnPointerUpEvent.Invoke();
        }
    }

    protected override void Update()
    {
        var wasUsed = lit is { Button: null } && IsReady && PointerInput.WentUp
            && light.IsOnTarget(PointerInput.Primary.PressPosition);
        if (wasUsed) OnClick();
        if (lit is { Thing.ActiveInTree: false } gone)
        {
            SetToFullscreen();
            gone.Lost();
        }
        if (lit != null) GiveWayToPopup(lit.Thing);
        var button = lit?.Button;
        // A drag that began before the step goes on beneath it, and would carry off the only way on.
        if (button != null) ScrollTo(button.Object);
        light.IsOpen = isFree || (IsReady && (button == null || button.IsInteractable()));
    }

    protected override void OnEnabled() => open.Add(this);

    protected override void OnDisabled() => open.Remove(this);

    protected override void Destroyed() => lit?.Button.Alive()?.OnPointerUpEvent.RemoveListener(OnClick);

    /// <summary>A popup that lies between this layer and its target has to be answered first.</summary>
    void GiveWayToPopup(SceneObject target)
    {
        if (PopupManager.Instance.Top is { } popup && target.GetAbove<Popup>() != popup
            && Object.Parent!.Children[^1] == Object)
            popup.Object.MoveToFront();
    }

    void Fade(float to)
    {
        fading?.Kill();
        fading = Motion.Scrim.Play(this, alpha => CG.Alpha = alpha, CG.Alpha, to);
    }

    void Finish(Action? clicked)
    {
        if (clicked == null) return;
        SetToFullscreen();
        clicked();
    }

    /// <summary>The thing that a step is about. With a button, only that can be pressed.</summary>
    /// <param name="Lost">When the thing is gone before the step has ended.</param>
    sealed record Lit(SceneObject Thing, CvSelectable? Button, Action Lost);
}
