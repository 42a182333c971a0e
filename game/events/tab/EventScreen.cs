namespace Pictaro.Events;

/// <summary>The screen of an event that opens inside the events tab.</summary>
public abstract class EventScreen : Component
{
    Action? OnBackButtonClick;

    protected EventManager? eventManager { get; private set; }

    /// <summary>To be called when the player has paid for something here.</summary>
    protected Action? OnSkipClicked { get; private set; }

    public virtual void Init(EventType type, Action back, Action skipped)
    {
        eventManager = EventManager.GetEventManagerFromType(type);
        OnBackButtonClick = back;
        OnSkipClicked = skipped;
    }

    public void BackButtonClick() => OnBackButtonClick?.Invoke();
}
