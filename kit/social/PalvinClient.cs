namespace Corvane.Social;

/// <summary>
/// Keeps a line to the realtime service: opens it, notices when it is dead, and opens it again with growing waits. What the
/// service pushes goes to whoever has asked for messages of that kind. Lives on the main thread.
/// </summary>
public sealed partial class PalvinClient : IDisposable
{
    readonly TransportCommon transport;
    readonly IHeartBeat heartBeat;
    readonly PalvinSettings settings;
    readonly DeviceInfoBase deviceInfo;
    readonly TaskCompletionSource sessionEstablished = new();
    readonly Dictionary<string, Action<string>> handlers = [];

    string? accessToken;
    int sessionAttempts; // since the last established session, as is the next
    int reconnectionAttempts;
    TimeSpan previousDelay;
    DateTime? nextReconnectionTime;
    DateTime lastMessageReceived;
    DateTime lastPingSent;
    bool disconnectionWanted;
    bool forceDisconnectWanted;
    bool isDisposed;

    public PalvinClient(TransportCommon transport, IHeartBeat heartBeat, PalvinSettings settings, DeviceInfoBase deviceInfo)
    {
        this.transport = transport;
        this.heartBeat = heartBeat;
        this.settings = settings;
        this.deviceInfo = deviceInfo;
        transport.StateChanged += HandleStateChange;
        transport.MessageReceived += ProcessMessage;
        heartBeat.HeartBeat += MonitorNetworkStatus;
    }

    /// <summary>There will be no further attempt until somebody asks for one.</summary>
    public event EventHandler? ConnectionPermanentlyFailed;
    public event EventHandler<SessionEstablishedEventArgs>? SessionEstablished;

    /// <summary>The service does not accept the session, and repeating does not help.</summary>
    public event EventHandler<PalvinErrorEventArgs>? EstablishingSessionFailed;
    public event EventHandler<PalvinErrorEventArgs>? ErrorReceived;
    public event EventHandler? PongReceived;
    public event Action<ConnectionState>? StateChanged;

    public bool IsConnected => transport.State == ConnectionState.Connected;

    /// <summary>The service knows whose line this is.</summary>
    public bool IsAuthenticated { get; private set; }

    /// <summary>Ends with the first session.</summary>
    public Task WaitForSessionEstablished() => sessionEstablished.Task;

    /// <summary>Opens the line, if need be, and says whose it is. Every later line says the same.</summary>
    public bool EstablishSession(string accessToken, Snid snid, string appId)
    {
        var checks = new MultiPreconditions();
        checks.False(isDisposed, "disposed");
        checks.NotNullOrEmpty(accessToken, "accessToken");
        checks.NotNullOrEmpty(appId, "appId");
        if (!checks.IsSuccessful) return false;
        this.accessToken = $"nat|{(int)snid}|{appId}|{accessToken}";
        if (transport.State == ConnectionState.Connected) CreateSession();
        else if (transport.State != ConnectionState.Connecting) Connect();
        return true;
    }

    public bool Connect()
    {
        if (!IsUsable()) return false;
        nextReconnectionTime = null;
        disconnectionWanted = forceDisconnectWanted = false;
        lastMessageReceived = TimeUtil.CurrentDateTime();
        return transport.Connect();
    }

    /// <summary>Closes the line for good.</summary>
    public void Disconnect()
    {
        if (!IsUsable()) return;
        disconnectionWanted = true;
        nextReconnectionTime = null;
        transport.Disconnect();
    }

    /// <summary>Closes the line with the next frame, and opens another.</summary>
    public void ForceReconnect()
    {
        if (IsUsable()) forceDisconnectWanted = true;
    }

    /// <summary>After a pause the line may be long dead, so it is tried.</summary>
    public void OnApplicationPause(bool pause)
    {
        if (IsUsable() && !pause && IsConnected) SendPing();
    }

    /// <summary>One handler for each kind of message; the first one stays.</summary>
    public void SetHandler(string serviceName, Action<string> handler)
    {
        if (IsUsable() && !handlers.TryAdd(serviceName, handler))
            Log<PalvinClient>.Error("Handler for serviceName={0} already exists. New handler not registered", serviceName);
    }

    public void RemoveHandler(string serviceName) => handlers.Remove(serviceName);

    void CreateSession()
    {
        IsAuthenticated = false;
        transport.Send($"5 session access_token:{accessToken} cid:{(int)deviceInfo.GetClientId()}");
    }

    void SendPing()
    {
        lastPingSent = TimeUtil.CurrentDateTime();
        transport.Send("5 ping");
    }

    void MonitorNetworkStatus()
    {
        var now = TimeUtil.CurrentDateTime();
        if (nextReconnectionTime is { } time)
        {
            if (now < time) return;
            reconnectionAttempts++;
            Connect();
            return;
        }
        if (transport.State is not (ConnectionState.Connecting or ConnectionState.Connected)) return;
        var silence = now - lastMessageReceived;
        if (forceDisconnectWanted || silence >= settings.ServiceTimeout)
        {
            forceDisconnectWanted = false;
            transport.Disconnect();
        }
        else if (IsConnected && silence >= settings.PingTimeout && now - lastPingSent >= settings.PingInterval) SendPing();
    }

    void HandleStateChange(ConnectionState state)
    {
        if (state == ConnectionState.Connected)
        {
            lastPingSent = TimeUtil.CurrentDateTime();
            if (accessToken is not null) CreateSession();
        }
        else if (state == ConnectionState.Disconnected)
        {
            IsAuthenticated = false;
            if (!disconnectionWanted) ScheduleReconnection();
        }
        StateChanged?.Invoke(state);
    }

    // A connection alone proves nothing: a service may take it and drop it at once. Only a session starts the count anew.
    void ScheduleReconnection()
    {
        if (settings.MaxReconnectionAttempts != PalvinSettings.UnlimitedRetryAttempts && reconnectionAttempts >= settings.MaxReconnectionAttempts)
        {
            ConnectionPermanentlyFailed?.Invoke(this, EventArgs.Empty);
            return;
        }
        if (reconnectionAttempts > 0) previousDelay = settings.GetReconnectionDelay(reconnectionAttempts, previousDelay);
        nextReconnectionTime = TimeUtil.CurrentDateTime() + (reconnectionAttempts > 0 ? previousDelay : TimeSpan.Zero);
    }

    bool IsUsable() => Preconditions.False(isDisposed, "disposed");

    public void Dispose()
    {
        if (isDisposed) return;
        isDisposed = true;
        handlers.Clear();
        heartBeat.HeartBeat -= MonitorNetworkStatus;
        transport.StateChanged -= HandleStateChange;
        transport.MessageReceived -= ProcessMessage;
        transport.Dispose();
    }
}
