using System.Globalization;

namespace Pictaro.Records;

/// <summary>
/// The words that the player to move was offered, and what he has paid for. They stay with the game until the turn
/// passes, so that leaving it neither brings new ones nor loses any, also when he goes on at another computer.
/// </summary>
public static class WordOptions
{
    /// <summary>None when nobody's turn is known or nothing was offered.</summary>
    public static List<int>? GetCurrentPlayerRegularWordOptions(this GameData game) =>
        ReadIds(game.PlayerToMove?.RegularWordOptions);

    public static void UpdateCurrentPlayerRegularWordChoices(this GameData game, IEnumerable<int> wordChoices)
    {
        if (game.PlayerToMove is { } player) player.RegularWordOptions = string.Join(',', wordChoices);
    }

    public static void ClearCurrentPlayerRegularWordChoices(this GameData game) =>
        game.UpdateCurrentPlayerRegularWordChoices([]);

    /// <summary>The next turn has words of its own.</summary>
    public static void ClearWordOptions(this GameData game)
    {
        game.ClearCurrentPlayerRegularWordChoices();
        if (game.PlayerToMove is not { } player) return;
        player.ArtBookWordOptions.Clear();
        player.SpecialWordOptions = player.PaidWordOptions = player.BombedPlaces = "";
        player.HasRefreshedWords = false;
    }

    public static string[] GetSpecialWordOptions(this GameData game) => ReadKeys(game.PlayerToMove?.SpecialWordOptions);

    public static string[] GetPaidWordOptions(this GameData game) => ReadKeys(game.PlayerToMove?.PaidWordOptions);

    public static void UpdateSpecialWordOptions(this GameData game, IEnumerable<string> keys)
    {
        if (game.PlayerToMove is { } player) player.SpecialWordOptions = string.Join(',', keys);
    }

    public static void AddPaidWordOptions(this GameData game, IEnumerable<string> keys)
    {
        if (game.PlayerToMove is { } player)
            player.PaidWordOptions = string.Join(',', game.GetPaidWordOptions().Union(keys));
    }

    /// <summary>A computer with an older version may have ended the turn, and left those of its word.</summary>
    public static List<int> GetBombedPlaces(this GameData game) =>
        game.PlayerToMove?.BombedPlaces.Split(':') is [var word, var places] && word == game.CurrentWord
            ? ReadIds(places) ?? []
            : [];

    /// <summary>Each is paid for, at whichever computer.</summary>
    public static void AddBombedPlaces(this GameData game, IReadOnlyCollection<int> places)
    {
        if (places.Count > 0 && game.PlayerToMove is { } player)
            player.BombedPlaces = $"{game.CurrentWord}:{string.Join(',', game.GetBombedPlaces().Union(places))}";
    }

    public static List<int>? GetCurrentPlayerArtBookWordOptions(this GameData game, int categoryId) =>
        ReadIds(game.PlayerToMove?.ArtBookWordOptions.GetValueOrDefault(categoryId));

    /// <summary>The regular ones and those of the art book.</summary>
    public static IEnumerable<int> GetAllWordOptions(this GameData game) =>
        game.PlayerToMove is { } player
            ? player.ArtBookWordOptions.Values.Append(player.RegularWordOptions).SelectMany(ids => ReadIds(ids) ?? [])
            : [];

    /// <summary>No words leave what was offered before.</summary>
    public static void UpdateArtBookWordOptions(this GameData game, int categoryId,
        IReadOnlyCollection<int> wordChoices)
    {
        if (wordChoices.Count > 0 && game.PlayerToMove is { } player)
            player.ArtBookWordOptions[categoryId] = string.Join(',', wordChoices);
    }

    /// <summary>"3:12,45|5:7" stands for words 12 and 45 of category 3 and word 7 of category 5.</summary>
    public static string ConvertArtBookWordOptionsDictToString(Dictionary<int, string>? options) =>
        string.Join('|', options?.Select(option => $"{option.Key}:{option.Value}") ?? []);

    public static Dictionary<int, string> ConvertArtBookWordOptionsStringToDict(string? text)
    {
        var options = new Dictionary<int, string>();
        foreach (var piece in (text ?? "").Split('|'))
            if (piece.Split(':') is [var category, var words]
                && int.TryParse(category, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var id))
                options[id] = words;
        return options;
    }

    static string[] ReadKeys(string? options) => (options ?? "").Split(',', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>The opponent's game wrote the record too, so a piece may be anything.</summary>
    static List<int>? ReadIds(string? options)
    {
        if (string.IsNullOrEmpty(options)) return null;
        var ids = new List<int>();
        foreach (var piece in options.Split(','))
            if (int.TryParse(piece, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var id))
                ids.Add(id);
        return ids;
    }
}
