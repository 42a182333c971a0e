using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Text;

namespace Vaelo;

/// <summary>
/// One web request. It runs beside the frame loop and is polled: nothing here calls the game back from another thread.
/// Also opens "file://" addresses.
/// </summary>
public sealed class WebCall(string url, string method = "GET") : EngineOperation, IDisposable
{
    /// <summary>Bytes, unpacked, for all answers that arrive together.</summary>
    const int MostAtOnce = 64 << 20;

    static HttpClient client = NewClient();

    static int underWay;
    static long arriving;

    readonly List<(string Name, string Value)> headers = [];
    readonly Dictionary<string, string> responseHeaders = new(StringComparer.OrdinalIgnoreCase);
    readonly CancellationTokenSource ending = new();
    volatile bool done;
    volatile bool aborted;

    /// <summary>
    /// In another network, as after a journey with the lid closed, the old one's connections are dead. Whoever used one
    /// would wait until his time was up.
    /// </summary>
    static WebCall()
    {
        try
        {
            NetworkChange.NetworkAddressChanged += static (_, _) => client = NewClient();
        }
        catch (NetworkInformationException)
        {
            // Some Linux sandboxes tell nobody of the network.
        }
    }

    static HttpClient NewClient() => new(new SocketsHttpHandler
    {
        AutomaticDecompression = DecompressionMethods.All,
        UseCookies = false,
        // A server elsewhere must not have the player's computer ask others.
        AllowAutoRedirect = false,
        Proxy = new BackEndDirect(HttpClient.DefaultProxy),
        RequestHeaderEncodingSelector = static (_, _) => Encoding.UTF8,
        SslOptions = { RemoteCertificateValidationCallback = KnownServer.Check },
        ConnectCallback = Connect,
    }) { Timeout = System.Threading.Timeout.InfiniteTimeSpan };

    public string Url { get; } = url;
    public byte[]? Upload { get; set; }

    /// <summary>Bytes, unpacked. Usually several times as many as any honest answer has.</summary>
    public int LongestAnswer { get; set; } = 16 << 20;

    /// <summary>Whole seconds for all of it; 0 waits for ever.</summary>
    public int Timeout { get; set; }
    public override bool IsDone => done;

    /// <summary>0 while there is no answer.</summary>
    public long ResponseCode { get; private set; }

    /// <summary>Null on success. A status of 400 or more is an error, and its body is kept.</summary>
    public string? Error { get; private set; }
    public byte[] Data { get; private set; } = [];
    public string Text => Encoding.UTF8.GetString(Data);
    public IReadOnlyDictionary<string, string> ResponseHeaders => responseHeaders;
    public float UploadProgress { get; private set; }
    public float DownloadProgress { get; private set; }

    /// <summary>How many are running; a moved clock stands still for them.</summary>
    internal static int UnderWay => Volatile.Read(ref underWay);

    /// <summary>Headers that go with every request to one host and port.</summary>
    public static (Uri Origin, (string Name, string Value)[] Headers)? StandingHeaders { get; set; }

    public void SetHeader(string name, string value) => headers.Add((name, value));

    public void Send()
    {
        if (Timeout > 0) ending.CancelAfter(TimeSpan.FromSeconds(Timeout));
        Interlocked.Increment(ref underWay);
        _ = Task.Run(Exchange);
    }

    public void Abort()
    {
        if (done) return;
        aborted = true;
        ending.Cancel();
    }

    public void Dispose()
    {
        if (done) ending.Dispose();
        else Abort();
    }

    async Task Exchange()
    {
        try
        {
            if (!Uri.TryCreate(Url, UriKind.Absolute, out var address)) Error = "Malformed URL";
            else if (address.IsFile) await ReadFile(address.LocalPath);
            else await Ask(address);
        }
        catch (Exception e)
        {
            Error = Describe(e);
        }
        finally
        {
            (UploadProgress, DownloadProgress) = (1, 1);
            done = true;
            Interlocked.Decrement(ref underWay);
        }
    }

    async Task ReadFile(string path)
    {
        if (File.Exists(path))
        {
            Data = await File.ReadAllBytesAsync(path, ending.Token);
            ResponseCode = 200;
        }
        else
        {
            ResponseCode = 404;
            Error = "HTTP/1.1 404 Not Found";
        }
    }

