/*
 * Runs the TCP transport over real loopback sockets. One test exchanges text with a scripted
 * server until it closes the connection; the other provokes failures before connecting, while
 * connecting and after disposal. Failures have to arrive as results with a message, so the tests
 * await the calls without catching anything.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Corvane.Runtime;

namespace Kit.Tests.Runtime;

public class TransportTests
{
    [Fact]
    public async Task Bytes_go_both_ways_until_the_peer_hangs_up()
    {
        using var server = new ScriptedServer("answer");
        using var transport = new TcpTransportFactory().CreateTransport();
        Assert.True((await transport.Connect("127.0.0.1", server.Port)).IsSuccessful);
        Assert.True((await transport.Write("Zoë")).IsSuccessful);
        var buffer = new byte[100];
        // Offset 10 with a count of 90 reaches exactly the end of the buffer, and the answer must
        // start at index 10.
        var read = await transport.Read(buffer, 10, 90);
        Assert.Equal("answer", Encoding.UTF8.GetString(buffer, 10, read.BytesRead));
        Assert.Equal("Zoë", server.Requests[0]);
        // A hang-up is a successful read of zero bytes, which sets it apart from a failed read.
        read = await transport.Read(buffer, 0, 100);
        Assert.True(read is { IsSuccessful: true, BytesRead: 0 });
    }

    [Fact]
    public async Task Failures_are_results()
    {
        var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        var port = ((IPEndPoint)listener.LocalEndpoint).Port;

        var transport = new TcpTransport();
        Assert.Equal("Exception occured attempting to read.", Message(await transport.Read(new byte[1], 0, 1)));
        Assert.Equal("Exception occured attempting to write.", Message(await transport.Write("x")));
        Assert.Equal("Exception occurred attempting to connect to x:-1", Message(await transport.Connect("x", -1)));
        Assert.True((await transport.Connect("127.0.0.1", port)).IsSuccessful);
        // The listener sends nothing, so this read stays open until Dispose ends it with zero
        // bytes.
        var pending = transport.Read(new byte[1], 0, 1);
        transport.Dispose();
        Assert.Equal(0, (await pending).BytesRead);
        foreach (var result in new[] { await transport.Connect("127.0.0.1", port), await transport.Write("x"), await transport.Read(new byte[1], 0, 1) })
            Assert.Equal("TcpTransport is disposed", result.ErrorInfo!.Message);

        listener.Stop();
        using var refused = new TcpTransport();
        // Relies on nothing listening on port 1 of the loopback address.
        Assert.Equal("Error connecting to 127.0.0.1:1", (await refused.Connect("127.0.0.1", 1)).ErrorInfo!.Message);
    }

    static string Message(Corvane.Core.Result result) => result.ErrorInfo!.Message;
}
