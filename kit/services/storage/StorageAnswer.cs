namespace Corvane.Services;

/// <summary>
/// Reads the standard answer of everything that stores records: under "data" an entry for each, by name and then by
/// owner, with a status of its own.
/// </summary>
public static class StorageAnswer
{
    /// <summary>One record's outcome. An error whose reason is not known becomes the default one.</summary>
    public static TResult Read<TResult>(
        JsonObject? answer, BlobId blobId, StorageError defaultError, Func<JsonObject, TResult> readSuccess, Func<ErrorInfo<StorageError>, TResult> makeError)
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
            return makeError(new(StorageError.InternalError, "Could not deserialize standard storage response.", exception: e));
        }
    }

    /// <summary>Throws when the record is missing from the answer.</summary>
    public static JsonObject FindEntry(JsonObject answer, BlobId blobId) =>
        answer.GetDictionaryOrThrow("data").GetDictionaryOrThrow(blobId.BlobName).GetDictionaryOrThrow(blobId.UserId.ToString());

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

    public static BlobData ReadBlob(JsonObject entry) => new(ReadText(entry), ReadCas(entry), true);
}
