using System.Buffers;
using System.IO.Pipelines;
using System.Net;

namespace Pictaro.Backend;

/// <summary>
/// By this line, the first on a connection, a proxy says for whom it connects, as in
/// "PROXY TCP4 192.0.2.7 192.0.2.1 52100 8891".
/// </summary>
static class ProxyLine
{
    const int Longest = 107;

    /// <summary>Nobody when the proxy connects for itself, to see whether the server is there.</summary>
    public static async Task<IPEndPoint?> Read(PipeReader input, CancellationToken cancellation)
    {
        while (true)
        {
            var read = await input.ReadAsync(cancellation);
            var buffer = read.Buffer;
            if (buffer.FirstSpan is not ([] or [(byte)'P', ..]))
                throw new IOException("The proxy does not say for whom it connects.");
            if (buffer.PositionOf((byte)'\n') is { } end)
            {
                var line = Encoding.ASCII.GetString(buffer.Slice(0, end));
                input.AdvanceTo(buffer.GetPosition(1, end));
                return Source(line);
            }
            input.AdvanceTo(buffer.Start, buffer.End);
            if (read.IsCompleted || buffer.Length > Longest)
                throw new IOException("The proxy's line has no end.");
        }
    }

    static IPEndPoint? Source(string line) =>
        line.Split(' ') is [_, _, var address, _, var port, _] && IPAddress.TryParse(address, out var source)
            && ushort.TryParse(port, NumberStyles.None, CultureInfo.InvariantCulture, out var number)
            ? new IPEndPoint(source, number)
            : null;
}
