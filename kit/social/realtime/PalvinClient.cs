using System.Runtime.CompilerServices;

namespace Corvane.Social;

/// <summary>
/// Keeps a line to the realtime service: opens it, notices when it is dead, and opens it again with growing waits.
/// What the service pushes goes to whoever has asked for messages of that kind. Lives on the main thread.
/// </summary>
public sealed partial class PalvinClient : IDisposable
{
    const string wrongState = "Transport's state was \"{0}\" but expected \"{1}\"";

    readonly TransportCommon transport = null!;
    readonly IHeartBeat heartBeat = null!;
    readonly PalvinSettings settings = null!;
    readonly DeviceInfoBase deviceInfo = null!;
    readonly TaskCompletionSource sessionEstablished = new();
    readonly Dictionary<string, Action<string>> handlers = [];

    string? accessToken;
    int sessionAttempts; // since the last established session, as is the next
    int reconnectionAttempts;
    TimeSpan previousDelay;
    TimeSpan? nextReconnectionTime;
    TimeSpan lastMessageReceived;
    TimeSpan lastPingSent;
    bool disconnectionWanted;
    bool forceDisconnectWanted;
    bool reestablishingSession;
    bool isAuthenticated;
    bool hasComeBack; // by itself, and nobody has said since that the player is here
    bool hasReportedUnknown;
    bool isDisposed;

    public PalvinClient(
        TransportCommon transport, ThreadDispatcherBase threadDispatcher, PalvinSettings settings,
        DeviceInfoBase? deviceInfo = null)
    {
        isDisposed = !Given.To(nameof(PalvinClient),
            (transport, "transport"), (threadDispatcher, "threadDispatcher"), (settings, "settings"));
        if (isDisposed) return;
        this.transport = transport;
        this.settings = settings;
        Since = settings.Since;
        this.deviceInfo = deviceInfo ?? DeviceInfo.Instance;
        transport.StateChanged += HandleStateChange;
        transport.MessageReceived += ProcessMessage;
        heartBeat = threadDispatcher.GenerateHeartBeat()!;
        heartBeat.HeartBeat += MonitorNetworkStatus;
    }

    /// <summary>There will be no further attempt until somebody asks for one.</summary>
    public event EventHandler? ConnectionPermanentlyFailed;
    public event EventHandler<SessionEstablishedEventArgs>? SessionEstablished;

    /// <summary>The service does not accept the session, and repeating does not help.</summary>
    public event EventHandler<PalvinErrorEventArgs>? EstablishingSessionFailed;
    public event EventHandler<PalvinErrorEventArgs>? ErrorReceived;
    public event EventHandler? PongReceived;
    public event EventHandler<StateChangeEventArgs>? StateChanged;

    /// <summary>
    /// Asked for when the service refuses the token: true once <see cref="EstablishSession(string)"/> was called with
    /// another.
    /// </summary>
    public Func<Task<bool>>? RenewToken { get; set; }

    public bool IsConnected => IsUsable() && transport.State == ConnectionState.Connected;

    /// <summary>The service knows whose line this is.</summary>
    public bool IsAuthenticated => IsUsable() && isAuthenticated;

    /// <summary>Since when the player is here, by the service's clock; nothing before it has said so.</summary>
    public string Since { get; private set; } = "";

    /// <summary>Ends with the first session.</summary>
    public Task? WaitForSessionEstablished() => IsUsable() ? sessionEstablished.Task : null;

    public bool EstablishSession(string accessToken, Snid snid, string appId) =>
        IsUsable()
        && Given.To(nameof(EstablishSession), (accessToken, "accessToken"), (appId, "appId"))
        && EstablishSession($"nat|{(int)snid}|{appId}|{accessToken}");

    /// <summary>Opens the line, if need be, and says whose it is. Every later line says the same.</summary>
    public bool EstablishSession(string accessToken)
    {
        if (!IsUsable()) return false;
        this.accessToken = accessToken;
        if (transport.State == ConnectionState.Connected) CreateSession();
        else if (transport.State != ConnectionState.Connecting) Reconnect();
        return true;
    }

    /// <summary>
    /// The player is here from now on, and no longer at another computer. Refused, without any effect, unless the line is
    /// closed.
    /// </summary>
    public bool Connect()
    {
        if (!IsUsable() || !PrepareConnection()) return false;
        Since = "";
        return transport.Connect();
    }

    /// <summary>Opens the line again, unless the player has gone to another computer since.</summary>
    public bool Reconnect() => IsUsable() && PrepareConnection() && transport.Reconnect();

    /// <summary>Somebody plays here: from now on a line that comes back elsewhere does not take him away.</summary>
    public void ConfirmPlayer()
    {
        if (!IsAuthenticated || !hasComeBack) return;
        hasComeBack = false;
        SendSession("").DiscardErrors();
    }

    bool PrepareConnection()
    {
        if (!Expect(ConnectionState.Disconnected)) return false;
        nextReconnectionTime = null;
        disconnectionWanted = false;
        forceDisconnectWanted = false; // this is the other line that was asked for
        lastMessageReceived = TimeUtil.RunningTime;
        return true;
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
        if (!IsUsable()) return;
        forceDisconnectWanted = true;
        isAuthenticated = false;
    }

