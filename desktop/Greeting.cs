using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Text;

using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>A back end that answers.</summary>
/// <param name="Identity">Of its data. Whoever has heard it can repeat it.</param>
/// <param name="Place">
/// What nobody else can have at the same time: its port here, or elsewhere the certificate, or the name that an
/// authority vouches for.
/// </param>
/// <param name="IsUsual">
/// It has the data of this user's own folder, or is the server that the game was handed out for.
/// </param>
sealed record Found(Uri Address, int RealtimePort, string Identity, string Place, bool IsUsual = false)
{
    /// <summary>Each call names it, or finds nobody. At home that is the identity.</summary>
    public string Word { get; init; } = Identity;

    public bool IsElsewhere => Address.Scheme == Uri.UriSchemeHttps;

    /// <summary>It is somebody else's.</summary>
    public bool IsVisit => IsElsewhere && !IsUsual;
}

/// <summary>What a back end says of itself.</summary>
/// <param name="User">Whose it is. Other computers are not told.</param>
/// <param name="Form">Older and newer ones than this game's own speak otherwise.</param>
/// <param name="Time">Seconds since 1970, by its clock. 0 when it tells none that can be.</param>
sealed record Greeting(Found Found, string? User, int Form, uint Time)
{
    // A proxy of the machine knows nothing of a back end beside the game, and the realtime lines to one elsewhere don't
    // pass it.
    static readonly HttpClient http = new(new SocketsHttpHandler
    {
        UseProxy = false,
        AllowAutoRedirect = false,
        SslOptions = { RemoteCertificateValidationCallback = KnownServer.Check },
    })
    {
        Timeout = TimeSpan.FromSeconds(5),
        // A stranger's answer may have no end.
        MaxResponseContentBufferSize = 10_000,
    };

    public bool IsUnderstood => Form == Server.Form;

    /// <summary>None when no back end answers there, or one that has another word.</summary>
    public static async Task<Greeting?> From(Uri address, string? word = null)
    {
        using var answer = await Ask(address, word);
        // It becomes the name of a folder.
        if (answer == null || Header(Server.IdentityHeader) is not { Length: > 0 and <= 32 } told
            || !told.All(char.IsAsciiHexDigitLower))
            return null;
        var port = address.Port.ToString(CultureInfo.InvariantCulture);
        var realtimePort = (int)(Number(Server.RealtimeHeader) ?? (uint)address.Port);
        return new(
            new(address, realtimePort, told, port) { Word = word ?? told },
            Header(Server.UserHeader), (int)(Number(Server.FormHeader) ?? 0), Number(Server.TimeHeader) ?? 0);

        string? Header(string name) => answer.Headers.TryGetValues(name, out var values) ? values.First() : null;
        uint? Number(string name) =>
            uint.TryParse(Header(name), NumberStyles.None, CultureInfo.InvariantCulture, out var number)
                ? number
                : null;
    }

    /// <summary>
    /// Whether a back end knows a secret, which it is not shown; see <see cref="Proof"/>. Throws a
    /// <see cref="StartException"/> when it does not say, or is too old for that.
    /// </summary>
    public static async Task<bool> Proves(Found backEnd, string secret, string key)
    {
        var challenge = Guid.NewGuid().ToString("N");
        var question = new Uri(backEnd.Address, $"proof/{secret}/{backEnd.Place}/{challenge}");
        using var answer = await Ask(question, backEnd.Word);
        if (answer is { IsSuccessStatusCode: true })
            return Encoding.UTF8.GetString(await answer.Content.ReadAsByteArrayAsync())
                == Proof.Of(key, backEnd.Place, challenge);
        // None that is known by its name alone is so old.
        var canBeOlder = !backEnd.IsElsewhere || KnownServer.VouchesForItself(question);
        throw new StartException(answer?.StatusCode switch
        {
            HttpStatusCode.NotFound when canBeOlder => StartProblem.OtherVersion,
            // By this name it is known no more, and there is perhaps a new line.
            HttpStatusCode.Forbidden => StartProblem.WrongAddress,
            _ => StartProblem.ServerSilent,
        }, backEnd.Address.Authority);
    }

    static async Task<HttpResponseMessage?> Ask(Uri address, string? word)
    {
        using var question = new HttpRequestMessage(HttpMethod.Get, address);
        if (word != null) question.Headers.Add(Server.IdentityHeader, word);
        try
        {
            return await http.SendAsync(question);
        }
        catch (HttpRequestException refusal) when (KnownServer.VouchesForItself(address) && refusal is not (
            { HttpRequestError: HttpRequestError.ConnectionError or HttpRequestError.NameResolutionError }
            or { HttpRequestError: HttpRequestError.SecureConnectionError, InnerException: IOException }))
        {
            // Somebody is there, and has another certificate or another word. A proxy or a tunnel would also be there
            // for a closed server, but a tunnel hangs up before it has shown a certificate.
            throw new StartException(StartProblem.WrongAddress, address.Authority);
        }
        catch (Exception error) when (error is TaskCanceledException or HttpRequestException or SocketException)
        {
            return null;
        }
    }
}
