using System.Text.Json.Nodes;
using Bench;

namespace Monkey;

/// <summary>
/// Lets the copies play side by side on the back end's clock, does them harm, and has them check what is left.
/// </summary>
sealed class Run(int seed) : IDisposable
{
    /// <summary>
    /// Seconds of game time. The copies and the back end's clock are never further apart than a slice.
    /// </summary>
    const int Slice = 5, Round = 60;

    const int Day = 86400;
    const int StepsShown = 120;

    /// <summary>Two seconds of the game pass before each.</summary>
    const int Looks = 10;

    /// <summary>The news comes by lines that know no game time, and a busy machine is slow to carry them.</summary>
    static readonly TimeSpan Pause = TimeSpan.FromSeconds(0.5);

    /// <summary>So the preferences begin that say who somebody is.</summary>
    static readonly string[] identity = ["corvane_accounts", "corvane_sso", "social_", "logged_out"];

    static readonly string[] rightful =
    [
        "no such game", "The claim has run out", "The category is not open now", "The quest is still on",
        "since he agreed",
    ];

    readonly Random random = new(seed);
    readonly string folder = Directory.CreateTempSubdirectory("pictaro-monkey-").FullName;
    readonly int port = ServerProcess.FreePort();
    readonly HttpClient http = new(new SocketsHttpHandler { UseProxy = false });
    readonly CopyProcess[] copies = new CopyProcess[3];
    readonly List<string> steps = [], faults = [];
    readonly HashSet<string> seen = [];
    readonly long[] ids = new long[3];
    ServerProcess? server;
    long ahead;
    int turns, views, injected;
    bool isLineBad, isQuarrel;

    /// <summary>
    /// Some calls go without an answer. At first everybody starts at once, which may take a busy machine too long.
    /// </summary>
    bool isTroubled = true;

    public async Task<bool> Play(int minutes)
    {
        await StartServer();
        for (var player = 0; player < copies.Length; player++) StartCopy(player);
        for (var round = 0; round < minutes && faults.Count == 0; round++)
        {
            isQuarrel = random.Next(3) == 0;
            if (isQuarrel && random.Next(2) == 0) await Tell(new(OrderKind.Part));
            // The first harm meets players whose game is still loading.
            var before = round == 0 ? 0 : Slice * random.Next(Round / Slice / 2);
            await Pass(before);
            var taken = random.Next(2) == 0 ? await DoHarm() : 0;
            await Pass(Round - before - taken);
            if (isTroubled || round % 3 == 2 || round == minutes - 1)
            {
                await Settle();
                await Compare();
            }
            isTroubled = false;
        }
        faults.AddRange(Refusals());
        if (faults.Count > 0)
            Console.WriteLine(Name(string.Join('\n',
                [.. steps.TakeLast(StepsShown).Order(), .. faults, $"Seed {seed}; the data stays in {folder}"])));
        else Console.WriteLine("Seen: " + string.Join(' ', seen.Order()));
        Console.WriteLine($"{turns} turns played, {seen.Count} of {views} screens and popups seen, "
            + $"{injected} faults injected, {faults.Count} found");
        return faults.Count == 0;
    }

