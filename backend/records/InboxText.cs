namespace Pictaro.Backend.Records;

/// <summary>An inbox as it is stored: a line for each command, begun by the number it arrived under.</summary>
static class InboxText
{
    /// <summary>
    /// More than one player has to tell another. Beyond it his own oldest commands go, never another's.
    /// </summary>
    const int MostOfOneSender = 20;

    /// <summary>Beyond it whoever has most of them there loses his oldest.</summary>
    const int Most = 500;

    const string Begin = "CommandType-AddGame:", End = "CommandType-DeleteGame:";

    static readonly string Separator = Convert.ToBase64String(","u8);

    static readonly HashSet<string> Kinds =
        ["AddGame", "UpdateAndReassignGame", "DeleteGame", "BlockedBy", "UnBlockedBy"];

    /// <param name="admit">Lets a command in or not, by its kind and the id that it names.</param>
    /// <param name="findBegun">Tells of each game that others play with the reader, as its command does.</param>
    public static string Add(string stored, string commands, long sender, Connection db,
        Func<string, string, bool> admit, Func<IEnumerable<string>> findBegun)
    {
        var lines = Lines(stored);
        HashSet<string>? begun = null;
        foreach (var command in
            commands.Split(',', StringSplitOptions.RemoveEmptyEntries).TakeLast(MostOfOneSender))
        {
            if (Stamp(command, sender, admit) is not { } line)
                continue;
            // A sender whose answer was lost sends the same again.
            if (lines.FindLast(IsOwn) is { } last && TextOf(last) == line)
                continue;
            // What is said again counts from now on, and whoever has not heard of a game until it ends need not hear
            // that it was begun.
            var outdated = line.StartsWith(End, StringComparison.Ordinal) ? Begin + line[End.Length..] : line;
            lines.RemoveAll(earlier => TextOf(earlier) == line || TextOf(earlier) == outdated);
            lines.Add($"{db.Next("token")} {line}");
            if (lines.FindAll(IsOwn) is { Count: > MostOfOneSender } own)
                DropOneOf(own);
            if (lines.Count > Most)
                DropOneOf(lines);
        }
        return string.Join('\n', lines);

        bool IsOwn(string line) => SenderOf(line) == $"{sender}";

        // Nothing else tells the reader of a game that was begun.
        void DropOneOf(List<string> some)
        {
            begun ??= [.. findBegun()];
            var others = some.Where(line => !begun.Contains(TextOf(line)));
            if (others.GroupBy(SenderOf).MaxBy(own => own.Count()) is { } most)
                lines.Remove(most.First());
        }
    }

    /// <summary>Without the number before it.</summary>
    static string TextOf(string line) => line[(line.IndexOf(' ') + 1)..];

    static string SenderOf(string line) => line[(line.LastIndexOf('-') + 1)..];

    /// <summary>Writes a command anew from its parts, with the true sender.</summary>
    static string? Stamp(string command, long sender, Func<string, string, bool> admit)
    {
        var parts = command.Split(':').Select(pair => pair.Split('-')).Where(pair => pair.Length == 2)
            .ToLookup(pair => pair[0], pair => pair[1]);
        var kind = parts["CommandType"].FirstOrDefault();
        var id = parts["UniqueID"].FirstOrDefault();
        return kind is not null && Kinds.Contains(kind) && id is { Length: > 0 and <= 100 }
            && id.All(letter => char.IsAsciiLetterOrDigit(letter) || letter == '_') && admit(kind, id)
            ? Write(kind, id, sender)
            : null;
    }

    /// <summary>Of a game that the sender has begun with the reader, or has taken from his.</summary>
    public static string TellOf(string game, long sender, bool isTaken) =>
        Write(isTaken ? "UpdateAndReassignGame" : "AddGame", game[Game.Prefix.Length..], sender);

    static string Write(string kind, string id, long sender) =>
        $"CommandType-{kind}:UniqueID-{id}:SourceUserID-{sender}";

    public static string After(string stored, long seen) =>
        string.Join('\n',
            Lines(stored).Where(
                line => long.Parse(line.AsSpan(0, line.IndexOf(' ')), CultureInfo.InvariantCulture) > seen));

    public static string ForReader(string stored) =>
        string.Concat(Lines(stored).Select(line => Payload.Write(TextOf(line)) + Separator));

    static List<string> Lines(string stored) => [.. stored.Split('\n', StringSplitOptions.RemoveEmptyEntries)];
}
