namespace Corvane.Services;

/// <summary>
/// The records that the back end keeps for players. A write that names a version only succeeds when that is still the
/// current one; a time to live of 0 or none keeps a record for ever.
/// </summary>
public sealed class StorageService(ServiceClientBase serviceClient)
{
    const string NoPids = "Pids parameter can not be null";

    public Task<CasResult> CreateBlob(BlobId blobId, BlobType type, string blobData, long? ttl = null) =>
        Ask(WebMethod.Post, Path(blobId, type), new() { ["ttl"] = ttl ?? 0, ["value"] = blobData },
            blobId, StorageError.AlreadyExists, entry => new CasResult(StorageAnswer.ReadCas(entry)),
            error => new CasResult(error));

    /// <summary>With the version that the caller has, only a changed record brings its text.</summary>
    public Task<BlobDataResult> GetBlob(BlobId blobId, BlobType type, Cas? ifCasDiffer = null) =>
        Ask(WebMethod.Get, Path(blobId, type) + (ifCasDiffer is { } known ? "?if-cas-differ=" + known : ""), null,
            blobId, StorageError.Unknown,
            entry => new BlobDataResult(StorageAnswer.ReadIfChanged(entry, ifCasDiffer)),
            error => new BlobDataResult(error));

    public Task<CasResult> GetBlobCas(BlobId blobId, BlobType type) =>
        Ask(WebMethod.Get, Path(blobId, type) + "?cas-only=1", null,
            blobId, StorageError.Unknown, entry => new CasResult(StorageAnswer.ReadCas(entry)),
            error => new CasResult(error));

    /// <summary>Without a version it only creates.</summary>
    public Task<CasResult> SaveBlob(BlobId blobId, string blobData, Cas? cas, bool isPrivate, long? ttl = null,
        bool createOnNull = true) =>
        Ask(WebMethod.Put, Path(blobId, isPrivate ? BlobType.Private : BlobType.Regular),
            new()
            {
                ["create-on-null"] = Text(createOnNull),
                ["ttl"] = ttl ?? 0,
                ["value"] = blobData,
                ["cas"] = cas?.ToString() ?? "",
            },
            blobId, StorageError.Unknown, entry => new CasResult(StorageAnswer.ReadCas(entry)),
            error => new CasResult(error));

    public Task<Result<StorageError>> DeleteBlob(BlobId blobId, BlobType type, Cas? cas = null) =>
        Ask(WebMethod.Delete, Path(blobId, type) + (cas is { } known ? "?cas=" + known : ""), null,
            blobId, StorageError.DoesNotExist, _ => Result<StorageError>.Success(), Result<StorageError>.Error);

    public Task<AppendResult> AppendToBlob(BlobId blobId, string blobData, long? ttl = null) =>
        Ask(WebMethod.Put, Path(blobId, BlobType.Append), new() { ["ttl"] = ttl ?? 0, ["value"] = blobData },
            blobId, StorageError.Unknown, entry => new AppendResult(entry.GetLongOrThrow("appendBlobSize")),
            error => new AppendResult(error));

    public Task<Result<StorageError>> CreateIncrementBlob(BlobId blobId, int value, long? ttl = null) => value < 0
        ? Task.FromResult(Result<StorageError>.Error(StorageError.NegativeInitialValue))
        : Ask(WebMethod.Post, Path(blobId, BlobType.Increment), new() { ["ttl"] = ttl ?? 0, ["value"] = value },
            blobId, StorageError.AlreadyExists, _ => Result<StorageError>.Success(), Result<StorageError>.Error);

    public Task<IncrementResult> IncrementBlob(BlobId blobId, int value, bool returnNewValue, long? ttl = null,
        bool createOnNull = true) =>
        Ask(WebMethod.Put, Path(blobId, BlobType.Increment),
            new()
            {
                ["create-on-null"] = Text(createOnNull),
                ["ttl"] = ttl ?? 0,
                ["return-blob"] = Text(returnNewValue),
                ["value"] = value,
            },
            blobId, StorageError.Unknown,
            entry => new IncrementResult(entry.GetDictionaryOrDefault("data").GetNullableLong("blob", null)),
            error => new IncrementResult(error));

    /// <summary>Here the last flag deletes nothing: it only leaves the versions unread.</summary>
    public Task<MultiResult<BlobDataResult>> GetBlobs(
        IReadOnlyCollection<BlobId> blobIds, bool isAppend, bool deleteOnGet = false) =>
        AskMany(blobIds, (isAppend ? "appendBlobs" : "blobs") + "/users/get", IdsAndNames(blobIds),
            entry => new BlobDataResult(StorageAnswer.ReadBlob(entry, deleteOnGet)),
            error => new BlobDataResult(error));

    public Task<MultiResult<CasResult>> GetBlobsCas(IReadOnlyCollection<BlobId> blobIds, bool isAppend) =>
        AskMany(blobIds, (isAppend ? "appendBlobs" : "blobs") + "/users/get?cas-only=1", IdsAndNames(blobIds),
            entry => new CasResult(StorageAnswer.ReadCas(entry)), error => new CasResult(error));

    /// <summary>The records of one name. Those that are deleted with the read come without a version.</summary>
    public Task<MultiResult<BlobDataResult>> GetBlobs(Pid[] pids, string blobName, bool isAppend,
        bool deleteOnGet = false) =>
        AskMany(OfOneName(pids, blobName),
            $"{(isAppend ? "appendBlob" : "blob")}/{Escape(blobName)}/users/get"
                + (deleteOnGet ? "?delete-on-get=true" : ""), Ids(pids),
            entry => new BlobDataResult(StorageAnswer.ReadBlob(entry, deleteOnGet)),
            error => new BlobDataResult(error));

