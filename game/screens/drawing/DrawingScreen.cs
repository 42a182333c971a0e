/*
 * Puts a drawing turn on the screen and turns presses into events that others act on. Build makes
 * the parts once, Init lays out paper for a game, DisplayDrawingWord fills in the word, and
 * ShowCoverPopup announces it, so the word has to be set before the cover opens. Clearing the
 * paper and setting up the recorder are passed on to the drawing handler. Show raises OnReturned
 * when the player comes back, and Hide raises OnLeft, on which the tutorial ends itself.
 */
namespace Pictaro.Screens;

/// <summary>Where the player draws: the word above, the paper, and the tools below.</summary>
public sealed partial class DrawingScreen : Screen
{
    /// <summary>
    /// The footer starts at PhaseHeader.Height plus this, so a change here moves the tools as well.
    /// </summary>
    const float PaperHeight = 960;

    PhaseHeader header = null!;
    Tag difficulty = null!;
    PushButton specialWordCategoryButton = null!;
    Toast toastForNewColors = null!;
    /// <summary>
    /// The word as it was given, while the header shows it through Spelling; the cover takes it
    /// from here.
    /// </summary>
    string drawingWord = "";

    public event Action? onBackButtonClick, onChangeDrawingWordClick, onSpecialCategoryClick, onOpponentPicClick;

    /// <summary>Another screen has come, and the player is back from it: from the shop or a profile.</summary>
    public event Action? OnLeft, OnReturned;

    public DrawingHandler drawingHandler { get; private set; } = null!;
    public DrawingToolsMenu Tools { get; private set; } = null!;

    static PopupManager Popups => PopupManager.Instance;
    static FTUEManager Tutorials => FTUEManager.Instance;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("DrawingScreen");
        var view = screen.Add<DrawingScreen>();
        view.id = "drawing_screen";
        // Stays so until ShowCoverPopup calls BeReady, timed by the motion of the cover.
        view.IsReady = false;
        screen.Panel("Ground", Theme.Ground, 0);

        var paper = screen.Group("Paper").At(0, PhaseHeader.Height, CanvasRoot.Width, PaperHeight);
        view.drawingHandler = DrawingHandler.Build(paper);
        var footer = screen.Group("Footer");
        footer.At(0, PhaseHeader.Height + PaperHeight, CanvasRoot.Width, DrawingToolsMenu.Height);
        // The handler and the screen share one menu, so what the tutorial asks of Tools holds for
        // the handler too. The handler must exist first, hence the paper is built before the
        // footer.
        view.drawingHandler.drawingToolsMenu = view.Tools = DrawingToolsMenu.Build(footer);

