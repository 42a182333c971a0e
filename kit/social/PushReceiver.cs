namespace Corvane.Social;

/// <summary>
/// Brings the player's pushes from the back end, which keeps them until they are here: whenever the realtime line
/// opens, and when it says that there is a new one.
/// </summary>
public sealed class PushReceiver : IDisposable
{
    const string serviceName = "push";

    readonly NotificationCenter center;
    readonly ServiceClientBase serviceClient;
    readonly PalvinClient line;
    readonly TaskLock turns = new();

    /// <summary>A collection is about to begin, which brings all that is there by then.</summary>
    bool isAsked;
    bool isDisposed;

    public PushReceiver(NotificationCenter center, ServiceClientBase serviceClient, PalvinClient line)
    {
        this.center = center;
        this.serviceClient = serviceClient;
        this.line = line;
        line.SessionEstablished += OnSessionEstablished;
        line.SetHandler(serviceName, _ => Collect());
    }

    public void Dispose()
    {
        isDisposed = true;
        line.SessionEstablished -= OnSessionEstablished;
        line.RemoveHandler(serviceName);
    }

    void OnSessionEstablished(object? sender, SessionEstablishedEventArgs e) => Collect();

    void Collect()
    {
        if (isAsked) return;
        isAsked = true;
        turns.Lock(CollectAll).LogIfAnyErrors(Log<PushReceiver>.Instance, "Collecting pushes");
    }

    /// <summary>Each request tells the back end what it may forget.</summary>
    async Task CollectAll()
    {
        isAsked = false;
        long received = 0;
        while (!isDisposed)
        {
            var path = $"messaging/v1/app/{serviceClient.Settings.CorvaneAppId}/channel/pn/collect";
            var answer = await serviceClient.RequestJson(
                path, WebMethod.Post, new JsonObject { ["received"] = received });
            if (isDisposed || !answer.IsSuccessful) return;
            if (answer.ResponseValue.GetListOrDefault<JsonObject>("data") is not { Count: > 0 } pushes) return;
            if (center.ArePushNotificationsEnabled) center.Receive(pushes);
            var last = pushes[^1].GetLong("number", 0);
            // A server that forgets nothing would be asked without end.
            if (last <= received) return;
            received = last;
        }
    }
}
