/*
 * Drives up to three rewarded ads on one page, each in a row with its own buttons and offer
 * picture. Fill builds the rows, and SlotName then writes the slot names into their labels, from
 * which the other code reads them back. Buttons reach their row by index, while the manager's
 * events find it by slot name through TellOfRow. After each step the enabled buttons show what may
 * come next: create, precache, show, dispose. The reward line is shared by the rows.
 */
using static Corvane.Ads.CVADEUIRewardedManager;

namespace Corvane.Ads;

/// <summary>Rewarded slots side by side; their names come joined by commas. Their ads outlive the page.</summary>
public sealed class CVADEUIRewardedMultipleAdSlotManager : AdPage
{
    const int Rows = 3;

    readonly List<AdSlotUI> adSlots = [];
    TextGraphic rewardLabel = null!;

    public override string? SlotName
    {
        get;
        set
        {
            field = value;
            // Names fill the rows in order: "a,b" labels two rows and hides the third, null hides
            // them all, and a fourth name is dropped. Spaces are kept, so "a, b" names the second
            // slot " b". Rows must exist by now, for names set before Fill reach no label.
            var slotNames = (value ?? "").Split(',');
            foreach (var (index, row) in adSlots.Index())
            {
                row.Label.Text = slotNames.ElementAtOrDefault(index) ?? "";
                row.Strip.Active = row.Name != "";
            }
        }
    }

    public void CreateRewardAd(int index)
    {
        // An index outside the list yields null and the call ends quietly; the other button
        // methods do the same.
        if (adSlots.ElementAtOrDefault(index) is not { } row) return;
        // An ad still held under this name is destroyed first, so that the new one does not meet
        // it.
        Ads.DestroyRewardedAd(row.Name);
        Ads.CreateRewardedAd(row.Name);
        row.Buttons.Enable(false, true, false, false);
    }

    public void PrecacheRewardAd(int index)
    {
        if (adSlots.ElementAtOrDefault(index) is not { } row) return;
        Ads.PrecacheRewardedAd(row.Name);
        // Only Dispose stays usable while the ad loads. The loaded event then opens Show, and the
        // failed event opens Precache again.
        row.Buttons.Enable(false, false, false, true);
    }

    public void ShowRewardedAd(int index)
    {
        if (adSlots.ElementAtOrDefault(index) is not { } row) return;
        Ads.ShowRewardedAd(row.Name);
        row.Buttons.Enable(false, false, false, true);
    }

    public void DisposeRewardedAd(int index)
    {
        if (adSlots.ElementAtOrDefault(index) is not { } row) return;
        Ads.DestroyRewardedAd(row.Name);
        // Become is used here because it also resets the captions, which may still read "Show
        // (Loaded)" or "Precache (Failed)".
        row.Become([true, false, false, false]);
        row.Offer.Hide();
        rewardLabel.Text = NoReward;
    }

    protected override void Fill(ScrollList page)
    {
        // Each pass has its own index for the button lambdas to capture, and the row is added to
        // the list in the same order, so the captured index finds the right row.
        foreach (var index in Enumerable.Range(0, Rows))
        {
            var label = page.Line("Slot" + index);
            var strip = page.Strip("Row" + index);
            var buttons = new AdButtons(
                strip.Action("Create", () => CreateRewardAd(index)),
                strip.Action("Precache", () => PrecacheRewardAd(index)),
                strip.Action("Show", () => ShowRewardedAd(index)),
                strip.Action("Dispose", () => DisposeRewardedAd(index)));
            buttons.Enable(true, true, false, false);
            adSlots.Add(new(label, strip.Object, buttons, OfferImage.Add(page, dismissible: false)));
        }
        rewardLabel = page.Line("Reward", NoReward);
    }

    /// <summary>
    /// Slot names are not compared here, since the page serves several; TellOfRow picks the row
    /// afterwards.
    /// </summary>
    protected override bool IsAbout(string? slot) => IsRunning;

    protected override void Listen(CVADEManager ads)
    {
        ads.OnRewardedAdClicked += (ad, e) => Tell(ad, "HandleAdClicked", $"Ad clicked. At surface: '{e.SurfaceName}'");
        ads.OnRewardedAdDismissedWithResult += (ad, e) =>
            Tell(ad, "HandleAdDismissed", $"Ad dismissed {(e.DidReceiveCredit ? "with" : "without")} credit.");
        ads.OnRewardedAdDisplayed += (ad, e) =>
            TellOfRow(ad, "HandleAdDisplayed", $"Ad displayed. At surface: '{e.SurfaceName}'")
                ?.Become([false, false, false, true]);
        ads.OnRewardedAdFailedMemoryThreshold += (ad, e) => Tell(ad, "HandleAdFailedMemoryThreshold",
            $"Ad failed to display: low memory at '{e.Stage}' at surface '{e.SurfaceName}' ");
        ads.OnRewardedAdFailedToDisplay += (ad, e) =>
            Tell(ad, "HandleAdFailedToDisplay", $"Ad failed to display. At surface:'{e.SurfaceName}'");
        // Precache is opened for another try, and its caption tells of the failure until the next
        // Become.
        ads.OnRewardedAdFailedToLoad += (ad, _) => TellOfRow(ad, "HandleAdFailedToLoad", "Ad failed to load.")
            ?.Become([false, true, false, true], precache: "Precache (Failed)");
        ads.OnRewardedAdLoaded += HandleAdLoaded;
        ads.OnCreditValidationFailure += HandleCreditValidationFailure;
        ads.OnCreditValidationSuccess += HandleCreditValidationSuccess;
    }

    void HandleAdLoaded(object? ad, EventArgs args)
    {
        if (TellOfRow(ad, nameof(HandleAdLoaded), "Ad loaded.") is not { } row) return;
        row.Become([false, false, true, true], show: "Show (Loaded)");
        // The picture is fetched only once the ad has loaded, and Fetch ignores a null or empty
        // URL, which leaves the strip as it is.
        row.Offer.Fetch(Ads.GetRewardedAdImageURL(row.Name));
    }

    void HandleCreditValidationSuccess(CreditSuccessEventArgs reward)
    {
        // Credit results are not matched to a row, so the latest one replaces whatever the shared
        // line showed.
        if (IsRunning) rewardLabel.Text = "Reward: " + Describe(this, reward);
    }

    void HandleCreditValidationFailure(CreditFailureEventArgs failure)
    {
        if (!IsRunning) return;
        LogFailure(this, failure);
        rewardLabel.Text = $"{failure.ErrorCode}-{failure.ErrorMessage}";
    }

    /// <summary>
    /// Gives null when Tell returns false or no row bears the slot's name, and callers then leave
    /// the rows alone. If two rows share a name, the first is taken.
    /// </summary>
    AdSlotUI? TellOfRow(object? ad, string label, string message) =>
        Tell(ad, label, message) ? adSlots.Find(row => row.Name == (ad as AdSlot)?.SlotName) : null;

    sealed record AdSlotUI(TextGraphic Label, SceneObject Strip, AdButtons Buttons, OfferImage Offer)
    {
        public string Name => Label.Text;

        /// <summary>
        /// The flags and the indices below follow the order in which Fill hands over the buttons:
        /// Create 0, Precache 1, Show 2, Dispose 3. Captions not passed in fall back to the plain
        /// ones.
        /// </summary>
        public void Become(bool[] usable, string precache = "Precache", string show = "Show")
        {
            Buttons.Enable(usable);
            Buttons[1].Text = precache;
            Buttons[2].Text = show;
        }
    }
}
