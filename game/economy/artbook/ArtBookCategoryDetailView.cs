/*
 * Shows one category as a page: a head with the progress over its whole ladder, and below it a
 * list with a row for each step. Build makes the page once, hidden and without texts; Init fills
 * it and may be called again for another category. The back button and the row methods read the
 * category field, so Init has to set it before anything else happens. AddRow draws a step and lets
 * AddSegment draw the rail that leads up to it.
 */
using static Pictaro.Economy.ArtBookBlocks;

namespace Pictaro.Economy;

/// <summary>The ladder of a category, from its last badge at the top down to the first step.</summary>
public sealed class ArtBookCategoryDetailView : Component
{
    const float RowHeight = 176, Rail = 120, Marker = 96, ScrollDelay = 0.5f;

    ArtBookCategoryMetaData category = null!;
    TextGraphic CategoryTitle = null!, ProgressText = null!;
    Amount ProgressValue = null!;
    ProgressBar bar = null!;
    Panel categoryIconImage = null!;
    CvImage badgeIconImage = null!;
    ScrollList SagaMapScroll = null!;
    Tween? scrolling;

    public static ArtBookCategoryDetailView Build(SceneObject page, Action<ArtBookCategoryMetaData> back)
    {
        var view = page.Add<ArtBookCategoryDetailView>();
        page.Add<BackKey>().Arrow =
            page.IconButton("Back", "icon-back", clicked: () => back(view.category)).At(Theme.Margin, 0);
        view.CategoryTitle = page.Text("Title", "", TextSize.Title, align: Alignment.MiddleLeft).At(172, 6, 740, 100);
        page.IconButton("Info", "icon-info", clicked: OpenInfoPopup).Pin(Alignment.UpperRight, -Theme.Margin);
        var head = page.Panel("Progress", Theme.WaitingCard, Theme.CardRadius)
            .At(Theme.Margin, 140, PageParts.Width, 228);
        view.categoryIconImage = head.CategoryPad(196).At(16, 16);
        view.ProgressText = head.Text("Steps", "", TextSize.Head, align: Alignment.MiddleLeft).At(244, 28, 540, 60);
        view.bar = head.ProgressBar("Bar", 0).At(244, 100, 540);
        view.ProgressValue = head.Amount("Credits", Drop, "", TextSize.Text, Theme.Soft)
            .Pin(Alignment.UpperLeft, 244, 156);
        view.badgeIconImage = head.Image("Badge", null, 176, 176).Pin(Alignment.MiddleRight, -20);
        view.SagaMapScroll = page.List("Ladder", 0).Fill(0, 384, 0, 6);
        page.Active = false;
        return view;
    }

    public void Init(ArtBookCategoryMetaData shown)
    {
        category = shown;
        var progress = category.Progress ?? new();
        CategoryTitle.Text = category.Title;
        ProgressText.Text = T("art_book_tiers_completed_message", progress.CurrentTier, category.Tiers.Count);
        ProgressValue.Text = T("art_book_credits_earned_message", progress.CurrentCredits);
        // Credits are counted over the whole category, so the last step's limit is the full
        // length: 60 credits on a ladder that ends at 240 fill a quarter. Parse refuses a category
        // without tiers, so there is a last one.
        bar.Value = (float)progress.CurrentCredits / category.Tiers[^1].Credits;
        categoryIconImage.UpdateStyling(category);
        badgeIconImage.Sprite =
            UIManager.Instance.GetSprite(BadgeManager.Instance.GetLastEarnedBadgeForCategory(category.ID));
        badgeIconImage.Object.Active = badgeIconImage.Sprite != null;
        // A scroll still running for the category shown before would otherwise go on moving the
        // new list.
        scrolling?.Kill();
        SagaMapScroll.Content.DestroyChildren();
        // Called by its class on purpose: the list's own Reverse would turn the tiers round in
        // place, and NextTier and CreditsBefore rely on their order.
        foreach (var tier in Enumerable.Reverse(category.Tiers)) AddRow(tier, progress);
        SagaMapScroll.Content.Box.Position = default;
        // The share of steps already done, counted from the bottom: with step 3 of 5 next, the
        // list glides from 1, the top, to 0.4. A completed category stays at the top, at its last
        // badge.
        if (category.NextTier is { } next) ScrollToCurrentProgress((float)(next.ID - 1) / category.Tiers.Count);
    }

