/*
 * Turns each callback of the ad network into a static call on the class that it concerns. An On
 * method pairs its text with one member of that class's message enum, and the type of the enum
 * picks the Pass overload, so the text travels on unread. The component holds no state of its own;
 * NativeInterface creates it and keeps it across scenes. MessageFields is the tool for taking a
 * separated text apart, with the handle of the object concerned in its first field.
 */
using Banner = Corvane.Ads.BannerAd.NativeMessageType;
using Content = Corvane.Ads.CustomContentLoader.NativeMessageType;
using Credits = Corvane.Ads.Credit.NativeMessageType;
using Interstitial = Corvane.Ads.InterstitialAd.NativeMessageType;
using Prestitial = Corvane.Ads.PrestitialAd.NativeMessageType;
using Rewarded = Corvane.Ads.RewardedAd.NativeMessageType;
using Session = Corvane.Ads.AdsRunner.NativeMessageType;

namespace Corvane.Ads;

/// <summary>Hears the texts of the ad network and hands each to the class that it is about.</summary>
public sealed class NativeMessageReceiver : Component
{
    public void OnBannerAdDisplayed(string text) => Pass(text, Banner.AdDisplayed);
    public void OnBannerAdClicked(string text) => Pass(text, Banner.AdClicked);
    public void OnBannerAdFailedToDisplay(string text) => Pass(text, Banner.AdFailedToDisplay);
    public void OnBannerAdFailedMemoryThreshold(string text) => Pass(text, Banner.AdFailedMemoryThreshold);

    public void OnInterstitialAdLoaded(string text) => Pass(text, Interstitial.AdLoaded);
    public void OnInterstitialAdDisplayed(string text) => Pass(text, Interstitial.AdDisplayed);
    public void OnInterstitialAdClicked(string text) => Pass(text, Interstitial.AdClicked);
    public void OnInterstitialAdDismissed(string text) => Pass(text, Interstitial.AdDismissed);
    public void OnInterstitialAdSkipped(string text) => Pass(text, Interstitial.AdSkipped);
    public void OnInterstitialAdFailedToDisplay(string text) => Pass(text, Interstitial.AdFailedToDisplay);
    public void OnInterstitialAdFailedToLoad(string text) => Pass(text, Interstitial.AdFailedToLoad);
    public void OnInterstitialAdFailedMemoryThreshold(string text) =>
        Pass(text, Interstitial.AdFailedMemoryThreshold);

    public void OnPrestitialAdLoaded(string text) => Pass(text, Prestitial.AdLoaded);
    public void OnPrestitialAdDisplayed(string text) => Pass(text, Prestitial.AdDisplayed);
    public void OnPrestitialAdClicked(string text) => Pass(text, Prestitial.AdClicked);
    public void OnPrestitialAdDismissed(string text) => Pass(text, Prestitial.AdDismissed);
    public void OnPrestitialAdSkipped(string text) => Pass(text, Prestitial.AdSkipped);
    public void OnPrestitialAdFailedToDisplay(string text) => Pass(text, Prestitial.AdFailedToDisplay);
    public void OnPrestitialAdFailedToLoad(string text) => Pass(text, Prestitial.AdFailedToLoad);
    public void OnPrestitialAdFailedMemoryThreshold(string text) => Pass(text, Prestitial.AdFailedMemoryThreshold);

    public void OnRewardedAdLoaded(string text) => Pass(text, Rewarded.AdLoaded);
    public void OnRewardedAdDisplayed(string text) => Pass(text, Rewarded.AdDisplayed);
    public void OnRewardedAdClicked(string text) => Pass(text, Rewarded.AdClicked);
    public void OnRewardedAdDismissed(string text) => Pass(text, Rewarded.AdDismissed);
    public void OnRewardedAdFailedToDisplay(string text) => Pass(text, Rewarded.AdFailedToDisplay);
    public void OnRewardedAdFailedToLoad(string text) => Pass(text, Rewarded.AdFailedToLoad);
    public void OnRewardedAdFailedMemoryThreshold(string text) => Pass(text, Rewarded.AdFailedMemoryThreshold);

