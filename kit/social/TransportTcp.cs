/*
 * Cuts the bytes of a TCP stream into lines, and writes lines in order. Once Open has a connection
 * up, Receive and HandleRead call each other, one read at a time, into one shared buffer. Results
 * pass through Continue, which takes them to the main thread and drops them if their connection
 * has been given up. Failed connects, reads and writes end in Disconnect.
 */
using System.Text;

namespace Corvane.Social;

/// <summary>Lines over a plain connection. Those to the service end with CR LF, those from it with LF.</summary>
public sealed class TransportTcp(TransportFactoryBase transportFactory, ThreadDispatcherBase threadDispatcher, PalvinSettings settings) : TransportCommon(threadDispatcher)
{
    /// <summary>
    /// 1,048,576 bytes, measured on the unfinished line after each read.
    /// </summary>
    const int longestLine = 1 << 20;

    readonly byte[] buffer = new byte[settings.TransportBufferSize];
    readonly MemoryStream line = new();
    TransportBase? socket;
    Task sending = Task.CompletedTask;

    public override void Send(string line)
    {
        if (State == ConnectionState.Connected) sending = SendAfter(sending, socket!, line + "\r\n");
    }

    protected override void Open()
    {
        line.SetLength(0); // half a line from the last connection is of no use to this one
        // A new chain, so the first line does not wait for a write of the last connection.
        sending = Task.CompletedTask;
        var opened = socket = transportFactory.CreateTransport();
        Begin(opened);
        opened.Connect(settings.Host, settings.Port).Callback(_ => Continue(opened, () =>
        {
            if (!opened.Connected)
            {
                Disconnect();
                return;
            }
            HandleConnected();
            Receive(opened);
        }));
    }

    void Receive(TransportBase from)
    {
        if (IsCurrent(from)) from.Read(buffer, 0, buffer.Length).Callback(ended => Continue(from, () => HandleRead(from, ended.Result)));
    }

    void HandleRead(TransportBase from, TransportReadResult result)
    {
        if (!result.IsSuccessful || result.BytesRead < 1)
        {
            Disconnect();
            return;
        }
        var rest = buffer.AsSpan(0, result.BytesRead);
        // With "ab", LF, "cd" in the buffer, ab is handled and cd waits in line for the next read.
        // A handler may close the connection, so IsCurrent is asked before each cut.
        for (int end; IsCurrent(from) && (end = rest.IndexOf((byte)'\n')) >= 0; rest = rest[(end + 1)..])
        {
            line.Write(rest[..end]);
            // Decoded only when whole, as a UTF-8 character can be split between two reads.
            var text = Encoding.UTF8.GetString(line.GetBuffer(), 0, (int)line.Length);
            line.SetLength(0);
            HandleMessage(text);
        }
        // By now line may serve a newer connection, which these bytes would spoil.
        if (!IsCurrent(from)) return;
        line.Write(rest);
        if (line.Length > longestLine)
        {
            Log<TransportTcp>.Error("The service sent a line without an end.");
            Disconnect();
        }
        Receive(from);
    }

    /// <summary>One line after another: two at once could mix.</summary>
    async Task SendAfter(Task earlier, TransportBase to, string text)
    {
        await earlier.ConfigureAwait(false);
        var result = await to.Write(text).ConfigureAwait(false);
        if (result.IsSuccessful) return;
        Continue(to, () =>
        {
            Log<TransportTcp>.Error("Write failed : {0}", result.ErrorInfo);
            Disconnect();
        });
    }
}
