namespace Pictaro.Records;

/// <summary>
/// The game's way to its own server functions. They keep the records, change the secure one, and know the other
/// players. Writes to one record go one at a time.
/// </summary>
public sealed partial class LambdaService(ServiceClientBase serviceClient)
{
    internal const string SaveFailure = "Could not save blob: {0} : {1} ";
    const string RecordFunction = "blob";

    /// <summary>
    /// So many records have room in one request and its answer, also when others have begun them with the longest names
    /// and texts that the server allows.
    /// </summary>
    const int MostAtOnce = 100;

    public static LambdaService Instance => Game.Get<LambdaService>();

    /// <summary>The player who is signed in; 0 when nobody is.</summary>
    public static long PlayerId => Game.Has<LambdaService>() ? Instance.Player.Value : 0;

    /// <summary>The last change was refused because the server has no room for it.</summary>
    public bool IsDiskFull { get; private set; }

    Pid Player => serviceClient.Session?.PlayerId ?? default;

    /// <summary>
    /// A record that is missing is created, when it may be. A damaged one counts as an error, and the content here
    /// stays.
    /// </summary>
    public async Task<TBlob> LoadBlob<TBlob>(TBlob blob) where TBlob : BaseBlob
    {
        var version = blob.Cas;
        var answer = await AskForOne(blob, casOnly: false, null);
        // What was saved meanwhile may be missing in it.
        if (blob.Cas != version) return await LoadBlob(blob);
        blob.LastLoad = Read(blob, answer, entry => Fill(blob, entry));
        await CreateMissing(blob);
        return blob;
    }

    /// <summary>
    /// Loads them in as few requests as it takes. When one fails, the text tells why, and its records and those after
    /// them are left untouched.
    /// </summary>
    public async Task<string> LoadBlobs<TBlob>(IReadOnlyCollection<TBlob> blobs) where TBlob : BaseBlob
    {
        foreach (var some in blobs.Chunk(MostAtOnce))
            if (await LoadTogether(some) is { Length: > 0 } failure) return failure;
        return "";
    }

    async Task<string> LoadTogether<TBlob>(TBlob[] blobs) where TBlob : BaseBlob
    {
        var answer = await AskForMany([.. blobs.Select(blob => blob.BlobId)]);
        if (answer.Json?.GetValueOrDefault("data") is not JsonObject)
        {
            var failure = answer.Failure ?? "Could not read data from multi blob get operation.";
            Log<LambdaService>.Error(failure);
            return failure;
        }
        foreach (var blob in blobs) blob.LastLoad = Read(blob, answer, entry => Fill(blob, entry));
        foreach (var blob in blobs) await CreateMissing(blob);
        return "";
    }

    /// <summary>
    /// Reads without filling the record. With the version that the caller has, only a changed one brings its text.
    /// </summary>
    public async Task<BlobDataResult> GetBlob(BaseBlob blob, Cas? ifCasDiffer = null) => Decode(
        await AskForOne(blob, casOnly: false, ifCasDiffer), blob.BlobId,
        entry => new BlobDataResult(StorageAnswer.ReadIfChanged(entry, ifCasDiffer)),
        error => new BlobDataResult(error));

    /// <summary>Only the stored version.</summary>
    public async Task<CasResult> GetBlobCas(BaseBlob blob, Cas? ifCasDiffer = null) => Decode(
        await AskForOne(blob, casOnly: true, ifCasDiffer), blob.BlobId,
        entry => new CasResult(StorageAnswer.ReadCas(entry)), error => new CasResult(error));

    /// <summary>The flag deletes nothing: it only leaves the versions unread.</summary>
    public async Task<MultiResult<BlobDataResult>> GetBlobs(
        IReadOnlyCollection<BlobId> blobIds, bool deleteOnGet = false) =>
        await AskForMany(blobIds) is { Status: 200, Json: { } json }
            ? StorageAnswer.ReadMany(json, blobIds,
                entry => new BlobDataResult(StorageAnswer.ReadBlob(entry, deleteOnGet)),
                error => new BlobDataResult(error))
            : new(new ErrorInfo<StorageError>(StorageError.InternalError, "Error communicating with service."));

    /// <summary>
    /// Content and version are taken when the save's turn comes, so that saves in a row build on each other.
    /// </summary>
    public Task<Outcome> SaveBlob(BaseBlob blob) => TaskUtil.RunExclusively(async () =>
    {
        var text = blob.ToStringData();
        var saved = blob.OnSaving(text);
        var payload = new JsonObject { ["ttl"] = blob.Ttl ?? 0, ["value"] = text };
        if (!blob.IsAppended) payload["cas"] = Version(blob);
        return Read(blob, await AskAsPlayer(WebMethod.Put, blob.Function, Wrap(payload)), entry =>
        {
            // What others have appended before is in that version, but not in this record.
            if (!blob.IsAppended) blob.Cas = StorageAnswer.ReadCas(entry);
            saved?.Invoke();
        }, SaveFailure);
    }, blob.ExclusiveTaskId);

