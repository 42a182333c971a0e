namespace Pictaro.App;

/// <summary>Tells where on the screen the button on the same object was clicked.</summary>
public sealed class ButtonActionPositionTracker : Component
{
    Action<Vector2>? onButtonClicked;

    public void SetButtonClicked(Action<Vector2>? clicked) => onButtonClicked = clicked;

    protected override void Created() =>
        Object.Get<CvSelectable>()?.OnPointerUpEvent.AddListener(() => onButtonClicked?.Invoke(Pointer.Position));
}
