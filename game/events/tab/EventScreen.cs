namespace Pictaro.Events;

/// <summary>The screen of an event that opens inside the events tab.</summary>
public abstract class EventScreen : Component
{
    Action? OnBackButtonClick;

    protected EventManager? eventManager { get; private set; }

    public virtual void Init(EventType type, Action back)
    {
        eventManager = EventManager.GetEventManagerFromType(type);
        OnBackButtonClick = back;
    }

    public void BackButtonClick() => OnBackButtonClick?.Invoke();
}
