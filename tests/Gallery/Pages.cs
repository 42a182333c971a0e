/*
 * Lays out the building blocks of the interface on plain pages, with sample texts and with states
 * that otherwise need a finger or a game. A page is an action that gets an empty object and fills
 * it, mostly at fixed places on a canvas 1080 wide. What depends on a finished layout or a started
 * component is posted to the engine. Title, Hold, AddTabs and Introduce are the shared helpers,
 * and Introduce also serves the drawing and guessing pages.
 */
using Corvane.Ui;
using Vaelo;

namespace Gallery;

/// <summary>The building blocks in all their states, laid out as on the design's own pages.</summary>
static class Pages
{
    /// <summary>
    /// Adding an entry also puts the page under inspection, which runs through these keys.
    /// </summary>
    public static readonly Dictionary<string, Action<SceneObject>> All = new()
    {
        ["blocks-1"] = Controls,
        ["blocks-2"] = Groups,
        ["turn"] = Turn,
        ["fields"] = Fields,
        ["list"] = List,
        ["tools"] = Tools,
        ["confetti"] = page => page.Confetti(),
        ["popup-question"] = Question,
        ["message"] = page =>
            page.Message("Info", "This drawing is as full as it can be. Send it, or undo a few lines.", "think")
                .Button("Okay", "Okay"),
        ["waiting"] = page => page.Waiting("Spinner", "Fetching new words"),
        ["drawing-pad"] = DrawingPad.Build,
        ["letter-tiles"] = page => RackTable.Build(page, "TURTLE"),
    };

    /// <summary>
    /// The blocks of this page stand below each other at fixed heights, so a block that grows needs
    /// the ones after it moved by hand.
    /// </summary>
    static void Controls(SceneObject page)
    {
        Title(page, "Buttons", 62);
        var y = 140f;
        foreach (var size in Enum.GetValues<ButtonSize>())
        {
            page.Button("Normal" + size, "Guess", Tone.Cobalt, size).At(36, y, 240);
            Hold(page.Button("Pressed" + size, "Guess", Tone.Cobalt, size).At(292, y, 240));
            page.Button("Disabled" + size, "Guess", Tone.Cobalt, size).At(548, y, 240).Interactable = false;
            page.Button("White" + size, "Nudge", Tone.White, size, "icon-nudge").At(804, y, 240);
            // Asks the button just built for its height, so the rows keep a gap of 24 whatever the
            // sizes are.
            y += page.Find("Normal" + size)!.Box.Height + 24;
        }
        Title(page, "Colours of a button", 582);
        var x = 36f;
        foreach (var (text, tone) in new[]
        {
            ("Guess", Tone.Cobalt),
            ("Draw", Tone.Tomato),
            ("Okay", Tone.Jade),
            ("Claim", Tone.Sun),
            ("Start", Tone.Ink),
        })
        {
            page.Button(text, text, tone, ButtonSize.Medium).At(x, 622, 192);
            // 192 for the button and 12 between: the fifth ends at 1044, which leaves the same 36
            // on the right as on the left.
            x += 204;
        }
        Title(page, "Icon buttons", 802);
        page.IconButton("Back", "icon-back").At(36, 842);
        Hold(page.IconButton("BackPressed", "icon-back").At(164, 842));
        page.IconButton("BackDisabled", "icon-back").At(292, 842).Interactable = false;
        page.IconButton("Close", "icon-close", small: true).At(420, 854);
        page.Chip("Coins", "coin", "1,240").Hug(width: true).At(560, 846);
        page.DifficultyTag("Difficulty", "Medium", 2, Tone.Tomato).At(808, 862);

        Title(page, "Letter tiles and cells", 1032);
        page.LetterTile("TileA", "A").At(36, 1072);
        Hold(page.LetterTile("TilePressed", "A").At(206, 1072));
        page.TakenPlace("Taken").At(376, 1080);
        // The ground for the three places that follow. They start 16 inside it and 170 apart, and
        // the tile, shaped to 156, leaves 14 to the next.
        page.Panel("Row", Tone.Cobalt.Face, 44).At(546, 1056, 528, 158);
        page.AnswerCell("Empty", Tone.Cobalt).At(562, 1072);
        page.LetterTile("TileB", "B", 1).Shape(156, true).At(732, 1072);
        page.AnswerCell("Target", Tone.Cobalt).At(902, 1072).IsTarget = true;

        Title(page, "Text field, switch, bar, spinner", 1322);
        page.TextInput("Search", "Search players").At(36, 1362);
        var typing = page.TextInput("Typing", "").At(552, 1362);
        typing.Text = "Mia";
        // Posted, so that the field takes the focus after this page has been built.
        Engine.Post(() => typing.Field.Focused = true);
        page.Switch("On", true).At(36, 1540);
        page.Switch("Off").At(216, 1540);
        page.ProgressBar("Bar", 0.64f).At(420, 1566);
        page.Spinner().At(800, 1528);
        Title(page, "Pictures", 1742);
        x = 36;
        foreach (var (photo, frame) in new[]
        {
            ("fox", "plain-cobalt"), ("rabbit", "stripe-jade"), ("owl", "studs-tomato"), ("penguin", "stripe-sun"),
            ("lion", "studs-cobalt"), ("dog", "plain-ink"), ("someone", "plain-white"),
        })
        {
            // Both names are put together here: "fox" and "plain-cobalt" give avatar-fox and
            // frame-plain-cobalt. At 146 apart, seven portraits end at 1036.
            page.Portrait(photo, 124, "avatar-" + photo, "frame-" + frame).At(x, 1774);
            x += 146;
        }
    }

