/*
 * Every call here comes down to one choice: a record with a Function goes to the lambda service,
 * one without goes to the storage service. The static methods are shorthands that build or take a
 * record and hand it to the instance from Game. A load fills the record it was given and leaves
 * its result in LastLoad, while saves and deletions hand back an Outcome. The version in Cas ties
 * these together: a load from the storage sets it, and each later save sends it and replaces it.
 */
namespace Pictaro.Records;

/// <summary>
/// Loads, saves and deletes every record of the game. The block lists lie in the general storage, all others behind the
/// game's own server functions. How a load went stands on the record that comes back.
/// </summary>
public sealed partial class BlobManager(StorageService storage, LambdaService lambda)
{
    public static BlobManager Instance => Game.Get<BlobManager>();

    /// <summary>
    /// Builds a new record for each call, so objects from earlier loads are not updated. The loads
    /// that take a record, such as LoadGameListBlob, fill that very object instead.
    /// </summary>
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

    /// <summary>The text is empty unless a request has failed.</summary>
    public static Task<string> LoadGameBlobs(IReadOnlyCollection<GameBlob> games) =>
        LambdaService.Instance.LoadBlobs(games);

    public static Task<Outcome> SavePlayerBlob(PlayerBlob player) => Instance.SaveBlob(player);
    public static Task<Outcome> SaveEventsBlob(EventsBlob events) => Instance.SaveBlob(events);
    public static Task<Outcome> SaveGameListBlob(GameListBlob gameList) => Instance.SaveBlob(gameList);
    public static Task<Outcome> SaveGameBlob(GameBlob game) => Instance.SaveBlob(game);
    public static Task<Outcome> SaveDrawingBlob(DrawingBlob drawing) => Instance.SaveBlob(drawing);
    public static Task<Outcome> SaveGuessingBlob(GuessBlob guess) => Instance.SaveBlob(guess);

    /// <summary>Adds the commands of this record to its owner's inbox.</summary>
    public static Task<Outcome> SaveInboxBlob(InboxBlob inbox) => Instance.SaveBlob(inbox);

    /// <summary>
    /// Deletes with the caller's own record and the Cas it carries; the three deletions below build
    /// a fresh record, which has none.
    /// </summary>
    public static Task<Outcome> DeleteInboxBlob(InboxBlob inbox) => Instance.DeleteBlob(inbox);
    public static Task<Outcome> DeleteGameBlob(long creator, string gameId) =>
        Delete(creator, gameId, owner => new GameBlob(owner, gameId, create: false));
    public static Task<Outcome> DeleteDrawingBlob(long creator, string key) =>
        Delete(creator, key, owner => new DrawingBlob(owner, key, create: false));
    public static Task<Outcome> DeleteGuessBlob(long creator, string key) =>
        Delete(creator, key, owner => new GuessBlob(owner, key, create: false));

    public async Task<TBlob> LoadBlob<TBlob>(TBlob blob) where TBlob : BaseBlob
    {
        if (blob.Function != null) return await lambda.LoadBlob(blob);
        var result = await storage.GetBlob(blob.BlobId, blob.BlobType);
        blob.LastLoad = result.IsSuccessful ? Merge(blob, result.Blob) : new(result.ErrorInfo!.Error, null);
        // LastLoad now tells how the save went, so a record that was just created shows no error,
        // and DoesNotExist is no longer set.
        if (blob.DoesNotExist && blob.CreateBlobIfDoesNotExists) blob.LastLoad = await SaveBlob(blob);
        return blob;
    }

