/*
 * Introduces the quest with a picture, the remaining time and three short explanations. Build
 * registers two closing animations, one fading the picture and one shrinking the tokens. The main
 * button plays both, switches to the events tab and then closes, while the close button hides the
 * popup directly. OnShowing undoes the animations, so the popup can be shown again.
 */
namespace Pictaro.Events;

/// <summary>Explains the quest, and leads to its card.</summary>
public sealed class QuestEventMotdPopup : EventMotdPopup, IOffer
{
    /// <summary>
    /// Names under which the animations are added, played and measured; the three uses must agree.
    /// </summary>
    const string PictureOut = "MOTD_OUT_Controller", TokensOut = "MOTD_PencilQuest_OUT_Anim";

    /// <summary>
    /// Filled by Pane, one picture for each explanation.
    /// </summary>
    readonly List<CvImage> tokens = [];
    Animator popUpAnimator = null!, subPopAnimator = null!;
    CanvasGroup picture = null!;
    Tag eventDuration = null!;
    /// <summary>
    /// The running way out, or null before the first press.
    /// </summary>
    Routine? leaving;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("QuestEventMotdPopup", Tone.Tomato, T("Quest_Event_MOTD_Title"), closable: true);
        var view = popup.Object.Add<QuestEventMotdPopup>();
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        var picture = popup.Group("Rounded").Sized(840, 325);
        picture.Add<Clip>().Radius = Theme.BlockRadius;
        picture.Image("Picture", "quest-card", 840, 325);
        view.eventDuration = picture.Tag("Time", "", Tone.Ink, "icon-clock").Pin(Alignment.UpperRight, -20, 20);
        view.picture = picture.Add<CanvasGroup>();
        view.popUpAnimator = picture.Add<Animator>().Add(PictureOut, Motion.PopupOut, view.FadePicture);
        // The panes are added further down, but ShrinkTokens looks at the list only when it runs,
        // so it finds their pictures.
        view.subPopAnimator = popup.Object.Add<Animator>().Add(TokensOut, Motion.PopupOut, view.ShrinkTokens);
        view.Pane(popup, "token-quest", "Quest_Event_MOTD_Pane1");
        view.Pane(popup, "token-gift", "Quest_Event_MOTD_Pane2");
        view.Pane(popup, "tool-colour", "Quest_Event_MOTD_Pane3");
        popup.Button("Go", T("Quest_Event_MOTD_Button"), clicked: view.OnClickYes);
        popup.Object.EverySecond(view.RefreshQuestEventProperties);
        return popup.Object;
    }

    public override void OnClickYes()
    {
        // A second press during the animation would start another change of screen.
        if (leaving is { IsDone: false }) return;
        CvTrackManager.Instance.LogCounter("quests", 1, "motd", "introMOTD", "click");
        leaving = Run(ForceClosePopUp());
    }

    protected override void OnShowing(object?[]? inData)
    {
        // A part of 0 means full opacity and full size. Without this, a popup left through the
        // button would come back with its picture invisible and its tokens shrunk to nothing.
        FadePicture(0);
        ShrinkTokens(0);
        RefreshQuestEventProperties();
        CvTrackManager.Instance.LogCounter("quests", 1, "motd", "introMOTD", "view");
    }

    IEnumerator<object?> ForceClosePopUp()
    {
        popUpAnimator.Play(PictureOut);
        subPopAnimator.Play(TokensOut);
        // Waits for the longer of the two, so neither animation is cut off.
        yield return new WaitSeconds(Math.Max(
            Utils.GetAnimationLength(popUpAnimator, PictureOut), Utils.GetAnimationLength(subPopAnimator, TokensOut)));
        // The tab is changed first, and the popup is closed by the base class afterwards.
        GameStateManager.TransitionBasedOnScreenType(SCREEN_TYPE.EVENTS_TAB, checkForPopups: true);
        base.OnClickYes();
    }

    void FadePicture(float part) => picture.Alpha = 1 - part;

    /// <summary>
    /// Runs against the animation: at part 0.25 a token has 0.75 of its size.
    /// </summary>
    void ShrinkTokens(float part) => tokens.ForEach(token => token.Box.Scale = new(1 - part));

    void Pane(PopupBox popup, string sprite, string key)
    {
        var pane = popup.Group("Pane").Sized(840, 104);
        tokens.Add(pane.Image("Picture", sprite, 88, 88).Pin(Alignment.MiddleLeft, 12));
        // Starts at 128, clear of the picture, which ends at 12 + 88 = 100.
        pane.Paragraph("Text", T(key), align: Alignment.MiddleLeft).Fill(128, 0, 0, 0).ShrinkTo = TextSize.Steps;
    }

    /// <summary>
    /// Called on showing and then every second, so the time is right from the start and keeps
    /// counting down.
    /// </summary>
    void RefreshQuestEventProperties() =>
        eventDuration.Text = QuestEventManager.Instance.GetTimeLeftForEventAsFormattedString;
}
