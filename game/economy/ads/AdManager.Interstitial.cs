/*
 * Decides whether an interstitial is due, shows it, and loads the next one after a dismissal or
 * failure. StepBack sets banner and menu music aside and starts a time limit; the engine's events
 * then lead through EndInterstitial to ComeBack, which undoes that. The rewarded ad uses the same
 * StepBack, ComeBack and Limit, and with them the same timer and tracker fields, so two
 * full-screen ads must not overlap.
 */
using static Pictaro.Economy.AdSurfacingPoint;

namespace Pictaro.Economy;

// The interstitial, and what it shares with the rewarded ad: the game steps back, and comes back however it ends.
public sealed partial class AdManager
{
    /// <summary>Reloads in a row without a load, after which a slot is given up.</summary>
    const int MostReloads = 3;
    const float SecondsToAppear = 10, MusicFadeIn = 5;

    Routine? timeLimit;
    string trackerSectorVal = "", trackerClassVal = "";
    int interstitialAdReloadRetryCount;
    bool isInterstitialAdShowing, _shouldReenableMusic;

    /// <summary>True when an interstitial shows.</summary>
    public bool ShowInterstitialAdIfApplicable(AdSurfacingPoint point, string trackerSectorVal)
    {
        if (engine?.GetInterstitialAd(InterstitialAdSlotName)?.Available != true) return isInterstitialAdShowing;
        // The debug menu skips the permission and frequency checks, but not the test for another
        // full-screen ad.
        var isDue = point == DEBUG_MENU || (IsAdSurfacingAllowed(point) && IsInterstitialAdFreqConditionSatisfied());
        if (!isDue || IsFullScreenAdShowing) return isInterstitialAdShowing;
        // Goes first, so that sector and time limit are in place when the engine's events arrive.
        // An ad that has not appeared in time ends like one that failed.
        StepBack(trackerSectorVal, "", ifNothingAppears: () => OnFailedToDisplay(this, EventArgs.Empty));
        engine.ShowInterstitialAd(InterstitialAdSlotName, Surface(point));
        return isInterstitialAdShowing = true;
    }

    bool IsInterstitialAdFreqConditionSatisfied()
    {
        var player = PlayerManager.Instance;
        var turns = player.NumDrawings + player.NumCorrectGuesses + player.NumFailGuesses;
        // With a frequency of 3, four drawings and two guesses make 6 turns and an ad is due; at 7
        // it is not. Zero turns pass as well. A frequency below 1 means no ads, and is tested
        // first to avoid a division by zero.
        return parameters.OnOff.AdFrequency >= 1 && turns % parameters.OnOff.AdFrequency == 0;
    }

    void InitializeInterstitialAd()
    {
        if (IsEnabled(POST_DRAWING) || IsEnabled(POST_GUESS)) engine?.PrecacheInterstitialAd(InterstitialAdSlotName);
    }

    /// <summary>
    /// A load that succeeds gives the slot its full number of reloads again.
    /// </summary>
    void OnLoaded(object? sender, EventArgs args) => interstitialAdReloadRetryCount = 0;

    void OnDisplayed(object? sender, EventArgs args)
    {
        // The limit is for appearing, not for watching, so it ends here.
        Stop(timeLimit);
        Count("interstitial_ads", trackerSectorVal, "", "ad_display", "success");
    }

    void OnClicked(object? sender, EventArgs args) => Count("interstitial_ads", trackerSectorVal, "", "ad_click");

    void OnDismissed(object? sender, EventArgs args)
    {
        EndInterstitial();
        ReloadInterstitialAd();
    }

    void OnSkipped(object? sender, EventArgs args) => EndInterstitial();

    void OnFailedToDisplay(object? sender, EventArgs args)
    {
        // Counted before the sector is cleared by ComeBack, which the next call leads to.
        Count("interstitial_ads", trackerSectorVal, "", "ad_display", "fail");
        OnFailedToLoad(sender, args);
    }

    void OnFailedToLoad(object? sender, EventArgs args)
    {
        EndInterstitial();
        ReloadInterstitialAd();
    }

    void EndInterstitial()
    {
        // A load can fail in the background while a rewarded ad shows; without this test ComeBack
        // would stop that ad's timer and bring banner and music back over it.
        if (isInterstitialAdShowing) ComeBack();
        isInterstitialAdShowing = false;
    }

    void ReloadInterstitialAd()
    {
        // After three reloads without a load between them, a fourth is not tried.
        if (interstitialAdReloadRetryCount >= MostReloads) return;
        interstitialAdReloadRetryCount++;
        engine?.DestroyInterstitialAd(InterstitialAdSlotName);
        InitializeInterstitialAd();
    }

    void StepBack(string sector, string clazz, Action ifNothingAppears)
    {
        SuppressBannerAd();
        if (VFXManager.Instance.IsMenuMusicPlaying())
        {
            VFXManager.Instance.StopSound(AudioSourceType.Menu);
            // Remembered only if music was playing, so ComeBack does not start any that was off.
            _shouldReenableMusic = true;
        }
        trackerSectorVal = sector;
        trackerClassVal = clazz;
        Limit(SecondsToAppear, ifNothingAppears);
    }

    void ComeBack()
    {
        Stop(timeLimit);
        trackerSectorVal = trackerClassVal = "";
        RestoreBannerAd();
        if (_shouldReenableMusic)
            VFXManager.Instance.PlayLoopingSound(VFXManager.MenuMusic, AudioSourceType.Menu, MusicFadeIn);
        _shouldReenableMusic = false;
    }

    /// <summary>One thing is waited for at a time. Time without a connection does not count.</summary>
    void Limit(float seconds, Action giveUp)
    {
        // Both kinds of ad share this timer, so a new wait replaces the old one and its action
        // never runs.
        Stop(timeLimit);
        timeLimit = Run(Wait());

        IEnumerator<object?> Wait()
        {
            // Frames without a connection take nothing off: a limit of 10 seconds with 4 of them
            // offline runs out after 14.
            for (; seconds > 0; seconds -= NetworkManager.Instance.IsInternetAvailable ? Engine.DeltaTime : 0)
                yield return null;
            giveUp();
        }
    }
}
