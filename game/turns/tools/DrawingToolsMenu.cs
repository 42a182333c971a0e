/*
 * Builds the drawing toolbar and keeps the chosen tool, its width, the colour and the open panel
 * in step. A click on a tool or a width goes through Choose, which stores the tool and tells the
 * listeners, and then to Open, which derives panels, marks, tray and tail from the stored state.
 * So tool, widths and colour have to be set before Open runs. Nothing is drawn, undone, cleared or
 * sent here: that is left to those who listen to the events. Init gives the state with which a
 * drawing begins.
 */
namespace Pictaro.Turns;

/// <summary>
/// The tools below the canvas, and over them the one panel that is open: widths of the pencil or the eraser, or
/// colours.
/// </summary>
public sealed class DrawingToolsMenu : Component
{
    public const float Height = 708;

    const float ColorFadeSeconds = 0.25f;

    /// <summary>The column of "Clear".</summary>
    const int TrashPlace = 4;

    /// <summary>The pencil and its widths as the tutorials call them.</summary>
    const string PencilStep = "Footer/DrawingToolbar/ToolSet/ToolsHorizontalLayoutGroup/Pencil",
        PencilSizeStep = "DrawingToolbar/PencilMenu";

    SizeMenu pencilMenu = null!, eraserMenu = null!;
    SceneObject[] menus = [];
    SceneObject trashMenu = null!;
    ToolButton pencil = null!, eraser = null!, color = null!, undo = null!, trash = null!, send = null!;
    Scribble tray = null!;
    SwatchBadge colorImage = null!;
    Tail tail = null!;
    CanvasGroup colorGroup = null!;
    Tween? colorFade;
    /// <summary>
    /// The tool that draws, also while the colours are open and only their button is marked.
    /// </summary>
    DrawingToolID tool = DrawingToolID.Pencil;

    /// <summary>
    /// The number is a width in pixels of the canvas, not an index: with the first table of sizes,
    /// index 2 is announced as 60.
    /// </summary>
    public event Action<DrawingToolID, int>? OnToolUpdate;
    public event Action? OnUndo, OnTrash, OnSend, OnShopClicked;

    public ColorSelectPanel colorMenu { get; private set; } = null!;
    public bool IsChoosingColor => colorMenu.Object.Active;
    public bool IsPanelOpen => Array.Exists(menus, menu => menu.Active);
    public int selectedPencilIndex { get => pencilMenu.Selected; private set => pencilMenu.Selected = value; }
    public int selectedEraserIndex { get => eraserMenu.Selected; private set => eraserMenu.Selected = value; }

    /// <summary>Everything below the canvas: a footer as wide as the screen.</summary>
    public static DrawingToolsMenu Build(INode parent)
    {
        var bar = new SceneObject("DrawingToolbar", parent.Inside).Fill();
        var menu = bar.Add<DrawingToolsMenu>();
        menu.tray = bar.Group("Tray").At(36, 32, 1008, 312).Add<Scribble>();
        menu.tail = bar.Tail("Tail", Tone.White.Edge, 56, 26);
        menu.pencilMenu = SizeMenu.Build(Card(bar, "PencilMenu"));
        menu.eraserMenu = SizeMenu.Build(Card(bar, "EraserMenu"));
        menu.colorMenu = ColorSelectPanel.Build(Card(bar, "ColorMenu"));
        menu.colorGroup = menu.colorMenu.Object.Add<CanvasGroup>();
        menu.trashMenu = menu.BuildTrashMenu(Card(bar, "ClearMenu"));
        // Open takes the index of the first three for their column, so they have to stand in the
        // order of their buttons. The last has index 3 but column 4, as "Undo" lies between, and
        // gets its place from TrashPlace.
        menu.menus = [menu.pencilMenu.Object, menu.eraserMenu.Object, menu.colorMenu.Object, menu.trashMenu];

        var tools = bar.Group("ToolSet").Group("ToolsHorizontalLayoutGroup");
        menu.pencil = Tool(tools, "Pencil", "tool-pencil", "Tool_Pencil", 0, menu.onPencilClick);
        menu.eraser = Tool(tools, "Eraser", "tool-eraser", "Tool_Eraser", 1, menu.onEraserClick);
        menu.color = Tool(tools, "Color", "tool-colour", "Tool_Color", 2, menu.onColorClick);
        menu.colorImage = menu.color.Block.Group("ColorImage").At(92, 92, 44, 44).Add<SwatchBadge>();
        // What a tool has opened, the back key closes by the same tool.
        menu.pencilMenu.Object.Add<BackKey>().Arrow = menu.pencil;
        menu.eraserMenu.Object.Add<BackKey>().Arrow = menu.eraser;
        menu.colorMenu.Object.Add<BackKey>().Arrow = menu.color;
        menu.undo = Tool(tools, "Undo", "icon-undo", "Tool_Undo", 3, menu.OnUndoClick);
        menu.undo.TakesQuickClicks = true;
        menu.trash = Tool(tools, "Clear", "icon-clear", "Tool_Clear", TrashPlace, () => menu.Toggle(menu.trashMenu));
        menu.trashMenu.Add<BackKey>().Arrow = menu.trash;
        menu.send = Tool(bar.Group("SendButton"), "SendButton", "icon-send", "Tool_Send", 5, menu.OnSendClick);
        menu.send.Tone = Tone.Jade;
        menu.pencilMenu.OnSelect += menu.OnPencilSizeBtnClicked;
        menu.eraserMenu.OnSelect += menu.OnEraserSizeBtnClicked;
        menu.colorMenu.More.OnPointerUpEvent.AddListener(menu.OnShopClick);
        return menu;
    }

