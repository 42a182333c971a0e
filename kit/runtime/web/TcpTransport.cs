/*
 * Carries bytes over a TcpWrapperBase and turns its exceptions into results. A factory creates the
 * transport, which gets its client from a wrapper factory; that choice decides between plain TCP
 * and TLS, while the transport stays the same. Callers connect first, then read and write, and
 * dispose at the end. The disposed flag is shared by all operations, so that one cut short by
 * Dispose can tell this from a failure of the network.
 */
using System.Net;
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
        // The size passed on is that of the bytes, not of the characters: "é" is one character but
        // two bytes. No length or end mark is added.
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
    /// <summary>
    /// BytesRead stays 0 here too, so look for the error before taking 0 as the end of the stream.
    /// </summary>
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
    /// <summary>
    /// Lets TlsTransportFactory reuse TcpTransport with a client that encrypts.
    /// </summary>
    public static TransportBase CreateTransport(TcpWrapperFactoryBase tcpWrapperFactory) =>
        new TcpTransport(tcpWrapperFactory);
}

/// <summary>Tells what could not even begin from what failed on its way.</summary>
public sealed class TcpTransport(TcpWrapperFactoryBase tcpWrapperFactory) : TransportBase
{
    static readonly ErrorInfo disposedError = new(message: "TcpTransport is disposed");

    /// <summary>
    /// Created with the transport and closed with it, so each transport has one client for its
    /// whole life.
    /// </summary>
    readonly TcpWrapperBase client = tcpWrapperFactory.CreateNewTcpClient();
    /// <summary>
    /// Volatile because Dispose may run on another thread than the code after an await, which
    /// checks it.
    /// </summary>
    volatile bool disposed;

    public TcpTransport() : this(new TcpWrapperFactory()) { }

    public override bool Connected => Preconditions.False(disposed, "disposed") && client.Connected;
    public override bool IsDisposed => disposed;

    public override async Task<Result> Connect(string host, int port)
    {
        if (disposed)
            return Result.Error(disposedError, true);
        var failure = $"Exception occurred attempting to connect to {host}:{port}";
        try
        {
            var connecting = Task.Factory.FromAsync(client.BeginConnect, client.EndConnect, host, port, null);
            // Reached only if BeginConnect did not throw, so the text in the catch tells a failed
            // start from a failed connection.
            failure = $"Error connecting to {host}:{port}";
            await connecting.ConfigureAwait(false);
            // Dispose may have come while the connection was being made; success would then
            // promise a client that is already closed.
            return disposed ? Result.Error(disposedError, true) : Result.Success();
        }
        catch (Exception e)
        {
            return disposed ? Result.Error(disposedError, true) : Result.Error(message: failure, e: e);
        }
    }

    public override async Task<TransportReadResult> Read(byte[] readBuffer, int offset, int size)
    {
        if (disposed)
            return new(disposedError);
        Task<int>? reading = null;
        try
        {
            reading = client.GetStream().ReadAsync(readBuffer, offset, size);
            return new(await reading.ConfigureAwait(false));
        }
        catch (Exception e)
        {
            // Still null if GetStream or ReadAsync itself threw, for example because nobody is
            // connected.
            var failure = reading is null
                ? "Exception occured attempting to read."
                : $"Error reading {size} bytes from the input stream.";
            // A read that Dispose interrupts ends like the end of the stream, so a reading loop
            // stops without an error. A read begun after Dispose gets disposedError instead.
            return disposed ? new(0) : new(new ErrorInfo(message: failure, exception: e));
        }
    }

    public override async Task<Result> Write(byte[] bytes, int offset, int size)
    {
        if (disposed)
            return Result.Error(disposedError, true);
        var failure = "Exception occured attempting to write.";
        try
        {
            var stream = client.GetStream();
            var writing = stream.WriteAsync(bytes, offset, size);
            failure = "Error writing bytes to the input stream.";
            await writing.ConfigureAwait(false);
            // Within the try, so a failing flush is reported as a failed write.
            stream.Flush();
            return Result.Success();
        }
        catch (Exception e)
        {
            return Result.Error(message: failure, e: e);
        }
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed)
            return;
        // Set before Close, because closing makes pending operations fail and their handlers look
        // at this flag to choose their result.
        disposed = true;
        client.Close();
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
