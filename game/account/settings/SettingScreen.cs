/*
 * Lays out the settings as a scrolling list of headings and cards, and offers the controller
 * methods to fill it. Build makes the frame with an empty list; AddGroup then opens a card, and
 * AddLink and AddSwitch put lines on the latest one. AddGroup therefore has to come before any
 * line. The view knows nothing of what a click does, as callbacks bring that.
 */
namespace Pictaro.Account;

/// <summary>The account, the switches of the game, and the ways to help and privacy.</summary>
public sealed class SettingScreen : Screen
{
    const float LineHeight = 108;

    ScrollList list = null!;
    /// <summary>
    /// Null until the first AddGroup, and replaced by each further one; AddLine relies on it being
    /// set.
    /// </summary>
    Column? card;

    public PushButton Back { get; private set; } = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("SettingScreen");
        var view = screen.Add<SettingScreen>();
        view.id = "settings_screen";
        screen.Panel("Ground", Theme.Ground, 0);
        view.list = screen.List("Scroll", 8, new(Theme.Margin, Theme.Margin, 0, 36)).Fill(0, 150, 0, 0);
        view.list.Object.Add<OfferList>();
        // The action given is empty because the controller adds its own listener to Back, having
        // work to do before it leaves.
        view.Back = screen.BackTitleBar(T("Settings"), () => { });
        return screen;
    }

    /// <summary>The lines that follow stand on one card.</summary>
    public void AddGroup(string key)
    {
        list.Group(key + "Heading").Sized(PlayerCard.Width, 76)
            .Text("Title", T(key), TextSize.Head, align: Alignment.MiddleLeft).Fill(0, 16, 0, 0);
        // Earlier cards keep their lines; only new ones go here.
        card = list.Column(key + "Card", 0, new(0, 0, 4, Theme.MediumEdge));
        var ground = card.Object.Add<Block>();
        ground.Edge = Theme.MediumEdge;
        ground.Radius = Theme.CardRadius;
    }

    /// <summary>A tick in place of the arrow says that something is done.</summary>
    public SceneObject AddLink(string name, string icon, string key, QuickAction clicked, bool hasTick = false)
    {
        var line = AddLine(name, icon, key);
        line.Icon(hasTick ? "Tick" : "Arrow", hasTick ? "icon-check" : "icon-next", 40,
            hasTick ? Tone.Jade.Face : Theme.Soft)
            .Pin(Alignment.MiddleRight, -28);
        line.Add<HitArea>();
        line.Add<CvButton>().OnPointerUpEvent.AddListener(() =>
        {
            // A browser takes its time, and whoever clicks again meanwhile wants one page.
            if (!PointerInput.Primary.IsRepeated) clicked();
        });
        return line;
    }

    /// <summary>Like the other lines, it can be clicked anywhere.</summary>
    public void AddSwitch(string name, string icon, string key, bool isOn, Action<bool> toggled)
    {
        var line = AddLine(name, icon, key);
        var toggle = line.Switch("Switch", isOn).Pin(Alignment.MiddleRight, -24);
        toggle.OnValueChanged.AddListener(value => toggled(value));
        line.Add<HitArea>();
        // A click on the line is passed on as a click on the switch, so the value changes in one
        // place and the callback runs from there.
        line.Add<CvButton>().OnPointerUpEvent.AddListener(toggle.OnPointerUpEvent.Invoke);
    }

    public void AddFooter(string text) => list.Group("Version").Sized(PlayerCard.Width, 72).Label("Text", text);

    SceneObject AddLine(string name, string icon, string key)
    {
        // Has to be asked before the new line is added, or no line would ever be the first.
        var isFirst = !card!.Object.Children.Any();
        var line = card.Group(name).Sized(PlayerCard.Width, LineHeight);
        // The rule is 4 high and starts at -2, so it lies half on the line above. It lets clicks
        // through, or it would swallow those on the edge. From 102 it runs level with the label.
        if (!isFirst) line.Panel("Rule", Theme.Ground, 2).At(102, -2, 882, 4).BlocksPointer = false;
        line.Icon("Icon", icon, 48, Theme.Ink).Pin(Alignment.MiddleLeft, 32);
        // The 190 left free on the right is for the arrow, tick or switch.
        line.Text("Label", T(key), color: Theme.Ink, align: Alignment.MiddleLeft).Fill(102, 0, 190, 0);
        return line;
    }
}