    /// <summary>
    /// The marks that are cleared first come back for the pencil at the end, because ResetMenus
    /// reads the tool, width and colour set in between. OnToolUpdate is not raised, so listeners do
    /// not learn of the new tool from here.
    /// </summary>
    public void Init()
    {
        ResetToolFrameColors();
        EnableSend(false);
        tool = DrawingToolID.Pencil;
        selectedPencilIndex = selectedEraserIndex = 0;
        ShowColor(PencilTool.DefaultColor);
        colorMenu.setColorSwatchSelected(PencilTool.DefaultColor);
        ResetMenus();
    }

    public void EnableUndo(bool enable) => undo.Interactable = enable;
    public void EnableTrash(bool enable) => trash.Interactable = enable;
    public void EnableSend(bool enable) => send.Interactable = enable;

    /// <summary>
    /// Closing also marks the current tool again and redraws the tray, so it is of use when no
    /// panel is open.
    /// </summary>
    public void ResetMenus() => Open(null);

    /// <summary>No tool is marked, and there is nothing to take back or to clear.</summary>
    public void ResetToolFrameColors()
    {
        pencil.IsChosen = eraser.IsChosen = color.IsChosen = false;
        EnableUndo(false);
        EnableTrash(false);
    }

    /// <summary>Fading in waits for its turn, and takes away colours that are seen already.</summary>
    public void fadeAnimateColorMenu(bool fadeOut)
    {
        if (!fadeOut && colorFade is { IsRunning: true }) return;
        colorFade?.Kill();
        // From an opacity of 0 the colours can only fade in, and only if fadeOut is false. From
        // anything above it, say 0.4, they fade to 0 whatever was asked. The panel stays active at
        // 0, so IsChoosingColor is still true then.
        var isSeen = colorGroup.Alpha > 0;
        if (isSeen || !fadeOut) colorFade = Tween.Fade(colorGroup, isSeen ? 0 : 1, ColorFadeSeconds);
    }

    public void HideColorPanel()
    {
        // Another panel that is open stays open.
        if (IsChoosingColor) ResetMenus();
    }

    /// <summary>After a colour was picked the pencil draws with it.</summary>
    public void setColor(Color chosen)
    {
        // The colour has to be there before ResetMenus, which copies it to the tray. The tool
        // changes without OnToolUpdate, and the ring in the palette does not move;
        // setColorSwatchSelected does that.
        ShowColor(chosen);
        tool = DrawingToolID.Pencil;
        ResetMenus();
    }

