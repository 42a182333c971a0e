/*
 * Shows each help of SoloHelp.All as a button and passes the one that the player picks to the
 * callback given to Open. Open goes through PopupManager to Show, which keeps the callback and
 * brings the offers up to date; after that a timer set in Build does so every second, since rests
 * run out while the popup is open. Nothing is paid or revealed here: Choose counts the choice,
 * hides the popup and leaves the rest to the callback.
 */
namespace Pictaro.Solo;

/// <summary>Offers the helps.</summary>
public sealed class SoloHintPopup : Popup
{
    public const string Id = "SoloHintPopup";

    Offer[] offers = [];
    Action<SoloHelp>? onChosen;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup(Id, Tone.Tomato, T("SoloHintPopup_title"), "think", closable: true);
        var view = popup.Object.Add<SoloHintPopup>();
        view.offers = Array.ConvertAll(SoloHelp.All, help => new Offer(popup, help, () => view.Choose(help)));
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        popup.Object.EverySecond(view.RefreshProperties);
        return popup.Object;
    }

    public static void Open(Action<SoloHelp> onChosen) => PopupManager.Instance.Show(Id, [onChosen]);

    /// <summary>
    /// Matches a single value that is the callback; a null in its place is refused.
    /// </summary>
    public override bool Takes(object?[] values) => values is [Action<SoloHelp>];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        onChosen = inData?.FirstOrDefault() as Action<SoloHelp>;
        RefreshProperties();
        SoloDrawingScreen.Count("hint_help", clazz: "view");
        return base.Show(inData, callback);
    }

    protected override void OnHiding()
    {
        base.OnHiding();
        SoloDrawingScreen.Count("hint_help", "close", "");
    }

    void Choose(SoloHelp help)
    {
        SoloDrawingScreen.Count("hint_help", help.Report);
        // Hidden before the callback runs, so that whatever the callback opens is asked for after
        // this popup has been told to go.
        Hide(true);
        onChosen?.Invoke(help);
    }

    void RefreshProperties()
    {
        foreach (var offer in offers) offer.Refresh();
    }

    /// <summary>
    /// A help with its price, or with the time for which it still rests. What has been bought can be seen again at
    /// once.
    /// </summary>
    sealed class Offer
    {
        readonly SoloHelp help;
        readonly CardButton button;
        readonly Amount cost;
        readonly Tag timer;
        readonly CvImage bought;

        public Offer(INode parent, SoloHelp help, QuickAction clicked)
        {
            this.help = help;
            button = parent.CardButton(Utils.FirstCharToUpper(help.Name), Tone.Pale, 840, 148, clicked: clicked);
            button.Object.Add<PaidAtOnce>();
            button.Icon("Icon", help.Icon, 64).At(32, 36);
            button.Text("Text", T(help.Text), TextSize.Head, align: Alignment.MiddleLeft).At(120, 0, 450, 136);
            cost = button.Amount("Cost", "coin", "", TextSize.Head).Pin(Alignment.MiddleRight, -32);
            bought = button.Icon("Bought", "icon-check", 56, Tone.Jade.Face).Pin(Alignment.MiddleRight, -32);
            timer = button.Tag("Timer", "", "icon-clock").Pin(Alignment.MiddleRight, -32);
            timer.Object.Add<ToolTipBinder>().Init<SoloHintCooldownTooltip>(tip =>
                tip.Init([help, T("Solo_Help_Rests")]));
        }

        public void Refresh()
        {
            var solo = SoloEventManager.Instance;
            var isBought = SoloEventManager.SoloPlayerData.UseOf(help).IsRevealed;
            // CanUse wants the remaining time below 0, so a help with exactly 0 seconds left still
            // counts as resting.
            var canUse = solo.CanUse(help);
            button.Interactable = isBought || canUse;
            // The three marks share one place at the right edge, and the conditions let just one
            // show: the tick if bought, else the price if usable, else the timer. A new state has
            // to keep them exclusive.
            bought.Object.Active = isBought;
            cost.Object.Active = !isBought && canUse;
            // What is still due according to SoloEventManager, which can differ from the price in
            // the rules.
            cost.Text = ConvertInvariant.ToString(solo.PriceOf(help));
            timer.Object.Active = !isBought && !canUse;
            timer.Text = EventManager.Countdown(solo.NextAvailableIn(help));
        }
    }
}
