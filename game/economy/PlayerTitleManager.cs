namespace Pictaro.Economy;

/// <summary>A rank, and the number of sent drawings from which a player has it.</summary>
public sealed record PlayerTitleModel(long numberOfDrawingsSent, string titleLocKey);

/// <summary>Knows the rank of every player.</summary>
public sealed class PlayerTitleManager
{
    /// <summary>In rising order, as in the file.</summary>
    readonly List<PlayerTitleModel> playerTitleDatas = [];

    public static PlayerTitleManager Instance => Game.Get<PlayerTitleManager>();

    public void InitializePlayerTitleData() => ParsePlayerTitleFileJson(AssetManifest.playerTitleFile);

    /// <summary>A step that lacks something is passed over; damaged text ends with the steps before it.</summary>
    public void ParsePlayerTitleFileJson(string? text)
    {
        try
        {
            if (new JsonReader(text ?? "null") is not { } reader || reader.Peek() != JsonToken.ArrayBegin) return;
            reader.ReadArrayStart();
            for (var more = reader.ReadArrayInitial(); more; more = reader.ReadArrayNext())
                if (reader.ReadDictionary() is { } step && step.ContainsKey("drawings_sent")
                    && step.ContainsKey("title"))
                    playerTitleDatas.Add(
                        new(Utils.GetLongOrDefault(step, "drawings_sent"), Utils.GetStringOrDefault(step, "title")));
        }
        catch (Exception e)
        {
            Log<PlayerTitleManager>.Error("Parsing error : " + e.Message);
        }
    }

    /// <summary>
    /// The key of the rank's name, empty when there are no ranks. A player whose drawings are not known begins at the
    /// first one.
    /// </summary>
    public string GetTitleLocValue(long playerId)
    {
        var drawings = playerId < 1 ? 0
            : playerId == LambdaService.PlayerId ? PlayerManager.Instance.NumDrawings
            : PlayerProfileManager.Instance.GetBotStats(playerId)?.DrawingsCount
                ?? FinderManager.Instance.GetPlayerDetails(playerId)?.NumDrawings ?? 0;
        var reached = playerTitleDatas.FindLast(step => step.numberOfDrawingsSent <= drawings);
        return (reached ?? playerTitleDatas.FirstOrDefault())?.titleLocKey ?? "";
    }
}
