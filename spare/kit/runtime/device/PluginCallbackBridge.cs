using System.Globalization;

namespace Corvane.Runtime;

/// <summary>
/// Takes the answers of native code, texts that name the receiver by an identifier, and hands them to whoever waits.
/// </summary>
public sealed class PluginCallbackBridge : Component
{
    const string ObjectName = "PluginCallbackBridge";
    const int MaxCallbacks = 1024;

    readonly record struct PluginCallback(bool KeepRegisteredOnCallback, Action<PluginCallbackResult> Callback);

    static readonly Lock callbacksLock = new();
    static PluginCallbackBridge? instance;

    readonly Dictionary<string, PluginCallback> callbacks = [];
    int callbackIndex;

    /// <summary>Made on the main thread when it is first needed.</summary>
    public static PluginCallbackBridge Instance
    {
        get
        {
            if (instance.Alive() is { } living)
                return living;
            var carrier = new SceneObject(ObjectName);
            carrier.KeepAcrossScenes();
            return carrier.Add<PluginCallbackBridge>();
        }
    }

    /// <summary>
    /// Returns the identifier to give to the native side. Unless it is to be kept, the receiver is called once.
    /// </summary>
    public static string? RegisterPluginCallback(Action<PluginCallbackResult> callback,
        bool keepRegisteredOnCallback = false)
    {
        if (!Preconditions.NotNull(callback))
            return null;
        lock (callbacksLock)
        {
            var bridge = Instance;
            var id = (++bridge.callbackIndex).ToString(CultureInfo.InvariantCulture);
            if (bridge.callbacks.Count < MaxCallbacks)
                bridge.callbacks.Add(id, new(keepRegisteredOnCallback, callback));
            else
                Log<PluginCallbackBridge>.Error(
                    "Plugin callback with id: {0} was not registered because maximum number of registered callbacks was reached.", id);
            return id;
        }
    }

    public static string? RegisterCallback(Action<PluginCallbackData> callback, bool keepRegisteredOnCallback = false)
    {
        if (!Preconditions.NotNull(callback))
            return null;
        return RegisterPluginCallback(
            result => callback(new(result.CallbackId, result.Data, result.Error)), keepRegisteredOnCallback);
    }

    public static bool UnregisterCallback(string callbackId)
    {
        if (!Preconditions.NotNull(callbackId))
            return false;
        lock (callbacksLock)
            return instance.Alive()?.callbacks.Remove(callbackId) ?? false;
    }

    /// <summary>The native side finds the bridge by its name, so there can be only one.</summary>
    protected override void Created()
    {
        if (instance.Alive() is not null)
        {
            Object.DestroyNow();
            return;
        }
        instance = this;
        Object.Name = ObjectName;
    }

    /// <summary>Called by the native side with {"callbackId", "data", "error"}.</summary>
    public void InvokeCallback(string rawResponse)
    {
        if (Json.Deserialize(rawResponse) is not Dictionary<string, object?> response)
        {
            Log<PluginCallbackBridge>.Error("Could not deserialize to JSON.");
            return;
        }
        if (response.GetString("callbackId", null) is not { } id)
        {
            Log<PluginCallbackBridge>.Error("CallbackId was null.");
            return;
        }
        lock (callbacksLock)
        {
            if (!callbacks.TryGetValue(id, out var receiver))
                return;
            if (!receiver.KeepRegisteredOnCallback)
                callbacks.Remove(id);
            receiver.Callback(new(id, response.GetValueOrDefault("data"), response.GetValueOrDefault("error")));
        }
    }
}
