/*
 * Shows a countdown to the end of a pause, with a button that sets a reminder. The abstract base
 * builds the layout, follows the time and counts the clicks; its subclasses supply the words, the
 * end of the pause and the kind of reminder. On showing, a subclass first stores the end time and
 * sets its texts, then calls the base, which draws the countdown and offers the reminder. From
 * then on FollowTime runs each second and hides the popup when the server time reaches the stored
 * end.
 */
namespace Pictaro.Solo;

/// <summary>Says how long the player has to wait, and offers to remind him.</summary>
public abstract class SoloPausePopup(string realm) : Popup
{
    TextGraphic timerText = null!;
    PushButton buttonNotify = null!;

    protected static SoloEventManager Solo => SoloEventManager.Instance;

    protected TextGraphic Title { get; private set; } = null!;
    protected TextGraphic Message { get; private set; } = null!;

    /// <summary>
    /// Read again at each tick, so it has to hold still while the popup is open. A value that moved
    /// on to the next pause as soon as this one ended would never be reached, and the popup would
    /// not close itself.
    /// </summary>
    protected abstract long EndOfPause { get; }

    protected static SceneObject Build<TPopup>(SceneObject parent) where TPopup : SoloPausePopup, new()
    {
        // The popup takes its name from the class, so renaming a subclass renames its popup too.
        var popup = parent.Popup(typeof(TPopup).Name, Tone.Tomato, "");
        var view = popup.Object.Add<TPopup>();
        view.Title = popup.Title!;
        popup.Image("Robo", "robot", 260, 260);
        view.Message = popup.Paragraph("Text", "");
        view.timerText = popup.Panel("Field", Theme.Field).Sized(840, 132).Text("Timer", "", TextSize.Display);
        view.buttonNotify = popup.Button("Notify", "", Tone.Pale, clicked: view.OnNotifyClicked);
        // OnOkayClicked is virtual, so the button reaches a subclass's override although it is
        // bound here.
        popup.Button("Okay", T("Okay"), clicked: view.OnOkayClicked);
        popup.Object.EverySecond(view.FollowTime);
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData)
    {
        RefreshTimers();
        OfferReminder(true);
        Count("view");
    }

    protected abstract void Remind();

    protected virtual void OnOkayClicked()
    {
        Count("close");
        Hide(true);
    }

    /// <summary>
    /// Hides the whole field around the timer, not just its text. FollowTime then finds the timer
    /// inactive and leaves the popup open.
    /// </summary>
    protected void HideWaiting(bool hides) => timerText.Object.Parent!.Active = buttonNotify.Object.Active = !hides;

    /// <summary>Whoever has left it open comes back to new words, and not to the promise of them.</summary>
    void FollowTime()
    {
        RefreshTimers();
        if (timerText.Object.ActiveInTree && SessionManager.ServerTime >= EndOfPause) Hide(true);
    }

    void RefreshTimers() => timerText.Text = EventManager.CountdownTo(EndOfPause);

    void OnNotifyClicked()
    {
        Count("notify");
        Remind();
        // Lasts until the next showing, when OnShowing offers the reminder again.
        OfferReminder(false);
    }

    void OfferReminder(bool offers)
    {
        buttonNotify.Interactable = offers;
        buttonNotify.Text = T(offers ? "Notify_Me" : "Notify_Me_Done");
        buttonNotify.Icon = offers ? "icon-nudge" : "icon-check";
    }

    void Count(string clazz) => CvTrackManager.Instance.LogCounter("vqm_disabled", 1, realm, clazz: clazz);
}

/// <summary>Comes between two rounds, when the current one is that which has yet to begin.</summary>
public sealed class SoloRoundEndedPopup() : SoloPausePopup("round_complete")
{
    long nextRoundStart;

    /// <summary>Once the round has begun, it does not go on to the one after it.</summary>
    protected override long EndOfPause => nextRoundStart;

    public static SceneObject Build(SceneObject parent) => Build<SoloRoundEndedPopup>(parent);

    protected override void OnShowing(object?[]? inData)
    {
        var isOver = Solo.IsEventCompleted;
        nextRoundStart = Solo.NextRoundStart;
        // The current round is already the coming one: with CurrentRoundId 3, the title speaks of
        // round 2 and the message of round 3.
        Title.Text = isOver ? T("SoloEventEndedPopup_title") : T("VQM001_RoundEndText", Solo.CurrentRoundId - 1);
        Message.Text = isOver ? T("SoloEventEndedPopup_text") : T("VQM001_RoundStartText", Solo.CurrentRoundId);
        HideWaiting(isOver);
        base.OnShowing(inData);
    }

    protected override void Remind() => Solo.SetRoundStartReminderEnabled(true);
}

public sealed class SoloWordLimitReachedPopup() : SoloPausePopup("word_limit_reached")
{
    long nextDayStart;

    protected override long EndOfPause => nextDayStart;

    public static SceneObject Build(SceneObject parent) => Build<SoloWordLimitReachedPopup>(parent);

    protected override void OnShowing(object?[]? inData)
    {
        // Has to precede base.OnShowing, which draws the countdown from it; otherwise the first
        // text would count towards the end stored at an earlier showing.
        nextDayStart = Solo.NextDayStart;
        Title.Text = T("SoloWordLimitReachedPopup_title");
        Message.Text = T("SoloWordLimitReachedPopup_text");
        base.OnShowing(inData);
    }

    protected override void Remind() => Solo.SetDailyWordLimitReminderEnabled(true);

    protected override void OnOkayClicked()
    {
        base.OnOkayClicked();
        CvTrackManager.Instance.LogMilestone("vqm_word_limit_reached", "");
    }
}
