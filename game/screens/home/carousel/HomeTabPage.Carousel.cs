/*
 * Fills the home page's carousel from the category order in the settings. AddNewsMenuItems empties
 * the menu, has AddCarouselCards turn one category after another into cards, and then brings one
 * card to the front. That is the page the caller passes in, or else the default category's first
 * card.
 */
namespace Pictaro.Screens;

public sealed partial class HomeTabPage
{
    /// <summary>Keeps the default card away from both ends, so that it has a neighbour on either side.</summary>
    public static List<string> UpdateCarouselSortOrder(IReadOnlyList<string> sortOrder, string defaultCard)
    {
        List<string> order = [.. sortOrder];
        // With A as default, A B C becomes C A B; with C as default, the next line makes it B C A.
        // Of two cards the default ends up first. Shorter lists match neither pattern and stay as
        // they are.
        if (order is [var first, .., var last] && first == defaultCard) order = [last, .. order[..^1]];
        if (order is [var front, .., var back] && back == defaultCard) order = [.. order[1..], front];
        return order;
    }

    /// <summary>Builds the carousel anew, with its default card in front.</summary>
    public void AddBasicCarouselMenu() => AddNewsMenuItems(browsed: null);

    /// <summary>The same, but it stays where the player has moved it to.</summary>
    public void RefreshCarouselMenu() => AddNewsMenuItems(NewsMenu.BrowsedPage);

    /// <summary>
    /// The browsed page is read before this runs, because setting IsLoading can switch the menu
    /// off, and its OnDisabled then forgets the browsing.
    /// </summary>
    void AddNewsMenuItems(int? browsed)
    {
        NewsMenu.ClearMenu();
        NewsMenu.IsLoading = IsCarouselRecommending && !Found.CarouselCacheReady;
        var focused = 0;
        foreach (var category in UpdateCarouselSortOrder(Settings.CarouselSortOrder, Settings.CarouselDefaultCard))
        {
            var before = NewsMenu.Count;
            AddCarouselCards(category);
            // The count before adding is the index of the category's first card, 1 after a single
            // referral card. A category that added nothing leaves the focus alone.
            if (category == Settings.CarouselDefaultCard && NewsMenu.Count > before) focused = before;
        }
        NewsMenu.SetFocusedCarouselItem(browsed ?? focused);
    }

    static void onCarouselEventsClicked(SurfacingPoints point) =>
        GameStateManager.DirectTransitionEventType(EventType.QUEST_EVENT);

    void AddCarouselCards(string category)
    {
        switch (category)
        {
            case "Referral":
                NewsMenu.AddItemToCarousel(
                    CarouselCardType.INVITEFRIENDS, InviteFriendsCarousel.Build, onInviteCardClicked);
                break;
            case "Recommendation":
                AddRecommendedToCarousel();
                break;
            case "Matchme" when QuickMatchManager.Instance.Enabled:
                NewsMenu.AddItemToCarousel(CarouselCardType.MATCHME, RandomMatchCarousel.Build, onMatchMeCardClicked);
                break;
            case "Event" when QuestEventManager.Instance.IsRunning:
                NewsMenu.AddItemToCarousel(CarouselCardType.EVENTS, QuestEventCarousel.Build, onCarouselEventsClicked);
                break;
            case "Facebook" when FacebookMenuItem.Offer(FACEBOOK_CARD_TYPE.CAROUSEL) is { } offer:
                NewsMenu.AddItemToCarousel(
                    CarouselCardType.FACEBOOK, item => offer.Build(item).At(0, 0), _ => offer.OnFacebookConnectClick());
                break;
        }
    }
}