    static void Groups(SceneObject page)
    {
        Title(page, "Colours", 58);
        var x = 36f;
        foreach (var tone in new[] { Tone.Ink, Tone.Cobalt, Tone.Tomato, Tone.Jade, Tone.Sun, Tone.Birch, Tone.White })
        {
            page.Block(tone.Name, tone, Theme.LargeEdge).At(x, 94, 132, 132);
            x += 146;
        }
        var (y, sizes) = (420f, new[]
        {
            (96f, "Letter 96"),
            (72f, "Word 72"),
            (56f, "Title 56"),
            (44f, "Name, button 44"),
            (36f, "Text 36"),
            (30f, "Label 30"),
        });
        foreach (var (size, text) in sizes)
        {
            // y is the middle of the line, so half the size is taken off for the top. After the 96
            // it goes on by 86.4 + 20, from 420 to 526.4. Sizes of 36 and less aren't bold.
            page.Text(text, text, size, align: Alignment.MiddleLeft, bold: size > 36).At(36, y - size / 2, 500, size);
            y += size * 0.9f + 20;
        }
        y = 384;
        foreach (var (word, tag, level) in new[]
        {
            ("Moon", "Easy", 1),
            ("Schlittschuhlaufen", "Schwierig", 3),
            ("Gymnastique rythmique", "Moyen", 2),
        })
        {
            // The header of a turn at half its size.
            var row = page.Panel(word, Tone.Tomato.Face, 64).At(560, y, 1008, 216).Row("Line", 20);
            // The parent is the panel, as Row returns the line inside it. The pivot decides the
            // corner that stays put under the scale, and the panel is placed again after it has
            // changed.
            row.Object.Parent!.Box.Pivot = new(0, 1);
            row.Object.Parent!.Box.Place(560, y, 1008, 216);
            // 1008 by 216 becomes about 484 by 104, so a step of 118 leaves about 14 between the
            // headers.
            row.Object.Parent!.Box.Scale = new(0.48f);
            row.Text("Word", word, TextSize.Display, Theme.White);
            row.DifficultyTag("Level", tag, level, Tone.Tomato);
            y += 118;
        }
        var bar = page.TabBar("Tabs");
        bar.Object.At(0, 950, 1080, 188);
        AddTabs(bar, 1);
        page.PlayerCard("Card", "Mia", "Guess her drawing").At(36, 1236).Button.Text = "Guess";
        // The chain above ends in the button's text, so the card is found again by its name.
        page.Find("Card")!.Get<PlayerCard>()!.Button.Icon = "icon-guess";
        page.Find("Card")!.Get<PlayerCard>()!.Portrait.FrameName = "frame-stripe-jade";
        page.Find("Card")!.Get<PlayerCard>()!.Portrait.Show(Assets.Sprite("avatar-rabbit"));
        var toast = page.Toast("Toast").At(36, 1508, 318);
        // Long enough to look at, and set before the posted Show.
        toast.visibleTime = 60;
        Engine.Post(() => toast.Show("Nudge sent"));
        // Can't be seen. It is there for the tooltip to point at.
        var target = page.Panel("Target", Color.Clear).At(620, 1690, 56, 10);
        var tip = page.Tooltip("Tip", "Streak", "Right guesses in a row with Mia");
        Engine.Post(() => tip.PointAt(target.Object));
        page.Mascot("Mascot", "point", 180, 100, 1906);
        page.Speech("Speech", "Tap a word, then draw it.", "Tap to go on").At(250, 1700);
    }

