/*
 * Shows the solo mode's page and keeps its timers in step with the event. Build lays out the parts
 * and keeps those that change in fields; Show calls Init, which fills in the prizes and timers and
 * picks the panel for normal or free mode. RefreshTimers then runs every second and reads the
 * event afresh, while the prizes, the bar and the choice of panel change only with Init. The start
 * button leads to the round's intro popup, or in free mode straight into a game.
 */
namespace Pictaro.Solo;

/// <summary>The round, the prizes and the way to the riddles.</summary>
public sealed class SoloModeFeatureUIScreen : Screen
{
    const float Width = 1008;

    /// <summary>
    /// Build fills these fields, not a constructor, so Init and RefreshTimers work only on a view
    /// that Build has made.
    /// </summary>
    Tag roundText = null!, eventEndText = null!;
    TextGraphic milestonesCompletedText = null!, starsNeededText = null!;
    SoloMilestoneRewardsMenu milestoneRewardsMenu = null!;
    SceneObject normalModeObject = null!, freeModeObject = null!;
    ProgressBar progressBar = null!;
    PushButton startCTA = null!;

    static SoloEventManager Solo => SoloEventManager.Instance;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("SoloModeFeatureUIScreen");
        var view = screen.Add<SoloModeFeatureUIScreen>();
        view.id = "solo_mode_featureui";
        screen.Panel("Ground", Theme.Ground, 0);
        var top = screen.PageTop("Top", T("Solo_Mode_Name"));
        top.Title.Sized(560, null).At(172, 6);
        top.Back.OnPointerUpEvent.AddListener(OnClickBack);
        screen.Add<BackKey>().Arrow = top.Back;
        top.IconButton("Info", "icon-info", clicked: OnClickInfo).At(932, 0);
        GameMetaTopBarSoloMode.Build(top, 908, 12);

        var stage = screen.Panel("Stage", Tone.Tomato.Face, Theme.CardRadius).At(Theme.Margin, 176, Width, 560);
        stage.Image("Picture", "solo-stage", Width, 440).At(0, 0);
        var times = stage.Row("Times").At(36, 452, Width - 72, 72);
        view.roundText = StageTag(times, "Round", "");
        view.eventEndText = StageTag(times, "Time", "icon-clock");

        screen.Text("Prizes", T("Solo_Prizes"), TextSize.Head, align: Alignment.MiddleLeft)
            .At(Theme.Margin, 772, 400, 60);
        // It tells of the whole way, as the number beside it does, and not only of that to the next prize.
        view.progressBar = screen.ProgressBar("Bar", 0).At(460, 784, 400);
        view.milestonesCompletedText = screen.Label("Won", "", TextSize.Text, align: Alignment.MiddleRight)
            .At(864, 772, 180, 60);
        view.milestoneRewardsMenu = SoloMilestoneRewardsMenu.Build(screen, Width, 280).At(Theme.Margin, 848);

        var way = screen.Panel("Way", Theme.Field).At(Theme.Margin, 1470, Width, 176);
        view.normalModeObject = way.Group("NormalMode");
        view.normalModeObject.Image("Star", "star", 96, 96).At(28, 40);
        view.starsNeededText = view.normalModeObject.Text("StarsNeeded", "", align: Alignment.MiddleLeft)
            .At(148, 64, 824, 48);
        // Shares the panel with the normal mode's group; Init keeps just one of the two active.
        view.freeModeObject = way.Paragraph("FreeMode", T("solo_mode_motd_free_text")).Fill(36, 0, 36, 0).Object;

