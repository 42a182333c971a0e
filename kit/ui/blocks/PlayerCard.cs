namespace Corvane.Ui;

/// <summary>A row of a list: picture, name with what belongs to it, a second line, and a button.</summary>
public sealed class PlayerCard : Component
{
    public const float Width = 1008, Height = 164, WaitingHeight = 144;

    /// <summary>
    /// Nobody looks through more, and each takes its moment to be built: a stranger's server may name any number of
    /// players.
    /// </summary>
    public const int MostInList = 1000;

    public Portrait Portrait { get; internal set; } = null!;

    /// <summary>The line of the name; a streak or a level can be added to it.</summary>
    public Row Heading { get; internal set; } = null!;
    public TextGraphic Name { get; internal set; } = null!;

    /// <summary>Shown as their name.</summary>
    public string Player { set => Name.Text = Blocks.ShortName(value); }

    public TextGraphic Line { get; internal set; } = null!;
    public PushButton Button { get; internal set; } = null!;
}

public static partial class Blocks
{
    /// <summary>
    /// A player's name as others see it: cut to twelve letters, as nothing else is, and never read as tags. A number at
    /// its end is what tells it from its namesakes, so there the cut is made before the last figures.
    /// </summary>
    public static string ShortName(string name)
    {
        const int letters = 12, mostFigures = 4;
        var all = new System.Globalization.StringInfo(name);
        if (all.LengthInTextElements <= letters) return TextGraphic.Escape(name);
        var figures = name.Reverse().TakeWhile(char.IsAsciiDigit).Take(mostFigures).Count();
        var start = all.SubstringByTextElements(0, letters - figures);
        if (figures > 0) start = start.TrimEnd([.. "0123456789"]);
        return TextGraphic.Escape(start.TrimEnd() + "…" + name[^figures..]);
    }

    /// <summary>A card that waits for somebody else lies flat.</summary>
    /// <param name="delete">With it there is a small cross beside the button.</param>
    public static PlayerCard PlayerCard(this INode parent, string name, string player, string line,
        bool waiting = false, QuickAction? delete = null)
    {
        const float side = 120, padding = 20, gap = 24, buttonWidth = 244, cross = 88, crossGap = 14;
        INode ground = waiting
            ? parent.Panel(name, Theme.WaitingCard, Theme.CardRadius)
            : parent.Block(name, Tone.White, radius: Theme.CardRadius);
        var height = waiting ? Ui.PlayerCard.WaitingHeight : Ui.PlayerCard.Height;
        var card = ground.Object.Add<PlayerCard>().Sized(Ui.PlayerCard.Width, height);
        var middle = waiting ? height / 2 : (height - Theme.MediumEdge) / 2;
        var buttonHeight = waiting ? 100 : 112;
        const float left = padding + side + gap, buttonLeft = Ui.PlayerCard.Width - padding - buttonWidth;
        var width = buttonLeft - gap - left - (delete == null ? 0 : cross);
        card.Portrait = ground.Portrait("Picture", side).At(padding, middle - side / 2);
        card.Heading = ground.Row("Heading", 16, Alignment.MiddleLeft).At(left, middle - 48, width, 56);
        card.Name = card.Heading.Text("Name", ShortName(player), TextSize.Head);
        card.Line = ground.Label("Line", line, align: Alignment.MiddleLeft).At(left, middle + 8, width, 40);
        card.Button = ground.Button("Button", "", waiting ? Tone.White : Tone.Cobalt, ButtonSize.Medium)
            .At(buttonLeft, middle - buttonHeight / 2, buttonWidth, buttonHeight);
        if (delete != null)
            ground.Object.IconButton("Delete", "icon-close", small: true, clicked: delete)
                .At(buttonLeft - crossGap - cross, middle - cross / 2);
        return card;
    }
}
