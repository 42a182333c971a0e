/*
 * Forwards session calls to the network held by NativeInterface and turns the native messages that
 * come back into static events. Start creates the message receiver and then starts the network
 * with the contexts and options. Later, RaiseEventForNativeMessage cuts a message into fields and
 * raises the event that matches its type. Events and memory settings are static, so they are
 * shared by all instances and outlive Dispose.
 */
namespace Corvane.Ads;

/// <summary>Starts the session with the ad network, and tells of what happens to the session as a whole.</summary>
public sealed class AdsRunner : IDisposable
{
    public enum CVAPEnvironment { staging, production }

    public enum Mediator { gam, helium }

    public enum SDK { unknown, helium, gam }

    public enum NativeMessageType
    {
        SessionStartSuccess,
        SessionStartFailure,
        MediatorSdkInitializationFinished,
        RequestIDFATrackingAuthorizationCompletion,
        DidTrackImpression,
        MakeTrackCall,
    }

    public delegate void TrackCallHandler(
        string? counter, string? realm, string? sector, string? clazz,
        string? family, string? variety, string? value, string? milestone);

    /// <summary>Of this client, not of the network.</summary>
    public const string WrapperVersion = "10.2.2";

    const string WrapperVersionKey = "client.vaeloVersion";

    public AdsRunner() => Network.Initialize();

    public static event Action<SDK, string>? SessionStartSuccess, SessionStartFailure;
    public static event Action<SDK, string>? MediatorSdkInitializationFinished;
    public static event Action<string>? RequestIDFATrackingAuthorizationCompletion;

    /// <summary>The impression as JSON, and its source.</summary>
    public static event Action<string, string>? DidTrackImpression;
    public static event TrackCallHandler? MakeTrackCall;

    /// <summary>
    /// The setter writes both the network and the backing field, while the getter reads only the
    /// field. Until something is set here it returns false without asking the network.
    /// </summary>
    public static bool MemoryThresholdEnabled { get; set => Network.MemoryThresholdEnabled = field = value; }
    public static long MemoryThreshold { get; set => Network.MemoryThreshold = field = value; }

    public string? Version => Network.Version;
    public bool Started => Network.StartedAdsRunner;
    public bool Paused => Network.PausedAdsRunner;

    static IAdNetwork Network => NativeInterface.Network;

    /// <summary>
    /// A null cvadeContext is replaced by a new one, while appId and options go to the network as
    /// given.
    /// </summary>
    public void Start(CvadeContext? cvadeContext, string? appId, int clientId, AdClientConfigOptions options)
    {
        cvadeContext ??= new();
        // This changes the caller's own UserContext, and comes before StartAdsRunner so that the
        // version is among the parameters when the session starts.
        cvadeContext.UserContext.AddCustomTargetingParameter(new(WrapperVersionKey, WrapperVersion));
        // Made before the session starts, so that an early success or failure message has a
        // receiver.
        NativeInterface.CreateNativeMessageReceiver();
        Network.StartAdsRunner(cvadeContext, appId, clientId, options);
        Logger.Info("CVADE SDK version: " + Version);
    }

    public static void SetCvadeAppLoadId(long appLoadId) => Network.SetCvadeAppLoadId(appLoadId);

    public void StartStandInAdLoad() => Network.StartStandInAdLoad();
    public void Pause() => Network.PauseAdsRunner();
    public void Resume() => Network.ResumeAdsRunner();
    /// <summary>
    /// The member's name itself is sent, "staging" or "production", so renaming a member changes
    /// what the network gets. SetDefaultMediator works alike.
    /// </summary>
    public void SetEnvironment(CVAPEnvironment environment) => Network.SetEnvironment(environment.ToString());
    public void SetDefaultMediator(Mediator mediator) => Network.SetDefaultMediator(mediator.ToString());
    public AdImpressionDetails? GetLastBannerImpressionDetails() => Network.GetLastBannerImpressionDetails();
    public AdImpressionDetails? GetLastFullScreenImpressionDetails() => Network.GetLastFullScreenImpressionDetails();

    /// <summary>The session belongs to the process and goes on.</summary>
    public void Dispose() { }

    public static void RaiseEventForNativeMessage(string? message, NativeMessageType type)
    {
        // The last field keeps its colons.
        var parts = new MessageFields(message, most: type == NativeMessageType.MakeTrackCall ? 8 : 2);
        // The match is exact and case-sensitive: "gam:ready" gives SDK.gam and "ready", while
        // "GAM:ready" gives SDK.unknown. Types whose first field is no SDK name do not use the
        // result.
        var sdk = parts[0] switch { "gam" => SDK.gam, "helium" => SDK.helium, _ => SDK.unknown };
        switch (type)
        {
            case NativeMessageType.SessionStartSuccess:
                SessionStartSuccess?.Invoke(sdk, parts[1] ?? "");
                break;
            case NativeMessageType.SessionStartFailure:
                SessionStartFailure?.Invoke(sdk, parts[1] ?? "");
                break;
            case NativeMessageType.MediatorSdkInitializationFinished:
                MediatorSdkInitializationFinished?.Invoke(sdk, parts[1] ?? "");
                break;
            case NativeMessageType.RequestIDFATrackingAuthorizationCompletion:
                RequestIDFATrackingAuthorizationCompletion?.Invoke(message ?? "");
                break;
            case NativeMessageType.DidTrackImpression:
                // The message has the source first and the JSON second, the reverse of the event's
                // arguments.
                DidTrackImpression?.Invoke(parts[1] ?? "", parts[0] ?? "");
                break;
            case NativeMessageType.MakeTrackCall:
                MakeTrackCall?.Invoke(parts[0], parts[1], parts[2], parts[3], parts[4], parts[5], parts[6], parts[7]);
                break;
        }
    }
}
