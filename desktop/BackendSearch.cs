using System.Diagnostics;
using System.Net;

using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>The game cannot start; the subject is what its text speaks of.</summary>
sealed class StartException(StartProblem problem, string subject) : Exception($"{problem}: {subject}")
{
    public StartProblem Problem => problem;
    public string Subject => subject;

    /// <summary>In the player's language, once the engine runs.</summary>
    public string Text => StartProblemScreen.Describe(problem, subject);
}

/// <summary>Where the game looks for its back end, at the start and whenever that is gone.</summary>
interface IBackEndSearch
{
    /// <summary>Throws a <see cref="StartException"/> when there is none to play with.</summary>
    Task<Greeting> Find();

    /// <summary>Nobody else has taken this port of one that was found.</summary>
    Task<bool> HasPort(Found backEnd, int port);

    /// <summary>It answers, but the folder of its game is gone, and this game has what it lacks.</summary>
    bool IsUprooted(Found backEnd);
}

/// <summary>
/// Finds the back end with this user's data, or the one at the port that was asked for. Where none runs, starts it.
/// </summary>
sealed class BackendSearch(int? askedPort) : IBackEndSearch
{
    /// <summary>
    /// For one that another copy has started, or that hangs. One of our own gets longer: it is known to be at work.
    /// </summary>
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(15), OwnPatience = TimeSpan.FromMinutes(1);

    /// <summary>The word of an older game's back end, which goes when nobody has greeted it for ten minutes.</summary>
    Announcement? older;

    /// <summary>
    /// The word of one that has not got this folder: it was killed, or has the original of which this is a copy.
    /// </summary>
    Announcement? orphan;

    /// <summary>
    /// Of two that are started in the same moment the second finds the data in use, and both callers find the first.
    /// </summary>
    public async Task<Greeting> Find()
    {
        var folder = BackendProcess.UsualFolder;
        if (older != null && older == DataFolder.Announced(folder) && DataFolder.IsInUse(folder))
            throw new StartException(StartProblem.OlderAtWork, "");
        if (await Look() is { } running) return running;
        if (IsGone(Engine.ContentFolder)) throw new StartException(StartProblem.BackEndSilent, folder);
        using var started = BackendProcess.Start(askedPort ?? ServerSettings.DefaultPort);
        var waited = Stopwatch.StartNew();
        for (; waited.Elapsed < (started.HasExited ? Patience : OwnPatience); await Task.Delay(25))
        {
            if (await Look() is { } found) return found;
            if (!started.HasExited) continue;
            if (started.ExitCode == BackendProcess.NewerData) throw new StartException(StartProblem.NewerData, "");
            if (started.ExitCode is not (BackendProcess.MadeWay or BackendProcess.DataInUse))
            {
                // Whatever else ends it, as a library that the system lacks, is not the fault of the data.
                var isOfData = started.ExitCode == BackendProcess.DataUnusable;
                throw new StartException(isOfData ? StartProblem.DataUnusable : StartProblem.GameFailed,
                    (await started.StandardError.ReadLineAsync()) ?? "");
            }
            // The one that had the data was about to end, and has left them to nobody. One that ends later has waited in
            // vain for this game, as the next would: something keeps them apart.
            if (waited.Elapsed < Patience && !DataFolder.IsInUse(folder)) return await Find();
        }
        throw new StartException(StartProblem.BackEndSilent, folder);
    }

    /// <summary>One that was asked for by its port is known by nothing else.</summary>
    public async Task<bool> HasPort(Found backEnd, int port) => !backEnd.IsUsual
        || (port == backEnd.Address.Port || port == backEnd.RealtimePort)
        && DataFolder.Announced(BackendProcess.UsualFolder) is { } own && await HasData(backEnd, own);

    async Task<Greeting?> Look()
    {
        if (await Meet() is not { } met) return null;
        if (met.IsUnderstood)
            return IsUprooted(met.Found) && await BackendProcess.End(BackendProcess.UsualFolder) ? null : met;
        if (!met.Found.IsUsual || met.Form > Server.Form)
            throw new StartException(StartProblem.OtherVersion, met.Found.Address.Authority);
        // One that was started by an older game than this, and has not ended since, can be replaced.
        if (await BackendProcess.End(BackendProcess.UsualFolder)) return null;
        older = DataFolder.Announced(BackendProcess.UsualFolder);
        throw new StartException(StartProblem.OlderAtWork, "");
    }

    /// <summary>
    /// Whoever moves the game out of his downloads may start it again before its back end has ended, which no longer
    /// finds prices and the bots' drawings. After an update that of the older game may go on behind the new window,
    /// until the older folder is deleted. One that doesn't tell its folder is so old that it makes way at once.
    /// </summary>
    public bool IsUprooted(Found backEnd) => backEnd.IsUsual
        && DataFolder.Announced(BackendProcess.UsualFolder) is { EndWord: not null } own
        && IsGone(own.Content) && !IsGone(Engine.ContentFolder);

    /// <summary>A game that was moved while it runs can start no back end, and waits for that of the next game.</summary>
    static bool IsGone(string? content) => !Directory.Exists(content);

    async Task<Greeting?> Meet()
    {
        var own = DataFolder.Announced(BackendProcess.UsualFolder);
        var usual = own != null && await Greet(own.Address.Port) is { Found.IsUsual: true } answer ? answer : null;
        if (askedPort is not { } port || usual?.Found.Address.Port == port) return usual;
        var asked = await Greet(port);
        if (asked?.User == Server.User) return asked;
        // Ours has made way for something else on that port.
        if (usual != null && own!.AskedPort == port) return usual;
        if (asked is { } others) throw new StartException(StartProblem.OthersBackEnd, others.Found.Address.Authority);
        return usual == null ? null : throw new StartException(StartProblem.DataInUse, usual.Found.Address.Authority);
    }

    /// <summary>None when no back end answers there. The name "localhost" leads elsewhere on some machines.</summary>
    async Task<Greeting?> Greet(int port)
    {
        // Windows takes seconds to find that nobody is there, so both are asked at once.
        var second = Greeting.From(new($"http://[{IPAddress.IPv6Loopback}]:{port}/"));
        var answer = await Greeting.From(new($"http://{IPAddress.Loopback}:{port}/")) ?? await second;
        return answer == null ? null : await Check(answer);
    }

    /// <summary>
    /// One that was killed has left its port to anybody, who can say that he had its data. None when that is not true,
    /// or not known yet.
    /// </summary>
    async Task<Greeting?> Check(Greeting answer)
    {
        var folder = BackendProcess.UsualFolder;
        // One that is just beginning or ending has left no word.
        if (DataFolder.Announced(folder) is not { } own) return DataFolder.IsInUse(folder) ? null : answer;
        if (answer.Found.Identity != own.Identity) return answer;
        return await HasData(answer.Found, own) ? answer with { Found = answer.Found with { IsUsual = true } } : null;
    }

    async Task<bool> HasData(Found found, Announcement own)
    {
        if (!DataFolder.IsInUse(BackendProcess.UsualFolder)) orphan = own;
        // One that is just beginning has the folder before it takes that away.
        if (found.Address.Port != own.Address.Port || own == orphan) return false;
        // An older one proves nothing, but nobody else can hold the data.
        if (own.Secret == null) return true;
        try
        {
            return await Greeting.Proves(found, Proof.OfData, own.Secret);
        }
        catch (StartException)
        {
            return false;
        }
    }
}