    /// <summary>
    /// An honest player is never refused, unless the other one has just ended their game, or he comes for the reward of
    /// a film after a week, or what he chose from the art book ran out while his computer slept over it, or he has used
    /// his wallet elsewhere before a purchase got through, or his clock is a second ahead when a quest ends: then he
    /// asks again.
    /// </summary>
    IEnumerable<string> Refusals()
    {
        var file = Path.Combine(folder, "server", "server.log");
        using var log = new StreamReader(new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.ReadWrite));
        return log.ReadToEnd().Split('\n').Where(line => line.Contains(" refused: ") && !rightful.Any(line.Contains))
            .Select(line => "FAULT on the back end: " + line);
    }

    /// <summary>Both sides of a game or a block know the same, once the news of it have had their time.</summary>
    async Task Compare()
    {
        for (var look = 1; faults.Count == 0; look++)
        {
            var reports = await Tell(new(OrderKind.Compare));
            var oneSided = reports.SelectMany(report => report.Shared).CountBy(fact => fact)
                .Where(fact => fact.Value == 1).ToList();
            if (oneSided.Count == 0) return;
            await Task.Delay(Pause);
            if (look == Looks)
                faults.AddRange(oneSided.Select(fact => $"FAULT: only player{WhoKnows(fact.Key)} knows that {fact.Key}"));

            int WhoKnows(string fact) => Array.FindIndex(reports, report => report.Shared.Contains(fact));
        }
    }

    /// <summary>Gives the seconds that it has taken.</summary>
    async Task<int> DoHarm()
    {
        var victim = random.Next(copies.Length);
        var seconds = Slice * random.Next(1, Round / Slice / 2);
        isTroubled = true;
        injected++;
        switch (random.Next(6))
        {
            case 0:
                Note($"player{victim} loses the network for {seconds} s");
                await Tell(new(OrderKind.CutOff), victim);
                await Pass(seconds);
                await Tell(new(OrderKind.Connect), victim);
                return seconds;
            case 1:
                Note($"player{victim} is killed");
                copies[victim].Dispose();
                StartCopy(victim);
                // He may have died between his move and the signal of it, which the others learn when they look again.
                await Sleep(0);
                return 0;
            case 2:
                Note($"the back end is killed, and away for {seconds} s");
                server!.Dispose();
                server = null;
                await Pass(seconds);
                await StartServer();
                return seconds;
            case 3:
                Note($"all lose answers for {seconds} s");
                isLineBad = true;
                await Pass(seconds);
                isLineBad = false;
                return seconds;
            case 4 when ids[victim] != 0:
                Note($"player{victim} sleeps here, and plays at another computer for {seconds} s");
                await PlayElsewhere(victim, seconds);
                return seconds;
            default:
                var jump = random.Next(Day / 2, 5 * Day);
                Note($"{jump / 3600} hours pass");
                await Sleep(jump);
                return 0;
        }
    }

    /// <summary>Whoever heard the new time from the server before he sleeps would sleep into twice the future.</summary>
    async Task Sleep(int seconds)
    {
        await Tell(new(OrderKind.Rest));
        await MoveClock(seconds);
        await Tell(new(OrderKind.Jump, seconds));
    }

    /// <summary>He leaves it in peace, and comes back to the one that has slept.</summary>
    async Task PlayElsewhere(int player, int seconds)
    {
        await Tell(new(OrderKind.Rest), player);
        var here = copies[player];
        var elsewhere = $"player{player}-{injected}";
        SignIn(Path.Combine(folder, $"player{player}"), Path.Combine(folder, elsewhere));
        StartCopy(player, elsewhere);
        await Pass(seconds);
        await Settle(player);
        copies[player].Dispose();
        copies[player] = here;
        await Tell(new(OrderKind.Wake, seconds), player);
    }

    /// <summary>Only who he is. All else he finds on the server.</summary>
    static void SignIn(string here, string elsewhere)
    {
        const string file = "preferences.json";
        var kept = JsonNode.Parse(File.ReadAllText(Path.Combine(here, file)))!.AsObject();
        foreach (var (key, _) in kept.ToArray())
            if (!identity.Any(key.StartsWith)) kept.Remove(key);
        Directory.CreateDirectory(elsewhere);
        File.WriteAllText(Path.Combine(elsewhere, file), kept.ToJsonString());
    }

    async Task Pass(int seconds)
    {
        for (; seconds > 0 && faults.Count == 0; seconds -= Slice)
        {
            await Tell(new(OrderKind.Play, Slice));
            await MoveClock(Slice);
        }
    }

    /// <summary>
    /// The way home takes its time, and a film that has just begun ends by the back end's clock. It begins when the
    /// back end has heard of it.
    /// </summary>
    async Task Settle(int? only = null)
    {
        await Tell(new(OrderKind.Linger), only);
        await MoveClock(Slice);
        await Tell(new(OrderKind.Settle), only);
    }

    /// <summary>To one copy, or to all at once.</summary>
    async Task<Report[]> Tell(Order order, int? only = null)
    {
        if (faults.Count > 0) return [];
        int[] players = only is { } one ? [one] : [.. Enumerable.Range(0, copies.Length)];
        var reports = await Task.WhenAll(
            players.Select(player => copies[player].Ask(order with
            {
                Players = ids,
                IsTroubled = isTroubled,
                IsLineBad = isLineBad,
                IsQuarrel = isQuarrel,
            })));
        foreach (var (player, report) in players.Zip(reports))
        {
            steps.AddRange(report.Steps);
            copies[player].Time = report.Time;
            if (report.Player != 0) ids[player] = report.Player;
            seen.UnionWith(report.Seen);
            turns += report.Turns;
            views = Math.Max(views, report.Views);
            faults.AddRange(report.Faults.Select(fault => $"FAULT of player{player}: {fault}"));
        }
        return reports;
    }

    /// <summary>The way home puts a copy's clock ahead of the back end's. A restart must not set it back.</summary>
    void StartCopy(int player, string? computer = null)
    {
        var reached = copies[player] is { } killed ? (long)(killed.Time - DateTime.UtcNow).TotalSeconds + 1 : 0;
        copies[player] = new(
            Path.Combine(folder, computer ?? $"player{player}"), server!.Address, random.Next(), Math.Max(ahead, reached));
    }

    /// <summary>Among what the players do, by the same clock.</summary>
    void Note(string harm) => steps.Add($"{DateTime.UtcNow.AddSeconds(ahead):dd HH:mm:ss.f} {harm}");

    /// <summary>The players are called as their folders are.</summary>
    string Name(string text)
    {
        foreach (var (player, id) in ids.Index())
            if (id != 0) text = text.Replace($"{id}", $"player{player}");
        return text;
    }

    async Task StartServer()
    {
        server = await ServerProcess.Start(Path.Combine(folder, "server"), port, "--movable-clock");
        await Advance(ahead);
    }

    async Task MoveClock(int seconds)
    {
        ahead += seconds;
        if (server != null) await Advance(seconds);
    }

    async Task Advance(long seconds) =>
        (await http.PostAsync($"{server!.Address}clock/advance/{seconds}", null)).EnsureSuccessStatusCode();

    public void Dispose()
    {
        foreach (var copy in copies) copy?.Dispose();
        server?.Dispose();
        http.Dispose();
        if (faults.Count == 0) Directory.Delete(folder, recursive: true);
    }
}
