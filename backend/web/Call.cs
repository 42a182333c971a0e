using System.Buffers.Text;
using System.Diagnostics;
using System.IO.Compression;
using System.Net;

using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.WebUtilities;

namespace Pictaro.Backend.Web;

/// <summary>One request: its place in the path, its body, its caller, and the ways to answer it.</summary>
sealed class Call(HttpContext http, ServerContext server) : IDisposable
{
    public const int LargestPacked = 4 * 1024 * 1024;

    /// <summary>After inflating. The largest drawing that the game can send takes 1.64 MB.</summary>
    public const int LargestRecord = 2 * 1024 * 1024;

    /// <summary>Of all that is neither a record nor a report. The game sends a tenth of it.</summary>
    const int LargestRequest = 64 * 1024;

    /// <summary>So often a body lies in the memory until it is stored.</summary>
    const long Copies = 4;

    /// <summary>Most bodies are shorter.</summary>
    const int UsualBody = 256 * 1024;

    /// <summary>
    /// Places for calls from home that take much memory. Nobody who plays has to wait for those that look back.
    /// </summary>
    static readonly Places playing = new(2), lookingBack = new(2);

    static readonly Guest home = new(0);

    readonly Visit? visit = http.Features.Get<Visit>();
    readonly Guest guest = http.Features.Get<Visit>()?.Guest ?? home;

    /// <summary>Each with the time since when.</summary>
    readonly Dictionary<Places, long> places = [];
    Luggage.Piece? luggage;
    Session? caller;

    public ServerContext Server => server;
    public HttpContext Http => http;

    /// <summary>None for whoever is at home.</summary>
    public Share? Share => visit?.Share;

    public bool IsFromHome => Share is null;

    /// <summary>Somebody wants to read a page.</summary>
    public bool IsFromBrowser => http.Request.Headers.Accept.ToString().Contains("text/html");

    public IPAddress Computer => Door.Computer(http.Connection.RemoteIpAddress!);

    /// <summary>Who calls, as the session's token says; nothing else in a request can tell it.</summary>
    public Session Caller => caller ??= server.Sessions.Authorise(http.Request.Headers.Authorization.ToString());

    /// <summary>Makes a change in the caller's name. Whoever is suspended only looks on.</summary>
    public Task<T> Change<T>(Func<Connection, T> work)
    {
        var player = Caller.Player;
        return Note(db => Accounts.IsSuspended(db, player) ? throw Refusal.Suspended() : work(db));
    }

    /// <summary>
    /// For what a game tells of itself, or a player of himself. The account may have been deleted since the call began.
    /// </summary>
    public Task<T> Note<T>(Func<Connection, T> work)
    {
        var player = Caller.Player;
        return Change(db => Accounts.Exists(db, player) ? work(db) : throw Sessions.NoAccount(),
            isNeeded: http.Request.Method == "DELETE");
    }

    /// <summary>For whoever wants to get in or to delete his data: he may have left too much here.</summary>
    public Task<T> ChangeInAnyCase<T>(Func<Connection, T> work) => Change(work, isNeeded: true);

    Task<T> Change<T>(Func<Connection, T> work, bool isNeeded)
    {
        if (Share is not { } share)
            return server.Database.Change(work);
        // Those who only read need not wait for those who write.
        LeavePlaces();
        return share.Change(guest, server.Database, work, isNeeded, http.RequestAborted);
    }

    /// <summary>The web server leaves a slash within a part of the path as it was sent.</summary>
    public string Route(string name) =>
        (http.Request.RouteValues[name] as string ?? "").Replace("%2F", "/", StringComparison.OrdinalIgnoreCase);

    public long RouteNumber(string name) =>
        long.TryParse(Route(name), NumberStyles.None, CultureInfo.InvariantCulture, out var number)
            ? number
            : throw Refusal.BadRequest($"\"{name}\" is no number.");

    public string Query(string name) => http.Request.Query[name].ToString();

    public long? QueryNumber(string name) =>
        long.TryParse(Query(name), NumberStyles.None, CultureInfo.InvariantCulture, out var number) ? number : null;

    /// <summary>What another computer asks for is worked at bit by bit, so that it keeps nobody else waiting.</summary>
    public Task WaitToWork() => Share is { } share ? WaitFor(share.Work) : Task.CompletedTask;

    /// <summary>For what may be long: little of it is in the memory at once, and what is short goes past it.</summary>
    public async Task WaitToLookBack()
    {
        var wanted = Share?.LongWork ?? lookingBack;
        if (places.ContainsKey(wanted))
            return;
        LeavePlaces();
        await WaitFor(wanted);
    }

    async Task WaitFor(Places wanted)
    {
        if (places.ContainsKey(wanted))
            return;
        await wanted.Enter(guest, http.RequestAborted);
        places[wanted] = Stopwatch.GetTimestamp();
    }

    void LeavePlaces()
    {
        foreach (var (place, since) in places)
            place.Leave(guest, Stopwatch.GetElapsedTime(since).TotalSeconds);
        places.Clear();
    }

    /// <summary>Says how much of this call lies in the memory. What is short does not count.</summary>
    void Keep(long bytes)
    {
        if (Share is { } share && (luggage is not null || bytes > LargestRequest))
            share.Luggage.Add(luggage ??= new(guest, http.Abort), bytes);
    }

    public void Dispose()
    {
        LeavePlaces();
        if (luggage is not null)
            Share!.Luggage.Remove(luggage);
    }