        view.BuildHeader();
        view.toastForNewColors = screen.Toast("NewColors").Pin(Alignment.LowerCenter, 0, -460);
        return screen;
    }

    /// <summary>The way back stays lit above the popups that belong to this screen.</summary>
    public static void AddBackButton(SceneObject popup) => popup
        .IconButton("Back", "icon-back", clicked: () => GameStateDrawing.OnTop?.DrawingScreenView.onBackButtonClicked())
        .At(36, 20);

    /// <summary>Lays out new paper, without a word yet.</summary>
    public void Init(GameBlob game, DrawingRecorder recorder)
    {
        drawingHandler.Init(DrawingMode.Local, recorder);
        header.Players.ShowGame(game);
        // An empty word switches the difficulty tag off, so the EASY given here is not seen; the
        // next real word brings its own.
        DisplayDrawingWord("", WordComplexity.EASY);
        InitializeAdSection();
    }

    public void DisplayDrawingWord(string word, WordComplexity complexity)
    {
        drawingWord = word;
        header.Title.Text = Spelling.Of(word);
        difficulty.Object.Active = word != "";
        difficulty.Show(complexity);
    }

    /// <summary>Announces the word. Tutorials about the tools begin when those can be seen.</summary>
    public void ShowCoverPopup(GameBlob game)
    {
        var cover = new Cover(CoverMode.Draw, game.Data.CurrentStreak, drawingWord.ToUpperInvariant(), Game: game);
        BeReady(after: Motion.Cover.Seconds);
        DandGCoverPopup.Open(cover, (_, _) =>
        {
            TellOfNewColors();
            // While a tutorial is active, the report that the screen has loaded is left to its
            // callback; otherwise it goes out at once.
            if (Tutorials.IsFTUEActive()) Tutorials.SetFTUECallback(Loaded);
            else Loaded();
        });
        // The popup is looked up by its id, so this has to follow Open. If none is found, Above
        // becomes null.
        drawingHandler.drawingArea.Above = PopupManager.Instance.GetPopupById(DandGCoverPopup.Id)?.Object;

        // With the id from Build this reports "drawing_screen_loaded"; renaming the id changes the
        // report too.
        void Loaded() => ScreenManager.Instance.ViewDoneLoading(id + "_loaded");
    }

    /// <summary>
    /// On empty paper without a stroke under way nothing is called, whatever fireDeleteStats says.
    /// ForceClearDrawing skips this check.
    /// </summary>
    public void ClearDrawing(bool fireDeleteStats)
    {
        if (drawingHandler.HasDrawing || drawingHandler.HasActiveStrokes) drawingHandler.ClearDrawing(fireDeleteStats);
    }

    public void ForceClearDrawing() => drawingHandler.ForceClearDrawing();

    public void ReInitDrawingRecorder(int size, uint color) => drawingHandler.ReInitRecorder(size, color);

    public void ReEnableDrawingControls() => drawingHandler.EnableDrawingControls();

    public void EnableSpecialCategoryButton(bool enable) => specialWordCategoryButton.Object.Active = enable;

    public override void Show(Action? opened, bool back, bool immediate)
    {
        VFXManager.Instance.EndMenuMusic();
        base.Show(opened, back, immediate);
        // The rest is for a return; a first showing ends here and raises no OnReturned.
        if (!back) return;
        // The shop may have brought new colours.
        Tools.HideColorPanel();
        drawingHandler.ReInitColors();
        // Raised last, so that listeners find the colors already renewed.
        OnReturned?.Invoke();
    }

    public override void Hide(Action? closed, bool back, bool immediate)
    {
        // EndTutorial takes itself off this event while it runs. That does not disturb the round,
        // because a delegate's list is fixed when the call begins.
        OnLeft?.Invoke();
        base.Hide(closed, back, immediate);
    }

    /// <summary>
    /// Drops the press while an event's popup or the network popup is up, or a tutorial layer is in
    /// the way. Other popups do not stop it, since AddBackButton gives them this same handler.
    /// </summary>
    public void onBackButtonClicked()
    {
        if (EventManager.AllEventManagers.Any(manager => Popups.IsPopUpActive(manager.GetEventMotdPopupId))) return;
        if (Popups.IsPopUpActive("network_interrupt")) return;
        if (!FTUELayerScreen.IsInTheWay) onBackButtonClick?.Invoke();
    }

    void TellOfNewColors()
    {
        if (!EventManager.HasNewColorToastToShow()) return;
        toastForNewColors.Show(T("New_Colors_Toast"));
        EventManager.SeenNewColorToast();
    }

    void BuildHeader()
    {
        Object.Add<BackKey>();
        header = Object.PhaseHeader("Header", Tone.Tomato, "");
        header.Back.OnPointerUpEvent.AddListener(onBackButtonClicked);
        header.Players.MyPen.Active = true;
        difficulty = header.Line.DifficultyTag("Difficulty", "", 1, Tone.Tomato);

        var opponent = header.Players.Opponent.Object;
        opponent.Add<HitArea>();
        // The event is read at the press, not here, so listeners may subscribe after Build.
        opponent.Add<CvButton>().OnPointerUpEvent.AddListener(() => onOpponentPicClick?.Invoke());

        header.Object.ToolButton("NewWord", "icon-new-word", T("New_Word"), null, 150, 112, onChangeWordClicked)
            .At(894, 20);
        specialWordCategoryButton = header.Object.IconButton("SpecialWords", "star", clicked: onSpecialCategoryClicked);
        specialWordCategoryButton.At(768, 20);
        // Hidden until someone calls EnableSpecialCategoryButton with true.
        EnableSpecialCategoryButton(false);
    }

    void onChangeWordClicked()
    {
        onChangeDrawingWordClick?.Invoke();
        CvTrackManager.Instance.LogCounter("drawing", 1, "change_word", "click");
    }

    void onSpecialCategoryClicked() => onSpecialCategoryClick?.Invoke();
}