    /// <summary>
    /// The number follows the order of the calls: 0 is the art book, 4 the shop. Events has news
    /// only while another tab is selected, so with 1, as on the page above, no news is shown.
    /// </summary>
    static void AddTabs(TabBar bar, int selected)
    {
        bar.Tab("ArtBook", "Art book", "tab-art-book");
        bar.Tab("Events", "Events", "tab-events").HasNews = selected != 1;
        bar.Tab("Home", "Home", "tab-home");
        bar.Tab("Friends", "Friends", "tab-friends", "tab-friends-on");
        bar.Tab("Shop", "Shop", "tab-shop");
        bar.Tabs[selected].IsSelected = true;
    }

    static void Turn(SceneObject page)
    {
        page.Panel("Canvas", Theme.White, 0).At(0, 252, 1080, 960);
        var header = page.PhaseHeader("Header", Tone.Tomato, "Lighthouse");
        header.Line.DifficultyTag("Difficulty", "Medium", 2, Tone.Tomato);
        Introduce(header.Players);
        header.Players.MyPen.Active = true;
        var row = page.Bar("Answer", Tone.Cobalt).At(0, 1212, 1080, 172);
        // Twelve cells for a half-finished answer: the first five take the letters of GUITA, the
        // other seven stay empty. The 5 below must match the length of that text.
        var cells = AnswerCell.Row(12);
        for (var i = 0; i < cells.Count; i++)
            if (i < 5)
                row.Object.LetterTile("Tile" + i, "GUITA"[i].ToString(), i).Shape(cells[i].Width, true)
                    .At(cells[i].X, 16);
            else row.Object.AnswerCell("Cell" + i, Tone.Cobalt).At(cells[i].X, 16, cells[i].Width);
        // Two rows of six: number 7 goes to column 1 of the second row, at 1420 + 154 = 1574.
        for (var i = 0; i < 12; i++)
            page.LetterTile("Pool" + i, "EKLATSONIWXQ"[i].ToString(), i).At(Theme.ColumnX(i % 6), 1420 + i / 6 * 154);
        // The T, shown as if it were being carried.
        page.Find("Pool4")!.Get<LetterTile>()!.IsLifted = true;
    }

    static void Fields(SceneObject page)
    {
        var card = page.Block("Card", Tone.White, radius: Theme.CardRadius).At(36, 40, 1008, 124);
        // Both choices get the same group, which ties them together as alternatives.
        var group = card.Object.Add<CvTabGroup>();
        card.Choice("Badges", "Badges", group, "icon-badge").At(12, 12, 486, 88).IsSelected = true;
        card.Choice("Frames", "Frames", group, "icon-frame").At(510, 12, 486, 88);
        page.Tag("Level", "Level 16").At(36, 200);
        page.Tag("Done", "Complete", Tone.Jade, "icon-check").At(300, 200);
        page.ProgressBar("Large", 0.4f, Tone.Sun, large: true).At(36, 300, 600);
        // Nearly nothing, to see how the bar looks at its lower end.
        page.ProgressBar("Little", 0.01f, Tone.Tomato).At(36, 380, 600);
        var wrong = page.TextInput("Wrong", "Name of a player").At(36, 450, 600);
        wrong.Text = "???";
        // Set by hand, as nothing on this page checks the text.
        wrong.IsWrong = true;
        page.PageTop("Top", "Settings").At(0, 600);
        var y = 760f;
        // Words of growing length: the left button has to fit them into 244, the right one is
        // given no width.
        foreach (var text in new[] { "Watch", "Regarder", "Zuschauen", "Noch einmal zuschauen" })
        {
            page.Button(text, text, Tone.Jade, ButtonSize.Medium, "icon-watch").At(36, y, 244);
            page.Button(text + "Free", text, Tone.Jade, ButtonSize.Medium, "icon-watch").At(320, y);
            y += 130;
        }
    }

