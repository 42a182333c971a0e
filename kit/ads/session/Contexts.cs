/*
 * Wraps the native objects that describe a session to the ad network, each known by a NativeHandle
 * created along with its wrapper. Setters and methods send values straight through that handle and
 * keep no copy here, so what is set cannot be read back. CvadeContext joins a user, an optional
 * TelkContext and an optional OVRAContext under one handle, and goes to AdsRunner.Start together
 * with AdClientConfigOptions. UserContext and OVRAContext release their handles in finalizers.
 */
using static Corvane.Ads.NativeInterface;

namespace Corvane.Ads;

/// <summary>What the network is told at the start of a session. Each context passes every change on at once.</summary>
public sealed class CvadeContext
{
    public CvadeContext(
        UserContext? userContext = null, TelkContext? telkContext = null, OVRAContext? ovraContext = null)
    {
        UserContext = userContext ?? new();
        TelkContext = telkContext;
        OVRAContext = ovraContext;
        // Uses the UserContext property, not the argument, so a null argument still gives the
        // network a real user. The other two may reach it as null.
        Handle = Network.CreateCvadeContext(UserContext, telkContext, ovraContext);
    }

    /// <summary>
    /// Holding the contexts here keeps them reachable as long as this object is, so their
    /// finalizers do not destroy handles that it was built from.
    /// </summary>
    public UserContext UserContext { get; }
    public TelkContext? TelkContext { get; }
    public OVRAContext? OVRAContext { get; }
    internal NativeHandle Handle { get; }
}

public readonly record struct TargetingParameter(string? key, string? value);

/// <summary>Who is shown the ads.</summary>
public class UserContext
{
    internal NativeHandle Handle { get; } = Network.CreateUserContext();

    /// <summary>
    /// Runs on the finalizer thread once nothing refers to the context, so DestroyUserContext is
    /// not called from the thread that made it.
    /// </summary>
    ~UserContext() => Network.DestroyUserContext(Handle);

    public string? AppNetworkUserId { set => Network.SetAppNetworkUserId(Handle, value); }
    public string? PlayerId { set => Network.SetPlayerId(Handle, value); }
    public string? CvLiveId { set => Network.SetCvLiveId(Handle, value); }
    public string? CvLiveToken { set => Network.SetCvLiveToken(Handle, value); }
    public string? FacebookId { set => Network.SetFacebookId(Handle, value); }
    public string? FacebookToken { set => Network.SetFacebookToken(Handle, value); }
    public string? TolloId { set => Network.SetTolloId(Handle, value); }
    public string? TolloToken { set => Network.SetTolloToken(Handle, value); }

    public void UserAuthInfo(string? snId, string? snCvid, string? snAuthToken) =>
        Network.SetUserAuthInfo(Handle, snId, snCvid, snAuthToken);

    public void AddCustomTargetingParameter(TargetingParameter parameter) =>
        Network.AddCustomTargetingParameter(Handle, parameter);

    public void RemoveCustomTargetingParameter(string? key) => Network.RemoveCustomTargetingParameter(Handle, key);

    public void RemoveAllCustomTargetingParameters() => Network.RemoveAllCustomTargetingParameters(Handle);
}

/// <summary>A user of whom nothing is told but what ads should be chosen by.</summary>
public sealed class TargetingContext : UserContext
{
    /// <summary>
    /// Goes to the same parameters as AddCustomTargetingParameter, so RemoveTargetingParameters
    /// also clears those added through the base class, such as the client version that
    /// AdsRunner.Start adds.
    /// </summary>
    public void AddTargetingParameter(TargetingParameter parameter) => AddCustomTargetingParameter(parameter);
    public void RemoveTargetingParameter(string? key) => RemoveCustomTargetingParameter(key);
    public void RemoveTargetingParameters() => RemoveAllCustomTargetingParameters();
}

/// <summary>The attributes by which the network's experiments are assigned.</summary>
public sealed class OVRAContext
{
    internal NativeHandle Handle { get; } = Network.CreateOVRAContext();

    ~OVRAContext() => Network.DestroyOVRAContext(Handle);

    public void AddAttribute(string? key, string? value) => Network.AddAttributeOVRAContext(Handle, key, value);
    public void RemoveAttribute(string? key) => Network.RemoveAttributeOVRAContext(Handle, key);
    public bool KeyExists(string? key) => Network.KeyExistsOVRAContext(Handle, key);
}

/// <summary>How the ad exchange is set up.</summary>
public sealed class TelkContext(string? appBundle, string? config)
{
    internal NativeHandle Handle { get; } = Network.CreateTelkContext(appBundle, config);
}

public sealed class AdClientConfigOptions
{
    internal NativeHandle Handle { get; } = Network.CreateClientConfigOptions();

    /// <summary>
    /// An option that is never assigned sends nothing, so the network keeps its own setting for it.
    /// </summary>
    public bool DevelopmentModeEnabled { set => Network.SetDevelopmentModeEnabled(Handle, value); }
    public bool BannerHiddenLoadEnabled { set => Network.SetBannerHiddenLoadEnabled(Handle, value); }
    public bool StandInAdLoadEnabled { set => Network.SetStandInAdLoadEnabled(Handle, value); }
    public bool AdaptiveBannerRotateEnabled { set => Network.SetAdaptiveRotateEnabled(Handle, value); }
    public bool ContinueLoadingI12Enabled { set => Network.SetContinueLoadingEnabled(Handle, value); }
    public bool NetworksTestModeEnabled { set => Network.SetNetworksTestModeEnabled(Handle, value); }
    public bool TelkEnabled { set => Network.SetTelkEnabled(Handle, value); }
}
