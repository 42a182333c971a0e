namespace Corvane.Social;

public enum ConnectionState { Disconnected, Disconnecting, Connecting, Connected }

/// <summary>
/// Carries lines of text both ways, over one connection after another. What the connections tell comes on any thread and
/// is taken to the main thread, where everything here happens. Failures show as a change of the state.
/// </summary>
public abstract class TransportCommon(ThreadDispatcherBase threadDispatcher) : IDisposable
{
    IDisposable? connection;

    public event Action<ConnectionState>? StateChanged;
    public event Action<string>? MessageReceived;

    public ConnectionState State { get; private set; }
    protected bool IsDisposed { get; private set; }

    /// <summary>False when there is a connection already, or one on its way.</summary>
    public bool Connect()
    {
        if (!Preconditions.False(IsDisposed, "disposed")) return false;
        if (State != ConnectionState.Disconnected)
        {
            Log<TransportCommon>.Error("Attempted to transition from {0} to {1} with invalid existing state of {2}", ConnectionState.Disconnected, ConnectionState.Connecting, State);
            return false;
        }
        ChangeState(ConnectionState.Connecting);
        Open();
        return true;
    }

    public void Disconnect()
    {
        if (State == ConnectionState.Disconnected) return;
        if (State == ConnectionState.Connected) ChangeState(ConnectionState.Disconnecting);
        connection?.Dispose();
        connection = null;
        ChangeState(ConnectionState.Disconnected);
    }

    /// <summary>Without a connection the line is lost.</summary>
    public abstract void Send(string line);

    /// <summary>Makes a new connection known by <see cref="Begin"/>, and only then starts it: it may be there at once.</summary>
    protected abstract void Open();

    protected void Begin(IDisposable opened) => connection = opened;

    /// <summary>Goes on on the main thread, unless the connection has been given up meanwhile.</summary>
    protected void Continue(IDisposable of, Action action)
    {
        // What was under way when the game restarted ends after its dispatcher.
        if (IsDisposed || threadDispatcher.IsDisposed) return;
        threadDispatcher.Invoke(() =>
        {
            if (connection == of) action();
        });
    }

    protected bool IsCurrent(IDisposable candidate) => connection == candidate;
    protected void HandleConnected() => ChangeState(ConnectionState.Connected);
    protected void HandleMessage(string line) => MessageReceived?.Invoke(line);

    void ChangeState(ConnectionState state)
    {
        if (State == state) return;
        State = state;
        StateChanged?.Invoke(state);
    }

    public void Dispose()
    {
        if (IsDisposed) return;
        IsDisposed = true;
        Disconnect();
        GC.SuppressFinalize(this);
    }
}
