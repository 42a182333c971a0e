namespace Pictaro.Events;

/// <summary>Explains the quest, and leads to its card.</summary>
public sealed class QuestEventMotdPopup : EventMotdPopup
{
    Tag eventDuration = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("QuestEventMotdPopup", Tone.Tomato, T("Quest_Event_MOTD_Title"));
        var view = popup.Object.Add<QuestEventMotdPopup>();
        var picture = popup.Group("Rounded").Sized(840, 325);
        picture.Add<Clip>().Radius = Theme.BlockRadius;
        picture.Image("Picture", "quest-card", 840, 325);
        view.eventDuration = picture.Tag("Time", "", Tone.Ink, "icon-clock").Pin(Alignment.UpperRight, -20, 20);
        Pane(popup, "token-quest", "Quest_Event_MOTD_Pane1");
        Pane(popup, "token-gift", "Quest_Event_MOTD_Pane2");
        Pane(popup, "tool-colour", "Quest_Event_MOTD_Pane3");
        popup.Button("Go", T("Quest_Event_MOTD_Button"), clicked: view.OnClickYes);
        popup.Object.EverySecond(view.RefreshQuestEventProperties);
        return popup.Object;
    }

    public override void OnClickYes()
    {
        CvTrackManager.Instance.LogCounter("quests", 1, "motd", "introMOTD", "click");
        GameStateManager.TransitionBasedOnScreenType(SCREEN_TYPE.EVENTS_TAB, checkForPopups: true);
        base.OnClickYes();
    }

    protected override void OnShowing(object?[]? inData)
    {
        RefreshQuestEventProperties();
        CvTrackManager.Instance.LogCounter("quests", 1, "motd", "introMOTD", "view");
    }

    static void Pane(PopupBox popup, string sprite, string key)
    {
        var pane = popup.Group("Pane").Sized(840, 104);
        pane.Image("Picture", sprite, 88, 88).Pin(Alignment.MiddleLeft, 12);
        pane.Paragraph("Text", T(key), align: Alignment.MiddleLeft).Fill(128, 0, 0, 0).ShrinkTo = TextSize.Steps;
    }

    void RefreshQuestEventProperties() =>
        eventDuration.Text = QuestEventManager.Instance.GetTimeLeftForEventAsFormattedString;
}
