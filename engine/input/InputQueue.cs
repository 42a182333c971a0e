namespace Vaelo;

/// <summary>Gathers what the host sees between two frames and hands it on in the input step.</summary>
static class InputQueue
{
    /// <summary>
    /// Pixels from one place of a movement to the next. A quick hand draws a circle in a few frames, so the last place
    /// of each would not be enough; but some mice tell a thousand a second.
    /// </summary>
    const float Step = 4;

    /// <summary>Where the pointer was before the newest entry.</summary>
    static Vector2 before;
    static readonly List<(PointerAction Action, Vector2 Position, int Button, Vector2 Wheel)> pointer = [];

    /// <summary>Positions are screen pixels from the bottom left of the canvas.</summary>
    internal static void Feed(PointerAction action, Vector2 position, int button = 0, Vector2 wheel = default)
    {
        if (pointer.Count > 0)
        {
            var (last, at, _, _) = pointer[^1];
            if (action == PointerAction.Move && last == PointerAction.Move && Vector2.Distance(before, at) < Step)
                pointer.RemoveAt(pointer.Count - 1);
            else before = at;
        }
        pointer.Add((action, position, button, wheel));
    }

    /// <summary>Something happened where the pointer was last.</summary>
    internal static void Feed(PointerAction action) =>
        Feed(action, pointer.Count > 0 ? pointer[^1].Position : Pointer.Position);

    internal static void BeginFrame()
    {
        Keys.BeginFrame();
        for (var i = 0; i < pointer.Count; i++)
        {
            var (action, position, button, wheel) = pointer[i];
            Pointer.Position = position;
            PointerInput.Feed(action, position, button, wheel);
        }
        if (pointer.Count > 0) before = pointer[^1].Position;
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
