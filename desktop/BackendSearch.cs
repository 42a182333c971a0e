using System.Diagnostics;
using System.Net;
using System.Net.Sockets;

using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>A back end that answers. It is the usual one when it has the data of this user's own folder.</summary>
sealed record Found(Uri Address, int RealtimePort, string Identity, bool IsUsual);

/// <summary>The game cannot start; the subject is what its text speaks of.</summary>
sealed class StartException(StartProblem problem, string subject) : Exception($"{problem}: {subject}")
{
    public StartProblem Problem => problem;
    public string Subject => subject;

    /// <summary>In the player's language, once the engine runs.</summary>
    public string Text => StartProblemScreen.Describe(problem, subject);
}

/// <summary>
/// Finds the back end with this user's data, or the one at the port that was asked for. Where none runs, starts it.
/// </summary>
sealed class BackendSearch(int? askedPort)
{
    /// <summary>
    /// For one that another copy has started, or that hangs. One of our own gets longer: it is known to be at work.
    /// </summary>
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(15), OwnPatience = TimeSpan.FromMinutes(1);

    // A proxy of the machine knows nothing of a back end beside the game.
    readonly HttpClient http = new(new SocketsHttpHandler { UseProxy = false }) { Timeout = TimeSpan.FromSeconds(5) };

    /// <summary>
    /// Of two that are started in the same moment the second finds the data in use, and both callers find the first.
    /// </summary>
    public async Task<Found> Find()
    {
        if (await Look() is { } running) return running;
        using var started = BackendProcess.Start(askedPort ?? ServerSettings.DefaultPort);
        var waited = Stopwatch.StartNew();
        for (; waited.Elapsed < (started.HasExited ? Patience : OwnPatience); await Task.Delay(25))
        {
            if (await Look() is { } found) return found;
            if (started is { HasExited: true, ExitCode: not BackendProcess.DataInUse })
                throw new StartException(StartProblem.DataUnusable,
                    (await started.StandardError.ReadLineAsync()) ?? "");
        }
        throw new StartException(StartProblem.BackEndSilent, BackendProcess.UsualFolder);
    }

    async Task<Found?> Look()
    {
        var own = DataFolder.Announced(BackendProcess.UsualFolder);
        var usual = own != null && await Greet(own.Address.Port) is { } answer && answer.Found.Identity == own.Identity
            ? answer.Found with { IsUsual = true }
            : null;
        if (askedPort is not { } port || usual?.Address.Port == port) return usual;
        var asked = await Greet(port);
        if (asked is { Found: var found, User: var user } && user == Server.User)
            return found with { IsUsual = found.Identity == DataFolder.Announced(BackendProcess.UsualFolder)?.Identity };
        // Ours has made way for something else on that port.
        if (usual != null && own!.AskedPort == port) return usual;
        if (asked is { } others) throw new StartException(StartProblem.OthersBackEnd, others.Found.Address.Authority);
        return usual == null ? null : throw new StartException(StartProblem.DataInUse, usual.Address.Authority);
    }

    /// <summary>None when no back end answers there. The name "localhost" leads elsewhere on some machines.</summary>
    async Task<(Found Found, string? User)?> Greet(int port)
    {
        // Windows takes seconds to find that nobody is there, so both are asked at once.
        var second = Greet(new Uri($"http://[{IPAddress.IPv6Loopback}]:{port}/"));
        return await Greet(new Uri($"http://{IPAddress.Loopback}:{port}/")) ?? await second;
    }

    async Task<(Found Found, string? User)?> Greet(Uri address)
    {
        try
        {
            using var answer = await http.GetAsync(address);
            if (Header(Server.IdentityHeader) is not { Length: > 0 } identity || !identity.All(char.IsAsciiHexDigit))
                return null;
            if (!int.TryParse(Header(Server.RealtimeHeader), out var realtime)) return null;
            return (new(address, realtime, identity, false), Header(Server.UserHeader));

            string? Header(string name) => answer.Headers.TryGetValues(name, out var values) ? values.First() : null;
        }
        catch (Exception error) when (error is TaskCanceledException or HttpRequestException or SocketException)
        {
            return null;
        }
    }
}
