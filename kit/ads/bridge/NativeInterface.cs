namespace Corvane.Ads;

/// <summary>The two ends of the line to the ad network: where calls go, and who hears its answers.</summary>
public static class NativeInterface
{
    const string ReceiverName = "CorvaneMobileAdsObject";

    static NativeMessageReceiver? receiver;

    public static IAdNetwork Network { get; set; } = new HouseNetwork();

    /// <summary>Missing until the first session starts.</summary>
    public static NativeMessageReceiver? Receiver => receiver.Alive();

    public static void CreateNativeMessageReceiver()
    {
        if (Receiver != null) return;
        var home = new SceneObject(ReceiverName);
        home.KeepAcrossScenes();
        receiver = home.Add<NativeMessageReceiver>();
    }
}
