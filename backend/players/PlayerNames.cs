namespace Pictaro.Backend.Players;

/// <summary>Which names are free. Two that look the same are the same, and the bots keep theirs.</summary>
sealed class PlayerNames(string contentFolder)
{
    /// <summary>With his id after it, the name of a player who has chosen none.</summary>
    public const string Nameless = "player_";

    readonly Lazy<HashSet<string>> bots = new(() =>
    {
        var file = Path.Combine(contentFolder, "data", "bots.json");
        return JsonText.TryParse(File.ReadAllText(file)) is { } list
            ? [.. list.EnumerateArray().Select(bot => LookAlikes.Fold(bot.Text("name") ?? ""))]
            : [];
    });

    public bool IsOfBot(string name) => bots.Value.Contains(LookAlikes.Fold(name));

    /// <summary>Two players may ask for a free name in the same moment.</summary>
    public bool IsTaken(Connection db, string name, long player) =>
        LookAlikes.Fold(name) == "" || IsOfBot(name) || IsReservedForAnother(name, player)
        || db.First("SELECT 1 FROM documents WHERE name = $1 AND player <> $2", row => true,
            LookAlikes.Fold(name), player);

    static bool IsReservedForAnother(string name, long player) =>
        name.StartsWith(Nameless, StringComparison.OrdinalIgnoreCase)
        && long.TryParse(name.AsSpan(Nameless.Length), NumberStyles.None, CultureInfo.InvariantCulture, out var owner)
        && owner >= Schema.FirstId && owner != player;
}