    async Task Ask(Uri address)
    {
        using var request = new HttpRequestMessage(new HttpMethod(method), MovedPorts.Find(address));
        if (Upload is { Length: > 0 } body) request.Content = new Body(body, part => UploadProgress = part);
        if (StandingHeaders is var (origin, standing) && origin.Authority == address.Authority)
            foreach (var (name, value) in standing) request.Headers.Add(name, value);
        foreach (var (name, value) in headers)
            if (!request.Headers.TryAddWithoutValidation(name, value))
                request.Content?.Headers.TryAddWithoutValidation(name, value);

        using var response = await client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, ending.Token);
        UploadProgress = 1;
        foreach (var (name, values) in response.Headers.NonValidated.Concat(response.Content.Headers.NonValidated))
            responseHeaders[name] = values.ToString();
        Data = await Receive(response.Content);
        ResponseCode = (long)response.StatusCode;
        if (ResponseCode >= 400) Error = $"HTTP/{response.Version} {ResponseCode} {response.ReasonPhrase}";
    }

    static async ValueTask<Stream> Connect(SocketsHttpConnectionContext call, CancellationToken ending)
    {
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        try
        {
            await KnownServer.Check(call.DnsEndPoint);
            await socket.ConnectAsync(call.DnsEndPoint, ending);
            return new NetworkStream(socket, ownsSocket: true);
        }
        catch
        {
            socket.Dispose();
            throw;
        }
    }

    async Task<byte[]> Receive(HttpContent content)
    {
        using var received = new MemoryStream();
        await using var stream = await content.ReadAsStreamAsync(ending.Token);
        var expected = content.Headers.ContentLength ?? 0;
        var buffer = new byte[32 * 1024];
        try
        {
            for (int count; (count = await stream.ReadAsync(buffer, ending.Token)) > 0;)
            {
                received.Write(buffer, 0, count);
                if (Interlocked.Add(ref arriving, count) > MostAtOnce || received.Length > LongestAnswer)
                    throw new InvalidDataException("The answer is too long.");
                // Without a length the figure only shows that something moves.
                DownloadProgress = expected > 0
                    ? (float)received.Length / expected
                    : 1 - 1 / (1 + received.Length / 65536f);
            }
            return received.ToArray();
        }
        finally
        {
            Interlocked.Add(ref arriving, -received.Length);
        }
    }

    /// <summary>The texts by which the web client above tells the causes apart.</summary>
    string Describe(Exception e)
    {
        if (aborted) return "Request aborted";
        if (ending.IsCancellationRequested) return "Request timeout";
        var cause = e;
        while (cause is not SocketException && cause.InnerException != null) cause = cause.InnerException;
        return (e as HttpRequestException)?.HttpRequestError switch
        {
            HttpRequestError.NameResolutionError => $"Could not resolve host: {new Uri(Url).Host}",
            HttpRequestError.ConnectionError when cause is SocketException
            {
                SocketErrorCode: SocketError.NetworkUnreachable or SocketError.HostUnreachable
                    or SocketError.NetworkDown,
            } => "Network is unreachable",
            HttpRequestError.ConnectionError => "Cannot connect to destination host",
            HttpRequestError.SecureConnectionError => "Unable to complete SSL connection",
            HttpRequestError.ResponseEnded => "The network connection was lost.",
            _ when e is IOException || cause is SocketException or IOException => "The network connection was lost.",
            _ => e.Message,
        };
    }

    /// <summary>Sends the bytes in pieces, so that progress can be seen.</summary>
    sealed class Body(byte[] bytes, Action<float> progress) : HttpContent
    {
        const int Piece = 32 * 1024;

        protected override async Task SerializeToStreamAsync(Stream stream, TransportContext? context)
        {
            for (var sent = 0; sent < bytes.Length; sent += Piece)
            {
                await stream.WriteAsync(bytes.AsMemory(sent, Math.Min(Piece, bytes.Length - sent)));
                progress((float)sent / bytes.Length);
            }
        }

        protected override bool TryComputeLength(out long length)
        {
            length = bytes.Length;
            return true;
        }
    }

    /// <summary>
    /// A proxy of the machine must not come between the game and its back end, whose realtime lines don't pass it.
    /// </summary>
    sealed class BackEndDirect(IWebProxy others) : IWebProxy
    {
        public ICredentials? Credentials { get => others.Credentials; set => others.Credentials = value; }

        public Uri? GetProxy(Uri destination) => others.GetProxy(destination);

        public bool IsBypassed(Uri host) =>
            host.IsLoopback || host.Authority == StandingHeaders?.Origin.Authority || others.IsBypassed(host);
    }
}
