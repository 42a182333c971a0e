namespace Pictaro.Records;

/// <summary>Holds the player's own inbox, in which others leave their commands.</summary>
public sealed class InboxManager
{
    public static InboxManager Instance => Game.Get<InboxManager>();

    /// <summary>One record for the whole session; a load fills it anew.</summary>
    public InboxBlob InboxBlob => field ??= new(new Pid(LambdaService.PlayerId), create: true);

    public IReadOnlyList<InboxCommand> Commands => InboxBlob.Data.InboxCommands;

    public Task<InboxBlob> LoadBlob() => BlobManager.LoadInboxBlob(InboxBlob);

    public void AddCommand(InboxCommand command) => InboxBlob.Data.InboxCommands.Add(command);

    /// <summary>Adds the commands here to those on the server.</summary>
    public Task<Outcome> SaveBlob() => BlobManager.SaveInboxBlob(InboxBlob);

    /// <summary>Takes what was last loaded off the server.</summary>
    public Task<Outcome> DeleteBlob() => BlobManager.DeleteInboxBlob(InboxBlob);

    /// <summary>
    /// Once the commands are carried out. Those on the server go as well, without anybody waiting: what stays there is
    /// carried out again next time, which does no harm. What has come in since the load stays in any case.
    /// </summary>
    public Task<InboxBlob> ClearBlob()
    {
        if (Commands.Count > 0)
        {
            InboxBlob.Data.InboxCommands.Clear();
            DeleteBlob().LogIfAnyErrors(Log<InboxManager>.Instance, "DeleteInboxBlob");
        }
        return Task.FromResult(InboxBlob);
    }

    /// <summary>Leaves a command in another player's inbox.</summary>
    public static Task<Outcome> Send(long playerId, InboxCommandType type, string uniqueId)
    {
        var inbox = new InboxBlob(new(playerId), create: false);
        inbox.Data.InboxCommands.Add(
            new() { CommandType = type, UniqueID = uniqueId, SourceUserID = LambdaService.PlayerId });
        return BlobManager.SaveInboxBlob(inbox);
    }
}
