namespace Corvane.Services;

/// <summary>
/// The records that the back end keeps for players. A write that names a version only succeeds when that is still the
/// current one; a time to live of 0 or none keeps a record for ever.
/// </summary>
public sealed class StorageService(ServiceClientBase serviceClient)
{
    /// <summary>The version that a read named is still the current one.</summary>
    const string NotModified = "1.1";

    public Task<CasResult> CreateBlob(BlobId blobId, BlobType type, string blobData, long? ttl = null) =>
        Ask(WebMethod.Post, Path(blobId, type), new() { ["ttl"] = ttl ?? 0, ["value"] = blobData },
            blobId, StorageError.AlreadyExists, entry => new CasResult(StorageAnswer.ReadCas(entry)), error => new CasResult(error));

    /// <summary>With the version that the caller has, only a changed record brings its text.</summary>
    public Task<BlobDataResult> GetBlob(BlobId blobId, BlobType type, Cas? ifCasDiffer = null) =>
        Ask(WebMethod.Get, Path(blobId, type) + (ifCasDiffer is { } known ? "?if-cas-differ=" + known : ""), null,
            blobId, StorageError.Unknown,
            entry => new BlobDataResult(ifCasDiffer is { } current && entry.GetString("status_code", "") == NotModified
                ? new("", current, false)
                : StorageAnswer.ReadBlob(entry)),
            error => new BlobDataResult(error));

    public Task<CasResult> GetBlobCas(BlobId blobId, BlobType type) =>
        Ask(WebMethod.Get, Path(blobId, type) + "?cas-only=1", null,
            blobId, StorageError.Unknown, entry => new CasResult(StorageAnswer.ReadCas(entry)), error => new CasResult(error));

    /// <summary>Without a version it only creates.</summary>
    public Task<CasResult> SaveBlob(BlobId blobId, string blobData, Cas? cas, bool isPrivate, long? ttl = null, bool createOnNull = true) =>
        Ask(WebMethod.Put, Path(blobId, isPrivate ? BlobType.Private : BlobType.Regular),
            new() { ["create-on-null"] = Text(createOnNull), ["ttl"] = ttl ?? 0, ["value"] = blobData, ["cas"] = cas?.ToString() ?? "" },
            blobId, StorageError.Unknown, entry => new CasResult(StorageAnswer.ReadCas(entry)), error => new CasResult(error));

    public Task<Result<StorageError>> DeleteBlob(BlobId blobId, BlobType type, Cas? cas = null) =>
        Ask(WebMethod.Delete, Path(blobId, type) + (cas is { } known ? "?cas=" + known : ""), null,
            blobId, StorageError.DoesNotExist, _ => Result<StorageError>.Success(), Result<StorageError>.Error);

    public Task<AppendResult> AppendToBlob(BlobId blobId, string blobData, long? ttl = null) =>
        Ask(WebMethod.Put, Path(blobId, BlobType.Append), new() { ["ttl"] = ttl ?? 0, ["value"] = blobData },
            blobId, StorageError.Unknown, entry => new AppendResult(entry.GetLongOrThrow("appendBlobSize")), error => new AppendResult(error));

    public Task<Result<StorageError>> CreateIncrementBlob(BlobId blobId, int value, long? ttl = null) => value < 0
        ? Task.FromResult(Result<StorageError>.Error(StorageError.NegativeInitialValue))
        : Ask(WebMethod.Post, Path(blobId, BlobType.Increment), new() { ["ttl"] = ttl ?? 0, ["value"] = value },
            blobId, StorageError.AlreadyExists, _ => Result<StorageError>.Success(), Result<StorageError>.Error);

    public Task<IncrementResult> IncrementBlob(BlobId blobId, int value, bool returnNewValue, long? ttl = null, bool createOnNull = true) =>
        Ask(WebMethod.Put, Path(blobId, BlobType.Increment),
            new() { ["create-on-null"] = Text(createOnNull), ["ttl"] = ttl ?? 0, ["return-blob"] = Text(returnNewValue), ["value"] = value },
            blobId, StorageError.Unknown, entry => new IncrementResult(entry.GetDictionaryOrDefault("data").GetNullableLong("blob", null)), error => new IncrementResult(error));

