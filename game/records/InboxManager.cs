namespace Pictaro.Records;

/// <summary>Holds the player's own inbox, in which others leave their commands.</summary>
public sealed class InboxManager
{
    /// <summary>The last one. Without an answer the server may still hold what was carried out here.</summary>
    Task<Outcome> clearing = Task.FromResult(new Outcome());

    public static InboxManager Instance => Game.Get<InboxManager>();

    /// <summary>One record for the whole session; a load fills it anew.</summary>
    public InboxBlob InboxBlob => field ??= new(new Pid(LambdaService.PlayerId), create: true);

    public IReadOnlyList<InboxCommand> Commands => InboxBlob.Data.InboxCommands;

    /// <summary>Fails as long as what was carried out cannot be cleared.</summary>
    public async Task<InboxBlob> LoadBlob()
    {
        var cleared = await FinishClearing();
        if (cleared.MayYetLand)
        {
            InboxBlob.LastLoad = cleared;
            return InboxBlob;
        }
        // An empty inbox has no text, and would leave those that another copy of the game has carried out.
        InboxBlob.Data.InboxCommands.Clear();
        return await BlobManager.LoadInboxBlob(InboxBlob);
    }

    public void AddCommand(InboxCommand command) => InboxBlob.Data.InboxCommands.Add(command);

    /// <summary>Adds the commands here to those on the server.</summary>
    public Task<Outcome> SaveBlob() => BlobManager.SaveInboxBlob(InboxBlob);

    /// <summary>Takes what was last loaded off the server.</summary>
    public Task<Outcome> DeleteBlob() => BlobManager.DeleteInboxBlob(InboxBlob);

    /// <summary>
    /// Once the commands are carried out. Those on the server go as well. Nobody waits for that but the next look into
    /// the inbox. What has come in since the load stays.
    /// </summary>
    /// <param name="applied">
    /// False when something is not stored. A block is stored only when the lists of blocks have come.
    /// </param>
    public Task<InboxBlob> ClearBlob(Task<bool>? applied = null)
    {
        if (Commands.Count > 0) clearing = Clear();
        return Task.FromResult(InboxBlob);

        async Task<Outcome> Clear()
        {
            if (applied != null && !await applied) return new();
            InboxBlob.Data.InboxCommands.Clear();
            return await DeleteBlob();
        }
    }

    /// <summary>
    /// What was carried out must not be read again: a game that has been ended since would come back.
    /// </summary>
    public async Task<Outcome> FinishClearing()
    {
        if ((await clearing).MayYetLand) clearing = DeleteBlob();
        return await clearing;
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
