namespace Pictaro.Backend.Records;

/// <summary>An inbox as it is stored: a line for each command, begun by the number it arrived under.</summary>
static class InboxText
{
    /// <summary>
    /// More than one player has to tell another. Beyond it his own oldest commands go, never another's.
    /// </summary>
    const int MostOfOneSender = 20;

    /// <summary>Beyond it whoever has most of them there loses his oldest. A game that was begun is never lost.</summary>
    const int Most = 500;

    const string Begin = "CommandType-AddGame:", End = "CommandType-DeleteGame:";

    static readonly string Separator = Convert.ToBase64String(","u8);

    static readonly HashSet<string> Kinds =
        ["AddGame", "UpdateAndReassignGame", "DeleteGame", "BlockedBy", "UnBlockedBy"];

    /// <param name="isTrue">Judges a command by its kind and the id that it names.</param>
    public static string Add(
        string stored, string commands, long sender, Connection db, Func<string, string, bool> isTrue)
    {
        var lines = Lines(stored);
        foreach (var command in
            commands.Split(',', StringSplitOptions.RemoveEmptyEntries).TakeLast(MostOfOneSender))
        {
            if (Stamp(command, sender, isTrue) is not { } line)
                continue;
            var own = lines.FindAll(earlier => SenderOf(earlier) == $"{sender}");
            // A sender whose answer was lost sends the same again.
            if (own is [.., var last] && TextOf(last) == line)
                continue;
            // Whoever has not heard of a game until it ends need not hear that it was begun.
            if (line.StartsWith(End, StringComparison.Ordinal))
                lines.RemoveAll(earlier => TextOf(earlier) == Begin + line[End.Length..]);
            if (own.Count >= MostOfOneSender)
                lines.Remove(own[0]);
            lines.Add($"{db.Next("token")} {line}");
            if (lines.Count > Most)
                Shorten(lines);
        }
        return string.Join('\n', lines);
    }

    static void Shorten(List<string> lines)
    {
        var news = lines.Where(line => !TextOf(line).StartsWith(Begin, StringComparison.Ordinal));
        if (news.GroupBy(SenderOf).MaxBy(own => own.Count()) is { } most)
            lines.Remove(most.First());
    }

    /// <summary>Without the number before it.</summary>
    static string TextOf(string line) => line[(line.IndexOf(' ') + 1)..];

    static string SenderOf(string line) => line[(line.LastIndexOf('-') + 1)..];

    /// <summary>Writes a command anew from its parts, with the true sender.</summary>
    static string? Stamp(string command, long sender, Func<string, string, bool> isTrue)
    {
        var parts = command.Split(':').Select(pair => pair.Split('-')).Where(pair => pair.Length == 2)
            .ToLookup(pair => pair[0], pair => pair[1]);
        var kind = parts["CommandType"].FirstOrDefault();
        var id = parts["UniqueID"].FirstOrDefault();
        return kind is not null && Kinds.Contains(kind) && id is { Length: > 0 and <= 100 }
            && id.All(letter => char.IsAsciiLetterOrDigit(letter) || letter == '_') && isTrue(kind, id)
            ? $"CommandType-{kind}:UniqueID-{id}:SourceUserID-{sender}"
            : null;
    }

    public static string After(string stored, long seen) =>
        string.Join('\n',
            Lines(stored).Where(
                line => long.Parse(line.AsSpan(0, line.IndexOf(' ')), CultureInfo.InvariantCulture) > seen));

    public static string ForReader(string stored) =>
        string.Concat(Lines(stored).Select(line => Payload.Write(TextOf(line)) + Separator));

    static List<string> Lines(string stored) => [.. stored.Split('\n', StringSplitOptions.RemoveEmptyEntries)];
}
