using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Corvane.Runtime;

/// <summary>
/// One connection that carries bytes. Failures are results; nothing throws. Its tasks end on pool threads, so whoever
/// listens goes on to the main thread by itself.
/// </summary>
public abstract class TransportBase : IDisposable
{
    public abstract bool Connected { get; }
    public abstract bool IsDisposed { get; }
    public abstract Task<Result> Connect(string host, int port);
    public abstract Task<TransportReadResult> Read(byte[] readBuffer, int offset, int size);
    public abstract Task<Result> Write(byte[] bytes, int offset, int size);

    public virtual Task<Result> Write(string message)
    {
        var bytes = Encoding.UTF8.GetBytes(message);
        return Write(bytes, 0, bytes.Length);
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);
}

public sealed class TransportReadResult : Result
{
    public TransportReadResult(int bytesRead) => BytesRead = bytesRead;
    public TransportReadResult(ErrorInfo errorInfo) : base(errorInfo) { }

    /// <summary>0 at the end of the stream.</summary>
    public int BytesRead { get; }
}

public abstract class TransportFactoryBase
{
    public abstract TransportBase CreateTransport();
}

public sealed class TcpTransportFactory : TransportFactoryBase
{
    public override TransportBase CreateTransport() => new TcpTransport();
}

public sealed class TcpTransport : TransportBase
{
    static readonly ErrorInfo disposedError = new(message: "TcpTransport is disposed");

    readonly Socket socket = new(SocketType.Stream, ProtocolType.Tcp);
    volatile bool disposed;

    public override bool Connected => Preconditions.False(disposed, "disposed") && socket.Connected;
    public override bool IsDisposed => disposed;

    public override async Task<Result> Connect(string host, int port)
    {
        try
        {
            if (!disposed)
                await socket.ConnectAsync(host, port).ConfigureAwait(false);
            return disposed ? Result.Error(disposedError, true) : Result.Success();
        }
        catch (Exception e)
        {
            return disposed ? Result.Error(disposedError, true) : Result.Error(message: $"Error connecting to {host}:{port}", e: e);
        }
    }

    public override async Task<TransportReadResult> Read(byte[] readBuffer, int offset, int size)
    {
        if (disposed)
            return new(disposedError);
        try
        {
            return new(await socket.ReceiveAsync(readBuffer.AsMemory(offset, size)).ConfigureAwait(false));
        }
        catch (Exception e)
        {
            return disposed ? new(0) : new(new ErrorInfo(message: $"Error reading {size} bytes from the input stream.", exception: e));
        }
    }

    public override async Task<Result> Write(byte[] bytes, int offset, int size)
    {
        if (disposed)
            return Result.Error(disposedError, true);
        try
        {
            for (var rest = bytes.AsMemory(offset, size); rest.Length > 0;)
                rest = rest[await socket.SendAsync(rest).ConfigureAwait(false)..];
            return Result.Success();
        }
        catch (Exception e)
        {
            return Result.Error(message: "Error writing bytes to the input stream.", e: e);
        }
    }

    protected override void Dispose(bool disposing)
    {
        disposed = true;
        socket.Dispose();
    }
}

public interface IDnsResolver
{
    Task<IPAddress[]> GetHostAddressesAsync(string host);
}

public sealed class DnsResolver : IDnsResolver
{
    public Task<IPAddress[]> GetHostAddressesAsync(string host) => Dns.GetHostAddressesAsync(host);
}
