namespace Pictaro.Events;

/// <summary>
/// The card of an event: its picture with the time left, its name, and how far the player has come or what keeps him
/// out.
/// </summary>
public abstract class EventMetaItemUtility : Component
{
    const float Width = 1008, Height = 700, PictureHeight = 390, Side = 32, LineY = 556, LineHeight = 112;

    Action<EventType>? OnMetaCardClick;
    TextGraphic eventName = null!, description = null!, progressText = null!;
    ProgressBar progressBar = null!;
    SceneObject eventActive = null!;
    Tag time = null!, notice = null!;

    public EventType? EventType { get; private set; }

    /// <summary>A new run may begin while the card is seen.</summary>
    protected EventManager? _eventManager => EventType is { } type ? EventManager.GetEventManagerFromType(type) : null;
    protected PushButton goButton { get; private set; } = null!;

    public void Init(EventType type, Action<EventType> clicked)
    {
        EventType = type;
        OnMetaCardClick = clicked;
        RefreshProperties();
    }

    /// <summary>
    /// Shows the name; each card adds its time and its state. Runs every second while the card is seen.
    /// </summary>
    public virtual void RefreshProperties()
    {
        if (_eventManager == null) return;
        eventName.Text = _eventManager.GetEventName;
        description.Text = _eventManager.GetEventDescription;
    }

    public virtual void Click()
    {
        if (_eventManager is not { IsEventActive: true }) return;
        OnMetaCardClick?.Invoke(_eventManager.eventType);
        CvTrackManager.Instance.LogCounter("quests", 1, "quest_card", "event_tab", "click");
    }

    /// <param name="picture">A sprite of 1008 x 390.</param>
    protected static TCard Build<TCard>(SceneObject parent, string name, string picture)
        where TCard : EventMetaItemUtility, new()
    {
        var button = parent.CardButton(name, Tone.White, Width, Height, radius: Theme.CardRadius);
        var card = button.Object.Add<TCard>();
        button.OnPointerUpEvent.AddListener(card.Click);
        var rounded = button.Group("Rounded");
        rounded.Add<Clip>().Radius = Theme.CardRadius;
        rounded.Image("Picture", picture, Width, PictureHeight).At(0, 0);
        card.time = button.Tag("Time", "", Tone.Ink, "icon-clock").Pin(Alignment.UpperRight, -24, 24);

        const float textWidth = Width - 2 * Side;
        card.eventName = button.Text("Name", "", TextSize.Title, align: Alignment.MiddleLeft)
            .At(Side, 416, textWidth, 68);
        card.description = button.Label("Description", "", TextSize.Text, align: Alignment.MiddleLeft)
            .At(Side, 488, textWidth, 48);
        card.eventActive = button.Group("Progress").At(Side, LineY, 676, LineHeight);
        card.progressBar = card.eventActive.ProgressBar("Bar", 0, Tone.Tomato).At(0, 38, 500);
        card.progressText = card.eventActive.Text("Count", "", align: Alignment.MiddleRight, bold: true)
            .At(516, 0, 160, LineHeight);
        card.notice = button.Tag("Notice", "", "icon-lock").At(Side, LineY + 28);
        card.goButton = button.Button("Go", T("Event_Go"), Tone.Tomato, ButtonSize.Medium, clicked: card.Click);
        card.goButton.At(Width - Side - 244, LineY, 244);
        card.Object.EverySecond(card.RefreshProperties);
        return card;
    }

    /// <summary>In the corner of the picture; nothing hides it.</summary>
    protected void ShowTime(string? text)
    {
        time.Object.Active = text != null;
        time.Text = text ?? "";
    }

    protected void ShowProgress(float value, string text)
    {
        (eventActive.Active, notice.Object.Active) = (true, false);
        progressBar.Value = value;
        progressText.Text = text;
    }

    /// <summary>In the place of the progress: locked, coming soon, resting, missed or completed.</summary>
    protected void ShowNotice(string text, string icon)
    {
        (eventActive.Active, notice.Object.Active) = (false, true);
        notice.Text = text;
        notice.Icon!.Sprite = Assets.Sprite(icon);
    }
}
