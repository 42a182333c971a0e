namespace Corvane.Services;

/// <summary>
/// Reads the standard answer of everything that stores records: under "data" an entry for each, by name and then by
/// owner, with a status of its own.
/// </summary>
public static class StorageAnswer
{
    /// <summary>One record's outcome. An error whose reason is not known becomes the default one.</summary>
    public static TResult Read<TResult>(
        JsonObject? answer, BlobId blobId, StorageError defaultError, Func<JsonObject, TResult> readSuccess,
        Func<ErrorInfo<StorageError>, TResult> makeError)
    {
        try
        {
            var entry = FindEntry(answer!, blobId);
            if (GetStorageError(entry) is not { } error) return readSuccess(entry);
            var reason = entry.GetDictionaryOrDefault("error_data").GetString("reason", null);
            return makeError(new(error == StorageError.Unknown ? defaultError : error, reason));
        }
        catch (Exception e)
        {
            return makeError(
                new(StorageError.InternalError, "Could not deserialize standard storage response.", exception: e));
        }
    }

    /// <summary>The outcomes of many. Each may have failed, but none may be missing.</summary>
    public static MultiResult<TResult> ReadMany<TResult>(
        JsonObject answer, IEnumerable<BlobId> blobIds,
        Func<JsonObject, TResult> readSuccess, Func<ErrorInfo<StorageError>, TResult> makeError)
    {
        try
        {
            var blobs = new Dictionary<BlobId, TResult>();
            foreach (var blobId in blobIds)
            {
                var entry = FindEntry(answer, blobId);
                blobs[blobId] = GetStorageError(entry) is { } error ? makeError(new(error)) : readSuccess(entry);
            }
            return new(blobs);
        }
        catch (Exception e)
        {
            const string message = "Could not read data from multi blob get operation.";
            return new(new ErrorInfo<StorageError>(StorageError.InternalError, message, exception: e));
        }
    }

    /// <summary>Throws when the record is missing from the answer.</summary>
    public static JsonObject FindEntry(JsonObject answer, BlobId blobId) =>
        answer.GetDictionaryOrThrow("data").GetDictionaryOrThrow(blobId.BlobName)
            .GetDictionaryOrThrow(blobId.UserId.ToString());

    /// <summary>None when the entry tells of a success.</summary>
    public static StorageError? GetStorageError(JsonObject entry)
    {
        if (entry.GetStringOrThrow("status_code") != "0.0") return null;
        var error = entry.GetDictionaryOrDefault("error_data");
        if (error.GetString("deleteWithCas", null) == "Incorrect CAS") return StorageError.CasMismatch;
        return error.GetString("reason", null) switch
        {
            "No data." => StorageError.DoesNotExist,
            "Post save.Cannot create.Data present." => StorageError.CasMismatch,
            "Negative value is not allowed." => StorageError.NegativeInitialValue,
            _ => StorageError.Unknown,
        };
    }

    public static Cas ReadCas(JsonObject entry) => new(entry.GetDictionaryOrThrow("data").GetLongOrThrow("cas"));

    public static string ReadText(JsonObject entry) => entry.GetDictionaryOrThrow("data").GetStringOrThrow("blob");

    /// <summary>A record that is deleted with the read has no version any more.</summary>
    public static BlobData ReadBlob(JsonObject entry, bool deleteOnGet = false) =>
        new(ReadText(entry), deleteOnGet ? default : ReadCas(entry), true);

    /// <summary>For a read that named the version which the caller has.</summary>
    public static BlobData ReadIfChanged(JsonObject entry, Cas? known) =>
        known is { } current && entry.GetString("status_code", "") == StorageStatusCode.NotModified
            ? new("", current, false)
            : ReadBlob(entry);
}
