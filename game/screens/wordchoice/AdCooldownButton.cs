namespace Pictaro.Screens;

/// <summary>
/// Something can be had for watching a video: how long that is still to wait, and what the watching starts.
/// </summary>
public sealed record AdOffer(Func<long> SecondsLeft, Action Watch)
{
    /// <summary>Asked every second: an offer can be withdrawn while it is shown.</summary>
    public Func<bool> IsOffered { get; init; } = () => true;
}

/// <summary>
/// Makes a button offer a video, or count down to the next one. Without an offer the button is hidden.
/// </summary>
public sealed class AdCooldownButton : Component
{
    PushButton button = null!;
    Toast toast = null!;
    Tone activeTone = null!;
    AdOffer? offer;
    ManualHeartBeat? beat;

    public bool IsUsable => offer != null && offer.IsOffered() && offer.SecondsLeft() < 1;

    /// <param name="toast">Tells whoever presses too early.</param>
    public static AdCooldownButton On(PushButton button, Toast toast)
    {
        var cooldown = button.Object.Add<AdCooldownButton>();
        cooldown.button = button;
        cooldown.toast = toast;
        cooldown.activeTone = button.Tone;
        button.OnPointerUpEvent.AddListener(cooldown.OnClick);
        return cooldown;
    }

    public void Show(AdOffer? shown)
    {
        offer = shown;
        Object.Active = offer != null;
        Toggle();
    }

    protected override void OnEnabled()
    {
        beat = PeriodicUpdate.PerSecondBeat;
        beat.HeartBeat += Toggle;
    }

    protected override void OnDisabled() => beat?.HeartBeat -= Toggle;

    void Toggle()
    {
        if (offer == null) return;
        var seconds = offer.SecondsLeft();
        button.Tone = IsUsable ? activeTone : Tone.Pale;
        button.Icon = seconds > 0 ? "icon-clock" : "icon-advert";
        button.Text = seconds > 0
            ? T("W2E_Ad_Next_Available", PXTimeUtil.GetTimeRemainingInTimeFormat(seconds))
            : T("Free");
    }

    void OnClick()
    {
        if (IsUsable) offer!.Watch();
        else TellOfNoAd(toast);
    }

    public static void TellOfNoAd(Toast toast) => toast.Tell(T("Ad_Not_Available_Toast_Message"), hasTick: false);
}
