/*
 * Sends and receives text lines over one connection at a time, driven by the callbacks of tasks.
 * Open makes the transport and, once it is connected, starts a loop: Receive reads into buffer,
 * HandleRead cuts out whole lines for HandleMessage and calls Receive again. Write puts text into
 * unsent, which WriteNext and HandleWritten empty entry by entry. Each callback carries the
 * transport it was started for, so that it can be told from a later one. Open has to come before
 * Write, as it sets socket.
 */
using System.Text;

namespace Corvane.Social;

/// <summary>Lines over a plain connection. Those to the service end with CR LF, those from it with LF.</summary>
public sealed class TransportTcp : TransportCommon
{
    /// <summary>
    /// In bytes, not characters: 1,048,576. Only what is left over after a read, still without its
    /// LF, is measured against it.
    /// </summary>
    const int longestLine = 1 << 20;

    readonly TransportFactoryBase transportFactory;
    readonly PalvinSettings settings;
    readonly byte[] buffer;
    readonly MemoryStream line = new();
    readonly Queue<string> unsent = []; // the first is being written: two at once could mix
    TransportBase? socket;

    public TransportTcp(
        TransportFactoryBase transportFactory, ThreadDispatcherBase threadDispatcher, PalvinSettings settings)
        : base(threadDispatcher)
    {
        IsDisposed = !Given.To(nameof(TransportTcp),
            (transportFactory, "transportFactoryBase"), (threadDispatcher, "threadDispatcher"), (settings, "settings"));
        this.transportFactory = transportFactory;
        this.settings = settings;
        // Reading the size from missing settings would throw, so a failed check leaves an empty
        // buffer instead.
        buffer = IsDisposed ? [] : new byte[settings.TransportBufferSize];
    }

    protected override void Write(string line)
    {
        unsent.Enqueue(line + "\r\n");
        // An entry stays in unsent until its write has ended, so a count of 1 means that nothing
        // was under way. With a higher count, HandleWritten gets to this entry in its turn.
        if (unsent.Count == 1) WriteNext(socket!);
    }

    protected override void Open()
    {
        line.SetLength(0); // half a line from the last connection is of no use to this one
        unsent.Clear();
        var opened = socket = transportFactory.CreateTransport();
        Begin(opened);
        opened.Connect(settings.Host, settings.Port).Callback(_ => Continue(opened, "OnBeginConnect exception", () =>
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
        if (!IsCurrent(from)) return;
        Guard("Failed to begin receive", () =>
        {
            var reading = from.Read(buffer, 0, buffer.Length);
            // What is there already waits for the next frame: a service that never pauses would stop the game.
            (reading.IsCompletedSuccessfully ? Task.Run(() => reading) : reading).Callback(read =>
                Continue(from, "Failed to receive data", () => HandleRead(from, read.Result)));
        });
    }

    void HandleRead(TransportBase from, TransportReadResult result)
    {
        if (!result.IsSuccessful || result.BytesRead < 1)
        {
            Disconnect();
            return;
        }
        var rest = buffer.AsSpan(0, result.BytesRead);
        // HandleMessage may end the connection, so IsCurrent is asked again before each line.
        // Reads of "ab\ncd" and then "e\n" give the lines "ab" and "cde".
        for (int end; IsCurrent(from) && (end = rest.IndexOf((byte)'\n')) >= 0; rest = rest[(end + 1)..])
        {
            line.Write(rest[..end]);
            // Decoded only when the line is whole, as a read can end in the middle of a UTF-8
            // character.
            var text = Encoding.UTF8.GetString(line.GetBuffer(), 0, (int)line.Length);
            line.SetLength(0);
            HandleMessage(text);
        }
        if (!IsCurrent(from)) return;
        line.Write(rest);
        if (line.Length > longestLine)
        {
            Log<TransportTcp>.Error("The service sent a line without an end.");
            Disconnect();
        }
        Receive(from);
    }

    void WriteNext(TransportBase to) =>
        to.Write(unsent.Peek()).Callback(write => Continue(to, "Failed to send data", () => HandleWritten(to, write)));

    void HandleWritten(TransportBase to, Task<Result> write)
    {
        if (write.IsFaulted)
            Log<TransportTcp>.Error(write.Exception, "Write Failed due to exception. Disconnecting.");
        else if (!write.IsCanceled && write.Result.ErrorInfo is { } error)
            Log<TransportTcp>.Error(error.Exception, "Write failed : {0}", error.Message);
        else
        {
            unsent.Dequeue();
            if (unsent.Count > 0) WriteNext(to);
            return;
        }
        Disconnect();
    }
}