    /// <summary>After a pause the line may be long dead, so it is tried.</summary>
    public void OnApplicationPause(bool pause)
    {
        if (IsUsable() && !pause && IsConnected) SendPing();
    }

    /// <summary>One handler for each kind of message; the first one stays.</summary>
    public void SetHandler(string serviceName, Action<string> handler)
    {
        if (IsUsable("AddHandler") && !handlers.TryAdd(serviceName, handler))
            Log<PalvinClient>.Error(
                "Handler for serviceName={0} already exists. New handler not registered", serviceName);
    }

    public void RemoveHandler(string serviceName)
    {
        if (IsUsable()) handlers.Remove(serviceName);
    }

    void CreateSession()
    {
        isAuthenticated = false;
        hasComeBack = Since != "";
        if (!SendSession(Since).IsSuccessful) AttemptToReestablishSession();
    }

    Result<PalvinErrorEventArgs> SendSession(string since)
    {
        var line = $"5 session access_token:{accessToken} cid:{(int)deviceInfo.GetClientId()}";
        return SendRequest(since == "" ? line : $"{line} since:{since}");
    }

    void AttemptToReestablishSession()
    {
        if (reestablishingSession || !TryAnotherSession()) return;
        reestablishingSession = true;
        ForceReconnect();
    }

    bool TryAnotherSession()
    {
        if (sessionAttempts >= settings.MaxReestablishSessionAttempts)
        {
            EstablishingSessionFailed?.Invoke(this, PalvinErrorEventArgs.CreateSessionMaxAttemptsReached);
            return false;
        }
        sessionAttempts++;
        return true;
    }

    void SendPing()
    {
        lastPingSent = TimeUtil.RunningTime;
        SendRequest("5 ping").DiscardErrors();
    }

    /// <summary>Success only says that the transport has taken the line.</summary>
    Result<PalvinErrorEventArgs> SendRequest(string line)
    {
        if (isDisposed)
            return Result<PalvinErrorEventArgs>.Error(PalvinErrorEventArgs.ClientDisposed, "PalvinClient is disposed");
        if (!Expect(ConnectionState.Connected))
            return Result<PalvinErrorEventArgs>.Error(PalvinErrorEventArgs.TransportStateIncorrect,
                string.Format(wrongState, transport.State, ConnectionState.Connected));
        transport.Send(line);
        return Result<PalvinErrorEventArgs>.Success();
    }

    bool Expect(ConnectionState state) =>
        Preconditions.True(transport.State == state, wrongState, transport.State, state);

    void MonitorNetworkStatus()
    {
        var now = TimeUtil.RunningTime;
        if (nextReconnectionTime is { } time)
        {
            if (now < time) return;
            reconnectionAttempts++;
            Reconnect();
            return;
        }
        if (transport.State is not (ConnectionState.Connecting or ConnectionState.Connected)) return;
        var silence = now - lastMessageReceived;
        if (IsConnected && silence >= settings.PingTimeout && now - lastPingSent >= settings.PingInterval) SendPing();
        if (!forceDisconnectWanted && silence < settings.ServiceTimeout) return;
        forceDisconnectWanted = false;
        transport.Disconnect();
    }

    void HandleStateChange(object? sender, StateChangeEventArgs e)
    {
        if (e.State == ConnectionState.Connected)
        {
            lastPingSent = TimeUtil.RunningTime;
            hasReportedUnknown = false;
            if (accessToken is not null) CreateSession();
        }
        else if (e.State == ConnectionState.Disconnected)
        {
            isAuthenticated = false;
            if (!disconnectionWanted) ScheduleReconnection();
        }
        StateChanged?.Invoke(sender, e);
    }

    // A connection alone proves nothing: a service may take it and drop it at once. Only a session starts the count
    // anew.
    void ScheduleReconnection()
    {
        if (settings.MaxReconnectionAttempts != PalvinSettings.UnlimitedRetryAttempts
            && reconnectionAttempts >= settings.MaxReconnectionAttempts)
        {
            ConnectionPermanentlyFailed?.Invoke(this, EventArgs.Empty);
            return;
        }
        if (reconnectionAttempts > 0)
            previousDelay = settings.GetReconnectionDelay(reconnectionAttempts, previousDelay);
        nextReconnectionTime = TimeUtil.RunningTime + (reconnectionAttempts > 0 ? previousDelay : TimeSpan.Zero);
    }

    bool IsUsable([CallerMemberName] string operation = "") => this.IsAlive(isDisposed, member: operation);

    public void Dispose()
    {
        if (isDisposed) return;
        isDisposed = true;
        handlers.Clear();
        unexpectedMessageHandlers.Clear();
        heartBeat.HeartBeat -= MonitorNetworkStatus;
        heartBeat.Dispose();
        transport.StateChanged -= HandleStateChange;
        transport.MessageReceived -= ProcessMessage;
        transport.Dispose();
    }
}
