namespace Pictaro.Events;

/// <summary>A popup about an event, which it knows by the name of its type.</summary>
public abstract class EventMotdPopup : Popup
{
    protected EventManager? _eventManager { get; private set; }

    /// <summary>The event has ended before anybody has read of it.</summary>
    public virtual bool IsOver => _eventManager is { IsEventActive: false };

    public override bool Takes(object?[] values) => values is [string];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [{ } name, ..] && Enum.TryParse<EventType>(name.ToString(), ignoreCase: true, out var type))
            _eventManager = EventManager.GetEventManagerFromType(type);
        return base.Show(inData, callback);
    }

    /// <summary>Closes the event's message of the day.</summary>
    public virtual void OnClickYes()
    {
        if (_eventManager != null) PopupManager.Instance.CloseActivePopup(_eventManager.GetEventMotdPopupId);
    }
}
