using System.Text.Json;
using System.Text.RegularExpressions;
using Corvane.Ads;
using Corvane.Runtime;
using Pictaro.Records;

namespace Monkey;

/// <summary>One game without a window, which carries out the orders on its standard input.</summary>
sealed partial class Copy : IDisposable
{
    readonly HeadlessHost host;
    readonly Hands hands;
    readonly Habits habits;
    readonly Checks checks;
    readonly Line line;
    readonly Payments payments;
    readonly Holdings holdings;
    readonly List<string> faults = [];
    string[] shared = [];
    bool isTroubled;
    string? explained;

    /// <param name="ahead">Seconds by which the back end's clock is ahead of the machine's.</param>
    public Copy(string folder, Uri backEnd, int seed, long ahead)
    {
        host = new(new() { ProductName = "Pictaro", DataFolder = folder }, scale: 0.5f);
        hands = new(host, new(seed));
        line = new(new(seed));
        payments = new(line);
        holdings = new();
        hands.Clicking += Holdings.OnClick;
        hands.Waited += () => Add(payments.Look() ?? holdings.Look());
        habits = new(hands);
        checks = new(hands, habits);
        Engine.MessageLogged += Note;
        host.Step(ahead);
        GameScene.Start(() => AppSettings.BackEnd = backEnd);
        host.Step();
    }

    public void Serve()
    {
        while (Console.ReadLine() is { } order)
        {
            var turnsBefore = habits.Turns;
            CarryOut(JsonSerializer.Deserialize<Order>(order)!);
            holdings.Keep();
            // The wallet that tells may be on its way.
            if (payments.FindOpenDoubt() != null) hands.Wait(Line.Longest);
            Add(payments.FindOpenDoubt());
            var turns = habits.Turns - turnsBefore;
            var views = Templates.Paths.Count(IsView);
            if (faults.Count > 0) File.WriteAllBytes(Engine.DataFolder + ".png", host.Picture());
            lock (faults)
                Console.WriteLine(JsonSerializer.Serialize(
                    new Report(hands.Steps, faults, hands.Seen, turns, views)
                    {
                        Time = Engine.UtcNow,
                        Player = LambdaService.PlayerId,
                        Shared = shared,
                    }));
            hands.Steps.Clear();
        }
    }

    void CarryOut(Order order)
    {
        isTroubled = order.IsTroubled;
        line.Watch();
        line.IsSlow = order.Kind == OrderKind.Play;
        line.IsBad = order.IsLineBad;
        hands.MayWatchFilms = order.Kind == OrderKind.Play;
        switch (order.Kind)
        {
            case OrderKind.Play:
                hands.Allow(order.Seconds);
                while (hands.HasTime)
                {
                    if (order.IsQuarrel) habits.Quarrel(order.Players);
                    else habits.Act();
                    Add(checks.FindLeak());
                }
                break;
            case OrderKind.Part:
                Engine.Post(() => Habits.Part(order.Players));
                hands.Wait();
                break;
            case OrderKind.Linger:
                hands.Wait(Line.Longest);
                break;
            case OrderKind.Rest:
                hands.Rest();
                break;
            case OrderKind.Jump:
                hands.Sleep(order.Seconds);
                break;
            case OrderKind.Wake:
                holdings.Forget();
                hands.Sleep(order.Seconds);
                break;
            case OrderKind.CutOff or OrderKind.Connect:
                BackEndWatch.IsCutOff = order.Kind == OrderKind.CutOff;
                break;
            case OrderKind.Settle:
                Add(checks.Settle());
                break;
            case OrderKind.Compare:
                hands.Wait(2);
                shared = [.. Checks.Shared(order.Players)];
                break;
        }
    }

    void Add(string? fault)
    {
        if (fault == null) return;
        lock (faults) faults.Add(fault);
    }

    static bool IsView(string path) =>
        path.StartsWith("Screens/") || path.StartsWith("Popups/") || path.EndsWith("_Screen");

    void Note(string text, string trace, LogKind kind)
    {
        if (kind is LogKind.Info or LogKind.Warning) return;
        // A message of several lines comes line by line, each with the same time and logger before it.
        var head = text[..Math.Max(0, text.IndexOf(" ERROR: ", StringComparison.Ordinal))];
        var isExplained = isTroubled && IsCutOffStart(text) || kind == LogKind.Error
            && (head == explained || Race().IsMatch(text) || isTroubled && ComesOfTrouble(text));
        lock (faults)
        {
            if (!isExplained) faults.Add($"{text}\n{trace}".Trim());
            if (!isExplained || head == "") return;
            // The cause may stand in any of them.
            explained = head;
            faults.RemoveAll(fault => fault.StartsWith(head, StringComparison.Ordinal));
        }
    }

    /// <summary>The player's records did not come. The game asks for them again when the network is back.</summary>
    static bool IsCutOffStart(string error) =>
        error.Contains("'init_all_blobs' has faulted") || error.Contains("Response storage error : ");

    /// <summary>Nothing has answered, or the player has slept for hours in the middle of a film.</summary>
    static bool ComesOfTrouble(string error) =>
        Unanswered().IsMatch(error) || error.Contains("errorCode=" + Credit.E_W2E_EXPIRED_CLAIM);

    /// <summary>
    /// Two players have written one record, or one has ended the game that the other was opening. Refusals are judged
    /// by the back end's log, which tells why.
    /// </summary>
    [GeneratedRegex("CasMismatch|Concurrent modification|Invalid blob update|ActiveGameInfo invalid|GameBlob NULL")]
    private static partial Regex Race();

    [GeneratedRegex("No Response|Status = 0|Possible timeout|ErrorType=Timeout|Cannot connect|Network is unreachable|connection was lost|NoConnection|Web request error|transport error|game could not be loaded|GameBlob NULL")]
    private static partial Regex Unanswered();

    public void Dispose() => host.Dispose();
}
