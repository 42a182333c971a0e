namespace Pictaro.Screens;

/// <summary>
/// How a guess has ended, the player's own or one that was watched. A solved one shows what it brought and then the
/// way to the next coins, and closes by itself.
/// </summary>
public sealed partial class GuessResultPopup : Popup
{
    public enum Mode { NONE, GUESS, PLAYBACK }

    const string Id = "guess_result", StreakTutorial = "streak_ftue";
    const int Praises = 10, FlyingCoins = 5;

    /// <summary>Seconds.</summary>
    const float AutoCloseTime = 2.2f, xpShowDelay = 0.8f, StarsDelay = 1, FlightTime = 3, StreakFillTime = 1;

    Mode popUpMode;
    Routine? course;
    ArtBookToastProgress artBookProgress = null!;

    /// <summary>The player has solved it. Ends when the popup closes, as do the next two.</summary>
    public static Task ShowGuessed(
        GameBlob game, string opponentName, int experience, ArtBookResult? credits = null, QuestProgress? quest = null)
    {
        var (streak, reward) = (game.Data.CurrentStreak, game.Data.CurrentWordReward);
        return PopupManager.Instance.ShowAndWait(Id,
            [(int)Mode.GUESS, true, streak, reward, opponentName, experience, .. StreakValues(game), quest, credits]);
    }

    /// <summary>The opponent has solved it.</summary>
    public static Task ShowWatched(GameBlob game, string opponentName) => PopupManager.Instance.ShowAndWait(Id,
        [(int)Mode.PLAYBACK, true, game.Data.CurrentStreak, 0, opponentName, .. StreakValues(game)]);

