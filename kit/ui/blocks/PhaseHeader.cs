namespace Corvane.Ui;

/// <summary>The two players of a game with their streak between them.</summary>
public sealed class Players : Component
{
    public Portrait Me { get; internal set; } = null!;
    public Portrait Opponent { get; internal set; } = null!;
    public Amount Streak { get; internal set; } = null!;

    /// <summary>Marks who drew.</summary>
    public SceneObject MyPen { get; internal set; } = null!;
    public SceneObject OpponentPen { get; internal set; } = null!;
}

/// <summary>The top of every screen of a turn, in the colour of its phase.</summary>
public sealed class PhaseHeader : Component
{
    public const float Height = 252;

    public PushButton Back { get; internal set; } = null!;
    public Players Players { get; internal set; } = null!;

    /// <summary>The word or question; a difficulty can be added behind it.</summary>
    public Row Line { get; internal set; } = null!;
    public TextGraphic Title { get; internal set; } = null!;
}

public static partial class Blocks
{
    /// <summary>376 x 128 with its middle at the middle; scale its box for a cover.</summary>
    public static Players Players(this INode parent, string name)
    {
        const float width = 376, picture = 116, pen = 48;
        var o = new SceneObject(name, parent.Inside).Sized(width, 128);
        var players = o.Add<Players>();
        var between = o.Block("Between", Tone.White, Theme.SmallEdge, 0).At(108, 24, 160, 80);
        players.Streak = between.Amount("Streak", "flame", "", TextSize.Head, room: 116).Pin(Alignment.MiddleCenter, -4);
        players.Me = o.Portrait("Me", picture, rim: true).At(6, 6);
        players.Opponent = o.Portrait("Opponent", picture, rim: true).At(width - picture - 6, 6);
        players.MyPen = Pen("MyPen", -6);
        players.OpponentPen = Pen("OpponentPen", width - pen + 6);
        return players;

        SceneObject Pen(string name, float x)
        {
            var badge = o.Panel(name, Theme.White, 16).At(x, 78, pen, pen);
            badge.Icon("Icon", "icon-draw", 32);
            badge.Object.Active = false;
            return badge.Object;
        }
    }

    /// <summary>A strip over the whole width, such as the answer row.</summary>
    public static Block Bar(this INode parent, string name, Tone phase)
    {
        var bar = parent.Block(name, phase, Theme.BarEdge, 0);
        (bar.Shadow, bar.HasLight) = (false, false);
        return bar;
    }

    public static PhaseHeader PhaseHeader(this INode parent, string name, Tone phase, string title)
    {
        var block = parent.Bar(name, phase).At(0, 0, CanvasRoot.Width, Ui.PhaseHeader.Height);
        var header = block.Object.Add<PhaseHeader>();
        header.Back = block.Object.IconButton("Back", "icon-back").At(36, 20);
        header.Players = block.Object.Players("Players").At(352, 12);
        header.Line = block.Object.Row("Line", 20).At(36, 146, 1008, 80);
        header.Title = header.Line.Text("Title", title, TextSize.Display, phase.Text);
        return header;
    }
}
