namespace Vaelo;

/// <summary>Gathers what the host sees between two frames and hands it on in the input step.</summary>
static class InputQueue
{
    static readonly List<(PointerAction Action, Vector2 Position, int Button, Vector2 Wheel)> pointer = [];

    /// <summary>Positions are screen pixels from the bottom left of the canvas.</summary>
    internal static void Feed(PointerAction action, Vector2 position, int button = 0, Vector2 wheel = default) =>
        pointer.Add((action, position, button, wheel));

    /// <summary>Something happened where the pointer was last.</summary>
    internal static void Feed(PointerAction action) =>
        Feed(action, pointer.Count > 0 ? pointer[^1].Position : Pointer.Position);

    internal static void BeginFrame()
    {
        Keys.BeginFrame();
        if (Keys.Typed.Count > 0 || pointer.Exists(static e => e.Action is PointerAction.Down or PointerAction.Wheel))
            Engine.Touch();
        for (var i = 0; i < pointer.Count; i++)
        {
            var (action, position, button, wheel) = pointer[i];
            Pointer.Position = position;
            PointerInput.Feed(action, position, button, wheel);
        }
        pointer.Clear();
        for (var i = 0; i < Keys.Typed.Count; i++) Navigate(Keys.Typed[i]);
    }

    /// <summary>The keys that a chosen control understands without reading the keyboard itself.</summary>
    static void Navigate(Typing typing)
    {
        switch (typing.Key)
        {
            case Key.Enter or Key.KeypadEnter when !typing.IsRepeat: PointerInput.Submit(); break;
            case Key.Left: PointerInput.MoveSelection(new(-1, 0)); break;
            case Key.Right: PointerInput.MoveSelection(new(1, 0)); break;
            case Key.Up: PointerInput.MoveSelection(new(0, 1)); break;
            case Key.Down: PointerInput.MoveSelection(new(0, -1)); break;
        }
    }
}
