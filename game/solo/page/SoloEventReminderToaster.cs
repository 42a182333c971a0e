/*
 * Shows a reminder toast, reports what the player does with it and switches off the flag that
 * asked for it. Init keeps the reminder's kind, which the later reports are built from, so it has
 * to run before Hide and OnGoClicked.
 */
namespace Pictaro.Solo;

/// <summary>Says once that the round or the words have come for which the player has waited.</summary>
public sealed class SoloEventReminderToaster : EventReminderToast
{
    public const string Template = "UIPrefabs/VQM_ToastNotification";
    public const string WordLimit = "word_limit", RoundStart = "reminder";

    string _toasterType = "";

    public static SceneObject Build(SceneObject parent) => Build<SoloEventReminderToaster>(parent, "avatar-robot");

    public override void Init(EventReminder reminder)
    {
        base.Init(reminder);
        _toasterType = reminder.Kind;
        Count("view");
        // Cleared when the toast is set up and not when it is closed, so ignoring it uses the
        // reminder up as well.
        if (_toasterType == WordLimit) SoloEventManager.Instance.SetDailyWordLimitReminderEnabled(false);
        if (_toasterType == RoundStart) SoloEventManager.Instance.SetRoundStartReminderEnabled(false);
    }

    public override void Hide()
    {
        Count("close");
        base.Hide();
    }

    public override void OnGoClicked()
    {
        Count("redirect");
        // The base's Hide, because the override here would count a "close" on top of the
        // "redirect".
        base.Hide();
        SoloFeatureUIState.Open();
    }

    void Count(string clazz)
    {
        if (_toasterType is not (WordLimit or RoundStart)) return;
        CvTrackManager.Instance.LogCounter("vqm_toast", 1, "vqm_active_reminder",
            _toasterType == WordLimit ? WordLimit : "vqm_round_start", clazz);
    }
}
