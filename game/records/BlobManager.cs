namespace Pictaro.Records;

/// <summary>
/// Loads, saves and deletes every record of the game. The block lists lie in the general storage, all others behind the game's own
/// server functions. How it went stands on the record that comes back.
/// </summary>
public sealed partial class BlobManager(StorageService storage, LambdaService lambda)
{
    public static BlobManager Instance => Game.Get<BlobManager>();

    public static Task<PlayerBlob> LoadPlayerBlob(Pid pid, bool create) => Instance.LoadBlob(new PlayerBlob(pid, create));
    public static Task<SecurePlayerBlob> LoadSecurePlayerBlob(Pid pid) => Instance.LoadBlob(new SecurePlayerBlob(pid));
    public static Task<GameListBlob> LoadGameListBlob(GameListBlob gameList) => Instance.LoadBlob(gameList);
    public static Task<InboxBlob> LoadInboxBlob(InboxBlob inbox) => Instance.LoadBlob(inbox);
    public static Task<EventsBlob> LoadEventListBlob(Pid pid, bool create) => Instance.LoadBlob(new EventsBlob(pid, create));
    public static Task<GameBlob> LoadGameBlob(Pid creator, string gameId, bool create) => Instance.LoadBlob(new GameBlob(creator, gameId, create));
    public static Task<DrawingBlob> LoadDrawingBlob(Pid pid, string drawingKey, bool create) => Instance.LoadBlob(new DrawingBlob(pid, drawingKey, create));
    public static Task<GuessBlob> LoadGuessingBlob(Pid pid, string guessTrackKey, bool create) => Instance.LoadBlob(new GuessBlob(pid, guessTrackKey, create));

    /// <summary>In one request. The text is empty unless the request itself has failed.</summary>
    public static Task<string> LoadGameBlobs(IReadOnlyCollection<GameBlob> games) => Instance.LoadBlobs(games);

    public static Task<PlayerBlob> SavePlayerBlob(PlayerBlob player) => Instance.SaveBlob(player);
    public static Task<EventsBlob> SaveEventsBlob(EventsBlob events) => Instance.SaveBlob(events);
    public static Task<GameListBlob> SaveGameListBlob(GameListBlob gameList) => Instance.SaveBlob(gameList);
    public static Task<GameBlob> SaveGameBlob(GameBlob game) => Instance.SaveBlob(game);
    public static Task<DrawingBlob> SaveDrawingBlob(DrawingBlob drawing) => Instance.SaveBlob(drawing);
    public static Task<GuessBlob> SaveGuessingBlob(GuessBlob guess) => Instance.SaveBlob(guess);

    /// <summary>Adds the commands of this record to its owner's inbox.</summary>
    public static Task<InboxBlob> SaveInboxBlob(InboxBlob inbox) => Instance.SaveBlob(inbox);

    public static Task<InboxBlob> DeleteInboxBlob(InboxBlob inbox) => Instance.DeleteBlob(inbox);
    public static Task DeleteGameBlob(long creator, string gameId) => Instance.DeleteBlob(new GameBlob(new(creator), gameId, create: false));
    public static Task DeleteDrawingBlob(long creator, string key) => Instance.DeleteBlob(new DrawingBlob(new(creator), key, create: false));
    public static Task DeleteGuessBlob(long creator, string key) => Instance.DeleteBlob(new GuessBlob(new(creator), key, create: false));

    public async Task<TBlob> LoadBlob<TBlob>(TBlob blob) where TBlob : BaseBlob
    {
        if (blob.Function != null) return await lambda.LoadBlob(blob);
        var result = await storage.GetBlob(blob.BlobId, BlobType.Private);
        blob.ClearErrors();
        if (result.IsSuccessful) Merge(blob, result.Blob);
        else blob.StorageError = result.ErrorInfo!.Error;
        return blob.DoesNotExist && blob.CreateBlobIfDoesNotExists ? await SaveBlob(blob) : blob;
    }

    public Task<string> LoadBlobs<TBlob>(IReadOnlyCollection<TBlob> blobs) where TBlob : BaseBlob => lambda.LoadBlobs(blobs);

    public Task<TBlob> SaveBlob<TBlob>(TBlob blob) where TBlob : BaseBlob =>
        blob.Function != null ? lambda.SaveBlob(blob) : TaskUtil.RunExclusively(async () =>
        {
            var result = await storage.SaveBlob(blob.BlobId, blob.ToStringData(), blob.Cas, isPrivate: true, blob.Ttl);
            blob.ClearErrors();
            if (result.IsSuccessful) blob.Cas = result.Cas;
            else Fail(blob, result.ErrorInfo!);
            return blob;
        }, blob.ExclusiveTaskId);

    public Task<TBlob> DeleteBlob<TBlob>(TBlob blob) where TBlob : BaseBlob => lambda.DeleteBlob(blob);

    static void Merge(BaseBlob blob, BlobData stored)
    {
        try
        {
            blob.MergeFrom(stored.Blob);
            blob.Cas = stored.Cas;
        }
        catch (Exception e)
        {
            Fail(blob, new(StorageError.InternalError, "The stored record is damaged.", exception: e));
        }
    }

    static void Fail(BaseBlob blob, ErrorInfo<StorageError> error)
    {
        blob.StorageError = error.Error;
        Log<BlobManager>.Error("Could not save blob: {0} : {1} ", blob.BlobId, error);
    }
}
