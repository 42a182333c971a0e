using System.Reflection;
using Corvane.Core;
using Pictaro.Screens;

namespace Monkey;

/// <summary>Counts objects and subscriptions from one look to the next.</summary>
sealed class Growth
{
    /// <summary>What has grown so many times, and never shrunk in between, is a leak.</summary>
    const int Growths = 6;

    const BindingFlags Fields = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    /// <summary>The counts that each thing has had since it last shrank.</summary>
    readonly Dictionary<string, List<int>> rises = [];

    /// <summary>None while nothing keeps growing.</summary>
    public string? FindLeak()
    {
        var owners = Scene.Current.Roots.SelectMany(root => Owners(root, "the scene"));
        var counts = CountSubscriptions().Concat(owners.CountBy(owner => "The objects of " + owner));
        foreach (var (what, count) in counts)
        {
            if (!rises.TryGetValue(what, out var before) || count < before[^1]) rises[what] = [count];
            else if (count > before[^1]) before.Add(count);
            if (rises[what].Count > Growths) return $"{what} grow: {string.Join(' ', rises[what])}";
        }
        return null;
    }

    /// <summary>
    /// For each object the screen, tab or popup that it belongs to. Left out is what may grow with the play: lists of
    /// games and people, and the letters of a word.
    /// </summary>
    static IEnumerable<string> Owners(SceneObject o, string owner)
    {
        if (o.GetAll<Component>().Any(part => part is TurnsMenu or CarouselSnapMenu or FriendsTabPage or LetterTile))
            return [];
        if (Hands.IsView(o) || o.Get<TabPage>() != null) owner = o.Name;
        return o.Children.SelectMany(child => Owners(child, owner)).Append(owner);
    }

    /// <summary>The handlers of all static events, and of the events of all managers.</summary>
    static IEnumerable<KeyValuePair<string, int>> CountSubscriptions()
    {
        var types = new[] { typeof(Engine), typeof(PopupBox), typeof(Bootstrap) }
            .SelectMany(type => type.Assembly.GetTypes())
            .Where(type => !type.ContainsGenericParameters
                && type.GetEvents(Fields | BindingFlags.Static | BindingFlags.Instance).Length > 0);
        return types.SelectMany(type => Handlers(type, BindingFlags.Static, null)
            .Concat(ManagerOf(type) is { } manager ? Handlers(type, BindingFlags.Instance, manager) : []));

        static object? ManagerOf(Type type) => type.Name.EndsWith("Manager")
            && type.Assembly == typeof(Bootstrap).Assembly
            && (bool)typeof(Game).GetMethod(nameof(Game.Has))!.MakeGenericMethod(type).Invoke(null, null)!
                ? typeof(Game).GetMethod(nameof(Game.Get))!.MakeGenericMethod(type).Invoke(null, null)
                : null;

        static IEnumerable<KeyValuePair<string, int>> Handlers(Type type, BindingFlags kind, object? owner) =>
            from field in type.GetFields(Fields | kind)
            where typeof(Delegate).IsAssignableFrom(field.FieldType)
            let handlers = (field.GetValue(owner) as Delegate)?.GetInvocationList() ?? []
            let count = handlers.Length - CountRightful(handlers)
            select KeyValuePair.Create($"The handlers of {type.FullName}.{field.Name}", count);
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
