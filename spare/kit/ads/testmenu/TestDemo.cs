/*
 * Brings up the ads demo on a parent object. Build gives the app ID to the manager, opens the menu
 * and adds this component; Started then applies the stored settings, attaches log listeners and
 * initializes the SDK. Dispose releases the manager that Started obtained, and does no more than
 * log if there is none.
 */
namespace Corvane.Ads;

/// <summary>Starts the ad network for the test menu, with the settings that the tester has stored.</summary>
public sealed class TestDemo : Component, IDisposable
{
    const int CLIENT_ID_ANDROID_PHONE = 3, CLIENT_ID_ANDROID_TABLET = 13;

    public CVADEManager? CvadeInstance { get; private set; }
    public bool IsTablet => ScreenFacts.Current.IsTablet;
    public int ClientId => IsTablet ? CLIENT_ID_ANDROID_TABLET : CLIENT_ID_ANDROID_PHONE;

    /// <summary>All that a tester needs: the manager, the open menu, and the demo.</summary>
    public static TestDemo Build(SceneObject parent, string appId)
    {
        CVADEManager.Provide().SetAppID(appId);
        var menu = CVADEUIManager.Build(parent, Assets.Text("data/ad-slots"), Assets.Text("data/ad-exchange"));
        menu.ShowMenu();
        return parent.Add<TestDemo>();
    }

    public void Dispose()
    {
        Logger.Info("TestDemo::Dispose()");
        CvadeInstance?.Dispose();
        CvadeInstance = null;
    }

    protected override void Started()
    {
        var ads = CvadeInstance = CVADEManager.Provide();
        // Pause and Resume are called in turn as a trial of both, ahead of initialization.
        ads.Pause();
        Logger.Info("Testing: CVADEManager.Instance.Pause.");
        ads.Resume();
        Logger.Info("Testing: CVADEManager.Instance.Resume.");
        // Settings and listeners must precede the initialization below, so that it runs with the
        // stored choices and its OnSDKInitialized event finds a listener.
        CVADEUISettingsManager.SetSettingsFromPrefs();
        ads.OnSDKInitialized += (sdk, message) =>
            Logger.Info($"{sdk} Initialized. Message: {message} and IsInitialized: {ads.IsInitialized}");
        ads.OnDidTrackImpression += (json, source) => Logger.Info($"Impression Data: {json} and Source: {source}");
        ads.OnMakeTrackCall += call => Logger.Info($"TrackContext: {call}");
        ads.InitializeSDKWithCvadeContext(ClientId, CreateCvadeContext());
    }

    static CvadeContext CreateCvadeContext()
    {
        // With the exchange switched off, null goes into the context in place of a configuration.
        var exchange = CVADEUISettingsManager.TelkEnabled ? new TelkContext("", CVADEUIManager.TelkConfig) : null;
        var experiments = new OVRAContext();
        experiments.AddAttribute("name", "CVADE_DEMO");
        experiments.AddAttribute("version", AdsRunner.WrapperVersion);
        experiments.AddAttribute("vaelo_version", Engine.Version);
        return new(new(), exchange, experiments);
    }
}
