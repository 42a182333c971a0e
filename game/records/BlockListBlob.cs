using System.Globalization;

namespace Pictaro.Records;

/// <summary>The players whom this player has blocked.</summary>
public sealed class BlockListBlob(Pid owner, bool create) : BaseBlob<BlockListData>(owner, "blockList", create, new());

public sealed class BlockListEntry
{
    public long playerId { get; set; }

    /// <summary>The games with that player are gone.</summary>
    public bool isGameDataDeleted { get; set; }

    string others = "";

    internal static BlockListEntry Read(JsonObject stored)
    {
        var entry = new BlockListEntry();
        entry.others = Members.Read(stored, entry.List);
        return entry;
    }

    internal JsonObject Write() => Members.Write(List, others);

    void List(Members m)
    {
        playerId = m.Number("playerId", playerId);
        isGameDataDeleted = m.Flag("isGameDataDeleted", isGameDataDeleted);
    }
}

public sealed class BlockListData : BaseBlobData
{
    public List<BlockListEntry> BlockList { get; private set; } = [];

    /// <summary>False for somebody who is blocked already, and for whoever is no player.</summary>
    public bool AddPlayerId(long playerId, bool isGameDataDeleted)
    {
        if (IsBlocked(playerId)) return false;
        BlockList.Add(new() { playerId = playerId, isGameDataDeleted = isGameDataDeleted });
        return true;
    }

    public void UpdatePlayerEntry(long playerId, bool isGameDataDeleted)
    {
        var known = BlockList.Find(entry => entry.playerId == playerId);
        if (known != null) known.isGameDataDeleted = isGameDataDeleted;
    }

    public bool ContainsPlayerId(long playerId) => BlockList.Exists(entry => entry.playerId == playerId);

    /// <summary>Ids of no player count as blocked.</summary>
    public bool IsBlocked(long playerId) => playerId < 1 || ContainsPlayerId(playerId);

    public List<long> GetAllPlayerIds() => BlockList.ConvertAll(entry => entry.playerId);
    public List<long> GetAllPendingGameDeletionPlayerIds() =>
        [.. BlockList.Where(entry => !entry.isGameDataDeleted).Select(entry => entry.playerId)];

    public override string ToStringData() => RecordText.Write(BlockList.ConvertAll(entry => entry.Write()));

    /// <summary>A damaged list changes nothing and is no error: it would keep the player out of the game.</summary>
    public override void MergeFrom(string text)
    {
        try
        {
            if (RecordText.ReadList(text) is not { } json) return;
            BlockList = [.. json.OfType<JsonObject>().Select(BlockListEntry.Read).DistinctBy(entry => entry.playerId)];
        }
        catch (FormatException)
        {
            Engine.Log(LogKind.Error, "Blob Merge Failed From BlockList Blob");
        }
    }
}

/// <summary>The players who have blocked this one.</summary>
public sealed class OpponentBlockListBlob(Pid owner, bool create)
    : BaseBlob<OpponentBlockListData>(owner, "opponentBlockListData", create, new());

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

    public List<long> GetAllPlayerIds() => OpponentBlockList;

    /// <summary>Each id in base64, joined by commas, with one more comma at the end.</summary>
    public override string ToStringData() =>
        string.Join(',', OpponentBlockList.Select(id => RecordText.Encode(id.ToString(CultureInfo.InvariantCulture))))
            + ",";

    /// <summary>Damage is no error here either.</summary>
    public override void MergeFrom(string text)
    {
        if (text.Length == 0) return;
        try
        {
            var ids = text.Split(',').Select(RecordText.Decode).Select(ParseStringCommand);
            OpponentBlockList = [.. ids.Where(id => id > 0)];
        }
        catch (FormatException)
        {
            Engine.Log(LogKind.Error, "Blob Merge Failed From Append BlockList Blob");
        }
    }

    /// <summary>0 for what is no id.</summary>
    public static long ParseStringCommand(string text)
    {
        if (long.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var id)) return id;
        if (text is not ("" or "[]")) Log<OpponentBlockListBlob>.Error("Unable to parse command " + text);
        return 0;
    }
}