    public static Task ShowMissed(Mode mode, string word, QuestProgress? quest = null) =>
        PopupManager.Instance.ShowAndWait(Id, (int)mode, false, word.ToUpperInvariant(), quest);

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is not [int mode, bool isGuessSuccess, ..]) return base.Show(inData, callback);
        popUpMode = (Mode)mode;
        artBookProgress.SetProgressHandler(inData.OfType<ArtBookResult>().FirstOrDefault(), StarsDelay);
        if (popUpMode == Mode.GUESS)
            CvTrackManager.Instance.LogCounter("guess", 1, "prediction", isGuessSuccess ? "correct" : "incorrect");
        var steps = isGuessSuccess ? ShowWin(inData) : ShowLoss($"{inData.ElementAtOrDefault(2)}");
        var isNew = base.Show(inData, callback);
        var quest = inData.OfType<QuestProgress>().FirstOrDefault();
        taskIndicator.SetQuestEventProgress(isGuessSuccess ? quest : null);
        loseTaskIndicator.SetQuestEventProgress(isGuessSuccess ? null : quest);
        Stop(course);
        course = steps == null ? null : Run(steps);
        return isNew;
    }

    public override void Hide(bool cancelled, object?[]? outData)
    {
        Stop(course);
        artBookProgress.Cleanup();
        base.Hide(cancelled, outData);
    }

    static object?[] StreakValues(GameBlob game)
    {
        var (rewards, streak) = (RewardManager.Instance, game.Data.CurrentStreak);
        return
        [
            rewards.CurrentProgressForCoins(streak),
            rewards.RequiredProgressForCoins(streak),
            rewards.NextStreakCoinReward(streak),
            game.OpponentId,
        ];
    }

    /// <summary>Gives what is to follow once the popup is shown.</summary>
    IEnumerator<object?> ShowWin(object?[] inData)
    {
        int Number(int place) => inData.ElementAtOrDefault(place) as int? ?? 0;
        var isOwn = popUpMode != Mode.PLAYBACK;
        // The values of the streak follow those that only some modes have.
        var rest = popUpMode switch { Mode.GUESS => 6, Mode.PLAYBACK => 5, _ => 4 };
        var praise = PlayerManager.Instance.NumDrawings % Praises;
        var opponentName = Blocks.ShortName(inData.ElementAtOrDefault(4) as string ?? "");
        var experience = popUpMode == Mode.GUESS ? Number(5) : 0;
        var coins = new StreakCoins(Number(2), Number(rest), Number(rest + 1), Number(rest + 2));

        Dress(Tone.Jade, "cheer", T(isOwn ? "guess_result_title" : "guess_result_watched_title"));
        ShowOnly(opponent, isOwn ? guessResult : coinProgress);
        ShowOpponent(inData.ElementAtOrDefault(rest + 3));
        reaction.Text = T("guess_result_praise_" + (isOwn ? praise : Praises - 1 - praise));
        winLine.Text = T(isOwn ? "guess_result_text" : "guess_result_watched_text", opponentName);
        streakWon.Text = ConvertInvariant.ToString(coins.Streak);
        XPRewarded.Text = T("Reward_Text", experience);
        levelBar.Show(experience);
        ShowStreak(coins);
        return Celebrate(coins, isOwn);
    }

    IEnumerator<object?> Celebrate(StreakCoins coins, bool isOwn)
    {
        Object.Celebrate();
        levelBar.FlyStars(XPRewarded.Icon, StarsDelay, FlightTime);
        yield return new WaitSeconds(AutoCloseTime * (isOwn ? 1.6f : 0.2f));
        SwitchToCoinProgress(coins, isOwn);
        yield return new WaitSeconds(xpShowDelay);
        var tutorials = FTUEManager.Instance;
        tutorials.ShowFTUE(StreakTutorial);
        // Also a tutorial that does not begin, or is broken off, lets the turn go on.
        while (tutorials.IsFTUEActive(StreakTutorial)) yield return null;
        yield return new WaitSeconds(AutoCloseTime);
        Hide(false);
    }

    void SwitchToCoinProgress(StreakCoins coins, bool isOwn)
    {
        if (isOwn)
        {
            box.Title!.Text = T("guess_result_streak_title", coins.Streak);
            ShowOnly(coinProgress);
            Motion.Mascot.Play(flame, size => flame.Box.Scale = new(size), 0.6f, 1);
        }
        streakBar.FillTo((float)coins.Progress / coins.Goal, StreakFillTime);
        if (!coins.IsReached) return;
        Layout.RebuildNow(box.Window.Box);
        var sounds = VFXManager.Instance;
        sounds.PlaySound("earn");
        sounds.FlyerSprite("coin", FlyingCoins, flame.Icon.Box.WorldPosition, prize.Box.WorldPosition, FlightTime, () =>
        {
            prize.Swell();
            sounds.PlaySound("earn", volume: 0.5f);
        });
    }

    /// <summary>Nothing follows by itself when it is for the player to close it.</summary>
    IEnumerator<object?>? ShowLoss(string word)
    {
        var isOwn = popUpMode != Mode.PLAYBACK;
        Dress(isOwn ? Tone.Cobalt : Tone.Jade, "oops", T("guess_result_missed_title"));
        ShowOnly(loseSection);
        missingWord.Active = word != "";
        LayTiles(word);
        loseReaction.Text = T(isOwn ? "guess_result_missed_text" : "guess_result_watched_missed_text");
        acknowledge.Active = isOwn;
        if (isOwn) CvTrackManager.Instance.LogCounter("guess", 1, "welltried", "view");
        return isOwn ? null : DelayRoutineManager.StartAfterDelay(AutoCloseTime + xpShowDelay, () => Hide(false));
    }

    void onGiveUpAcknowledged()
    {
        CvTrackManager.Instance.LogCounter("guess", 1, "welltried", "close");
        Hide(false);
    }

    /// <summary>A streak on its way from one reward to the next.</summary>
    readonly record struct StreakCoins(int Streak, int Progress, int Goal, int Coins)
    {
        public bool IsReached => Progress == Goal;
        public int Missing => Goal - Progress;
    }
}
