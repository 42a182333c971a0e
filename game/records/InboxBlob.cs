using System.Globalization;

namespace Pictaro.Records;

/// <summary>
/// What other players tell this one about games. Whoever saves an inbox adds to it; only its owner reads and clears it.
/// </summary>
public sealed class InboxBlob(Pid owner, bool create)
    : BaseBlob<InboxBlobData>(owner, "inbox", create, new(owner.Value))
{
    public override BlobType BlobType => BlobType.Append;

    internal override string Function => "inboxBlob";
}

public sealed class InboxBlobData(long playerId) : BaseBlobData
{
    /// <summary>Base64 of the comma that stands behind each command.</summary>
    const string Separator = "LA==";

    public long Creator { get; } = playerId;
    public List<InboxCommand> InboxCommands { get; } = [];

    public override string ToStringData() => RecordText.Write(new JsonObject
    {
        ["Creator"] = Creator,
        ["Commands"] = string.Join(',', InboxCommands.Select(command => command.ToStringData())),
    });

    /// <summary>
    /// A command that cannot be read is passed over: the owner clears the whole inbox next, and the others would go
    /// with it.
    /// </summary>
    public override void MergeFrom(string text)
    {
        if (text.Length == 0) return;
        InboxCommands.Clear();
        foreach (var piece in text.Split(',')[0].Split(Separator, StringSplitOptions.RemoveEmptyEntries))
        {
            try
            {
                if (ParseStringCommand(RecordText.Decode(piece).TrimEnd(',')) is { } command)
                    InboxCommands.Add(command);
            }
            catch (FormatException e)
            {
                Log<InboxBlob>.Error("Blob Merge Failed From Inbox Blob " + e.Message);
            }
        }
    }

    /// <summary>
    /// None when the sender is no number. A kind that this version does not know becomes one that nobody obeys.
    /// </summary>
    public static InboxCommand? ParseStringCommand(string line)
    {
        if (line.Length == 0) return null;
        var parts = new Dictionary<string, string>();
        foreach (var pair in line.Split(':'))
            if (pair.Split('-') is [var key, var value]) parts[key] = value;
        return long.TryParse(parts.GetValueOrDefault("SourceUserID", "0"), NumberStyles.AllowLeadingSign,
            CultureInfo.InvariantCulture, out var sender)
            ? new()
            {
                CommandType = Enum.TryParse<InboxCommandType>(parts.GetValueOrDefault("CommandType"), out var type)
                    ? type
                    : InboxCommandType.CreateGame,
                UniqueID = parts.GetValueOrDefault("UniqueID", ""),
                SourceUserID = sender,
            }
            : null;
    }
}

public enum InboxCommandType
{
    CreateGame,

    /// <summary>The sender has started a game with the recipient.</summary>
    AddGame,
    UpdateGame,

    /// <summary>The recipient takes over a game that waited, with the sender as opponent.</summary>
    UpdateAndReassignGame,
    DeleteGame,
    EraseGame,
    SuspendGame,
    BlockedBy,
    UnBlockedBy,
}

public sealed class InboxCommand
{
    public InboxCommandType CommandType { get; init; }

    /// <summary>Letters, digits and "_": the game's id without its prefix, or the name of a block.</summary>
    public string UniqueID { get; init; } = "";

    /// <summary>The sender, as the server has found out.</summary>
    public long SourceUserID { get; init; }

    public bool IsOfBlock => CommandType is InboxCommandType.BlockedBy or InboxCommandType.UnBlockedBy;

    public string ToStringData() => $"CommandType-{CommandType}:UniqueID-{UniqueID}:SourceUserID-{SourceUserID}";
}
