namespace Pictaro.App;

/// <summary>How a screen comes or goes. Without animation it is simply there, or gone.</summary>
public sealed record TransitionInfo
{
    public enum Type { Fade, Swipe }

    public bool animate { get; init; }
    public Type animationType { get; init; }
    public float animationDuration { get; init; } = 0.24f;
    public UIAnimation.Style animationStyle { get; init; } = UIAnimation.Style.EaseOut;
    public Curve? animationCurve { get; init; }
    public Action? onTransition { get; init; }
}

public abstract class BaseView : UIComponentBase
{
    public bool adjustForBannerAd { get; set; }

    /// <summary>Does nothing: the group that holds all screens keeps to the safe area already.</summary>
    public void AdjustScreen() { }

    public void SetActive(bool active)
    {
        if (IsAlive) Object.Active = active;
    }

    public virtual void DestroyView() => Object.Destroy();
}

/// <summary>A view that fills the window.</summary>
public class Screen : BaseView, IPage
{
    /// <summary>More than any screen needs. One whose controller has failed is seen as it is.</summary>
    const float LongestSetUp = 3;

    /// <summary>The name by which tutorials know the screen.</summary>
    public string id { get; set; } = "";
    public TransitionInfo showTransition { get; set; } = new();
    public TransitionInfo hideTransition { get; set; } = new();

    /// <summary>
    /// False in a screen that is still being set up. It lies behind what was there before, and that stays in sight.
    /// </summary>
    public bool IsReady { get; protected set; } = true;

    /// <summary>Once, when the screen manager takes the screen on.</summary>
    public virtual void Initialize() { }

    public void Open(Action? opened = null, bool back = false, bool immediate = false) => Show(opened, back, immediate);

    public void Close(Action? closed = null, bool back = false, bool immediate = false) =>
        Hide(closed, back, immediate);

    /// <summary>Gives the screen its band for the banner.</summary>
    public virtual void InitializeAdSection()
    {
        if (AssetManifest.GetTemplateByName(AssetManifest.adSection) is { } template)
            Templates.Create(template, Object);
    }

    /// <summary>For a screen that shows or hides its banner by itself.</summary>
    public virtual void SetBannerVisibility() { }

    /// <summary>There is something to see, or will be after these seconds.</summary>
    public void BeReady(float after = 0)
    {
        IsReady = after == 0;
        if (!IsReady) DelayRoutineManager.Instance.DoAfterDelay(after, () => IsReady = true);
    }

    /// <summary>Going back, a screen comes from the other side.</summary>
    public virtual void Show(Action? opened, bool back, bool immediate)
    {
        Stay();
        if (!IsReady)
        {
            Object.MoveToBack();
            BeReady(LongestSetUp);
        }
        Transition(showTransition, opened, back, immediate, true);
        showTransition.onTransition?.Invoke();
        ScreenManager.Instance.ViewDoneLoading(id);
    }

    public virtual void Hide(Action? closed, bool back, bool immediate)
    {
        if (immediate || !IsRunning) Go();
        else Leave(Go);

        void Go()
        {
            Transition(hideTransition, closed, back, immediate, false);
            hideTransition.onTransition?.Invoke();
        }
    }

    void Transition(TransitionInfo info, Action? callback, bool back, bool immediate, bool show)
    {
        // A movement in the other direction that still runs would hide what is shown now.
        UIAnimation.GetAnimation(Object, UIAnimation.Type.Alpha)?.Stop();
        UIAnimation.GetAnimation(Object, UIAnimation.Type.PositionX)?.Stop();
        SetVisibility(true);
        if (!info.animate || immediate)
        {
            Box.Position = Box.Position with { X = 0 };
            SetVisibility(show);
            callback?.Invoke();
            return;
        }
        if (show) callback?.Invoke();
        var width = back ? -Box.Width : Box.Width;
        var animation = info.animationType == TransitionInfo.Type.Fade
            ? UIAnimation.Alpha(Object, show ? 0 : 1, show ? 1 : 0, info.animationDuration)
            : UIAnimation.PositionX(Object, show ? width : 0, show ? 0 : -width, info.animationDuration);
        (animation.style, animation.animationCurve, animation.startOnFirstFrame) =
            (info.animationStyle, info.animationCurve, true);
        animation.OnAnimationFinished = show ? null : _ =>
        {
            SetVisibility(false);
            callback?.Invoke();
        };
        animation.Play();
    }

    void SetVisibility(bool visible)
    {
        (CG.Alpha, CG.Interactable, CG.BlocksPointer) = (visible ? 1 : 0, visible, visible);
        SetActive(visible);
    }
}
