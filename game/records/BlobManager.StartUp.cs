namespace Pictaro.Records;

public sealed partial class BlobManager
{
    /// <summary>
    /// Loads all that the home screen needs, in two waves: the games follow from the list, and the list from what
    /// others have left in the inbox. Fails when any of it is refused, damaged or unanswered, before anything is saved;
    /// then the whole start begins anew.
    /// </summary>
    public static async Task InitAllBlobs()
    {
        var (player, list, inbox, friends) =
            (PlayerManager.Instance, GameListManager.Instance, InboxManager.Instance, FriendManager.Instance);
        _ = friends.LoadBlockLists();
        await TaskUtil.WhenAll(
            Check(player.LoadPlayerBlob()),
            Check(player.LoadSecurePlayerBlob()),
            Check(player.LoadEventListBlob()),
            Check(list.LoadBlob()),
            Check(inbox.LoadBlob()),
            LoadExperiments());
        var applied = GameManager.Instance.ApplyInboxCommands();
        await TaskUtil.WhenAll(
            LoadGames(), LoadPlayers(), inbox.Commands.Count > 0 ? SaveList() : Task.CompletedTask);
        await inbox.ClearBlob(applied);
    }

    static async Task Check<T>(Task<T> work) where T : BaseBlob
    {
        var blob = await work;
        Check(blob, blob.LastLoad);
    }

    static async Task SaveList() =>
        Check(GameListManager.Instance.GameListBlob, await GameListManager.Instance.SaveBlob());

    static void Check(BaseBlob blob, Outcome outcome)
    {
        if (!outcome.HasError) return;
        object? error = outcome.StorageError;
        throw Failure(error ?? outcome.StorageResponseErrorCode, $"for blob ID : {blob.BlobId}");
    }

    static InvalidOperationException Failure(object? error, string step) =>
        new($"Response storage error : {error} {step}");

    static async Task LoadExperiments()
    {
        var result = await OvraManager.Instance.LoadExperimentVariantsAsync();
        if (!result.IsSuccessful) throw Failure(result.ErrorInfo, "OVRAExperimentsLoaded");
    }

    /// <summary>A game that is damaged or gone does not keep the player from the others.</summary>
    static async Task LoadGames()
    {
        var failure = await GameManager.Instance.LoadAllGameBlobs();
        if (failure != "") throw Failure(failure, "LoadAllGameBlobs");
        await GameManager.Instance.ForgetExpiredGames();
    }

    /// <summary>A new player has no document of his own yet.</summary>
    static async Task LoadPlayers()
    {
        var finder = FinderManager.Instance;
        var own = finder.LoadPlayerDocument(LambdaService.PlayerId, getUpdatedDoc: true);
        var opponents = await finder.LoadOpponentDocuments();
        await own;
        if (!opponents.IsSuccessful) throw Failure(opponents.ErrorValue, "LoadOpponentDocuments");
    }
}
