/*
 * Supplies TcpTransport with clients that speak TLS. Connect opens the TCP connection, lays an
 * SslStream over it and authenticates the server; from then on GetStream hands out the encrypted
 * stream. A failure in any of these steps is rethrown by EndConnect, and the transport makes a
 * result of it.
 */
using System.Net.Security;
using System.Net.Sockets;

namespace Corvane.Runtime;

/// <summary>Connections to a service on another computer: nobody on the way can read or change them.</summary>
public sealed class TlsTransportFactory : TransportFactoryBase
{
    public override TransportBase CreateTransport() => TcpTransportFactory.CreateTransport(new TlsWrapperFactory());
}

public sealed class TlsWrapperFactory : TcpWrapperFactoryBase
{
    public override TcpWrapperBase CreateNewTcpClient() => new TlsWrapper(new TcpClient());

    protected override void Dispose(bool disposing) { }
}

sealed class TlsWrapper(TcpClient client) : TcpWrapperBase
{
    /// <summary>
    /// Null until the TCP connection stands, and set before the handshake, so being set does not
    /// mean being authenticated.
    /// </summary>
    SslStream? stream;

    /// <summary>Only once the service has proved who it is.</summary>
    public override bool Connected => stream is { IsAuthenticated: true } && client.Connected;
    public override Stream GetStream() => stream ?? throw new InvalidOperationException("Nobody is connected.");

    public override IAsyncResult BeginConnect(
        string host, int port, AsyncCallback? requestCallback, object? state) =>
        TaskToAsyncResult.Begin(Connect(host, port), requestCallback, state);

    public override void EndConnect(IAsyncResult asyncResult) => TaskToAsyncResult.End(asyncResult);

    public override void Close()
    {
        // Disposing the stream also closes the network stream below it. It is null if no
        // connection was made, and the client must be closed even then.
        stream?.Dispose();
        client.Close();
    }

    async Task Connect(string host, int port)
    {
        await client.ConnectAsync(host, port).ConfigureAwait(false);
        // KnownServer.Check is asked about the server's certificate during the handshake; if it
        // refuses, authentication throws.
        stream = new(client.GetStream(), leaveInnerStreamOpen: false, KnownServer.Check);
        // The host is the name the certificate is compared with, so pass the name of the service
        // as the caller knows it.
        await stream.AuthenticateAsClientAsync(host).ConfigureAwait(false);
    }
}
