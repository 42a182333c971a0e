/*
 * Draws the solo mode's card from the current state of SoloEventManager and handles a click on it.
 * RefreshProperties shows the time that TimeText chooses, and then either one notice about what
 * holds the player up or his progress through the milestones. Click reports the state of the round
 * before the base acts on the click.
 */
namespace Pictaro.Solo;

/// <summary>The solo mode's card in the events tab.</summary>
public sealed class SoloModeMetaItem : EventMetaItemUtility
{
    public static SceneObject Build(SceneObject parent) =>
        Build<SoloModeMetaItem>(parent, "SoloModeCard", "solo-card").Object;

    public override void RefreshProperties()
    {
        base.RefreshProperties();
        var solo = SoloEventManager.Instance;
        goButton.Object.Active = solo.IsEventUnlocked;
        ShowTime(TimeText(solo));
        // The first case that applies wins. A rest comes before the day's limit, so a player held
        // by both sees the countdown to the next round.
        if (!solo.IsEventUnlocked)
            ShowNotice(T("Event_Unlocks_At", ConvertInvariant.ToString(SoloEventManager.SoloEventData.UnlockLevel)),
                "icon-lock");
        else if (solo.IsResting)
            ShowNotice(T("VQM001_Cooldown", solo.CurrentRoundId, EventManager.CountdownTo(solo.NextRoundStart)),
                "icon-clock");
        else if (solo.IsWordLimitReached)
            ShowNotice(T("VQM001_WordLimit", EventManager.CountdownTo(solo.NextDayStart)), "icon-clock");
        else
            ShowProgress(solo.MilestoneProgress, solo.MilestoneText);
    }

    public override void Click()
    {
        var solo = SoloEventManager.Instance;
        // Hiding the button is not relied on alone: a click on a locked event is neither counted
        // nor passed to the base.
        if (!solo.IsEventUnlocked) return;
        // The pause is tested first, so a click during it is reported under its round even in free
        // mode.
        var round = solo.IsInCooldown ? $"round_{solo.CurrentRoundId}_cooldown"
            : solo.IsFreeModeActive ? "free_mode"
            : $"round_{solo.CurrentRoundId}";
        CvTrackManager.Instance.LogCounter("vqm_event", 1, "event_tab", "event_card", "click", round);
        base.Click();
    }

    /// <summary>The end of the event when it is near, and until then that of the round.</summary>
    static string? TimeText(SoloEventManager solo)
    {
        if (!solo.IsEventUnlocked || solo.CurrentRound is not { } round) return null;
        if (solo.EventEndText is { } eventEnd) return eventEnd;
        if (solo.IsFreeModeActive) return T("Solo_Free_Mode");
        return solo.IsInCooldown
            ? null
            : T("VQM001_Drawing_Event", round.RoundId, EventManager.CountdownTo(round.RoundEnd));
    }
}
