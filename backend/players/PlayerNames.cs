namespace Pictaro.Backend.Players;

/// <summary>Which names are free. Two that look the same are the same, and the game and its bots keep theirs.</summary>
sealed class PlayerNames(string contentFolder)
{
    /// <summary>With his id after it, the name of a player who has chosen none.</summary>
    public const string Nameless = "player_";

    /// <summary>It speaks to the players, so nobody else may seem to be its "Support".</summary>
    static readonly string[] game = Signs("Pictaro");

    /// <summary>Read anew where the game's folder was just being emptied for an update.</summary>
    readonly Lazy<HashSet<string>> bots = new(() =>
    {
        var file = Path.Combine(contentFolder, "data", "bots.json");
        return JsonText.TryParse(File.ReadAllText(file)) is { } list
            ? [.. list.EnumerateArray().SelectMany(bot => Signs(bot.Text("name") ?? ""))]
            : [];
    }, LazyThreadSafetyMode.PublicationOnly);

    /// <summary>It would stand over the line below on a card, or be read backwards.</summary>
    public static bool MovesWhatFollows(char letter) => char.IsControl(letter)
        || char.GetUnicodeCategory(letter) is UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator
        || letter is (>= '\u202A' and <= '\u202E') or (>= '\u2066' and <= '\u2069');

    public static string OnOneLine(string name) =>
        string.Concat(name.Select(letter => MovesWhatFollows(letter) ? ' ' : letter));

    public bool IsOfGame(string name) =>
        Signs(name).Any(sign => bots.Value.Contains(sign)
            || Array.Exists(game, own => sign.Contains(own, StringComparison.Ordinal)));

    /// <summary>Two names that share one of these are taken for each other.</summary>
    static string[] Signs(string name) => [LookAlikes.Fold(name), LookAlikes.Look(name)];

    /// <summary>Two players may ask for a free name in the same moment.</summary>
    public bool IsTaken(Connection db, string name, long player) =>
        LookAlikes.Fold(name) == "" || IsOfGame(name) || IsReservedForAnother(name, player)
        || db.First("SELECT 1 FROM documents WHERE look <> '' AND (name = $1 OR look = $2) AND player <> $3",
            row => true, LookAlikes.Fold(name), LookAlikes.Look(name), player);

    static bool IsReservedForAnother(string name, long player) =>
        LookAlikes.Look(name) is var look && look.StartsWith(Nameless, StringComparison.Ordinal)
        && long.TryParse(look.AsSpan(Nameless.Length), NumberStyles.None, CultureInfo.InvariantCulture, out var owner)
        && owner >= Schema.FirstId && owner != player;
}
