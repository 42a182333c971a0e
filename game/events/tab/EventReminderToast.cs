namespace Pictaro.Events;

/// <summary>A card above the tab bar that calls the player to an event. Once it could be read, it goes away.</summary>
public abstract class EventReminderToast : Component
{
    const float Width = 1008, Height = 164, AboveTabBar = 240, Seconds = 8, Beat = 0.5f;

    TextGraphic text = null!, timerText = null!;
    Routine? leaving;

    public virtual void Init(EventReminder reminder)
    {
        text.Text = reminder.Text;
        timerText.Text = reminder.TimerText;
    }

    public void Show()
    {
        Object.Active = true;
        Stop(leaving);
        leaving = Run(LeaveOnceRead());
        Motion.PopupIn.Play(this, alpha => Object.Get<CanvasGroup>()!.Alpha = alpha);
    }

    public virtual void Hide() => Object.Active = false;

    public abstract void OnGoClicked();

    protected static SceneObject Build<TToast>(SceneObject parent, string picture)
        where TToast : EventReminderToast, new()
    {
        var card = parent.Block(typeof(TToast).Name, Tone.Ink, radius: Theme.CardRadius);
        card.Sized(Width, Height).Pin(Alignment.LowerCenter, 0, -AboveTabBar);
        card.Object.Add<CanvasGroup>();
        var toast = card.Object.Add<TToast>();
        card.Portrait("Picture", 120, picture).At(20, 16);
        toast.text = card.Text("Text", "", TextSize.Head, align: Alignment.MiddleLeft).At(164, 26, 500, 56);
        toast.timerText = card.Label("Timer", "", align: Alignment.MiddleLeft).At(164, 86, 500, 40);
        card.Button("Go", T("Event_Go"), Tone.Tomato, ButtonSize.Medium, clicked: toast.OnGoClicked).At(680, 20, 200);
        card.IconButton("Close", "icon-close", small: true, clicked: toast.Hide).At(896, 32);
        return card.Object;
    }

    /// <summary>
    /// Under a tutorial or a popup it can neither be read nor clicked, and it comes only once. Whoever is about to
    /// click it must not hit the card below.
    /// </summary>
    IEnumerator<object?> LeaveOnceRead()
    {
        for (var left = Seconds; left > 0 || PointerInput.MayClick(Object);)
        {
            yield return new WaitSeconds(Beat);
            if (!PopupManager.Instance.IsScreenCovered) left -= Beat;
        }
        Hide();
    }

    /// <summary>Its time stands still behind another screen, and it must not be there for ever afterwards.</summary>
    protected override void OnDisabled() => Object.Active = false;
}