    public Task<MultiResult<CasResult>> GetBlobsCas(Pid[] pids, string blobName, bool isAppend) =>
        AskMany(OfOneName(pids, blobName),
            $"{(isAppend ? "appendBlob" : "blob")}/{Escape(blobName)}/users/get?cas-only=1", Ids(pids),
            entry => new CasResult(StorageAnswer.ReadCas(entry)), error => new CasResult(error));

    public Task<MultiResult<AppendResult>> AppendToBlobs(
        string blobName, Pid[] pids, string blobData, bool deleteOnGet = false) =>
        AppendToBlobs(blobName, pids, blobData is null ? null! : new[] { blobData }, deleteOnGet);

    /// <summary>Appends all texts for every player.</summary>
    public Task<MultiResult<AppendResult>> AppendToBlobs(
        string blobName, Pid[] pids, IEnumerable<string> blobData, bool deleteOnGet = false)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(blobName, "blobName");
        checks.NotNull(pids, "pids");
        checks.NotNull(blobData, "blobData");
        Preconditions.True(serviceClient.HasUserAuth, "No user session set for service calls.");
        if (!checks.IsSuccessful) return Refuse<AppendResult>(checks.ErrorMessage);
        return AskMany(
            OfOneName(pids, blobName), $"appendBlob/{Escape(blobName)}/users/put?delete-on-get={Text(deleteOnGet)}",
            new() { ["values"] = blobData.ToList<object?>(), ["ids"] = Texts(pids) },
            entry => new AppendResult(entry.GetLongOrThrow("appendBlobSize")), error => new AppendResult(error));
    }

    /// <summary>Without values every counter grows by 1.</summary>
    public Task<MultiResult<IncrementResult>> IncrementBlobs(Pid[] pids, string blobName, int[]? values = null)
    {
        const string TooMany = "increments parameter cannot be longer than pids parameter";
        values ??= [1];
        if (!Preconditions.NotNull(pids, NoPids)) return Refuse<IncrementResult>(NoPids);
        if (!Preconditions.True(pids.Length >= values.Length, TooMany)) return Refuse<IncrementResult>(TooMany);
        return AskCounters(OfOneName(pids, blobName), $"incBlob/{Escape(blobName)}/users/put",
            new() { ["ids"] = Texts(pids), ["values"] = values.Cast<object?>().ToList(), ["return-blob"] = "true" });
    }

    public Task<MultiResult<IncrementResult>> GetIncrementBlobs(Pid[] pids, string blobName) =>
        Preconditions.NotNull(pids, NoPids)
            ? AskCounters(OfOneName(pids, blobName), $"incBlob/{Escape(blobName)}/users/get", Ids(pids))
            : Refuse<IncrementResult>(NoPids);

    public Task<MultiResult<IncrementResult>> GetIncrementBlobs(IReadOnlyCollection<BlobId> blobIds) =>
        AskCounters(blobIds, "incBlobs/users/get", IdsAndNames(blobIds));

    Task<MultiResult<IncrementResult>> AskCounters(IReadOnlyCollection<BlobId> blobIds, string path,
        JsonObject payload) =>
        AskMany(blobIds, path + "?delete-on-get=false&cas-only=false", payload,
            entry => new IncrementResult(entry.GetDictionaryOrThrow("data").GetNullableLong("blob", null)),
            error => new IncrementResult(error));

    /// <summary>A refused request may still carry the entry that says why.</summary>
    async Task<TResult> Ask<TResult>(
        WebMethod method, string path, JsonObject? payload, BlobId blobId, StorageError defaultError,
        Func<JsonObject, TResult> readSuccess, Func<ErrorInfo<StorageError>, TResult> makeError)
    {
        var result = await Send(method, path, payload);
        var answer = result.IsSuccessful
            ? result.ResponseValue
            : Json.Deserialize(result.Response?.Text) as JsonObject;
        return answer is null
            ? makeError(new(StorageError.InternalError, "Response data was not JSON.", result.ErrorInfo))
            : StorageAnswer.Read(answer, blobId, defaultError, readSuccess, makeError);
    }

    async Task<MultiResult<TResult>> AskMany<TResult>(
        IReadOnlyCollection<BlobId> blobIds, string path, JsonObject payload,
        Func<JsonObject, TResult> readSuccess, Func<ErrorInfo<StorageError>, TResult> makeError)
    {
        var result = await Send(WebMethod.Post, path, payload);
        return result.IsSuccessful
            ? StorageAnswer.ReadMany(result.ResponseValue, blobIds, readSuccess, makeError)
            : Failure<TResult>("Error communicating with service.", result.ErrorInfo);
    }

    Task<ServiceClientResult<JsonObject>> Send(WebMethod method, string path, JsonObject? payload) => serviceClient
        .RequestJson($"storage/v1/app/{serviceClient.Settings.CorvaneAppId}/{path}", method, Wrap(payload))
        .CallbackDisposeRequestOnSuccess();

    static Task<MultiResult<TResult>> Refuse<TResult>(string message) => Task.FromResult(Failure<TResult>(message));

    static MultiResult<TResult> Failure<TResult>(string message, ErrorInfo? cause = null) =>
        new(new ErrorInfo<StorageError>(StorageError.InternalError, message, cause));

    static string Path(BlobId blobId, BlobType type) =>
        $"{BlobTypeToString(type)}/{Escape(blobId.BlobName)}/user/{blobId.UserId}";

    public static string? BlobTypeToString(BlobType type) => type switch
    {
        BlobType.Regular => "blob",
        BlobType.Append => "appendBlob",
        BlobType.Private => "privateBlob",
        BlobType.Increment => "incBlob",
        BlobType.PrivateIncrement => "privateIncBlob",
        _ => null,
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
