using System.Globalization;

namespace Pictaro.Records;

/// <summary>The players whom this player has blocked.</summary>
public sealed class BlockListBlob(Pid owner, bool create) : BaseBlob<BlockListData>(owner, "blockList", create, new());

/// <summary>The flag tells whether the games with that player are gone.</summary>
public sealed record BlockListEntry(long playerId, bool isGameDataDeleted);

public sealed class BlockListData : BaseBlobData
{
    public List<BlockListEntry> BlockList { get; private set; } = [];

    /// <summary>False for somebody who is blocked already, and for whoever is no player.</summary>
    public bool AddPlayerId(long playerId, bool isGameDataDeleted)
    {
        if (IsBlocked(playerId)) return false;
        BlockList.Add(new(playerId, isGameDataDeleted));
        return true;
    }

    public void UpdatePlayerEntry(long playerId, bool isGameDataDeleted)
    {
        var index = BlockList.FindIndex(entry => entry.playerId == playerId);
        if (index >= 0) BlockList[index] = new(playerId, isGameDataDeleted);
    }

    public bool ContainsPlayerId(long playerId) => BlockList.Exists(entry => entry.playerId == playerId);

    /// <summary>Ids of no player count as blocked.</summary>
    public bool IsBlocked(long playerId) => playerId < 1 || ContainsPlayerId(playerId);

    public List<long> GetAllPlayerIds() => BlockList.ConvertAll(entry => entry.playerId);
    public List<long> GetAllPendingGameDeletionPlayerIds() => [.. BlockList.Where(entry => !entry.isGameDataDeleted).Select(entry => entry.playerId)];

    public override string ToStringData() => RecordText.Write(BlockList.ConvertAll(entry => new JsonObject
    {
        ["playerId"] = entry.playerId,
        ["isGameDataDeleted"] = entry.isGameDataDeleted,
    }));

    public override void MergeFrom(string text)
    {
        if (RecordText.ReadList(text) is not { } json) return;
        BlockList =
        [
            .. json.OfType<JsonObject>()
                .Select(entry => new BlockListEntry(Utils.GetLongOrDefault(entry, "playerId"), Utils.GetBoolOrDefault(entry, "isGameDataDeleted")))
                .DistinctBy(entry => entry.playerId),
        ];
    }
}

/// <summary>The players who have blocked this one.</summary>
public sealed class OpponentBlockListBlob(Pid owner, bool create) : BaseBlob<OpponentBlockListData>(owner, "opponentBlockListData", create, new());

public sealed class OpponentBlockListData : BaseBlobData
{
    public List<long> OpponentBlockList { get; private set; } = [];

    /// <summary>Whether the list has changed.</summary>
    public bool AddPlayerId(long playerId)
    {
        if (IsBlocked(playerId)) return false;
        OpponentBlockList.Add(playerId);
        return true;
    }

    public bool RemovePlayerId(long playerId) => OpponentBlockList.Remove(playerId);
    public bool ContainsPlayerId(long playerId) => OpponentBlockList.Contains(playerId);

    /// <summary>Ids of no player count as blocked.</summary>
    public bool IsBlocked(long playerId) => playerId < 1 || ContainsPlayerId(playerId);

    /// <summary>Each id in base64, joined by commas, with one more comma at the end.</summary>
    public override string ToStringData() =>
        string.Join(',', OpponentBlockList.Select(id => RecordText.Encode(id.ToString(CultureInfo.InvariantCulture)))) + ",";

    public override void MergeFrom(string text)
    {
        if (text.Length > 0)
            OpponentBlockList = [.. text.Split(',', StringSplitOptions.RemoveEmptyEntries).Select(piece => ParseId(RecordText.Decode(piece))).Where(id => id > 0)];
    }

    static long ParseId(string text)
    {
        if (long.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var id)) return id;
        if (text is not ("" or "[]")) Log<OpponentBlockListBlob>.Error("Unable to parse command " + text);
        return 0;
    }
}
