/*
 * Shows how the credits of a turn move a category towards its next tier. Build makes the hidden
 * field once; SetProgressHandler is called with each result and either hides it or starts the run
 * in Init. The bar first stands where it was before the turn. After the delay sprites fly from the
 * amount to the tip of the bar, and the first to arrive sets it filling.
 */
namespace Pictaro.Economy;

/// <summary>On the popup after a turn: the drops that it has brought fly into the bar of their category.</summary>
public sealed class ArtBookToastProgress : Component
{
    const float BarSeconds = 1, FlightSeconds = 3;

    Panel categoryIcon = null!;
    TextGraphic categoryName = null!, subtitleText = null!, nthTierText = null!, nPlusOneTierText = null!;
    Amount credits = null!;
    ProgressBar progressBar = null!;
    /// <summary>
    /// The delay before the flight, kept so that Cleanup can stop it.
    /// </summary>
    Tween? waiting;

    /// <summary>As wide as the content of a popup, and hidden until there are credits.</summary>
    public static ArtBookToastProgress Build(INode parent)
    {
        var field = parent.Panel("ArtBookProgress", Theme.Field).Sized(840, 188);
        var toast = field.Object.Add<ArtBookToastProgress>();
        toast.categoryIcon = field.CategoryPad(148).At(20, 20);
        toast.categoryName = field.Text("Name", "", bold: true, align: Alignment.MiddleLeft).At(192, 20, 460, 52);
        toast.credits = field.Amount("Credits", ArtBookBlocks.Drop, "", TextSize.Head)
            .Pin(Alignment.UpperRight, -28, 18);
        toast.progressBar = field.ProgressBar("Bar", 0).At(192, 82, 620);
        toast.nthTierText = field.Label("From", "", TextSize.LastResort, align: Alignment.MiddleLeft)
            .At(192, 128, 120, 40);
        toast.subtitleText = field.Label("Line", "", color: Theme.Ink).At(316, 128, 372, 40);
        toast.nPlusOneTierText = field.Label("To", "", TextSize.LastResort, align: Alignment.MiddleRight)
            .At(692, 128, 120, 40);
        field.Object.Active = false;
        return toast;
    }

    /// <summary>
    /// Cleanup goes first, so the delay of an earlier result cannot start its flight over the new
    /// one. A missing result, credits of zero or an unknown category leave the toast hidden; Init
    /// may thus rely on both values.
    /// </summary>
    public void SetProgressHandler(ArtBookResult? result, float initialDelay)
    {
        Cleanup();
        var category = ArtBookManager.Instance.GetCategoryById(result?.CategoryId ?? 0);
        Object.Active = result?.Credits > 0 && category != null;
        if (Object.Active) Init(category!, result!.Credits, initialDelay);
    }

    public void Cleanup() => waiting?.Kill();

    void Init(ArtBookCategoryMetaData category, int addedCredits, float initialDelay)
    {
        // A completed category has no next tier and shows its last one, so there must be at least
        // one tier.
        var tier = category.NextTier ?? category.Tiers[^1];
        categoryIcon.UpdateStyling(category);
        categoryName.Text = category.Title;
        credits.Text = T("Reward_Text", addedCredits);
        // The ends of the bar are the tier before and the tier itself: for tier 3 they read 2 and
        // 3, for tier 1 the left one reads as the start.
        nthTierText.Text = tier.ID == 1 ? T("art_book_toast_start") : T("art_book_toast_tier", tier.ID - 1);
        nPlusOneTierText.Text = category.IsCompleted ? T("art_book_toast_end") : T("art_book_toast_tier", tier.ID);
        subtitleText.Text = category.IsCompleted
            ? T("art_book_toast_needed_completed")
            : T("art_book_toast_needed", category.CreditsMissing(), tier.ID);

        // A float, so that the divisions below keep their fractions.
        float span = tier.Credits - category.CreditsBefore(tier);
        var current = (category.Progress?.CurrentCredits ?? 0) - category.CreditsBefore(tier);
        // The progress already includes the added credits, so they are taken off for the start.
        // With tier.Credits 250, CreditsBefore 100, 160 credits now and 40 added, the bar starts
        // at 20/150 and fills to 60/150, which is 0.4.
        progressBar.Value = (current - addedCredits) / span;
        Tween? filling = null;
        // This tween changes nothing; it only measures the delay.
        waiting = Tween.Float(0, 1, initialDelay, _ => { }, Object).Then(() =>
        {
            var bar = progressBar.Box;
            // Counted from the middle of the bar: at a value of 0.25 and a width of 620 the tip
            // lies 155 to the left.
            var tip = bar.WorldPosition + new Vector2((progressBar.Value - 0.5f) * bar.Width, 0);
            VFXManager.Instance.FlyerSprite("credit_coin", addedCredits, credits.Icon.Box.WorldPosition, tip,
                FlightSeconds, OnDropArrived, number: credits.Number);
        });

        void OnDropArrived()
        {
            // Drops may still arrive after the toast was hidden.
            if (!Object.ActiveInTree) return;
            VFXManager.Instance.Land(progressBar);
            // Every drop makes the bar react, but only the first starts the filling.
            filling ??= progressBar.FillTo(current / span, BarSeconds);
        }
    }
}
