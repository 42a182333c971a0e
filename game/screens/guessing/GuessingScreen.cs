/*
 * Lays out the header, the paper and the tile rack, and shows one turn either as a guess or as the
 * replay of one. Build makes the parts, Init shows the players before the word is known, and Begin
 * takes the word and opens the cover. When the cover closes, the shield goes and startPlayback
 * tells the listener to run the drawing. The mode and streak set by Init steer the later steps, so
 * Init has to come before Begin.
 */
namespace Pictaro.Screens;

/// <summary>A drawing appears above the letter tiles. The player guesses it, or watches how the opponent did.</summary>
public sealed partial class GuessingScreen : Screen
{
    const float CanvasHeight = 960, FooterTop = PhaseHeader.Height + CanvasHeight;

    PhaseHeader header = null!;
    ProgressBar progress = null!;
    BackKey backKey = null!;
    SceneObject shield = null!, correctFlag = null!;
    Tag language = null!;
    /// <summary>
    /// Both stay empty until Init brings the name and Begin the word. The name is kept in its short
    /// form.
    /// </summary>
    string correctWord = "", opponentName = "";
    bool isPlayback;
    int streak;

    public DrawingHandler DrawingHandler { get; private set; } = null!;
    public TileRackHandler TileRackHandler { get; private set; } = null!;

