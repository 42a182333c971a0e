namespace Corvane.Social;

public enum ConnectionState { Disconnected, Disconnecting, Connecting, Connected }

public sealed class StateChangeEventArgs(ConnectionState state) : EventArgs
{
    public ConnectionState State => state;
}

/// <summary>One line, without its end.</summary>
public sealed class MessageEventArgs(string message) : EventArgs
{
    public string Message => message;
}

/// <summary>
/// Carries lines of text both ways, over one connection after another. What the connections tell comes on any thread
/// and is taken to the main thread, where everything here happens. Failures show as a change of the state.
/// </summary>
public abstract class TransportCommon(ThreadDispatcherBase threadDispatcher) : IDisposable
{
    IDisposable? connection;
    ConnectionState state;

    public event EventHandler<StateChangeEventArgs>? StateChanged;
    public event EventHandler<MessageEventArgs>? MessageReceived;

    public ConnectionState State => this.IsAlive(IsDisposed, "Property") ? state : ConnectionState.Disconnected;

    /// <summary>Also one that was not given what it needs.</summary>
    protected bool IsDisposed { get; set; }

    /// <summary>False when there is a connection already, or one on its way, or none can be begun.</summary>
    public bool Connect()
    {
        if (!this.IsAlive(IsDisposed)) return false;
        if (state != ConnectionState.Disconnected)
        {
            Log<TransportCommon>.Error("Attempted to transition from {0} to {1} with invalid existing state of {2}",
                ConnectionState.Disconnected, ConnectionState.Connecting, state);
            return false;
        }
        ChangeState(ConnectionState.Connecting);
        return state == ConnectionState.Connecting && Guard("Failed to connect", Open);
    }

    public bool Reconnect() => this.IsAlive(IsDisposed) && Connect();

    public void Disconnect()
    {
        if (state == ConnectionState.Disconnected) return;
        if (state == ConnectionState.Connected) ChangeState(ConnectionState.Disconnecting);
        try { connection?.Dispose(); }
        catch (Exception e) { Log<TransportCommon>.Error(e, "Error cleanup the socket"); }
        connection = null;
        ChangeState(ConnectionState.Disconnected);
    }

    /// <summary>Without a connection the line is lost.</summary>
    public void Send(string msg)
    {
        if (this.IsAlive(IsDisposed) && state == ConnectionState.Connected)
            Guard("Failed to begin send", () => Write(msg));
    }

    protected abstract void Write(string line);

    /// <summary>
    /// Makes a new connection known by <see cref="Begin"/>, and only then starts it: it may be there at once.
    /// </summary>
    protected abstract void Open();

    protected void Begin(IDisposable opened) => connection = opened;

    /// <summary>Goes on on the main thread, unless the connection has been given up meanwhile.</summary>
    protected void Continue(IDisposable of, string failure, Action action)
    {
        // What was under way when the game restarted ends after its dispatcher.
        if (IsDisposed || threadDispatcher.IsDisposed) return;
        threadDispatcher.Invoke(() =>
        {
            if (connection == of) Guard(failure, action);
        });
    }

    /// <summary>Whatever is thrown ends the connection, and nothing else.</summary>
    protected bool Guard(string failure, Action action)
    {
        try
        {
            action();
            return true;
        }
        catch (Exception e)
        {
            Log<TransportCommon>.Error(e, failure);
            Disconnect();
            return false;
        }
    }

    protected bool IsCurrent(IDisposable candidate) => connection == candidate;
    protected void HandleConnected() => ChangeState(ConnectionState.Connected);
    protected void HandleMessage(string line) => MessageReceived?.Invoke(this, new(line));

    void ChangeState(ConnectionState next)
    {
        if (state == next) return;
        state = next;
        StateChanged?.Invoke(this, new(next));
    }

    public void Dispose()
    {
        if (IsDisposed) return;
        IsDisposed = true;
        Disconnect();
        GC.SuppressFinalize(this);
    }
}
