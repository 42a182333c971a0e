using System.Globalization;
using System.Net.Sockets;

using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>A back end that answers.</summary>
/// <param name="Identity">Of its data. Whoever has heard it can repeat it.</param>
/// <param name="Proof">
/// By what the player knows it again: <see cref="Home"/>, the certificate or name of a server elsewhere, or only the
/// port that he has asked for.
/// </param>
sealed record Found(Uri Address, int RealtimePort, string Identity, string Proof = "port")
{
    public const string Home = "home";

    /// <summary>It has the data of this user's own folder.</summary>
    public bool IsUsual => Proof == Home;
}

/// <summary>What a back end says of itself.</summary>
/// <param name="User">Whose it is. Other computers are not told.</param>
/// <param name="Form">Older and newer ones than this game's own speak otherwise.</param>
/// <param name="Time">Seconds since 1970, by its clock.</param>
/// <param name="Proof">Its answer to the challenge with which it was greeted.</param>
sealed record Greeting(Found Found, string? User, int Form, long Time, string Challenge, string? Proof)
{
    // A proxy of the machine knows nothing of a back end beside the game, and the realtime lines to one elsewhere don't
    // pass it.
    static readonly HttpClient http = new(new SocketsHttpHandler
    {
        UseProxy = false,
        SslOptions = { RemoteCertificateValidationCallback = KnownServer.Check },
    }) { Timeout = TimeSpan.FromSeconds(5) };

    public bool IsUnderstood => Form == Server.Form;

    /// <summary>None when no back end answers there, or one with other data.</summary>
    public static async Task<Greeting?> From(Uri address, string? identity = null)
    {
        try
        {
            using var question = new HttpRequestMessage(HttpMethod.Get, address);
            if (identity != null) question.Headers.Add(Server.IdentityHeader, identity);
            var challenge = Guid.NewGuid().ToString("N");
            question.Headers.Add(Server.ChallengeHeader, challenge);
            // Whoever answers there may never come to an end.
            using var answer = await http.SendAsync(question, HttpCompletionOption.ResponseHeadersRead);
            if (Header(Server.IdentityHeader) is not { Length: > 0 } told || !told.All(char.IsAsciiHexDigit)
                || identity != null && told != identity)
                return null;
            return new(
                new(address, (int)(Number(Server.RealtimeHeader) ?? address.Port), told),
                Header(Server.UserHeader), (int)(Number(Server.FormHeader) ?? 0), Number(Server.TimeHeader) ?? 0,
                challenge, Header(Server.ProofHeader));

            string? Header(string name) => answer.Headers.TryGetValues(name, out var values) ? values.First() : null;
            long? Number(string name) =>
                long.TryParse(Header(name), NumberStyles.None, CultureInfo.InvariantCulture, out var number)
                    ? number
                    : null;
        }
        catch (Exception error) when (error is TaskCanceledException or HttpRequestException or SocketException)
        {
            return null;
        }
    }
}