    public Task<MultiResult<BlobDataResult>> GetBlobs(IReadOnlyCollection<BlobId> blobIds, bool isAppend) =>
        AskMany(blobIds, (isAppend ? "appendBlobs" : "blobs") + "/users/get", IdsAndNames(blobIds),
            entry => new BlobDataResult(StorageAnswer.ReadBlob(entry)), error => new BlobDataResult(error));

    public Task<MultiResult<CasResult>> GetBlobsCas(IReadOnlyCollection<BlobId> blobIds, bool isAppend) =>
        AskMany(blobIds, (isAppend ? "appendBlobs" : "blobs") + "/users/get?cas-only=1", IdsAndNames(blobIds),
            entry => new CasResult(StorageAnswer.ReadCas(entry)), error => new CasResult(error));

    /// <summary>The records of one name. Those that are deleted with the read come without a version.</summary>
    public Task<MultiResult<BlobDataResult>> GetBlobs(Pid[] pids, string blobName, bool isAppend, bool deleteOnGet = false) =>
        AskMany(OfOneName(pids, blobName), $"{(isAppend ? "appendBlob" : "blob")}/{Escape(blobName)}/users/get{(deleteOnGet ? "?delete-on-get=true" : "")}", Ids(pids),
            entry => new BlobDataResult(deleteOnGet ? new(StorageAnswer.ReadText(entry), default, true) : StorageAnswer.ReadBlob(entry)),
            error => new BlobDataResult(error));

    public Task<MultiResult<CasResult>> GetBlobsCas(Pid[] pids, string blobName, bool isAppend) =>
        AskMany(OfOneName(pids, blobName), $"{(isAppend ? "appendBlob" : "blob")}/{Escape(blobName)}/users/get?cas-only=1", Ids(pids),
            entry => new CasResult(StorageAnswer.ReadCas(entry)), error => new CasResult(error));

    /// <summary>Appends all texts for every player.</summary>
    public Task<MultiResult<AppendResult>> AppendToBlobs(string blobName, Pid[] pids, IEnumerable<string> blobData, bool deleteOnGet = false) =>
        AskMany(OfOneName(pids, blobName), $"appendBlob/{Escape(blobName)}/users/put?delete-on-get={Text(deleteOnGet)}",
            new() { ["values"] = blobData.ToList<object?>(), ["ids"] = Texts(pids) },
            entry => new AppendResult(entry.GetLongOrThrow("appendBlobSize")), error => new AppendResult(error));

    /// <summary>Without values every counter grows by 1.</summary>
    public Task<MultiResult<IncrementResult>> IncrementBlobs(Pid[] pids, string blobName, int[]? values = null)
    {
        const string TooMany = "increments parameter cannot be longer than pids parameter";
        values ??= [1];
        if (!Preconditions.True(pids.Length >= values.Length, TooMany))
            return Task.FromResult(new MultiResult<IncrementResult>(new ErrorInfo<StorageError>(StorageError.InternalError, TooMany)));
        return AskCounters(OfOneName(pids, blobName), $"incBlob/{Escape(blobName)}/users/put",
            new() { ["ids"] = Texts(pids), ["values"] = values.Cast<object?>().ToList(), ["return-blob"] = "true" });
    }

    public Task<MultiResult<IncrementResult>> GetIncrementBlobs(Pid[] pids, string blobName) =>
        AskCounters(OfOneName(pids, blobName), $"incBlob/{Escape(blobName)}/users/get", Ids(pids));

    public Task<MultiResult<IncrementResult>> GetIncrementBlobs(IReadOnlyCollection<BlobId> blobIds) =>
        AskCounters(blobIds, "incBlobs/users/get", IdsAndNames(blobIds));

