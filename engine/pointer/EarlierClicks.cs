namespace Vaelo;

/// <summary>
/// What a press of the primary button has to do with those before it. Whoever presses again at the same place so soon
/// means the same thing.
/// </summary>
static class EarlierClicks
{
    const float DoubleClickSeconds = 0.5f;

    /// <summary>The last release of all, and the last one of something that had taken the press.</summary>
    static Release? released, clicked;

    /// <summary>When the last click ended that was no second half.</summary>
    static float countedAt;

    /// <summary>The engine starts anew, and with it the time.</summary>
    public static void Forget() => released = clicked = null;

    public static void Compare(PointerEvent press)
    {
        press.IsRepeated = released?.IsSoonBefore(press) == true;
        var followsClick = clicked?.IsSoonBefore(press) == true;
        // It is not for what has only come by the click before.
        if (followsClick && PointerInput.TakerOfPress(press.Hit) != clicked?.Target) press.Hit = null;
        // Whoever goes on clicking quickly gets on, too.
        press.IsSecondHalf = followsClick && Engine.RealTime - countedAt < DoubleClickSeconds;
    }

    public static void Add(PointerEvent press)
    {
        released = new(press.Pressed, press.Position, Engine.RealTime);
        if (press.Pressed == null) return;
        clicked = released;
        if (!press.IsSecondHalf) countedAt = Engine.RealTime;
    }

    sealed record Release(SceneObject? Target, Vector2 Place, float Time)
    {
        public bool IsSoonBefore(PointerEvent press) =>
            Engine.RealTime - Time < DoubleClickSeconds
            && Vector2.Distance(press.Position, Place) < PointerInput.DragThreshold;
    }
}