    static void OpenInfoPopup() => PopupManager.Instance.Show("artbook_credits_info");

    void ScrollToCurrentProgress(float place) => scrolling = Tween
        .Float(1, place, 1 - place, part => SagaMapScroll.Scroll.NormalizedPosition = new(0, part), Object)
        .After(ScrollDelay);

    void AddRow(ArtBookCategoryTierMetaData tier, ArtBookProgress progress)
    {
        var isDone = progress.CurrentTier >= tier.ID;
        // Compares the objects themselves, which works because NextTier comes out of the same
        // list. It is the step after CurrentTier, so a row is never both done and current.
        var isCurrent = tier == category.NextTier;
        var row = SagaMapScroll.Group("Tier" + tier.ID).Sized(PageParts.Width, RowHeight);
        AddSegment(row, tier, progress.CurrentCredits);
        var marker = row.Panel("Marker", isDone ? Tone.Jade.Face : isCurrent ? Tone.Sun.Face : Theme.White)
            .At((Rail - Marker) / 2 + 12, 34, Marker, Marker);
        var icon = isDone ? "icon-check" : isCurrent ? "tool-pencil" : "icon-lock";
        marker.Icon("Icon", icon, 52, isDone ? Theme.White : Theme.Soft);

        var card = row.Block("Card", isCurrent ? Tone.Sun : isDone ? Tone.White : Tone.Pale, Theme.SmallEdge)
            .Fill(Rail + 44, 0, 0, 12);
        var missing = category.CreditsMissing();
        // Credits count from the start of the category, so only a player with none at all misses
        // the full number. With 60 credits and a limit of 100, a second line tells of the missing
        // 40, and the text moves up to make room for it.
        var isBegun = isCurrent && missing < tier.Credits;
        var top = isBegun ? 8 : 24;
        card.Text("Title", T("art_book_tier_num", tier.ID), TextSize.Head, align: Alignment.MiddleLeft)
            .At(32, top, 440, 56);
        AddCredits("Credits", "art_book_required_badge_earn_message", tier.Credits, top + 58);
        if (isBegun) AddCredits("Missing", "art_book_required_credits_info_earn_message", missing, top + 98);
        if (UIManager.Instance.GetSprite(tier.Badge) is { } badge)
            card.Image("Badge", null, 136, 136).At(500, 10).Sprite = badge;
        if (isCurrent) card.Panel("Rewards", Theme.White, Theme.InnerRadius).At(660, 16, 168, 124);
        if (tier.Coins > 0) card.Amount("Coins", "coin", $"{tier.Coins}").Pin(Alignment.UpperLeft, 680, 28);
        if (tier.Bombs > 0) card.Amount("Bombs", "bomb", $"{tier.Bombs}").Pin(Alignment.UpperLeft, 680, 84);

        void AddCredits(string name, string text, int credits, float y) =>
            card.Label(name, T(text, credits, Counted("credit", credits), tier.ID), align: Alignment.MiddleLeft)
                .At(32, y, 440, 42);
    }

    /// <summary>The way up from the step below to this one, as far as it is done.</summary>
    void AddSegment(SceneObject row, ArtBookCategoryTierMetaData tier, int credits)
    {
        const float width = 36, top = 34 + Marker;
        var lower = category.CreditsBefore(tier);
        // Between limits of 40 and 100, 70 credits give a half. Steps already done would come out
        // above 1 and those further up below 0, hence the clamp; the Max keeps two equal limits
        // from dividing by zero.
        var part = Math.Clamp((float)(credits - lower) / Math.Max(1, tier.Credits - lower), 0, 1);
        // From the marker's lower edge at 130, 46 remain in this row, and 34 more reach the marker
        // in the row below: 80 together. The first step has no row below, so its rail ends with
        // its own.
        var length = tier.ID == 1 ? RowHeight - top : RowHeight - Marker;
        var rail = row.Panel("Rail", Theme.Well, 0).At((Rail - width) / 2 + 12, top, width, length);
        // The inset is at the top, so the colour rises from below: at a half, the upper 40 of 80
        // stay empty.
        if (part > 0) rail.Panel("Progress", Tone.Jade.Face, 0).Fill(0, (1 - part) * length);
    }
}
