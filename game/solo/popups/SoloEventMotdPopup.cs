/*
 * Fills and drives the announcement of the solo mode, which has two forms in one layout. Build
 * lays it out and starts the one-second refresh of the time tag. Show picks the form from the
 * values it is given and keeps it in isIntro. The okay button reads that flag later: as an
 * introduction it leads to the events tab first, as an explanation it goes straight to OnClickYes.
 */
namespace Pictaro.Solo;

/// <summary>Presents the solo mode and leads to its card, or only explains it.</summary>
public sealed class SoloEventMotdPopup : EventMotdPopup, IOffer
{
    TextGraphic text = null!;
    PushButton okay = null!;
    Tag unlockedObject = null!, eventText = null!;
    bool isIntro;

    static SoloEventManager Solo => SoloEventManager.Instance;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("SoloEventMotdPopup", Tone.Tomato, T("solo_mode_motd_title"), closable: true);
        var view = popup.Object.Add<SoloEventMotdPopup>();
        // Closing by the cross skips OnOkayClicked, so there is no change of screen and no solo
        // tutorial.
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        var picture = popup.Group("Rounded").Sized(840, 325);
        picture.Add<Clip>().Radius = Theme.BlockRadius;
        picture.Image("Picture", "solo-card", 840, 325);
        view.unlockedObject = picture.Tag("Unlocked", T("solo_mode_motd_unlocked"), Tone.Sun)
            .Pin(Alignment.UpperLeft, 20, 20);
        view.eventText = picture.Tag("Time", "", Tone.Ink, "icon-clock").Pin(Alignment.UpperRight, -20, 20);
        view.text = popup.Paragraph("Text", "");
        view.okay = popup.Button("Okay", "", clicked: view.OnOkayClicked);
        popup.Object.EverySecond(view.RefreshTimers);
        return popup.Object;
    }

    public static void Explain(SoloEventManager solo) =>
        PopupManager.Instance.Show(solo.GetEventMotdPopupId, [solo.eventType.ToString(), "info"]);

    public override bool Takes(object?[] values) => values is [string, "info"] || base.Takes(values);

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        PutOffHomeTutorial();
        var isFree = Solo.IsFreeModeActive;
        // Without "info" in second place it is an introduction: null, an empty array or a lone
        // event type give true, the pair from Explain gives false.
        unlockedObject.Object.Active = isIntro = inData is not [_, "info", ..];
        okay.Text = T(isIntro ? "Event_Go" : "Okay");
        text.Text = T(isFree ? "solo_mode_motd_free_text" : "solo_mode_motd_text");
        RefreshTimers();
        CvTrackManager.Instance.LogCounter("vqm_event", 1, "motd", isFree ? "free_mode_motd" : "introMOTD", "view",
            isIntro ? "intro" : "info");
        return base.Show(inData, callback);
    }

    /// <summary>
    /// Leaves other tutorials running, as it aborts only while the one of the home screen is
    /// active.
    /// </summary>
    static void PutOffHomeTutorial()
    {
        if (FTUEManager.Instance.IsFTUEActive("homescreen")) FTUEManager.Instance.AbortFTUE();
    }

    void RefreshTimers()
    {
        var time = Solo.EventEndText;
        // A null end text hides the tag, and a later tick shows it again once there is one.
        eventText.Object.Active = time != null;
        eventText.Text = time ?? "";
    }

    void OnOkayClicked()
    {
        if (isIntro)
        {
            GameStateManager.TransitionBasedOnScreenType(SCREEN_TYPE.EVENTS_TAB);
            // Coming home may have begun it, and the robot's own tutorial has only this one chance.
            PutOffHomeTutorial();
            if (!Solo.IsFreeModeActive) FTUEManager.Instance.ShowFTUE("solo_mode_intro");
        }
        OnClickYes();
        CvTrackManager.Instance.LogCounter("vqm_event", 1, "motd", "introMOTD", "click");
    }
}
