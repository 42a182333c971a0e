/*
 * Builds a tab from two grounds laid over the same area, a flat panel for its default state and a
 * sunken well for its selected one, with a row of icon and label added after them. SetState
 * recolours that row to match.
 */
namespace Corvane.Ui;

/// <summary>
/// One of several fields to choose from, within a card: flat, and sunken in sun when it is the chosen one.
/// </summary>
public sealed class Choice : CvTab
{
    public Row Content { get; internal set; } = null!;
    public TextGraphic Label { get; internal set; } = null!;
    public CvImage? Icon { get; internal set; }

    public override SceneObject Inside => Content.Object;

    public override void SetState(bool selected)
    {
        base.SetState(selected);
        Label.Color = selected ? Theme.Ink : Theme.Soft;
        // An icon without Recolour keeps its own colours. The pattern also fails on null, so a
        // choice built without an icon passes.
        if (Icon is { Recolour: true }) Icon.Color = Label.Color;
    }
}

public static partial class Blocks
{
    public static Choice Choice(this INode parent, string name, string text, CvTabGroup group, string icon = "",
        float textSize = TextSize.Text)
    {
        var o = new SceneObject(name, parent.Inside).Fill();
        o.Add<HitArea>();
        var choice = o.Add<Choice>();
        choice.DefaultState = o.Panel("Default", Theme.Field, Theme.InnerRadius).Object;
        var chosen = new SceneObject("Selected", o).Fill().Add<Well>();
        (chosen.Color, chosen.EdgeColor, chosen.Depth, chosen.Radius) =
            (Tone.Sun.Face, Tone.Sun.Edge, 6, Theme.InnerRadius);
        choice.SelectedState = chosen.Object;
        choice.Content = o.Row("Content", 12).Fill(8, 0, 8, 0);
        if (icon != "") choice.Icon = choice.Content.Icon("Icon", icon, 48);
        choice.Label = choice.Content.Text("Label", text, textSize, Theme.Soft);
        // The label is made even for an empty text and only hidden, because SetState colours it
        // unconditionally.
        choice.Label.Object.Active = text != "";
        choice.Group = group;
        // Comes after the label is set, which SetState needs.
        choice.SetState(false);
        return choice;
    }
}
