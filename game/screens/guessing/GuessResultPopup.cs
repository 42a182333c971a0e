namespace Pictaro.Screens;

/// <summary>What there is to tell of a guess.</summary>
/// <param name="Solved">The game, if the word was found.</param>
/// <param name="Word">The one that was not.</param>
public sealed record GuessResult(GuessResultPopup.Mode Mode, GameBlob? Solved = null, string Word = "")
{
    public string OpponentName { get; init; } = "";
    public int Experience { get; init; }
    public ArtBookResult? Credits { get; init; }
    public QuestProgress? Quest { get; init; }

    /// <summary>The coins of the streak have just come.</summary>
    public bool IsPaid { get; init; } = true;
}

/// <summary>
/// How a guess has ended, the player's own or one that was watched. A solved one shows what it brought and then the
/// way to the next coins, and closes by itself.
/// </summary>
public sealed partial class GuessResultPopup : Popup
{
    public enum Mode { NONE, GUESS, PLAYBACK }

    public const string Id = "guess_result";

    const string StreakTutorial = "streak_ftue";
    const int Praises = 10, FlyingCoins = 5;

    /// <summary>Seconds.</summary>
    const float AutoCloseTime = 2.2f, xpShowDelay = 0.8f, StarsDelay = 1, FlightTime = 3, StreakFillTime = 1;

    GuessResult result = new(Mode.NONE);
    Routine? course;
    ArtBookToastProgress artBookProgress = null!;

    bool IsOwn => result.Mode == Mode.GUESS;

    /// <summary>Another window may cover the game, and nothing else would tell him how the guess has ended.</summary>
    static bool IsPlayerAway => !Engine.IsFocused && Engine.Untouched > AutoCloseTime;

    /// <summary>Ends when the popup closes.</summary>
    public static Task Tell(GuessResult result) => PopupManager.Instance.ShowAndWait(Id, result);

    public override bool Takes(object?[] values) => values is [GuessResult];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is not [GuessResult told]) return base.Show(inData, callback);
        result = told;
        var isSolved = result.Solved != null;
        artBookProgress.SetProgressHandler(result.Credits, StarsDelay);
        if (IsOwn) CvTrackManager.Instance.LogCounter("guess", 1, "prediction", isSolved ? "correct" : "incorrect");
        var steps = result.Solved is { } game ? ShowWin(game) : ShowLoss(result.Word.ToUpperInvariant());
        var isNew = base.Show(inData, callback);
        taskIndicator.SetQuestEventProgress(isSolved ? result.Quest : null);
        loseTaskIndicator.SetQuestEventProgress(isSolved ? null : result.Quest);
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

    /// <summary>Gives what is to follow once the popup is shown.</summary>
    IEnumerator<object?> ShowWin(GameBlob game)
    {
        var praise = PlayerManager.Instance.NumDrawings % Praises;
        var opponentName = Blocks.ShortName(result.OpponentName);
        var coins = StreakCoins.Of(game.Data.CurrentStreak);

        Dress(Tone.Jade, "cheer", T(IsOwn ? "guess_result_title" : "guess_result_watched_title"));
        ShowOnly(opponent, IsOwn ? guessResult : coinProgress);
        opponentPicture.ShowPlayer(game.OpponentId);
        reaction.Text = T("guess_result_praise_" + (IsOwn ? praise : Praises - 1 - praise));
        winLine.Text = T(IsOwn ? "guess_result_text" : "guess_result_watched_text", opponentName);
        streakWon.Text = ConvertInvariant.ToString(coins.Streak);
        XPRewarded.Text = T("Reward_Text", result.Experience);
        levelBar.Show(result.Experience);
        ShowStreak(coins);
        return Celebrate(coins);
    }

    IEnumerator<object?> Celebrate(StreakCoins coins)
    {
        Object.Celebrate();
        levelBar.FlyStars(XPRewarded, StarsDelay, FlightTime);
        yield return new WaitSeconds(AutoCloseTime * (IsOwn ? 1.6f : 0.2f));
        SwitchToCoinProgress(coins);
        yield return new WaitSeconds(xpShowDelay);
        var tutorials = FTUEManager.Instance;
        tutorials.ShowFTUE(StreakTutorial);
        // Also a tutorial that does not begin, or is broken off, lets the turn go on.
        while (tutorials.IsFTUEActive(StreakTutorial)) yield return null;
        for (var rest = CloseOnceRead(AutoCloseTime); rest.MoveNext();) yield return null;
    }

    void SwitchToCoinProgress(StreakCoins coins)
    {
        if (IsOwn)
        {
            box.Title!.Text = T("guess_result_streak_title", coins.Streak);
            ShowOnly(coinProgress);
            Motion.Mascot.Play(flame, size => flame.Box.Scale = new(size), 0.6f, 1);
        }
        streakBar.FillTo((float)coins.Progress / coins.Goal, StreakFillTime);
        if (!coins.IsReached || !result.IsPaid) return;
        Layout.RebuildNow(box.Window.Box);
        var sounds = VFXManager.Instance;
        sounds.PlaySound("earn");
        sounds.FlyerSprite("coin", FlyingCoins, flame.Icon.Box.WorldPosition, prize.Box.WorldPosition, FlightTime,
            () => sounds.Land(prize), number: flame.Number);
    }

    /// <summary>Nothing follows by itself when it is for the player to close it.</summary>
    IEnumerator<object?>? ShowLoss(string word)
    {
        Dress(IsOwn ? Tone.Cobalt : Tone.Jade, "oops", T("guess_result_missed_title"));
        ShowOnly(loseSection);
        missingWord.Active = word != "";
        LayTiles(word);
        loseReaction.Text = T(IsOwn ? "guess_result_missed_text" : "guess_result_watched_missed_text");
        acknowledge.Active = IsOwn;
        if (IsOwn) CvTrackManager.Instance.LogCounter("guess", 1, "welltried", "view");
        return IsOwn ? null : CloseOnceRead(AutoCloseTime + xpShowDelay);
    }

    /// <summary>Whoever has only just left shows that while the time runs.</summary>
    IEnumerator<object?> CloseOnceRead(float seconds)
    {
        for (var read = 0f; read < seconds; read = IsPlayerAway ? 0 : read + Engine.DeltaTime) yield return null;
        Hide(false);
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

        public static StreakCoins Of(int streak)
        {
            var rewards = RewardManager.Instance;
            return new(streak, rewards.CurrentProgressForCoins(streak), rewards.RequiredProgressForCoins(streak),
                rewards.NextStreakCoinReward(streak));
        }
    }
}
