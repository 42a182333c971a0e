/*
 * Switches one page between three faces: the coming-soon column, the list of cards and an opened
 * event's screen. Refresh and ShowEventScreen first call ShowOnly, which destroys the cards and
 * screen made before, and only then create their own. A click on a card comes back through
 * OnEventListingClick to the event's manager, which is handed this page to open on. The screen's
 * back button ends in Refresh, so the cards are built anew instead of being kept.
 */
namespace Pictaro.Events;

/// <summary>
/// The events of the home screen: a card for each, or the one that has been opened, or a word that more is to come.
/// </summary>
public sealed class EventsTabPage : TabPage
{
    const float ListTop = 250;

    SceneObject comingSoon = null!, eventsMeta = null!, eventsScreenListingMenu = null!;
    ScrollList eventsListingMenu = null!;

    public static EventsTabPage Build(SceneObject parent)
    {
        var page = parent.Group("Events");
        var view = page.Add<EventsTabPage>();
        view.comingSoon = page.Group("ComingSoon");
        var message = view.comingSoon.Column("Empty", 24).Sized(840, null).Hug(height: true)
            .Pin(Alignment.MiddleCenter);
        message.Image("Mascot", "mascot-think", 420, 420);
        message.Text("Title", T("Events"), TextSize.Title);
        message.Paragraph("Text", T("Events_Coming_Soon"));
        view.eventsMeta = page.Group("EventsMeta");
        view.eventsMeta.Text("Title", T("Events"), TextSize.Head, align: Alignment.MiddleLeft)
            .At(Theme.Margin, 190, 1008, 56);
        view.eventsListingMenu = view.eventsMeta.List("Cards", 28).Fill(0, ListTop, 0, 0);
        GameMetaTopBar.Build(page);
        view.eventsScreenListingMenu = page.Group("EventScreen");
        return view;
    }

    public void Refresh()
    {
        var shown = EventManager.AllEventManagers.Where(manager => manager.ShouldShowEventCard).ToList();
        // This must come before the loop: it empties the list, and would otherwise destroy the new
        // cards too.
        ShowOnly(EventManager.IsAnyEventNotInHoldOut && shown.Count > 0 ? eventsMeta : comingSoon);
        foreach (var manager in shown)
        {
            var card = Templates.Create(EventReferences.CardPath(manager.eventType), eventsListingMenu.Inside);
            // An event for which no card could be created is passed over.
            card?.Get<EventMetaItemUtility>()!.Init(manager.eventType, OnEventListingClick);
        }
    }

    public void PressCard(EventType type)
    {
        // While another face is shown the list has been emptied, so the cards must be made before
        // one can be found.
        if (!eventsMeta.Active) Refresh();
        var cards = eventsListingMenu.Inside.GetAllBelow<EventMetaItemUtility>(false);
        cards.FirstOrDefault(card => card.EventType == type)?.Click();
    }

    public void OnEventListingClick(EventType type) => EventManager.GetEventManagerFromType(type)?.Open(this);

    /// <summary>The event's screen takes the place of the cards. Without one they stay.</summary>
    public void ShowEventScreen(EventType type)
    {
        // Checked before ShowOnly, which would already have destroyed the cards and left an empty
        // face.
        if (!Templates.Has(EventReferences.ScreenPath(type))) return;
        ShowOnly(eventsScreenListingMenu);
        var screen = Templates.Create(EventReferences.ScreenPath(type), eventsScreenListingMenu)!;
        screen.Get<EventScreen>()!.Init(type, OnEventScreenBackButtonClick);
    }

    public void OnEventScreenBackButtonClick() => Refresh();

    protected internal override void onTabButtonClicked()
    {
        CvTrackManager.Instance.LogCounter("navigate", 1, "events", "view");
        Refresh();
    }

    void ShowOnly(SceneObject face)
    {
        // Without this, each Refresh would add a second set of cards. The array is a copy, so
        // destroying children does not disturb the loop.
        foreach (var made in eventsListingMenu.Inside.Children.Concat(eventsScreenListingMenu.Children).ToArray())
            made.DestroyNow();
        foreach (var each in new[] { comingSoon, eventsMeta, eventsScreenListingMenu }) each.Active = each == face;
    }
}
