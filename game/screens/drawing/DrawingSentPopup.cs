/*
 * Shows what a sent drawing has earned, and lets the player share it or go on. Open hands a
 * SentDrawing to the popup manager and returns a task to wait on. Show keeps it in sent and fills
 * the parts from it, OnShowing then starts the motion, and Hide cleans up the art book progress.
 * Build knows no drawing yet, so whatever depends on one belongs in Show.
 */
namespace Pictaro.Screens;

/// <summary>A drawing that is on its way, and the experience that it has brought.</summary>
/// <param name="SpecialCategory">None for an ordinary word.</param>
public sealed record SentDrawing(string Word, int Reward, string? SpecialCategory, RenderTarget? Picture)
{
    public ArtBookResult? ArtBook { get; init; }
    public QuestProgress? Quest { get; init; }
}

/// <summary>Celebrates a drawing: its stars fly into the level bar.</summary>
public sealed class DrawingSentPopup : Popup
{
    public const string Id = "drawing_sent";

    /// <summary>
    /// The stars start at 1.5 seconds and fly for 2, so they land at 3.5; the art book progress
    /// gets 4.5, a second later.
    /// </summary>
    const float StarsDelay = 1.5f, StarsSeconds = 2, CreditsDelay = 4.5f;

    /// <summary>
    /// An empty drawing with no reward, so that Show has something to read even if it is given
    /// none.
    /// </summary>
    SentDrawing sent = new("", 0, null, null);
    Amount xpRewardField = null!;
    Tag specialCategoryText = null!;
    SceneObject reward = null!, specialWordReward = null!;
    LevelBar levelBar = null!;
    ArtBookToastProgress artBookProgress = null!;
    QuestIndicator questIndicator = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("DrawingSentPopup", Tone.Jade, T("drawing_sent_title"), "cheer", mascotSize: 440);
        popup.IsAwaited = true;
        var view = popup.Object.Add<DrawingSentPopup>();
        // The back key does not close it; Okay does, while Share leaves it open.
        view.canAndroidBackClose = false;
        view.reward = popup.Group("Reward").Sized(840, 120);
        view.xpRewardField = view.reward.Amount("Stars", "star", "", TextSize.Letter).Pin(Alignment.MiddleCenter);
        view.specialWordReward = popup.Group("Special").Sized(840, 56);
        view.specialCategoryText = view.specialWordReward.Tag("Category", "", Tone.Sun).Pin(Alignment.MiddleCenter);
        view.levelBar = popup.LevelBar("LevelBar");
        view.questIndicator = QuestIndicator.Build(popup);
        view.artBookProgress = ArtBookToastProgress.Build(popup);
        popup.Button("Share", T("Share"), Tone.Pale, "icon-share", view.OnShareClick);
        popup.Button("Okay", T("Okay"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    public static Task Open(SentDrawing sent) => PopupManager.Instance.ShowAndWait(Id, sent);

    public override bool Takes(object?[] values) => values is [SentDrawing];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // Without a SentDrawing in first place, or with null, the one from before stays.
        if (inData is [SentDrawing given, ..]) sent = given;
        reward.Active = sent.Reward > 0;
        xpRewardField.Text = T("Reward_Text", sent.Reward);
        specialWordReward.Active = sent.SpecialCategory != null;
        // Null hides the row, an empty name shows it with the general label, and a name such as
        // "Animals" is shown itself.
        specialCategoryText.Text = sent.SpecialCategory is { Length: > 0 } name ? name : T("Special_Words");
        levelBar.Show(sent.Reward);
        artBookProgress.SetProgressHandler(sent.ArtBook, CreditsDelay);
        return base.Show(inData, callback);
    }

    public override void Hide(bool cancelled, object?[]? outData)
    {
        // The value of cancelled is not passed on: however the popup is closed, the base is told
        // false.
        artBookProgress.Cleanup();
        base.Hide(false, outData);
    }

    protected override void OnShowing(object?[]? inData)
    {
        Object.Celebrate();
        questIndicator.SetQuestEventProgress(sent.Quest);
        levelBar.FlyStars(xpRewardField, StarsDelay, StarsSeconds);
        // What follows is counted only for players who have not completed that tutorial; steps
        // meant for everybody belong above this line.
        if (FTUEManager.Instance.CheckFTUECompleted(NextPlayersPopup.Tutorial)) return;
        Run(DelayRoutineManager.StartAfterDelay(StarsDelay, () =>
            CvTrackManager.Instance.LogCounter("tutorial", 1, "step_16", "collect_xp", "continue")));
    }

    void OnShareClick()
    {
        var text = T("Share_Drawing_Title") + "\n" + T("Share_Drawing_Text");
        // Without a picture nothing is shared, yet the click is still counted below.
        if (sent.Picture is { } picture)
            ShareUtil.TellPlace(ShareUtil.DoShare(picture, text, GameConstants.InviteFriendsUrl));
        CvTrackManager.Instance.LogCounter("drawing", 1, "share", "click", sent.Word);
    }
}
