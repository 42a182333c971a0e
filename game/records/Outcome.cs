namespace Pictaro.Records;

/// <summary>
/// What has become of one load, save or deletion. Nothing else changes it, so whoever started that one can rely on it.
/// </summary>
/// <param name="StorageError">What the server said was wrong.</param>
/// <param name="StorageResponseErrorCode">
/// Set when nothing usable came back: 0 for no answer, 100, 408, 500 and above, or 422 for a refused action.
/// </param>
public readonly record struct Outcome(StorageError? StorageError, int? StorageResponseErrorCode)
{
    public bool HasError => StorageError != null || StorageResponseErrorCode != null;
    public bool DoesNotExist => StorageError == Corvane.Services.StorageError.DoesNotExist;

    /// <summary>Somebody else has saved meanwhile, or this save itself at an earlier try.</summary>
    public bool IsConflict => StorageError == Corvane.Services.StorageError.CasMismatch;

    /// <summary>Nobody knows whether it has landed.</summary>
    public bool IsUnanswered => StorageResponseErrorCode != null;

    /// <summary>The same once more may succeed; any other error is the server's last word.</summary>
    public bool MayYetLand =>
        IsUnanswered || IsConflict || StorageError == Corvane.Services.StorageError.InternalError;
}