        view.startCTA = screen.Button("Start", "", Tone.Tomato, clicked: OnClickStart).At(Theme.Margin, 1752, Width);
        screen.EverySecond(view.RefreshTimers);
        return screen;
    }

    public override void Show(Action? opened, bool back, bool immediate)
    {
        // Runs before the base shows the screen, so that it does not open with the texts of the
        // last visit.
        Init();
        base.Show(opened, back, immediate);
        VFXManager.Instance.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu, 3);
    }

    public void Init()
    {
        freeModeObject.Active = Solo.IsFreeModeActive;
        normalModeObject.Active = !Solo.IsFreeModeActive;
        RefreshMilestoneRewards();
        RefreshTimers();
        // Opening the page is what answers the indicator, so it goes off here and not on a click.
        Solo.SetTabIndicatorEnabled(false);
        // Reported a tenth of a second later, since Init runs before base.Show and the screen is
        // not yet open at this point.
        DelayRoutineManager.Instance.DoAfterDelay(0.1f, () =>
            ScreenManager.Instance.ViewDoneLoading(nameof(SoloModeFeatureUIScreen)));
    }

    public static void OnClickInfo() => Solo.ShowInfo();

    void RefreshMilestoneRewards()
    {
        milestonesCompletedText.Text = Solo.MilestoneText;
        milestoneRewardsMenu.Refresh();
        progressBar.Value = Solo.MilestoneProgress;
        // The count, the grid and the bar are set before this return, because they also hold when
        // no milestone is left. Only the line about missing stars needs a next one.
        if (Solo.GetNextMilestone() is not { } next) return;
        var needed = next.Target - PlayerManager.Instance.SoloStars;
        starsNeededText.Text = T("VQM001_StarsNeeded", needed, Counted("solostars", needed), next.Number);
    }

    /// <summary>The button follows too: whoever waits here for the next round can start with it.</summary>
    void RefreshTimers()
    {
        var solo = Solo;
        RefreshRoundDetails(solo);
        // The first obstacle that applies is the one named. The day's limit comes before the rest,
        // so a player held by both sees the countdown to the next day. Null means that he may
        // start, and this one value sets the button's state, text and icon, which keeps the three
        // in agreement.
        var obstacle = solo.IsWordLimitReached ? T("VQM001_WordLimitPopup", EventManager.CountdownTo(solo.NextDayStart))
            : solo.IsResting ? T("VQM001_Cooldown", solo.CurrentRoundId, EventManager.CountdownTo(solo.NextRoundStart))
            : null;
        startCTA.Interactable = obstacle == null;
        startCTA.Text = obstacle ?? T("Solo_Start_Drawing");
        startCTA.Icon = obstacle == null ? "icon-draw" : "icon-clock";
    }

    void RefreshRoundDetails(SoloEventManager solo)
    {
        // Free mode hides the round number altogether. The total is named only when the end is in
        // sight, as in round 9 of 10; before that the player sees the number alone.
        roundText.Text = solo.IsFreeModeActive ? T("Solo_Free_Mode")
            : solo.IsEndInSight ? T("VQM001_RoundText", solo.CurrentRoundId, SoloEventManager.SoloEventData.TotalRounds)
            : T("Solo_Round", solo.CurrentRoundId);
        // In free mode this is the text for the event's end, which can be null, and then the whole
        // tag is hidden instead of standing there empty. Otherwise the countdown runs to the start
        // of the next round during a pause, and to the end of the current one while it is played.
        var time = solo.IsFreeModeActive ? solo.EventEndText
            : solo.IsInCooldown ? T("VQM001_Round_Begins_Timer", EventManager.CountdownTo(solo.NextRoundStart))
            : T("VQM001_Round_Timer", EventManager.CountdownTo(solo.CurrentRound?.RoundEnd ?? 0));
        eventEndText.Object.Active = time != null;
        eventEndText.Text = time ?? "";
    }

    static Tag StageTag(INode parent, string name, string icon)
    {
        var tag = parent.Tag(name, "", Tone.Tomato, icon).Sized(null, 72);
        // Relies on a tag having a Row of its own; the exclamation mark only quiets the compiler
        // and would not stop a null from failing here.
        tag.Object.Get<Row>()!.Padding = new(32, 32, 0, 0);
        (tag.Ground.Color, tag.Label.Size) = (Tone.Tomato.Edge, TextSize.Text);
        return tag;
    }

    static void OnClickStart()
    {
        CvTrackManager.Instance.LogCounter("vqm_mainui", 1, "start_button", clazz: "click");
        // The free mode has no round to introduce, so the game starts at once. Otherwise the popup
        // stands in between, found by the id under which SoloEventReferences lists it.
        if (Solo.IsFreeModeActive) SoloGameManager.Instance.StartGame();
        else PopupManager.Instance.Show("SoloRoundIntroPopup");
    }

    static void OnClickBack()
    {
        CvTrackManager.Instance.LogCounter("vqm_mainui", 1, "back_button", clazz: "click");
        // Names the events tab as the goal instead of stepping back, so the arrow leads there even
        // when the reminder toast opened this page from elsewhere.
        GameStateManager.TransitionBasedOnScreenType(SCREEN_TYPE.EVENTS_TAB);
    }
}
