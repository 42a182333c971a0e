namespace Pictaro.App;

/// <summary>How a popup ended: closed without an answer, or with what it has to say.</summary>
public delegate void PopupClosed(bool cancelled, object?[]? outData);

/// <summary>Base of all popups, and all that a plain one needs. It is made once and shown again and again.</summary>
public class Popup : UIComponentBase, IView
{
    enum State { Shown, Hidden, Showing, Hiding }

    const float FadeSeconds = 0.18f;

    State state = State.Hidden;
    PopupClosed? callback;
    Tween? moving;

    /// <summary>When it last came, or what it offers.</summary>
    public double ShownAt { get; protected set; }

    /// <summary>Whether the back key closes it.</summary>
    public bool canAndroidBackClose { get; set; } = true;

    /// <summary>The same, a moment later.</summary>
    public bool canAndroidBackCloseWithDelay { get; set; }

    public virtual bool CanAndroidBackClose => canAndroidBackClose;
    public virtual bool CanAndroidBackCloseWithDelay =>
        canAndroidBackCloseWithDelay && !FTUELayerScreen.IsInTheWay;

    /// <summary>For a popup that is laid out otherwise on a tablet.</summary>
    public virtual void AdjustTabletUI() { }

    /// <summary>It tells or asks something beside which all else has to wait, so nothing may cover it.</summary>
    public virtual bool IsLastWord => false;

    /// <summary>
    /// A popup that shows what it is given says here what that is, and has a typed <c>Open</c> or <c>Ask</c> for the
    /// game's code. By its id it may be opened from data, and what does not fit is an error. A plain one does not mind.
    /// </summary>
    public virtual bool Takes(object?[] values) => true;

    internal void Initialize()
    {
        Object.Active = false;
        state = State.Hidden;
    }

    /// <summary>
    /// Subclasses take their values before they call this. False when the popup was already there; then only the
    /// callback is new.
    /// </summary>
    public virtual bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        this.callback = callback;
        if (state is State.Shown or State.Showing) return false;
        Stay();
        moving?.Finish();
        state = State.Showing;
        ShownAt = Engine.RealTime;
        Object.Active = true;
        moving = PlayIn().Then(() => state = State.Shown);
        PopupManager.Instance.OnPopupShowing(this);
        OnShowing(inData);
        return true;
    }

    /// <summary>The back key was pressed, and may close it.</summary>
    public virtual void GoBack() => Hide(true);

    public void Hide(bool cancelled) => Hide(cancelled, null);

    /// <summary>Makes way and answers at once, and goes afterwards. The answer may ask for it again.</summary>
    public virtual void Hide(bool cancelled, object?[]? outData)
    {
        if (state is State.Hidden or State.Hiding) return;
        moving?.Finish();
        state = State.Hiding;
        Leave(() => moving = PlayOut().Then(() =>
        {
            state = State.Hidden;
            Object.Active = false;
            PopupManager.Instance.LastGone = Engine.RealTime;
        }));
        OnHiding();
        TriggerCloseCallback(cancelled, outData);
    }

    /// <summary>Answers without closing.</summary>
    public void TriggerCloseCallback(bool cancelled, object?[]? outData)
    {
        var waiting = callback;
        callback = null;
        waiting?.Invoke(cancelled, outData);
    }

    protected virtual void OnShowing(object?[]? inData) { }

    /// <summary>Confetti and a fanfare. Whoever has just sent a drawing has heard one already.</summary>
    protected void Celebrate()
    {
        Object.Celebrate();
        VFXManager.Instance.PlaySound("fanfare", volume: GameStateDrawing.OnTop == null ? 1 : 0.6f);
    }

    protected virtual void OnHiding() => PopupManager.Instance.OnPopupHiding(this);

    /// <summary>A popup without a frame of the usual kind only fades.</summary>
    protected virtual Tween PlayIn() => Object.Get<IPopupFrame>()?.PlayIn() ?? Fade(0, 1);

    protected virtual Tween PlayOut() => Object.Get<IPopupFrame>()?.PlayOut() ?? Fade(1, 0);

    Tween Fade(float from, float to)
    {
        CG.Alpha = from;
        return Tween.Float(from, to, FadeSeconds, alpha => CG.Alpha = alpha, Object);
    }
}