    /// <summary>The cover has gone, and the drawing may begin.</summary>
    public event Action? startPlayback;
    public event Action? onBackButtonClick;
    public event Action? onOpponentPicClick;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("GuessingScreen");
        var view = screen.Add<GuessingScreen>();
        view.id = "guessing_screen";
        // Stays false until Begin calls BeReady, as the word may still have to be fetched.
        view.IsReady = false;
        screen.Panel("Ground", Theme.Ground, 0);
        view.DrawingHandler =
            DrawingHandler.Build(screen.Group("Paper").At(0, PhaseHeader.Height, CanvasRoot.Width, CanvasHeight));
        view.BuildFooter(screen.Group("Footer").At(0, FooterTop, CanvasRoot.Width, CanvasRoot.Height - FooterTop));
        view.BuildHeader();
        // Added last, so it lies over the paper, the footer and the header and catches presses
        // until the cover has closed.
        view.shield = screen.Group("Shield").Add<HitArea>().Object;
        return screen;
    }

    /// <summary>Shows who plays. Nothing can be pressed until the cover has been seen.</summary>
    public void Init(GameBlob game, string opponentName, int streakLength, bool isPlayback)
    {
        // Has to be set first: the titles, the language tag and the fast play button all go by it.
        this.isPlayback = isPlayback;
        var phase = isPlayback ? Tone.Jade : Tone.Cobalt;
        header.Object.Get<Block>()!.Tone = phase;
        progress.Well = progress.WellEdge = phase.Edge;
        header.Players.ShowGame(game);
        header.Players.MyPen.Active = isPlayback;
        header.Players.OpponentPen.Active = !isPlayback;
        header.Players.Opponent.Object.Get<CvButton>()!.Enabled = !isPlayback;
        ShowStreak(streakLength);
        this.opponentName = Blocks.ShortName(opponentName);
        // A guess gets its title here, without the word. The title of a replay names the word, so
        // it waits for Begin.
        if (opponentName != "" && !isPlayback) header.Title.Text = T("Guess_Title", this.opponentName);
        DrawingHandler.Init(DrawingMode.Remote);
        TileRackHandler.Actions.Show(isPlayback ? TileRackMode.Playback : TileRackMode.Guessing);
        PopupManager.Instance.CloseActivePopup("starting_game");
        InitializeAdSection();
    }

    /// <summary>The word is known: the cover comes, and after it the drawing.</summary>
    public void Begin(GameBlob game, string wordToGuess, int reward)
    {
        correctWord = wordToGuess;
        ShowLanguage(game.Data.WordLanguage);
        if (opponentName != "" && isPlayback)
            header.Title.Text =
                T("Guess_Watch_Title", opponentName, TextGraphic.Escape(wordToGuess.ToUpperInvariant()));
        var mode = isPlayback ? CoverMode.Playback : CoverMode.Guess;
        // The screen is only just being opened.
        DelayRoutineManager.Instance.DoAfterDelay(0, () =>
        {
            // The player may have left during the delay, and the cover must not open over another
            // screen.
            if (!IsOpen) return;
            var cover = new Cover(mode, streak, Reward: reward, Game: game);
            DandGCoverPopup.Open(cover, OnCoverClosed);
            // For a guess the screen reports ready after the time the cover's motion takes, for a
            // replay at once.
            BeReady(after: isPlayback ? 0 : Motion.Cover.Seconds);
        });
    }

    public override void Show(Action? opened, bool back, bool immediate)
    {
        VFXManager.Instance.EndMenuMusic();
        // Bombs may have been bought or used since the screen was last shown, so the count and
        // price are read again.
        UpdateBombCount(fireBombStats: false);
        base.Show(opened, back, immediate);
    }

    /// <summary>
    /// Raises just the number on the screen, from 3 to 4 for instance. The streak in the game is
    /// counted by the controller, so a second call for the same guess would show one too many.
    /// </summary>
    public void IncreaseStreak()
    {
        ShowStreak(streak + 1);
        var number = header.Players.Streak;
        Motion.Mascot.Play(number, size => number.Box.Scale = new(size), 1.5f, 1);
    }

    /// <summary>It takes the place of the buttons.</summary>
    public void ShowCorrectFlag()
    {
        TileRackHandler.Actions.Object.Active = false;
        correctFlag.Active = true;
        // Starts at nothing, or the flag would stand there at full size until its delayed motion
        // begins.
        correctFlag.Box.Scale = Vector2.Zero;
        // The last tile is still in the air.
        Motion.Mascot.Play(correctFlag, size => correctFlag.Box.Scale = new(size)).After(Motion.Tile.Seconds);
    }

    /// <summary>Takes back the end of a guess.</summary>
    public void ResetTiles()
    {
        correctFlag.Active = false;
        TileRackHandler.OnRecall(resetState: true);
    }

    protected override void Update()
    {
        // The bar follows the replay while it runs. Once it is off, a bar that had begun is filled
        // if the drawing reached its end, as the last running frame may have left it short. A
        // replay stopped at 0.4 leaves the bar where it was.
        if (DrawingHandler.Playback.Enabled) progress.Value = DrawingHandler.Playback.Progress;
        else if (progress.Value > 0 && DrawingHandler.Playback.Progress == 1) progress.Value = 1;
        // Checked in each update because the tutorial can be completed at any time during the
        // turn. Once enabled, the key is not turned off again here.
        if (!backKey.Enabled && !shield.Active) backKey.Enabled = HasLearnedToGuess;
    }

    static bool HasLearnedToGuess => FTUEManager.Instance.CheckFTUECompleted("guessing_ftue");

    void BuildHeader()
    {
        header = Object.PhaseHeader("Header", Tone.Cobalt, T("Guess_Intro"));
        header.Back.OnPointerUpEvent.AddListener(() => onBackButtonClick?.Invoke());
        // The key presses the same arrow as the pointer, so both end in onBackButtonClick.
        backKey = Object.Add<BackKey>();
        backKey.Arrow = header.Back;
        backKey.Enabled = false;
        var opponent = header.Players.Opponent.Object;
        opponent.Add<HitArea>();
        opponent.Add<CvButton>().OnPointerUpEvent.AddListener(() => onOpponentPicClick?.Invoke());
        language = header.Object.Tag("Language", "").Pin(Alignment.UpperRight, -36, 48);
        // Runs along the lower edge of the header, its own height above the paper.
        progress = Object.ProgressBar("Progress", 0, Tone.Sun)
            .At(0, PhaseHeader.Height - Theme.BarEdge, CanvasRoot.Width, Theme.BarEdge);
    }

    void BuildFooter(SceneObject footer)
    {
        TileRackHandler = TileRackHandler.Build(footer);
        WireActions(TileRackHandler.Actions);
        // Sits at the height of the buttons, which ShowCorrectFlag hides before it shows the flag.
        var flag = footer.Panel("CorrectFlag", Tone.Jade.Face, Theme.CardRadius).At(240, RackActions.Top, 600, 128);
        var line = flag.Row("Line", 20).Fill(24, 0, 24, 0);
        line.Icon("Icon", "icon-check", 72, Theme.White);
        line.Text("Text", T("Guess_Correct"), TextSize.Display, Theme.White);
        correctFlag = flag.Object;
        correctFlag.Active = false;
    }

    /// <summary>
    /// Runs the same way whether the cover was cancelled or ran its course, since the drawing has
    /// to begin in both cases.
    /// </summary>
    void OnCoverClosed(bool cancelled, object?[]? outData)
    {
        if (!IsOpen) return;
        shield.Active = false;
        if (!HasLearnedToGuess) CvTrackManager.Instance.LogCounter("tutorial", 1, "guess_ftue", "start");
        // The mode becomes part of the name: "guessing_screen_playback" or
        // "guessing_screen_guessing".
        ScreenManager.Instance.ViewDoneLoading(id + (isPlayback ? "_playback" : "_guessing"));
        startPlayback?.Invoke();
    }

    /// <summary>Without it nobody would look for a word of another language.</summary>
    public void ShowLanguage(string code)
    {
        // A null hides the tag, which is also how a replay goes without it, whatever the language
        // of the word.
        var foreign = isPlayback ? null : WordManager.Instance.FindForeign(code);
        language.Object.Active = foreign != null;
        if (foreign != null) language.Text = T("Guess_Language_" + foreign);
    }

    void ShowStreak(int length)
    {
        // Kept as a number too, for the cover to show and for IncreaseStreak to count on from.
        streak = length;
        header.Players.Streak.Text = ConvertInvariant.ToString(length);
    }
}