    /// <summary>
    /// In one request to the storage. Unless that says a record is missing, what is not read stays untouched.
    /// </summary>
    public async Task LoadBlobs<TBlob>(IReadOnlyCollection<TBlob> blobs) where TBlob : BaseBlob
    {
        // The answer is looked up by BlobId, so the order of the records does not matter.
        var result = await storage.GetBlobs([.. blobs.Select(blob => blob.BlobId)], isAppend: false);
        if (!result.IsSuccessful) return;
        var missing = new List<TBlob>();
        foreach (var blob in blobs)
        {
            var read = result.Blobs[blob.BlobId];
            if (read.IsSuccessful) blob.LastLoad = Merge(blob, read.Blob);
            if (read.ErrorValue != StorageError.DoesNotExist) continue;
            blob.LastLoad = new(StorageError.DoesNotExist, null);
            if (blob.CreateBlobIfDoesNotExists) missing.Add(blob);
        }
        // Only after all answers are merged, and one at a time. Each save's outcome replaces the
        // DoesNotExist set above.
        foreach (var blob in missing) blob.LastLoad = await SaveBlob(blob);
    }

    public Task<Outcome> SaveBlob(BaseBlob blob)
    {
        if (blob.Function != null) return lambda.SaveBlob(blob);
        // Text and Cas are read inside the exclusive task, not before it. If two saves of a record
        // start at version A, the first stores and sets Cas to B, and the second then sends B;
        // read too early, it would still send A. Appending needs no version and does not queue
        // here.
        return blob.IsAppended ? AppendBlob(blob) : TaskUtil.RunExclusively(async () =>
        {
            var isPrivate = blob.BlobType == BlobType.Private;
            var result = await storage.SaveBlob(blob.BlobId, blob.ToStringData(), blob.Cas, isPrivate, blob.Ttl);
            if (!result.IsSuccessful) return Fail(blob, result.ErrorInfo!);
            blob.Cas = result.Cas;
            return new();
        }, blob.ExclusiveTaskId);
    }

    /// <summary>One after the other.</summary>
    public async Task<List<Outcome>> SaveBlobs(IEnumerable<BaseBlob> blobs)
    {
        // Outcomes stand in the order of the records, and a failed save does not stop those after
        // it.
        var outcomes = new List<Outcome>();
        foreach (var blob in blobs) outcomes.Add(await SaveBlob(blob));
        return outcomes;
    }

    /// <summary>
    /// Sends no Cas and leaves the record's own as it was.
    /// </summary>
    public async Task<Outcome> AppendBlob(BaseBlob blob) => Read(
        await storage.AppendToBlob(blob.BlobId, blob.ToStringData(), blob.Ttl), "Could not save user blob: {0}");

    public async Task<Outcome> DeleteBlob(BaseBlob blob) => blob.Function != null
        ? await lambda.DeleteBlob(blob)
        : Read(await storage.DeleteBlob(blob.BlobId, blob.BlobType, blob.Cas), "Could not delete user blob: {0}");

    /// <summary>Nobody's record, or one without a name, cannot be there.</summary>
    static Task<Outcome> Delete(long creator, string? name, Func<Pid, BaseBlob> record) =>
        creator == 0 || string.IsNullOrEmpty(name)
            ? Task.FromResult(new Outcome())
            : Instance.DeleteBlob(record(new(creator)));

    static Outcome Read(Result<StorageError> result, string failure)
    {
        if (result.IsSuccessful) return new();
        Log<BlobManager>.Error(failure, result.ErrorInfo);
        return new(result.ErrorValue, null);
    }

    static Outcome Merge(BaseBlob blob, BlobData stored)
    {
        try
        {
            blob.MergeFrom(stored.Blob);
            // Only after MergeFrom has succeeded: a record that could not take over the text must
            // not claim to know its version. Damage is reported as InternalError, not
            // DoesNotExist, so LoadBlob does not go on to create a record in its place.
            blob.Cas = stored.Cas;
            return new();
        }
        catch (Exception e)
        {
            return Fail(blob, new(StorageError.InternalError, "The stored record is damaged.", exception: e));
        }
    }

    /// <summary>
    /// Uses the record only to name it in the log; setting LastLoad is left to the caller, since a
    /// failed save must not change it.
    /// </summary>
    static Outcome Fail(BaseBlob blob, ErrorInfo<StorageError> error)
    {
        Log<BlobManager>.Error(LambdaService.SaveFailure, blob.BlobId, error);
        return new(error.Error, null);
    }
}
