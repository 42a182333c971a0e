namespace Corvane.Ads;

/// <summary>One line of a list of the test menu.</summary>
public sealed class CVADECell : Component
{
    public string id { get; private set; } = "";

    public event Action<CVADECell>? OnCellSelected;

    public void OnCellSelectionButtonPushed() => OnCellSelected?.Invoke(this);

    internal static CVADECell Add(
        ScrollList list, string id, string label, Action<CVADECell> selected, Color? color = null)
    {
        var button = list.Button(label, "", Tone.White, ButtonSize.Medium);
        button.Text("Name", label, TextSize.Head, color ?? Theme.Ink);
        var cell = button.Object.Add<CVADECell>();
        cell.id = id;
        cell.OnCellSelected += selected;
        button.OnPointerUpEvent.AddListener(cell.OnCellSelectionButtonPushed);
        return cell;
    }
}

/// <summary>The pieces of which the test menu is made.</summary>
static class MenuBlocks
{
    /// <summary>Covers what lies under the top bar. Hidden at first.</summary>
    public static ScrollList MenuPage(this INode parent, string name)
    {
        var page = parent.List(name, 18);
        page.Object.Panel("Ground", Theme.Ground, 0).Object.MoveToBack();
        page.Object.Active = false;
        return page;
    }

    public static TextGraphic Line(this INode parent, string name, string text = "") =>
        parent.Paragraph(name, text, align: Alignment.MiddleLeft);

    public static Row Strip(this INode parent, string name) => parent.Row(name).Sized(null, Theme.Touch);

    public static PushButton Action(this INode strip, string text, QuickAction clicked) =>
        strip.Button(text, text, Tone.Cobalt, ButtonSize.Small, clicked: clicked);

    public static void Clear(this ScrollList list)
    {
        foreach (var line in list.Content.Children) line.Destroy();
    }
}

/// <summary>The four buttons that lead an ad through its life.</summary>
sealed class AdButtons(params PushButton[] buttons)
{
    public PushButton this[int index] => buttons[index];

    /// <summary>In the order in which they stand.</summary>
    public void Enable(params bool[] usable)
    {
        foreach (var (button, isUsable) in buttons.Zip(usable)) button.Interactable = isUsable;
    }
}
