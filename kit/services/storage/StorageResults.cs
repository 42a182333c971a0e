namespace Corvane.Services;

public enum StorageError
{
    Unknown = -1,
    InternalError = -2,
    AlreadyExists = -3,
    DoesNotExist = -4,

    /// <summary>Somebody else has written in between.</summary>
    CasMismatch = -5,
    NegativeInitialValue = -6,
}

public static class StorageStatusCode
{
    /// <summary>The version that a read named is still the current one.</summary>
    public const string NotModified = "1.1";
}

/// <summary>The version after a write.</summary>
public sealed class CasResult : Result<StorageError>
{
    public CasResult(Cas cas) => Cas = cas;
    public CasResult(ErrorInfo<StorageError> error) : base(error) { }
    public Cas Cas { get; }
}

public sealed class BlobDataResult : Result<StorageError>
{
    public BlobDataResult(BlobData blob) => Blob = blob;
    public BlobDataResult(ErrorInfo<StorageError> error) : base(error) { }

    /// <summary>Only there after success.</summary>
    public BlobData Blob { get; } = null!;
}

public sealed class AppendResult : Result<StorageError>
{
    public AppendResult(long newLength) => NewLength = newLength;
    public AppendResult(ErrorInfo<StorageError> error) : base(error) { }
    public long NewLength { get; }
}

public sealed class IncrementResult : Result<StorageError>
{
    public IncrementResult(long? newValue) => NewValue = newValue;
    public IncrementResult(ErrorInfo<StorageError> error) : base(error) { }

    /// <summary>Absent when the storage did not tell it.</summary>
    public long? NewValue { get; }
}

/// <summary>The results of many records, each of which may have failed by itself.</summary>
public sealed class MultiResult<TResult> : Result<StorageError>
{
    public MultiResult(Dictionary<BlobId, TResult> blobs) => Blobs = blobs;
    public MultiResult(ErrorInfo<StorageError> error) : base(error) { }
    public Dictionary<BlobId, TResult> Blobs { get; } = [];
}
