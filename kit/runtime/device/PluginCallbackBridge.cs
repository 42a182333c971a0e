/*
 * Connects calls into native code with their later answers. A caller registers a receiver and gets
 * an identifier for the native side, which sends it back in a JSON text to InvokeCallback; there
 * the receiver is looked up and called with a PluginCallbackResult. The receivers belong to a
 * single component that outlives scene changes, and one static lock guards them and the counter.
 */
using System.Globalization;

namespace Corvane.Runtime;

/// <summary>What native code answered.</summary>
public sealed class PluginCallbackResult(string callbackId, object? data, object? error)
{
    public string CallbackId { get; } = callbackId;
    /// <summary>
    /// Null also when the data has another shape, so a null here does not mean that nothing came.
    /// </summary>
    public string? Data => data as string;
    public Dictionary<string, object?>? DataAsDictionary => data as Dictionary<string, object?>;
    public List<object?>? DataAsList => data as List<object?>;
    public string? Error => error as string;
    public Dictionary<string, object?>? ErrorAsDictionary => error as Dictionary<string, object?>;
    public List<object?>? ErrorAsList => error as List<object?>;
    /// <summary>
    /// True for an error of any shape, even one that none of the three error properties can show.
    /// </summary>
    public bool HasError => error is not null;

    /// <summary>
    /// Shows only texts: data or errors that came as a dictionary or list appear as null.
    /// </summary>
    public override string ToString() =>
        Json.Serialize(new Dictionary<string, object?> { ["callbackId"] = CallbackId, ["data"] = Data, ["error"] = Error });
}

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
            // A carrier that is no longer alive is replaced by a new one, which starts without
            // receivers and counts from 1 again.
            if (instance.Alive() is { } living)
                return living;
            var carrier = new SceneObject(ObjectName);
            carrier.KeepAcrossScenes();
            return instance = carrier.Add<PluginCallbackBridge>();
        }
    }

    /// <summary>Returns the identifier to give to the native side. Unless it is to be kept, the receiver is called once.</summary>
    public static string? RegisterPluginCallback(Action<PluginCallbackResult> callback, bool keepRegisteredOnCallback = false)
    {
        if (!Preconditions.NotNull(callback))
            return null;
        lock (callbacksLock)
        {
            var bridge = Instance;
            // Counted under the lock, so two threads cannot get the same identifier; the first is
            // "1".
            var id = (++bridge.callbackIndex).ToString(CultureInfo.InvariantCulture);
            if (bridge.callbacks.Count < MaxCallbacks)
                bridge.callbacks.Add(id, new(keepRegisteredOnCallback, callback));
            else
                Log<PluginCallbackBridge>.Error(
                    "Plugin callback with id: {0} was not registered because maximum number of registered callbacks was reached.", id);
            return id;
        }
    }

    /// <summary>
    /// True only if the receiver was still registered. Does not create the bridge when there is
    /// none.
    /// </summary>
    public static bool UnregisterCallback(string callbackId)
    {
        lock (callbacksLock)
            return instance.Alive()?.callbacks.Remove(callbackId) ?? false;
    }

    /// <summary>Called by the native side with {"callbackId", "data", "error"}.</summary>
    public void InvokeCallback(string rawResponse)
    {
        if (Json.Deserialize(rawResponse) is not Dictionary<string, object?> response)
        {
            Log<PluginCallbackBridge>.Error("Could not deserialize to JSON.");
            return;
        }
        if (response.GetValueOrDefault("callbackId") is not { } id)
        {
            Log<PluginCallbackBridge>.Error("CallbackId was null.");
            return;
        }
        // The receivers are keyed by text, but JSON may carry the identifier as a number.
        var callbackId = StringUtil.ToStringInvariant(id);
        PluginCallback receiver;
        lock (callbacksLock)
        {
            // No receiver is an ordinary case: it was called once already, or unregistered.
            if (!callbacks.TryGetValue(callbackId, out receiver))
                return;
            // Removed under the same lock as the lookup, so two answers at once cannot both reach
            // a receiver meant for one.
            if (!receiver.KeepRegisteredOnCallback)
                callbacks.Remove(callbackId);
        }
        // Called outside the lock, so that a slow receiver does not hold up other threads.
        receiver.Callback(new(callbackId, response.GetValueOrDefault("data"), response.GetValueOrDefault("error")));
    }
}
