/*
 * Builds the buttons of both modes once and then only switches them on and off. TileRackHandler
 * calls Show whenever it lays out a puzzle and hides the whole object when the puzzle is over.
 * ShowBombs keeps the price it displays in BombPrice, and the handler reads it from there when the
 * bomb is clicked.
 */
namespace Pictaro.Turns;

/// <summary>The row of buttons below the tiles. Whoever only watches can but make it faster.</summary>
public sealed class RackActions : Component
{
    public const float Top = 538;

    /// <summary>
    /// Limits only the figure on the button: 1500 bombs read as 999.
    /// </summary>
    const int BOMB_OVERFLOW_COUNT = 999;

    Amount price = null!;
    TextGraphic count = null!;

    public ToolButton Bomb { get; private set; } = null!;
    public ToolButton Shuffle { get; private set; } = null!;
    public ToolButton Recall { get; private set; } = null!;
    public ToolButton GiveUp { get; private set; } = null!;
    public ToolButton Fast { get; private set; } = null!;
    public ToolButton Share { get; private set; } = null!;

    /// <summary>The large button of a replay.</summary>
    public PushButton WatchFast { get; private set; } = null!;

    internal static RackActions Build(INode parent)
    {
        var actions = parent.Group("RackActions").Add<RackActions>();
        var column = 0;
        // Each call takes the next column, so the order of the calls below is the order on the
        // screen, from Bomb in column 0 to Share in column 5.
        ToolButton Add(string name, string icon, string text) =>
            actions.ToolButton(name, icon, T(text)).At(Theme.ColumnX(column++), Top);
        actions.Bomb = Add("BombButton", "bomb", "Action_Bomb");
        actions.Bomb.Object.Add<PaidAtOnce>();
        actions.Shuffle = Add("Shuffle", "icon-shuffle", "Action_Shuffle");
        actions.Shuffle.TakesQuickClicks = true;
        actions.Recall = Add("Recall", "icon-recall", "Action_Recall");
        actions.GiveUp = Add("GiveUp", "icon-give-up", "Action_Give_Up");
        actions.Fast = Add("Fast", "icon-fast", "Action_Fast");
        actions.Share = Add("Share", "icon-share", "Action_Share");
        actions.count = actions.Bomb.Text("Count", "", TextSize.Text, bold: true);
        actions.price = actions.Bomb.Amount("Price", "coin", "", TextSize.Label);
        actions.WatchFast = actions.Button("WatchFast", T("Action_Fast"), Tone.White, icon: "icon-fast")
            .At(300, Top, 480);
        // WatchFast lies in the same row as the others, so one set has to be hidden from the
        // start.
        actions.Show(TileRackMode.Guessing);
        return actions;
    }

    public void Show(TileRackMode mode)
    {
        // DeactivateTileRack has switched the whole row off; without this a puzzle laid out again
        // would have no buttons.
        Object.Active = true;
        foreach (var button in (CvButton[])[Bomb, Shuffle, Recall, GiveUp, Fast, Share])
            button.Object.Active = mode == TileRackMode.Guessing;
        WatchFast.Object.Active = mode == TileRackMode.Playback;
    }

    /// <summary>What the player reads there.</summary>
    public int BombPrice { get; private set; }

    /// <summary>How many bombs there are, or what the next one costs.</summary>
    public void ShowBombs(long bombs, int nextPrice)
    {
        // This is also the sum that a click on the bomb checks against the coins and pays, so it
        // has to change together with the text.
        BombPrice = nextPrice;
        (count.Text, price.Text) = (Math.Min(bombs, BOMB_OVERFLOW_COUNT).ToString(), nextPrice.ToString());
        // Count and price never show together: with 3 bombs the button reads 3, with none it shows
        // the coin price.
        count.Object.Active = bombs > 0;
        price.Object.Active = bombs <= 0;
    }
}