    public Task<Outcome> DeleteBlob(BaseBlob blob) => TaskUtil.RunExclusively(async () =>
    {
        var payload = new JsonObject
        {
            ["ttl"] = blob.Ttl ?? 0,
            ["value"] = RecordText.Encode($"{blob.Owner},{blob.BlobId.BlobName}"),
            ["cas"] = Version(blob),
        };
        return Read(blob, await AskAsPlayer(WebMethod.Delete, blob.Function, Wrap(payload)), _ => { });
    }, blob.ExclusiveTaskId);

    async Task CreateMissing(BaseBlob blob)
    {
        if (blob.DoesNotExist && blob.CreateBlobIfDoesNotExists) blob.LastLoad = await SaveBlob(blob);
    }

    Task<LambdaAnswer> AskForOne(BaseBlob blob, bool casOnly, Cas? ifCasDiffer)
    {
        var options = new List<string>();
        if (casOnly) options.Add("cas-only=1");
        if (ifCasDiffer is { } known) options.Add("if-cas-differ=" + known);
        return AskAsPlayer(WebMethod.Get, blob.ReadPath + (options.Count > 0 ? "?" + string.Join('&', options) : ""));
    }

    Task<LambdaAnswer> AskForMany(IReadOnlyCollection<BlobId> blobIds) =>
        Ask(WebMethod.Post, RecordFunction, "multiGameBlob", Wrap(new()
        {
            ["ids"] = blobIds.Select(blobId => blobId.UserId.ToString()).ToList(),
            ["blob-names"] = blobIds.Select(blobId => blobId.BlobName).ToList(),
        }));

    static TResult Decode<TResult>(
        LambdaAnswer answer, BlobId blobId, Func<JsonObject, TResult> read,
        Func<ErrorInfo<StorageError>, TResult> makeError) =>
        answer.Failure is { } failure
            ? makeError(
                new(answer.Status is 408 or >= 500 ? StorageError.InternalError : StorageError.Unknown, failure))
            : StorageAnswer.Read(answer.Json, blobId, StorageError.Unknown, read, makeError);

    static void Fill(BaseBlob blob, JsonObject entry)
    {
        var cas = StorageAnswer.ReadCas(entry);
        blob.MergeFrom(StorageAnswer.ReadText(entry));
        // Last, so that a record whose text is damaged never gets the version that would let it overwrite the stored
        // one.
        blob.Cas = cas;
    }

    /// <summary>What throws in the reading is an error too.</summary>
    static Outcome Read(BaseBlob blob, LambdaAnswer answer, Action<JsonObject> read, string complaint = "{0}: {1}")
    {
        if (answer.Failure is { } failure)
        {
            Log<LambdaService>.Error("{0}: {1}", failure, blob.BlobId);
            return new(null, answer.Status);
        }
        return StorageAnswer.Read(answer.Json, blob.BlobId, StorageError.Unknown, entry =>
        {
            read(entry);
            return new Outcome();
        }, error =>
        {
            var outcome = new Outcome(error.Error, null);
            if (!outcome.DoesNotExist) Log<LambdaService>.Error(complaint, blob.BlobId, error);
            return outcome;
        });
    }

    /// <summary>Empty text stands for no version: then the save only creates.</summary>
    static string Version(BaseBlob blob) => blob.Cas?.ToString() ?? "";

    static JsonObject Wrap(JsonObject payload) => new() { ["payload"] = payload };

    Task<LambdaAnswer> AskAsPlayer(WebMethod method, string? suffix, JsonObject? body = null) =>
        Ask(method, RecordFunction, suffix, body, new Dictionary<string, string> { ["Player-Id"] = Player.ToString() });

    async Task<LambdaAnswer> Ask(WebMethod method, string function, string? suffix = null, JsonObject? body = null,
        IReadOnlyDictionary<string, string>? headers = null, ServicesSettings? settings = null)
    {
        var path = $"{GameConstants.LambdaEndpoint}:{GameConstants.LambdaAlias}/{function}";
        if (!string.IsNullOrEmpty(suffix)) path += "/" + suffix;
        var response =
            (await serviceClient.RequestString(path, method, body, settings: settings, headers: headers)).Response;
        if (method == WebMethod.Put) IsDiskFull = response?.GetHeader("ERROR-CATEGORY") == "service.diskFull";
        return LambdaAnswer.Read(response);
    }
}