    void onPencilClick()
    {
        // The tool comes first, since opening the panel marks whatever tool is stored. The
        // pencil's own width goes out with it, so it returns after the eraser's.
        Choose(DrawingToolID.Pencil, selectedPencilIndex);
        Count("select_pencil", "click");
        if (FTUEManager.Instance is { activeFTUEid: "drawing_ftue", activeFTUEStep: PencilStep })
        {
            CvTrackManager.Instance.LogCounter("tutorial", 1, "step_10", "choose_pencil", "select");
            // It goes on with the widths, also for whoever has opened them before he was told to.
            Open(pencilMenu.Object);
        }
        else
        {
            Toggle(pencilMenu.Object);
        }
    }

    void onEraserClick()
    {
        Choose(DrawingToolID.Eraser, selectedEraserIndex);
        Toggle(eraserMenu.Object);
        Count("select_eraser", "click");
    }

    void onColorClick()
    {
        // Looking at the colours leaves the tool as it is. An eraser gives way to the pencil only
        // when setColor is called.
        Toggle(colorMenu.Object);
        Count("select_color", "click");
    }

    /// <summary>Where the widths of the pencil are one button, the place of the click chooses among them.</summary>
    public void SetupButtonPositionalClickTracking() =>
        pencilMenu.Object.Get<ButtonActionPositionTracker>()?.SetButtonClicked(onPencilThicknessWindowClicked);

    public void onPencilThicknessWindowClicked(Vector2 place)
    {
        var window = pencilMenu.Box;
        // A window that has no width yet would make the division below meaningless.
        if (window.Width <= 0) return;
        var part = (window.ToLocal(place).X - window.Rect.X) / window.Width;
        // The first limit beyond the click wins: a click at 0.25 passes 0.1 but not 0.3, which
        // gives index 1. One at exactly 0.3 already belongs to index 2.
        var index = Math.Max(0, Array.FindIndex(DrawingToolSettings.SizeVisibleProportionEndLimits, end => part < end));
        OnPencilSizeBtnClicked(index);
    }

    public void OnPencilSizeBtnClicked(int index)
    {
        if (FTUEManager.Instance is { activeFTUEid: "drawing_ftue", activeFTUEStep: PencilSizeStep })
            CvTrackManager.Instance.LogCounter("tutorial", 1, "step_11", "choose_pencil_size", $"{index + 1}");
        // The index is stored before Choose is entered, and ResetMenus then reads it for the width
        // of the tray.
        Choose(DrawingToolID.Pencil, selectedPencilIndex = index);
        ResetMenus();
        Count("select_pencil", "select", family: index.ToString());
    }

    public void OnEraserSizeBtnClicked(int index)
    {
        Choose(DrawingToolID.Eraser, selectedEraserIndex = index);
        ResetMenus();
        Count("select_eraser", "select", family: index.ToString());
    }

    void OnUndoClick()
    {
        // Such a click is dropped whole: nothing is undone or counted, and an open panel stays.
        if (PointerInput.Primary.IsWaking) return;
        OnUndo?.Invoke();
        ResetMenus();
        Count("undo", "click");
    }

    /// <summary>
    /// Nothing brings back what was cleared, and "Clear" lies between two that are pressed often. So it only leads to the
    /// button that does it, at another place.
    /// </summary>
    SceneObject BuildTrashMenu(Block card)
    {
        card.Button("ClearAll", T("Clear_Everything"), Tone.Tomato, icon: "icon-clear", clicked: () => OnClearClick(true))
            .At(204, 90, 600);
        return card.Object;
    }

    /// <summary>Without statistics when the game clears the canvas for another word.</summary>
    public void OnClearClick(bool fireDeleteStats)
    {
        OnTrash?.Invoke();
        ResetMenus();
        if (fireDeleteStats) Count("delete", "click");
    }

    /// <summary>
    /// Unlike OnClearClick it leaves the panels alone and counts nothing.
    /// </summary>
    public void OnForceClear() => OnTrash?.Invoke();

    void OnSendClick()
    {
        // Only the sending is held back; the panels close in either case.
        if (!DandGCoverPopup.IsOnlyJustGone && !PointerInput.Primary.IsWaking) OnSend?.Invoke();
        ResetMenus();
    }

