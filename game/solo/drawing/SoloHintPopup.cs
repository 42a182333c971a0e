namespace Pictaro.Solo;

/// <summary>Offers the two helps. Takes what to do for the hint, and for the word.</summary>
public sealed class SoloHintPopup : Popup
{
    Offer hint = null!, reveal = null!;
    Action? _hintCallback, _revealCallback;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("SoloHintPopup", Tone.Tomato, T("SoloHintPopup_title"), "think", closable: true);
        var view = popup.Object.Add<SoloHintPopup>();
        view.hint = new(popup, "hint", "icon-draw", T("SoloHintPopup_picture"),
            () => view.Choose("reveal_image", view._hintCallback));
        view.reveal = new(popup, "reveal", "icon-help", T("SoloHintPopup_word"),
            () => view.Choose("reveal_word", view._revealCallback));
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        popup.Object.EverySecond(view.RefreshProperties);
        return popup.Object;
    }

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [var hintCallback, var revealCallback, ..])
            (_hintCallback, _revealCallback) = (hintCallback as Action, revealCallback as Action);
        RefreshProperties();
        SoloDrawingScreen.Count("hint_help", clazz: "view");
        return base.Show(inData, callback);
    }

    protected override void OnHiding()
    {
        base.OnHiding();
        SoloDrawingScreen.Count("hint_help", "close", "");
    }

    void Choose(string help, Action? chosen)
    {
        SoloDrawingScreen.Count("hint_help", help);
        Hide(true);
        chosen?.Invoke();
    }

    void RefreshProperties()
    {
        var (solo, rules, progress) =
            (SoloEventManager.Instance, SoloEventManager.SoloEventData, SoloEventManager.SoloPlayerData);
        hint.Show(rules.HintCoinAsk, progress.HintRevealed, solo.CanUseHint, solo.NextHintAvailableIn);
        reveal.Show(rules.WordRevealCoinAsk, progress.WordRevealed, solo.CanUseReveal, solo.NextRevealAvailableIn);
    }

    /// <summary>
    /// A help with its price, or with the time for which it still rests. What has been bought can be seen again at
    /// once.
    /// </summary>
    sealed class Offer
    {
        readonly CardButton button;
        readonly Amount cost;
        readonly Tag timer;
        readonly CvImage bought;

        public Offer(INode parent, string name, string icon, string text, QuickAction clicked)
        {
            button = parent.CardButton(Utils.FirstCharToUpper(name), Tone.Pale, 840, 148, clicked: clicked);
            button.Icon("Icon", icon, 64).At(32, 36);
            button.Text("Text", text, TextSize.Head, align: Alignment.MiddleLeft).At(120, 0, 450, 136);
            cost = button.Amount("Cost", "coin", "", TextSize.Head).Pin(Alignment.MiddleRight, -32);
            bought = button.Icon("Bought", "icon-check", 56, Tone.Jade.Face).Pin(Alignment.MiddleRight, -32);
            timer = button.Tag("Timer", "", "icon-clock").Pin(Alignment.MiddleRight, -32);
            timer.Object.Add<ToolTipBinder>().Init<SoloHintCooldownTooltip>(tip =>
                tip.Init([name, T("Solo_Help_Rests")]));
        }

        public void Show(int price, bool isBought, bool canUse, long secondsLeft)
        {
            button.Interactable = isBought || canUse;
            bought.Object.Active = isBought;
            cost.Object.Active = !isBought && canUse;
            cost.Text = ConvertInvariant.ToString(price);
            timer.Object.Active = !isBought && !canUse;
            timer.Text = EventManager.Countdown(secondsLeft);
        }
    }
}
