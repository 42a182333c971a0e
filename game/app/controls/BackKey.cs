namespace Pictaro.App;

/// <summary>Lets the back key press the arrow of a page, unless something lies over it.</summary>
public sealed class BackKey : Component
{
    public PushButton Arrow { get; set; } = null!;

    protected override void Update()
    {
        if (!Keys.BackPressed || !Arrow.IsInteractable() || PopupManager.Instance.IsAnyPopUpActive()
            || FTUEManager.Instance.IsFTUEActive())
            return;
        Keys.UseBack();
        Arrow.OnPointerUpEvent.Invoke();
    }
}
