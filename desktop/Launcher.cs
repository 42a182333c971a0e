using Pictaro.Backend;

namespace Pictaro.Desktop;

/// <summary>
/// Keeps the game joined to its back end for as long as the program runs, and says why when it cannot.
/// </summary>
sealed class Launcher(Profile profile, IBackEndSearch search)
{
    static readonly TimeSpan Pause = TimeSpan.FromSeconds(1);

    /// <summary>A computer that sleeps leaves whoever asks it without an answer for some seconds.</summary>
    static readonly TimeSpan ShortSearch = TimeSpan.FromSeconds(2);

    /// <summary>The one that the running game plays with, where it was when the game began.</summary>
    Found? joined;

    /// <summary>
    /// It has come back with other data. Somebody else's may do so once, unless they are known: a false one would go on
    /// for ever, and have a folder filled each time.
    /// </summary>
    bool hasChanged;

    /// <summary>Why the game waits, as the player reads it.</summary>
    StartProblem? awaited;

    /// <summary>
    /// The back end, and the folder of the player that it knows. None when the running game goes on there.
    /// </summary>
    public async Task<(Greeting, string?)> Find()
    {
        var greeting = await search.Find();
        var mayBegin = joined is not { IsVisit: true } || !hasChanged;
        return (greeting, IsJoined(greeting.Found) ? null : await profile.FolderFor(greeting.Found, mayBegin));
    }

    /// <summary>Runs in the frames from the first one on. The first search may have been begun before.</summary>
    public async Task Run(Task<(Greeting, string?)> first)
    {
        if (await Task.WhenAny(first, Task.Delay(ShortSearch)) != first) StartProblemScreen.ShowSearch();
        await Join(first);
        for (; !Engine.IsQuitting; await Task.Delay(Pause))
            if (joined == null || Engine.Internet == Reachability.None || search.IsUprooted(joined))
                await Join(Find());
    }

    public static void Refuse(StartException refusal, Action? tryAgain = null)
    {
        Engine.Tell(refusal.Text);
        StartProblemScreen.Show(refusal.Problem, refusal.Subject, tryAgain);
    }

    async Task Join(Task<(Greeting, string?)> finding)
    {
        try
        {
            var ((found, _, _, time), folder) = await finding;
            // What the game notes from its first frame on is compared with what others note.
            if (time > 0) Engine.GoByServer(DateTime.UnixEpoch.AddSeconds(time));
            awaited = null;
            KnownServer.HasPort = port => search.HasPort(found, port);
            if (folder == null)
            {
                Follow(joined!, found);
                return;
            }
            // The first one, or one that has found its data gone.
            hasChanged = joined != null;
            joined = found;
            GameScene.Start(() => Prepare(found, folder));
        }
        catch (StartException refusal)
        {
            // A game that runs says by itself that it waits, and loses nothing by it.
            var isOutOfReach = refusal.Problem is StartProblem.ServerSilent or StartProblem.WrongAddress;
            if (joined != null && (isOutOfReach || refusal.Problem == StartProblem.BackEndSilent)) return;
            joined = null;
            if (isOutOfReach || refusal.Problem == StartProblem.OlderAtWork) Wait(refusal);
            else await Ask(refusal);
        }
    }

    bool IsJoined(Found found) => joined != null && joined.Identity == found.Identity
        && joined.IsUsual == found.IsUsual && joined.Address.Host == found.Address.Host;

    /// <summary>One that was started anew may have had to take other ports. The game goes on as if it had not.</summary>
    static void Follow(Found known, Found now) => MovedPorts.Set(
        known.Address.Host, (known.Address.Port, now.Address.Port), (known.RealtimePort, now.RealtimePort));

    /// <summary>Somebody may open the server, or close the older game, at any time: the search goes on.</summary>
    void Wait(StartException refusal)
    {
        if (awaited != refusal.Problem) Refuse(refusal);
        awaited = refusal.Problem;
    }

    /// <summary>Until the player wants another try.</summary>
    async Task Ask(StartException refusal)
    {
        awaited = null;
        var asked = new TaskCompletionSource();
        Refuse(refusal, () => asked.TrySetResult());
        await asked.Task;
        StartProblemScreen.ShowSearch();
    }

    static void Prepare(Found backEnd, string folder)
    {
        MovedPorts.Set(backEnd.Address.Host);
        var settings = Engine.Prefs;
        Engine.UseDataFolder(folder);
        VFXManager.StayAsQuietAs(settings);
        WebCall.StandingHeaders = (backEnd.Address,
            [(Server.IdentityHeader, backEnd.Word), (Server.DataHeader, backEnd.Identity)]);
        AppSettings.BackEnd = backEnd.Address;
        AppSettings.RealtimePort = backEnd.RealtimePort;
        AppSettings.IsVisit = backEnd.IsVisit;
    }
}
