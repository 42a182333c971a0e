using System.Reflection;
using Corvane.Core;
using Pictaro.Player;
using Pictaro.Records;
using Pictaro.Screens;
using Pictaro.Turns;
using static Monkey.Hands;

namespace Monkey;

/// <summary>What must hold whatever has happened: there is a way home, and home shows what the server has.</summary>
sealed class Checks(Hands hands, Habits habits)
{
    const double Minute = 60;

    /// <summary>The others are on their way home too, and may still end a turn.</summary>
    const int Looks = 8;

    /// <summary>So many times in a row that something has grown are a leak.</summary>
    const int Growths = 6;

    const BindingFlags Fields = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>The objects of the scene and the handlers of each event, at each look.</summary>
    readonly Dictionary<string, List<int>> counts = [];

    static bool IsHome => GameStateManager.Instance.Current<GameStateHome>() && Shown("StartGameButton") != null
        && TopPopup == null && Shown("FTUELayer") == null;

    /// <summary>What is wrong; none when all is well.</summary>
    public string? Settle()
    {
        string? difference = null;
        for (var look = 0; look < Looks; look++)
        {
            for (hands.Allow(Minute); !IsHome; habits.GoHome())
                if (!hands.HasTime)
                    return $"No way home from {GameStateManager.Instance.CurrentState()} under {TopPopup?.Name ?? "no popup"}.";
            hands.Wait(2);
            if (!IsHome) continue;
            if ((difference = InFrame(Compare)) == null) return Grown();
            Thread.Sleep(250);
        }
        return difference;
    }

    static async Task<string?> Compare()
    {
        var player = PlayerManager.Instance;
        var secure = await BlobManager.LoadSecurePlayerBlob(player.Pid);
        var bar = Shown("Home/TopBar")?.Get<TopBar>();
        if (secure.HasError || bar == null) return "The wallet cannot be compared.";
        var (shown, stored) = (
            (Digits(bar.Coins.Text), Digits(bar.Bombs.Text), Digits(bar.Level.Text), (long)player.PlayerXP),
            (secure.Data.Coins.Count, secure.Data.Bombs.Count, secure.Data.Level, secure.Data.PlayerXP));
        if (shown != stored)
            return $"Coins, bombs, level and experience are {shown} on the screen and {stored} on the server.";

        // Both players of a game are held to the server's record, and so to each other.
        var (yours, theirs) = GameManager.Instance.GetYoursAndTheirTurn();
        foreach (var game in yours.Concat(theirs))
        {
            var record = await BlobManager.LoadGameBlob(game.Owner, game.GameId, create: false);
            if (record.HasError || record.IsPlayerTurn != game.IsPlayerTurn)
                return $"{game.GameId} is {game.GetTurnType()} here, and {record.StorageError?.ToString() ?? $"{record.GetTurnType()}"} on the server.";
        }
        return null;
    }

    static long Digits(string text) => long.Parse(string.Concat(text.Where(char.IsAsciiDigit)));

    string? InFrame(Func<Task<string?>> work)
    {
        Task<string?>? task = null;
        Engine.Post(() => task = work());
        for (hands.Allow(Minute); hands.HasTime && task is not { IsCompleted: true };) hands.Wait();
        return task is { IsCompleted: true } ? task.Result : "The server does not answer.";
    }

    string? Grown()
    {
        foreach (var (what, count) in CountSubscriptions().Append(("Objects", Scene.Current.Roots.Sum(CountObjects))))
        {
            counts.TryAdd(what, []);
            counts[what].Add(count);
            var last = counts[what].TakeLast(Growths + 1).ToList();
            if (last.Zip(last.Skip(1)).Count(step => step.Second > step.First) == Growths)
                return $"{what} grows: {string.Join(' ', last)}";
        }
        return null;
    }

    /// <summary>
    /// Without what grows with the play: a card for each game, and each popup once it has been shown.
    /// </summary>
    static int CountObjects(SceneObject o) =>
        o.Name is "TurnsList" or "Popups" or "HomeScreen" ? 0 : 1 + o.Children.Sum(CountObjects);

    /// <summary>The handlers of all static events, and of the events of all managers.</summary>
    static IEnumerable<(string Event, int Handlers)> CountSubscriptions()
    {
        var types = new[] { typeof(Engine), typeof(PopupBox), typeof(Bootstrap) }.SelectMany(type => type.Assembly.GetTypes())
            .Where(type => !type.ContainsGenericParameters
                && type.GetEvents(Fields | BindingFlags.Static | BindingFlags.Instance).Length > 0);
        return types.SelectMany(type => Handlers(type, BindingFlags.Static, null)
            .Concat(ManagerOf(type) is { } manager ? Handlers(type, BindingFlags.Instance, manager) : []));

        static object? ManagerOf(Type type) => type.Name.EndsWith("Manager")
            && type.Assembly == typeof(Bootstrap).Assembly
            && (bool)typeof(Game).GetMethod(nameof(Game.Has))!.MakeGenericMethod(type).Invoke(null, null)!
                ? typeof(Game).GetMethod(nameof(Game.Get))!.MakeGenericMethod(type).Invoke(null, null)
                : null;

        static IEnumerable<(string, int)> Handlers(Type type, BindingFlags kind, object? owner) =>
            from field in type.GetFields(Fields | kind)
            where typeof(Delegate).IsAssignableFrom(field.FieldType)
            let handlers = (field.GetValue(owner) as Delegate)?.GetInvocationList() ?? []
            select ($"{type.Name}.{field.Name}", handlers.Length - CountRightful(handlers));
    }

    /// <summary>
    /// What is on the screen may listen: there is a card for each game. So may one logger for each class, which comes
    /// with its first message. What is gone, or listens twice, may not.
    /// </summary>
    static int CountRightful(Delegate[] handlers)
    {
        var name = typeof(Logger).GetField("name", Fields | BindingFlags.Instance)!;
        return handlers.Distinct().Count(handler => handler.Target is Component { IsAlive: true })
            + handlers.Select(handler => handler.Target).OfType<Logger>().DistinctBy(name.GetValue).Count();
    }
}