    public void OnCustomContentLoaded(string text) => Pass(text, Content.ContentLoaded);
    public void OnCustomContentFailedToLoad(string text) => Pass(text, Content.ContentFailedToLoad);
    public void OnHandledClick(string text) => Pass(text, Content.HandledClick);
    public void OnFailedHandleClick(string text) => Pass(text, Content.FailedHandleClick);

    /// <summary>
    /// These three share one enum but not one path: the first brings a new credit, the other two
    /// answer a validation that is already under way.
    /// </summary>
    public void OnCreditAvailable(string text) => Pass(text, Credits.CreditAvailable);
    public void OnValidationSuccess(string text) => Pass(text, Credits.ValidationSuccess);
    public void OnValidationFailure(string text) => Pass(text, Credits.ValidationFailure);

    public void OnSessionStartSuccess(string text) => Pass(text, Session.SessionStartSuccess);
    public void OnSessionStartFailure(string text) => Pass(text, Session.SessionStartFailure);
    public void OnMediatorSdkInitializationFinished(string text) =>
        Pass(text, Session.MediatorSdkInitializationFinished);
    public void OnRequestIDFATrackingAuthorizationCompletion(string text) =>
        Pass(text, Session.RequestIDFATrackingAuthorizationCompletion);
    public void OnDidTrackImpression(string text) => Pass(text, Session.DidTrackImpression);
    public void OnMakeTrackCall(string text) => Pass(text, Session.MakeTrackCall);

    /// <summary>
    /// The enums are all called NativeMessageType inside their own classes, hence the aliases at
    /// the top. A further message for one of these classes needs only an On method and an enum
    /// member; a further class needs an alias and an overload here as well.
    /// </summary>
    static void Pass(string text, Banner type) => BannerAd.RaiseEventForNativeMessage(text, type);
    static void Pass(string text, Interstitial type) => InterstitialAd.RaiseEventForNativeMessage(text, type);
    static void Pass(string text, Prestitial type) => PrestitialAd.RaiseEventForNativeMessage(text, type);
    static void Pass(string text, Rewarded type) => RewardedAd.RaiseEventForNativeMessage(text, type);
    static void Pass(string text, Content type) => CustomContentLoader.RaiseEventForNativeMessage(text, type);
    static void Pass(string text, Session type) => AdsRunner.RaiseEventForNativeMessage(text, type);

    /// <summary>
    /// The only overload that looks at the type. An available credit is itself the JSON text, while
    /// a validation answer is another record that names its credit by impression id, so each needs
    /// its own parser.
    /// </summary>
    static void Pass(string text, Credits type)
    {
        if (type == Credits.CreditAvailable) Credit.RaiseEventForNativeMessage(text, type);
        else Credit.RaiseEventWithParameterForNativeMessage(text, type);
    }
}

/// <summary>
/// The fields of a callback. One that is missing reads as no text, so that a short message is still heard.
/// </summary>
readonly struct MessageFields(string? message, char separator = ':', int most = int.MaxValue)
{
    /// <summary>
    /// A null message is split like an empty text and still yields one field, so index 0 exists as
    /// long as most is at least 1. With a limit, the last field keeps the separators left over:
    /// "12:a:b" with most 2 gives "12" and "a:b", which suits a free text at the end.
    /// </summary>
    readonly string[] fields = (message ?? "").Split(separator, most);

    /// <summary>
    /// Counts the first field too, so "12:a" gives 2, and a null message gives 1 rather than 0.
    /// </summary>
    public int Count => fields.Length;
    /// <summary>
    /// The handle has a hash but no object. Equals and dictionary lookups work on it, but the ==
    /// operator compares objects and so takes it for Zero even when the field was "42". A first
    /// field that is no number gives Zero.
    /// </summary>
    public NativeHandle Handle => NativeHandle.CreateWithNativeMessage(fields[0]);
    /// <summary>
    /// Null when the index lies beyond the fields: in "12:a", index 1 is "a" and index 2 is null. A
    /// field that is present but blank comes back as an empty text instead.
    /// </summary>
    public string? this[int index] => fields.ElementAtOrDefault(index);

    /// <summary>
    /// Gives an empty sequence, not an error, when the index is past the end. From(1) of "12:a:b"
    /// yields "a" and "b", leaving out the handle.
    /// </summary>
    public IEnumerable<string> From(int index) => fields.Skip(index);
}
