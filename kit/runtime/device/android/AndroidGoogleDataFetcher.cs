namespace Corvane.Runtime;

/// <summary>
/// Asks for the advertising identifier, and whether its use is limited. The answer comes on any thread.
/// </summary>
public sealed class AndroidGoogleDataFetcher(IJavaBridge java)
{
    Action<string?, bool>? callback;

    public static void RequestAdvertisingId(IJavaBridge java, Action<string?, bool> callback) =>
        new AndroidGoogleDataFetcher(java).DoRequestAdvertisingId(callback);

    public void DoRequestAdvertisingId(Action<string?, bool> receiver)
    {
        callback = receiver;
        using var fetcher = java.New(DeviceInfoVaeloAndroid.JavaPackage + "AdvertisingIdFetcher");
        fetcher.Call<object?>("requestAdvertisingId", new AdvertisingIdPluginCallback(OnAdvertisingIdReceived));
    }

    public void OnAdvertisingIdReceived(string? advertisingId, bool isLimitAdTrackingEnabled) =>
        callback?.Invoke(advertisingId, isLimitAdTrackingEnabled);

    public void OnAdvertisingIdReceived(string? advertisingId, bool isLimitAdTrackingEnabled, string? errorMsg) =>
        OnAdvertisingIdReceived(advertisingId, isLimitAdTrackingEnabled);
}

/// <summary>Java sees it as one of its own interfaces, and calls it by the name that the method has there.</summary>
public sealed class AdvertisingIdPluginCallback(Action<string?, bool>? callback)
{
    public const string JavaInterface = DeviceInfoVaeloAndroid.JavaPackage + "AdvertisingIdCallback";

    public void onResult(string? adid, bool isLimitAdTrackingEnabled) =>
        callback?.Invoke(adid, isLimitAdTrackingEnabled);
}