    static void Tools(SceneObject page)
    {
        var (x, first) = (0, true);
        foreach (var (icon, text) in new[]
        {
            ("tool-pencil", "Pencil"), ("tool-eraser", "Eraser"), ("tool-colour", "Colour"), ("icon-undo", "Undo"),
            ("icon-clear", "Clear"), ("icon-send", "Send"),
        })
        {
            // The column moves on with each tool. Only the first, the pencil, is chosen, and only
            // Send gets a tone of its own.
            page.ToolButton(text, icon, text, text == "Send" ? Tone.Jade : null, height: 248).At(Theme.ColumnX(x++), 1604).IsChosen = first;
            first = false;
        }
        // Back to the first column for the second row of tools, which lies above the first.
        x = 0;
        foreach (var (icon, text) in new[] { ("bomb", "Bomb"), ("icon-shuffle", "Shuffle"), ("icon-recall", "Recall"), ("icon-give-up", "Give up"), ("icon-fast", "Fast"), ("icon-share", "Share") })
            page.ToolButton(text, icon, text).At(Theme.ColumnX(x++), 1440);
        // The tools were named after their texts, so they can be found by them for a number and a
        // disabled state.
        page.Find("Bomb")!.Get<ToolButton>()!.Text("Number", "8", bold: true);
        page.Find("Fast")!.Get<ToolButton>()!.Interactable = false;
        page.ToolButton("NewWord", "icon-new-word", "New word", width: 150, height: 112).At(894, 20);
        page.Speech("Speech", "Connect, and your games come along.").At(500, 300, 540).PointLeft();
        var card = page.CardButton("Card", Tone.Pale, 840, 164).At(36, 560);
        card.Text("Title", "Surprise me", TextSize.Head, align: Alignment.MiddleLeft).At(164, 30, 600, 50);
        card.Label("Line", "Someone who plays right now", align: Alignment.MiddleLeft).At(164, 84, 600, 40);
        var prizes = page.Shares("Prizes", 236, 24).At(36, 760, 840, 236);
        prizes.Prize("Coins", "coin", "50");
        prizes.Prize("Bombs", "bomb", "2");
        page.Image("Badge", "badge-sea-2", 200, 200).At(36, 1040);
        // The same kind of badge as its neighbour; the added component is what makes it one that
        // isn't earned.
        page.Image("NotEarned", "badge-sea-3", 200, 200).At(260, 1040).Object.Add<NotEarned>();
    }

    static void List(SceneObject page)
    {
        page.PageTop("Top", "Friends");
        var list = page.List("Friends").Fill(0, 320, 0, 188);
        // Many more than a screen needs, so that there is something to scroll. The row of buttons
        // does the same sideways.
        for (var i = 1; i <= 50; i++)
        {
            var card = list.PlayerCard("Card" + i, "Player " + i, "Active now");
            card.Heading.Tag("Level", "Level " + i);
            card.Button.Text = "Play";
        }
        var row = page.List("Row", horizontal: true).At(0, 150, 1080, 160);
        for (var i = 1; i <= 12; i++) row.Button("Button" + i, "Number " + i, Tone.Cobalt);
    }

    /// <summary>
    /// The buttons have no handlers here; the page is for the look of the popup.
    /// </summary>
    static void Question(SceneObject page)
    {
        var popup = page.Popup("GiveUp", Tone.Cobalt, "Give up?", "oops", closable: true);
        popup.Paragraph("Text", "You will see the word.\nYour streak of 12 starts again.");
        popup.Button("GiveUp", "Give up", Tone.Pale, "icon-give-up");
        popup.Button("KeepGoing", "Keep going");
    }

    /// <summary>
    /// Gives the players of a turn the same two faces and a streak of 12. It writes over what is
    /// shown, so pages that set up a screen call it after that.
    /// </summary>
    public static void Introduce(Players players)
    {
        players.Me.Show(Assets.Sprite("avatar-fox"));
        players.Me.FrameName = "frame-studs-sun";
        players.Opponent.Show(Assets.Sprite("avatar-rabbit"));
        players.Opponent.FrameName = "frame-stripe-jade";
        players.Streak.Text = "12";
    }

    /// <summary>
    /// The text becomes the name of the object too. Its box is 66 high and centred on middle: 62
    /// gives 29 to 95.
    /// </summary>
    public static void Title(SceneObject page, string text, float middle) =>
        page.Text(text, text, TextSize.Head, align: Alignment.MiddleLeft).At(36, middle - 33, 1000, 66);

    /// <summary>
    /// Keeps a button down without a finger. It needs a SinkTransition on the button's object and
    /// fails without one.
    /// </summary>
    static void Hold(CvButton button) => button.Object.Get<SinkTransition>()!.IsHeld = true;
}
