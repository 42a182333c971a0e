namespace Pictaro.Player;

/// <summary>
/// Games of which something is still to be done, kept in the record so that a restart goes on with them. Every entry
/// begins with the id of its game, and its parts are joined by ":".
/// </summary>
public sealed partial class PlayerManager
{
    public IReadOnlyList<string> PersistentBotDataPerGame => Player.PersistentBotData;
    public IReadOnlyList<string> PersistentAutoStartDataList => Player.PersistentAutoStartDataList;
    public bool IsAutoStartEnabledByUX => Player.IsAutoStartEnabledByUX;
    public long DxAutoStartBaseTimestamp => Player.DxAutoStartBaseTimestamp;

    /// <summary>Games that were started for the player, who has not played in them yet.</summary>
    public int NumTurnsAutoStartGames => Player.NumTurnsAutoStartGames;

    /// <summary>The drawings of bots that he has guessed at, the latest last.</summary>
    public List<string> SeenBotDrawings => Player.SeenBotDrawings;

    /// <summary>Each is listed once, and none is forgotten: it would pass for a new one.</summary>
    public void AddSeenBotDrawing(string drawing)
    {
        SeenBotDrawings.Remove(drawing);
        SeenBotDrawings.Add(drawing);
        Changed();
    }

    public void ClearFollowUpGameParamsList()
    {
        Player.FollowUpGameParamsList.Clear();
        Changed();
    }

    /// <summary>
    /// Games that the player has taken over from their drawers, and how far that had come, as earlier versions have kept
    /// them. Entries that cannot be read are passed over.
    /// </summary>
    public List<(string GameId, long OpponentId, int AssignmentState)> GetGamesToFollowUp() =>
        [.. ReadGamesToFollowUp()];

    IEnumerable<(string GameId, long OpponentId, int AssignmentState)> ReadGamesToFollowUp()
    {
        foreach (var entry in Player.FollowUpGameParamsList)
            if (entry.Split(':') is [var gameId, var opponent, var state] && long.TryParse(opponent, out var opponentId)
                && int.TryParse(state, out var number))
                yield return (gameId, opponentId, number);
    }

    /// <summary>The entry takes the place of an earlier one of the same game.</summary>
    public void UpdatePersistentBotDataPerGame(string gameId, PersistentBotData psBotData)
    {
        if (gameId == "" || psBotData.BotID < 1) return;
        var place = RemoveEntry(Player.PersistentBotData, gameId);
        Player.PersistentBotData.Insert(place < 0 ? Player.PersistentBotData.Count : place, psBotData.ToEntry(gameId));
        Changed();
    }

    /// <summary>That of games that are over. It is stored with the next change.</summary>
    public void ForgetPersistentBotData(Predicate<string> isOver) =>
        Player.PersistentBotData.RemoveAll(entry => isOver(entry.Split(':')[0]));

    public void AddPersistentAutoStartData(PersistentAutoStartData data)
    {
        if (data is { GameId: "" } or { Source: "" } or { OpponentName: "" } or { MaturityTimestamp: < 1 }) return;
        RemoveEntry(Player.PersistentAutoStartDataList, data.GameId);
        Player.PersistentAutoStartDataList.Add(data.ToEntry());
        Changed();
    }

    public void ClearPersistentAutoStartDataList()
    {
        Player.PersistentAutoStartDataList.Clear();
        UpdateDxAutoStartBaseTimestamp(0);
    }

    public void UpdateDxAutoStartBaseTimestamp(long baseTimestamp)
    {
        Player.DxAutoStartBaseTimestamp = baseTimestamp;
        Changed();
    }

    public void SetAutoStartEnabledbyUX(bool state)
    {
        if (state == IsAutoStartEnabledByUX) return;
        Player.IsAutoStartEnabledByUX = state;
        Changed();
    }

    public void UpdateNumTurnsAutoStartGames(bool increment) =>
        SetNumTurnsAutoStartGames(Math.Max(0, NumTurnsAutoStartGames + (increment ? 1 : -1)));

    public void SetNumTurnsAutoStartGames(int num)
    {
        if (num < 0) return;
        Player.NumTurnsAutoStartGames = num;
        Changed();
    }

    /// <summary>Where the entry was, or -1.</summary>
    static int RemoveEntry(List<string> entries, string gameId)
    {
        var place = entries.FindIndex(entry => entry.StartsWith(gameId + ":", StringComparison.Ordinal));
        if (place >= 0) entries.RemoveAt(place);
        return place;
    }
}
