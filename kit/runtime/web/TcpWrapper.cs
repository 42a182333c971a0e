using System.Net;
using System.Net.Sockets;

namespace Corvane.Runtime;

/// <summary>The machine's TCP client as a transport uses it, so that another can take its place.</summary>
public abstract class TcpWrapperBase
{
    public abstract bool Connected { get; }
    public abstract Stream GetStream();
    public abstract IAsyncResult BeginConnect(string host, int port, AsyncCallback? requestCallback, object? state);
    public abstract void EndConnect(IAsyncResult asyncResult);
    public abstract void Close();
}

public sealed class TcpWrapper(TcpClient client) : TcpWrapperBase
{
    public override bool Connected => client.Connected;
    public override Stream GetStream() => client.GetStream();
    public override IAsyncResult BeginConnect(string host, int port, AsyncCallback? requestCallback, object? state) =>
        TaskToAsyncResult.Begin(Connect(new(host, MovedPorts.Find(host, port))), requestCallback, state);
    public override void EndConnect(IAsyncResult asyncResult) => TaskToAsyncResult.End(asyncResult);
    public override void Close() => client.Close();

    async Task Connect(DnsEndPoint service)
    {
        await KnownServer.Check(service).ConfigureAwait(false);
        await client.ConnectAsync(service.Host, service.Port).ConfigureAwait(false);
    }
}

public abstract class TcpWrapperFactoryBase : IDisposable
{
    public abstract TcpWrapperBase CreateNewTcpClient();

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);
}

public sealed class TcpWrapperFactory : TcpWrapperFactoryBase
{
    // Without a family the client speaks IPv6 and IPv4, or the latter alone where the machine has no other.
    public override TcpWrapperBase CreateNewTcpClient() => new TcpWrapper(new TcpClient());

    protected override void Dispose(bool disposing) { }
}
