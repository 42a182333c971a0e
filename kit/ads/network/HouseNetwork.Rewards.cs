/*
 * Shows rewarded ads and settles what they earn. ShowRewardedAd opens the view and leaves the rest
 * to Play, which asks the signer to begin, runs the countdown, fetches the claim, files an Earning
 * under the impression id and announces the credit. The game then calls ValidateCredit with that
 * id, and NotifyCreditGranted once it has paid out, after which the same id is refused.
 */
namespace Corvane.Ads;

public sealed partial class HouseNetwork
{
    /// <summary>
    /// By impression id. An entry appears only when a countdown has run to its end.
    /// </summary>
    readonly Dictionary<string, Earning> earnings = [];

    /// <summary>Without one, all rewarded ads are tests.</summary>
    public static IRewardSigner? Signer { get; set; }

    public NativeHandle CreateRewardedAd(string? slotName) => Create(slotName, name => new FullScreen(name, Rewarded));
    public void PrecacheRewardedAd(NativeHandle ad) => Load(ad);
    public bool RewardedAdIsAvailable(NativeHandle ad) => IsLoaded(ad);
    public void DestroyRewardedAd(NativeHandle ad) => Destroy(ad);
    public string? RewardedAdOfferImageUrl(NativeHandle ad) => OfferImageUrl(ad);

    public void DidPrompt(NativeHandle ad, string? surfaceName) => TrackOffer(ad, "prompt", surfaceName);
    public void DidPromptAccept(NativeHandle ad, string? surfaceName) => TrackOffer(ad, "prompt_accept", surfaceName);
    public void DidSurface(NativeHandle ad, string? surfaceName) => TrackOffer(ad, "surface", surfaceName);
    public void DidSurfaceClick(NativeHandle ad, string? surfaceName) => TrackOffer(ad, "surface_click", surfaceName);
    public void DidNotOfferRewardedAd(NativeHandle ad) => TrackOffer(ad, "not_offered", null);

    public void ShowRewardedAd(NativeHandle ad, string? surfaceName = null)
    {
        if (Living<FullScreen>(ad) is not { } slot) return;
        var surface = Field(surfaceName);
        // The id is read before Open empties the slot, so that a failure can still name it;
        // without a loaded ad it is empty.
        if (Open(slot, surface, slot.Loaded?.Id ?? "") is not var (impression, view)) return;
        view.Clicked = () => Send(Rewarded.Clicked, slot.Hash, surface, impression.Id);
        // IsWatched is read when the ad closes, not now.
        view.Closed = () => Send(Rewarded.Dismissed, slot.Hash, view.IsWatched ? "1" : "0", surface, impression.Id);
        // Not awaited, because the caller does not wait for the ad; errors end up in the log.
        _ = Play(slot, impression, view, surface).LogIfAnyErrors(Log<HouseNetwork>.Instance, "rewarded_ad");
    }

    public void ValidateCredit(string? impressionId)
    {
        if (impressionId == null) return;
        var earning = earnings.GetValueOrDefault(impressionId);
        // Validating changes nothing, so it succeeds again and again until the credit is marked as
        // granted.
        if (earning is { IsProcessed: false, Reward: { } reward })
        {
            Send(to => to.OnValidationSuccess, Utils.ToJson(new RewardMsg(impressionId, reward)));
            return;
        }
        // The order matters: an unknown id first, then a refused claim with the signer's code.
        // What is left has a reward and must have been processed.
        var (code, message) = earning switch
        {
            null => (Credit.E_W2E_INVALID_SIGNATURE, "No such ad was watched."),
            { Reward: null } => (earning.ErrorCode, "The claim was not signed."),
            _ => (Credit.E_W2E_REWARD_CLAIMED, "The reward has been claimed."),
        };
        Send(to => to.OnValidationFailure, Utils.ToJson(new RewardErrorMsg(impressionId, code, message)));
    }

    public void NotifyCreditGranted(string? impressionId) =>
        earnings.GetValueOrDefault(impressionId ?? "")?.IsProcessed = true;

    static void TrackOffer(NativeHandle ad, string step, string? surfaceName)
    {
        if (Living<FullScreen>(ad) is { } slot) Track(slot.Kind.Name, slot.Name, step, surfaceName);
    }

    async Task Play(FullScreen slot, Impression impression, FullScreenAdView view, string surface)
    {
        // Without a signer, or on a surface it does not pay for, the ad runs as a test.
        var signer = Signer?.Pays(surface) == true ? Signer : null;
        // The countdown waits for the signer, so nobody watches for nothing, nor ends ahead of the signer's clock.
        var begun = signer == null ? Unsigned : await signer.Begin(impression.Id, surface);
        // Closed while the signer was answering: nothing is reported as displayed, and nothing is
        // earned.
        if (!view.IsAlive) return;
        if (begun == null)
        {
            view.Remove();
            Send(Rewarded.FailedToDisplay, slot.Hash, surface, impression.Id);
            return;
        }
        Send(Rewarded.Displayed, slot.Hash, surface, impression.Id);
        lastFullScreen = Impress(impression.Id, slot, Rewarded.Name, impression.Ad);
        // Given up before the end, the ad leaves no earning and no credit.
        if (!await view.CountDown(isPaused: () => PausedAdsRunner)) return;

        // It is earned now, also when the player closes the ad before the claim is here.
        var (claim, errorCode) = signer == null ? (Unsigned, "") : await signer.Claim(begun);
        var reward =
            claim == null ? null : new Reward(signer == null ? "test" : surface, "1", claim.Text, claim.Signature);
        // Stored even without a reward, so that ValidateCredit can give the reason, and before the
        // message that makes the game ask.
        earnings[impression.Id] = new(reward, errorCode);
        Send(to => to.OnCreditAvailable, Utils.ToJson(new Credit
        {
            ImpressionId = impression.Id,
            ProviderPayload = begun.Text,
            ProviderPayloadSignature = begun.Signature,
            RewardClaim = claim?.Text,
            RewardClaimSignature = claim?.Signature,
            SlotName = slot.Name,
            SurfaceName = surface,
        }));
        view.Close();
    }

    static SignedText Unsigned => new("", "");

    sealed record Earning(Reward? Reward, string ErrorCode)
    {
        public bool IsProcessed { get; set; }
    }
}