    Task<MultiResult<IncrementResult>> AskCounters(IReadOnlyCollection<BlobId> blobIds, string path, JsonObject payload) =>
        AskMany(blobIds, path + "?delete-on-get=false&cas-only=false", payload,
            entry => new IncrementResult(entry.GetDictionaryOrThrow("data").GetNullableLong("blob", null)), error => new IncrementResult(error));

    /// <summary>A refused request may still carry the entry that says why.</summary>
    Task<TResult> Ask<TResult>(
        WebMethod method, string path, JsonObject? payload, BlobId blobId, StorageError defaultError,
        Func<JsonObject, TResult> readSuccess, Func<ErrorInfo<StorageError>, TResult> makeError) =>
        serviceClient.RequestJson(path, method, Wrap(payload)).CallbackOrForwardErrors(ended =>
        {
            var result = ended.Result;
            var answer = result.IsSuccessful ? result.ResponseValue : Json.Deserialize(result.Response?.Text) as JsonObject;
            return answer is null
                ? makeError(new(StorageError.InternalError, "Response data was not JSON.", result.ErrorInfo))
                : StorageAnswer.Read(answer, blobId, defaultError, readSuccess, makeError);
        });

    Task<MultiResult<TResult>> AskMany<TResult>(
        IReadOnlyCollection<BlobId> blobIds, string path, JsonObject payload,
        Func<JsonObject, TResult> readSuccess, Func<ErrorInfo<StorageError>, TResult> makeError) =>
        serviceClient.RequestJson($"storage/v1/app/{serviceClient.Settings.CorvaneAppId}/{path}", WebMethod.Post, Wrap(payload)).CallbackOrForwardErrors(ended =>
        {
            if (!ended.Result.IsSuccessful)
                return new MultiResult<TResult>(new ErrorInfo<StorageError>(StorageError.InternalError, "Error communicating with service.", ended.Result.ErrorInfo));
            try
            {
                var blobs = new Dictionary<BlobId, TResult>();
                foreach (var blobId in blobIds)
                {
                    var entry = StorageAnswer.FindEntry(ended.Result.ResponseValue, blobId);
                    blobs[blobId] = StorageAnswer.GetStorageError(entry) is { } error ? makeError(new(error)) : readSuccess(entry);
                }
                return new MultiResult<TResult>(blobs);
            }
            catch (Exception e)
            {
                return new MultiResult<TResult>(new ErrorInfo<StorageError>(StorageError.InternalError, "Could not read data from multi blob get operation.", exception: e));
            }
        });

    string Path(BlobId blobId, BlobType type) =>
        $"storage/v1/app/{serviceClient.Settings.CorvaneAppId}/{Segment(type)}/{Escape(blobId.BlobName)}/user/{blobId.UserId}";

    static string Segment(BlobType type) => type switch
    {
        BlobType.Append => "appendBlob",
        BlobType.Private => "privateBlob",
        BlobType.Increment => "incBlob",
        BlobType.PrivateIncrement => "privateIncBlob",
        _ => "blob",
    };

    static string Escape(string name) => Uri.EscapeDataString(name);

    static BlobId[] OfOneName(Pid[] pids, string blobName) => [.. pids.Select(pid => new BlobId(pid, blobName))];

    static List<object?> Texts(IEnumerable<Pid> pids) => [.. pids.Select(pid => pid.ToString())];

    static JsonObject Ids(Pid[] pids) => new() { ["ids"] = Texts(pids) };

    static JsonObject IdsAndNames(IReadOnlyCollection<BlobId> blobIds) => new()
    {
        ["ids"] = Texts(blobIds.Select(blobId => blobId.UserId)),
        ["blob-names"] = blobIds.Select(blobId => blobId.BlobName).ToList<object?>(),
    };

    static JsonObject? Wrap(JsonObject? payload) => payload is null ? null : new() { ["payload"] = payload };

    static string Text(bool value) => value ? "true" : "false";
}

public sealed class CvkDependencyServicesStorage : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory(init => new StorageService(init.Get<ServiceClientBase>()));
}