    /// <summary>
    /// Takes the body in, as packed as it comes, before anything is done with it: a slow line then holds up nobody.
    /// </summary>
    async Task Receive(int largest)
    {
        Keep(http.Request.ContentLength ?? Math.Min(largest, LargestPacked));
        if (http.Features.Get<IHttpMaxRequestBodySizeFeature>() is { IsReadOnly: false } limit)
            limit.MaxRequestBodySize = Math.Min(largest, LargestPacked);
        http.Request.EnableBuffering(LargestPacked);
        await http.Request.Body.DrainAsync(http.RequestAborted);
        http.Request.Body.Position = 0;
    }

    /// <summary>The body as a JSON object; an empty body counts as an empty object.</summary>
    public Task<JsonElement> Json(int largest = LargestRequest) => Body(JsonValueKind.Object, largest);

    public async Task<List<JsonElement>> JsonList() =>
        [.. (await Body(JsonValueKind.Array, LargestRequest)).EnumerateArray()];

    async Task<JsonElement> Body(JsonValueKind kind, int largest)
    {
        await Receive(largest);
        await WaitToWork();
        var zipped = http.Request.Headers.ContentEncoding.ToString().Equals("gzip", StringComparison.OrdinalIgnoreCase);
        await using var unzipped = zipped ? new GZipStream(http.Request.Body, CompressionMode.Decompress) : null;
        var source = unzipped ?? http.Request.Body;

        // Not borrowed: each thread would keep the largest that it has ever needed.
        var buffer = new byte[Math.Min(http.Request.ContentLength ?? 4096, UsualBody) + 1];
        var length = 0;
        try
        {
            int read;
            while ((read = await source.ReadAsync(buffer.AsMemory(length), http.RequestAborted)) > 0)
            {
                length += read;
                if (length > largest)
                    throw new Refusal(413, "service.tooLarge", "The body is too large.");
                if (length > UsualBody)
                    await (largest > LargestRecord ? WaitToLookBack() : WaitFor(Share?.Work ?? playing));
                if (length == buffer.Length)
                    Array.Resize(ref buffer, 2 * length);
            }
        }
        catch (InvalidDataException)
        {
            throw Refusal.BadRequest("The body is not what its encoding says.");
        }
        Keep(Copies * length);
        var json = JsonText.TryParse(length == 0 ? "{}"u8 : buffer.AsSpan(0, length));
        return json?.ValueKind == kind
            ? json.Value
            : throw Refusal.BadRequest($"The body is no JSON {kind.ToString().ToLowerInvariant()}.");
    }

    public Task Answer(JsonNode json, int status = 200) => Answer(JsonText.Bytes(json), "application/json", status);

    public Task Answer(string text, string type = "text/plain; charset=utf-8", int status = 200) =>
        Answer(Encoding.UTF8.GetBytes(text), type, status);

    public async Task Answer(byte[] body, string type, int status = 200)
    {
        Begin(type, body.Length, status);
        await http.Response.Body.WriteAsync(body, http.RequestAborted);
    }

    void Begin(string type, long? length, int status = 200)
    {
        // How fast the answer is read is up to the caller, and others wait.
        LeavePlaces();
        Keep(length ?? 0);
        http.Response.StatusCode = status;
        http.Response.ContentType = type;
        http.Response.ContentLength = length;
    }

    public async Task AnswerFile(string path, string type)
    {
        Begin(type, length: null);
        await http.Response.SendFileAsync(path, http.RequestAborted);
    }

    /// <summary>For what may be too long for the memory: a piece is made when the last one is sent.</summary>
    public async Task AnswerInPieces(IEnumerable<byte[]> pieces, string type = "application/json")
    {
        http.Response.ContentType = type;
        foreach (var piece in pieces)
        {
            LeavePlaces();
            await http.Response.Body.WriteAsync(piece, http.RequestAborted);
            await WaitToWork();
        }
    }

    /// <summary>For readers that strip backslashes from whatever is not marked as encoded.</summary>
    public Task AnswerEncoded(JsonNode json)
    {
        http.Response.Headers["base64encoded"] = "true";
        return SendEncoded(JsonText.Bytes(json));
    }

    async Task SendEncoded(byte[] plain)
    {
        Begin("text/plain", Base64.GetMaxEncodedToUtf8Length(plain.Length));
        // Of whole groups of three bytes, after which nothing has to be filled up.
        const int piece = 3 * 16 * 1024;
        var encoded = new byte[Base64.GetMaxEncodedToUtf8Length(Math.Min(piece, plain.Length))];
        for (var sent = 0; sent < plain.Length; sent += piece)
        {
            Base64.EncodeToUtf8(plain.AsSpan(sent, Math.Min(piece, plain.Length - sent)), encoded, out _, out var length);
            await http.Response.Body.WriteAsync(encoded.AsMemory(0, length), http.RequestAborted);
        }
    }

    public Task Refuse(Refusal refusal)
    {
        http.Response.Headers["ERROR-CATEGORY"] = Header(refusal.Category);
        http.Response.Headers["ERROR-MESSAGE"] = Header(refusal.Message);
        var error = new JsonObject { ["category"] = refusal.Category, ["message"] = refusal.Message };
        return Answer(new JsonObject { ["error_data"] = error }, refusal.Status);
    }

    static string Header(string text) =>
        string.Concat(text.Select(letter => letter is >= ' ' and <= '~' ? letter : '?'));
}
