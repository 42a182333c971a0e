namespace Pictaro.Records;

/// <summary>
/// Loads, saves and deletes every record of the game. The block lists lie in the general storage, all others behind the
/// game's own server functions. How it went stands on the record that comes back.
/// </summary>
public sealed partial class BlobManager(StorageService storage, LambdaService lambda)
{
    public static BlobManager Instance => Game.Get<BlobManager>();

    public static Task<PlayerBlob> LoadPlayerBlob(Pid pid, bool create) =>
        Instance.LoadBlob(new PlayerBlob(pid, create));
    public static Task<SecurePlayerBlob> LoadSecurePlayerBlob(Pid pid) => Instance.LoadBlob(new SecurePlayerBlob(pid));
    public static Task<GameListBlob> LoadGameListBlob(GameListBlob gameList) => Instance.LoadBlob(gameList);
    public static Task<InboxBlob> LoadInboxBlob(InboxBlob inbox) => Instance.LoadBlob(inbox);
    public static Task<EventsBlob> LoadEventListBlob(Pid pid, bool create) =>
        Instance.LoadBlob(new EventsBlob(pid, create));
    public static Task<GameBlob> LoadGameBlob(Pid creator, string gameId, bool create) =>
        Instance.LoadBlob(new GameBlob(creator, gameId, create));
    public static Task<DrawingBlob> LoadDrawingBlob(Pid pid, string drawingKey, bool create) =>
        Instance.LoadBlob(new DrawingBlob(pid, drawingKey, create));
    public static Task<GuessBlob> LoadGuessingBlob(Pid pid, string guessTrackKey, bool create) =>
        Instance.LoadBlob(new GuessBlob(pid, guessTrackKey, create));

    /// <summary>In one request. The text is empty unless the request itself has failed.</summary>
    public static Task<string> LoadGameBlobs(IReadOnlyCollection<GameBlob> games) =>
        LambdaService.Instance.LoadBlobs(games);

    public static Task<PlayerBlob> SavePlayerBlob(PlayerBlob player) => Instance.SaveBlob(player);
    public static Task<EventsBlob> SaveEventsBlob(EventsBlob events) => Instance.SaveBlob(events);
    public static Task<GameListBlob> SaveGameListBlob(GameListBlob gameList) => Instance.SaveBlob(gameList);
    public static Task<GameBlob> SaveGameBlob(GameBlob game) => Instance.SaveBlob(game);
    public static Task<DrawingBlob> SaveDrawingBlob(DrawingBlob drawing) => Instance.SaveBlob(drawing);
    public static Task<GuessBlob> SaveGuessingBlob(GuessBlob guess) => Instance.SaveBlob(guess);

    /// <summary>Adds the commands of this record to its owner's inbox.</summary>
    public static Task<InboxBlob> SaveInboxBlob(InboxBlob inbox) => Instance.SaveBlob(inbox);

    public static Task<InboxBlob> DeleteInboxBlob(InboxBlob inbox) => Instance.DeleteBlob(inbox);
    public static Task DeleteGameBlob(long creator, string gameId) =>
        Delete(creator, gameId, owner => new GameBlob(owner, gameId, create: false));
    public static Task DeleteDrawingBlob(long creator, string key) =>
        Delete(creator, key, owner => new DrawingBlob(owner, key, create: false));
    public static Task DeleteGuessBlob(long creator, string key) =>
        Delete(creator, key, owner => new GuessBlob(owner, key, create: false));

    public async Task<TBlob> LoadBlob<TBlob>(TBlob blob) where TBlob : BaseBlob
    {
        if (blob.Function != null) return await lambda.LoadBlob(blob);
        var result = await storage.GetBlob(blob.BlobId, blob.BlobType);
        blob.ClearErrors();
        if (result.IsSuccessful) Merge(blob, result.Blob);
        else blob.StorageError = result.ErrorInfo!.Error;
        return blob.DoesNotExist && blob.CreateBlobIfDoesNotExists ? await SaveBlob(blob) : blob;
    }

    /// <summary>
    /// In one request to the storage. Unless that says a record is missing, what is not read stays untouched.
    /// </summary>
    public async Task LoadBlobs<TBlob>(IReadOnlyCollection<TBlob> blobs) where TBlob : BaseBlob
    {
        var result = await storage.GetBlobs([.. blobs.Select(blob => blob.BlobId)], isAppend: false);
        if (!result.IsSuccessful) return;
        var missing = new List<TBlob>();
        foreach (var blob in blobs)
        {
            var read = result.Blobs[blob.BlobId];
            if (read.IsSuccessful)
            {
                blob.ClearErrors();
                Merge(blob, read.Blob);
            }
            else if (read.ErrorValue == StorageError.DoesNotExist)
            {
                blob.StorageError = StorageError.DoesNotExist;
                if (blob.CreateBlobIfDoesNotExists) missing.Add(blob);
            }
        }
        await SaveBlobs(missing);
    }

    public Task<TBlob> SaveBlob<TBlob>(TBlob blob) where TBlob : BaseBlob
    {
        if (blob.Function != null) return lambda.SaveBlob(blob);
        return blob.IsAppended ? AppendBlob(blob) : TaskUtil.RunExclusively(async () =>
        {
            var isPrivate = blob.BlobType == BlobType.Private;
            var result = await storage.SaveBlob(blob.BlobId, blob.ToStringData(), blob.Cas, isPrivate, blob.Ttl);
            blob.ClearErrors();
            if (result.IsSuccessful) blob.Cas = result.Cas;
            else Fail(blob, result.ErrorInfo!);
            return blob;
        }, blob.ExclusiveTaskId);
    }

    /// <summary>One after the other.</summary>
    public async Task SaveBlobs<TBlob>(IEnumerable<TBlob> blobs) where TBlob : BaseBlob
    {
        foreach (var blob in blobs) await SaveBlob(blob);
    }

    public async Task<TBlob> AppendBlob<TBlob>(TBlob blob) where TBlob : BaseBlob =>
        Note(blob, await storage.AppendToBlob(blob.BlobId, blob.ToStringData(), blob.Ttl),
            "Could not save user blob: {0}");

    public async Task<TBlob> DeleteBlob<TBlob>(TBlob blob) where TBlob : BaseBlob => blob.Function != null
        ? await lambda.DeleteBlob(blob)
        : Note(blob, await storage.DeleteBlob(blob.BlobId, blob.BlobType, blob.Cas), "Could not delete user blob: {0}");

    /// <summary>Nobody's record, or one without a name, cannot be there.</summary>
    static Task Delete(long creator, string? name, Func<Pid, BaseBlob> record) =>
        creator == 0 || string.IsNullOrEmpty(name) ? Task.CompletedTask : Instance.DeleteBlob(record(new(creator)));

    static TBlob Note<TBlob>(TBlob blob, Result<StorageError> result, string failure) where TBlob : BaseBlob
    {
        blob.ClearErrors();
        if (result.IsSuccessful) return blob;
        blob.StorageError = result.ErrorValue;
        Log<BlobManager>.Error(failure, result.ErrorInfo);
        return blob;
    }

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
        Log<BlobManager>.Error(LambdaService.SaveFailure, blob.BlobId, error);
    }
}
