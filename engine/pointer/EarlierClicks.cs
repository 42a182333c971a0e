namespace Vaelo;

/// <summary>
/// What a press of the primary button has to do with those before it. Whoever presses again at the same place so soon
/// means the same thing.
/// </summary>
static class EarlierClicks
{
    const float DoubleClickSeconds = 0.5f;

    /// <summary>
    /// Between two clicks of whoever hurries on, however calmly, through what comes by itself: those before pressed
    /// nothing or only words, or what he meets is an offer.
    /// </summary>
    const float HurryingSeconds = 1;

    /// <summary>Between two clicks of whoever waits for something to come.</summary>
    const float WaitingSeconds = 2;

    /// <summary>Nobody has seen what came, aimed at it and pressed in less.</summary>
    const float ReactionSeconds = 0.3f;

    /// <summary>In which an offer that comes may take no press yet.</summary>
    const float OpeningSeconds = 0.5f;

    /// <summary>Until whoever goes on clicking calmly has seen an offer that has come meanwhile.</summary>
    const float SeeingSeconds = 3.5f;

    /// <summary>Until a hand that clicks and clicks has stopped, because the eye has met something new.</summary>
    const float StoppingSeconds = 1;

    /// <summary>How much farther a trembling hand or a finger comes from where it pressed before.</summary>
    const float UnsteadyHand = 3;

    /// <summary>The last release of all, and the last one of something that had taken the press.</summary>
    static Release? released, clicked;

    /// <summary>When the last click ended that was no second half.</summary>
    static double countedAt;

    /// <summary>The press is for what was there before; and when the last one ended that was not.</summary>
    static bool isUnseen;
    static double seenAt;

    /// <summary>What the last press was on, and when that came under a hand that went on clicking.</summary>
    static SceneObject? view;
    static double metAt;

    /// <summary>The engine starts anew, and with it the time.</summary>
    public static void Forget() => released = clicked = null;

    public static void Compare(PointerEvent press)
    {
        var followsClick = clicked?.IsSoonBefore(press) == true;
        var wasSpokenTo = view?.Get<ICover>() != null && released?.IsSoonBefore(press, WaitingSeconds) == true;
        MeetView(press);
        var taker = PointerInput.TakerOfPress(press.Hit);
        var isPaid = taker?.Get<PaidAtOnce>() != null;
        press.IsRepeated = released?.IsSoonBefore(press, reach: isPaid && GoesOn(taker) ? UnsteadyHand : 1) == true
            && !IsCorrection(taker);
        press.IsBlind = view?.Get<IPage>() != null && Engine.RealTime - metAt < StoppingSeconds;
        var offer = view?.Get<IOffer>();
        var isUnread = offer != null && IsUnread(offer, press);
        var isUnmeant = press.IsBlind || isPaid && (wasSpokenTo || isUnread);
        press.IsWaking = PointerInput.IsWaking(press);
        isUnseen = press.IsBlind && offer != null || isUnmeant && !GoesOn(taker) || isPaid && press.IsWaking;
        // It is not for what has only come by the clicks before. But a list can be pulled: that presses nothing.
        if (isUnseen || followsClick && taker != clicked?.Target) press.Hit = PointerInput.Taker<ScrollView>(press.Hit);
        // Whoever goes on clicking quickly gets on, too.
        press.IsSecondHalf = followsClick && Engine.RealTime - countedAt < DoubleClickSeconds;
    }

    public static void Add(PointerEvent press)
    {
        released = new(press.Pressed, press.Position, Engine.RealTime, press.IsRepeated);
        if (!isUnseen) seenAt = released.Time;
        if (press.Pressed == null) return;
        clicked = released;
        if (!press.IsSecondHalf) countedAt = Engine.RealTime;
    }

    static void MeetView(PointerEvent press)
    {
        var before = view;
        view = PointerInput.Taker<IView>(press.Hit);
        var (offer, wasCovered) = (view?.Get<IOffer>(), before?.Get<ICover>() != null);
        var isHurrying = released?.Target == null || wasCovered || offer != null;
        var pause = isHurrying ? HurryingSeconds : DoubleClickSeconds;
        if (released?.IsSoonBefore(press, pause) != true) metAt = double.NegativeInfinity;
        // What lies over a view and is none, as the shade of a tutorial, has left it in sight. So has what is in it.
        else if (before != null && (view == null || !before.ActiveInTree || !PointerInput.IsWithin(before, view)))
            metAt = offer == null || wasCovered ? Engine.RealTime
                // The last click has opened it.
                : double.IsNegativeInfinity(offer.ShownAt) ? released.Time : offer.ShownAt;
        if (released?.Time < offer?.ShownAt && released.IsSoonBefore(press, WaitingSeconds))
            metAt = Math.Max(metAt, offer.ShownAt);
    }

    /// <summary>
    /// The hand goes on as before it came. A press that it refuses shows that there is something new, or only the pause
    /// after that.
    /// </summary>
    static bool IsUnread(IOffer offer, PointerEvent press)
    {
        var since = Engine.RealTime - offer.ShownAt;
        if (since < ReactionSeconds) return true;
        if (released == null || seenAt >= offer.ShownAt + OpeningSeconds) return false;
        var pause = released.Time == seenAt ? WaitingSeconds : offer.IsUncovered ? HurryingSeconds : 0;
        // Whoever has pressed something in it knows it.
        var isNew = !offer.IsUncovered && !PointerInput.IsWithin(released.Target, view!);
        return since < StoppingSeconds
                && (released.IsAtPlaceOf(press)
                    || isNew && released.IsSoonBefore(press, HurryingSeconds, UnsteadyHand))
            || since < SeeingSeconds && released.IsSoonBefore(press, pause);
    }

    /// <summary>The last press has missed what this one is on.</summary>
    static bool IsCorrection(SceneObject? taker) => taker != null
        && released is { Target: null, IsRepeated: false, Place: var place }
        && PointerInput.TakerOfPress(HitTest.Top(place)) != taker;

    /// <summary>From page to page by the same button, such as "Back". A stroke is no click.</summary>
    static bool GoesOn(SceneObject? taker) =>
        taker?.Name == clicked?.Target?.Name || taker?.Get<IImmediateDrag>() != null;

    sealed record Release(SceneObject? Target, Vector2 Place, double Time, bool IsRepeated)
    {
        public bool IsSoonBefore(PointerEvent press, float seconds = DoubleClickSeconds, float reach = 1) =>
            Engine.RealTime - Time < seconds && IsAtPlaceOf(press, reach);

        public bool IsAtPlaceOf(PointerEvent press, float reach = 1) =>
            Vector2.Distance(press.Position, Place) < PointerInput.DragThreshold * reach;
    }
}