    void OnShopClick()
    {
        OnShopClicked?.Invoke();
        // Realm and sector are those of the palette button, so "new_colors" alone tells the two
        // apart.
        Count("select_color", "click", "new_colors");
    }

    /// <summary>
    /// Marks and tray are still the old ones afterwards, so each caller goes on to Open, by Toggle
    /// or ResetMenus.
    /// </summary>
    void Choose(DrawingToolID id, int size)
    {
        tool = id;
        OnToolUpdate?.Invoke(id, DrawingToolSettings.GetNormalizedSize(size));
    }

    /// <summary>
    /// The badge also serves as the store of the current colour, from which Open paints the tray.
    /// </summary>
    void ShowColor(Color chosen) => colorImage.Color = pencilMenu.Ink = chosen;

    void Toggle(SceneObject menu) => Open(menu.Active ? null : menu);

    void Open(SceneObject? menu)
    {
        // A fade may have left the colours at an opacity of 0, and without this they would open
        // unseen.
        colorFade?.Kill();
        colorGroup.Alpha = 1;
        // At most one panel is active after this, and with null none.
        foreach (var other in menus) other.Active = other == menu;
        // The open palette takes the mark from the tool, while the panel for clearing leaves the
        // tool marked beside its own button.
        pencil.IsChosen = tool == DrawingToolID.Pencil && menu != colorMenu.Object;
        eraser.IsChosen = tool == DrawingToolID.Eraser && menu != colorMenu.Object;
        color.IsChosen = menu == colorMenu.Object;
        trash.IsChosen = menu == trashMenu;
        // The eraser paints white, so its sample is white too, whatever colour the pencil has.
        tray.Color = tool == DrawingToolID.Eraser ? Color.White : colorImage.Color;
        tray.Width = DrawingToolSettings.GetNormalizedSize(
            tool == DrawingToolID.Eraser ? selectedEraserIndex : selectedPencilIndex);
        tail.Object.Active = menu != null;
        if (menu == null) return;
        var place = menu == trashMenu ? TrashPlace : Array.IndexOf(menus, menu);
        // Centred on the column of the tool. The panel ends at 32 + 312 = 344, and the tail starts
        // 2 higher so that no gap shows.
        tail.At(Theme.ColumnX(place) + (Theme.Column - tail.Box.Width) / 2, 32 + 312 - 2);
        // The panel starts at 36, so this is the middle of the column measured from the panel's
        // left edge.
        Grow(menu, Theme.ColumnX(place) + Theme.Column / 2 - 36);
    }

    /// <summary>The panel comes out of its tail.</summary>
    static void Grow(SceneObject menu, float tail)
    {
        // Scaling leaves the pivot in place. As a part of the panel's width of 1008, a tail at 252
        // gives 0.25, on the lower edge.
        menu.Box.Pivot = new(tail / 1008, 0);
        menu.At(36, 32);
        Motion.Panel.Play(menu, size => menu.Box.Scale = new(size), 0.7f);
    }

    /// <summary>
    /// All cards share one place and size and begin hidden; they would cover each other if Open
    /// showed two.
    /// </summary>
    static Block Card(SceneObject bar, string name)
    {
        var card = bar.Block(name, Tone.White, radius: Theme.CardRadius).At(36, 32, 1008, 312);
        card.Object.Active = false;
        return card;
    }

    static ToolButton Tool(SceneObject parent, string name, string icon, string text, int column,
        QuickAction clicked) =>
        parent.ToolButton(name, icon, T(text), height: 248, clicked: clicked).At(Theme.ColumnX(column), 392);

    static void Count(string realm, string sector, string clazz = "", string family = "") =>
        CvTrackManager.Instance.LogCounter("drawing", 1, realm, sector, clazz, family);
}

/// <summary>The current colour, on the corner of the palette.</summary>
sealed class SwatchBadge : Graphic
{
    protected override void Paint(Painter p)
    {
        // The white shape shows as a border of 5 around the colour, so a badge of 44 has a
        // coloured field of 34.
        p.RoundRect(p.Rect, 14, Theme.White);
        p.RoundRect(p.Rect.Grow(-5), 10, Color);
    }
}
