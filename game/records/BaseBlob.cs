namespace Pictaro.Records;

/// <summary>The content of a record, and the text in which it is stored.</summary>
public abstract class BaseBlobData
{
    public abstract string ToStringData();

    /// <summary>Takes over what was stored. Text that cannot be read throws and changes nothing.</summary>
    public abstract void MergeFrom(string text);
}

/// <summary>
/// A record of the game on the server: whose it is, the version last seen, and how the last load went. Loads and saves
/// never throw for an expected failure, so whoever started one looks at what has become of it.
/// </summary>
public abstract class BaseBlob(Pid owner, string name, bool create)
{
    public BlobId BlobId { get; } = new(owner, name);
    public Pid Owner => BlobId.UserId;

    /// <summary>Writes with the same key wait for each other.</summary>
    public string ExclusiveTaskId => BlobId.ToString();

    /// <summary>A load that finds nothing stores this record as it is.</summary>
    public bool CreateBlobIfDoesNotExists { get; } = create;

    /// <summary>Seconds until the stored record vanishes; without it, never.</summary>
    public int? Ttl { get; set; }

    /// <summary>The stored version that this record knows. Without one, a save can only create.</summary>
    public Cas? Cas { get; set; }

    /// <summary>What has become of the last load. A save or a deletion tells its caller alone.</summary>
    public Outcome LastLoad { get; internal set; }

    public StorageError? StorageError => LastLoad.StorageError;
    public int? StorageResponseErrorCode => LastLoad.StorageResponseErrorCode;
    public bool DoesNotExist => LastLoad.DoesNotExist;
    public bool HasError => LastLoad.HasError;

    /// <summary>
    /// The word for this kind of record in the paths of the game's server functions; none when it lies in the general
    /// storage.
    /// </summary>
    internal virtual string? Function => null;

    /// <summary>
    /// Names the record in a read. Records of which a player has only one need no more than their kind.
    /// </summary>
    internal virtual string? ReadPath => Function;

    public virtual BlobType BlobType => BlobType.Private;

    /// <summary>A save adds to what is stored, whatever its version.</summary>
    internal bool IsAppended => BlobType == BlobType.Append;

    public abstract string ToStringData();
    public abstract void MergeFrom(string text);

    /// <summary>This text is about to be sent. What comes back is called once it lies on the server.</summary>
    internal virtual Action? OnSaving(string text) => null;
}

public abstract class BaseBlob<T>(Pid owner, string name, bool create, T data)
    : BaseBlob(owner, name, create) where T : BaseBlobData
{
    public T Data { get; set; } = data;

    public override string ToStringData() => Data.ToStringData();
    public override void MergeFrom(string text) => Data.MergeFrom(text);
}

/// <summary>A record that only the player's own game writes; but he may have it on several computers.</summary>
public abstract class OwnBlob<T>(Pid owner, string name, bool create, T data)
    : BaseBlob<T>(owner, name, create, data)
    where T : BaseBlobData
{
    /// <summary>As it came, and as it was sent since: a save without an answer may still land.</summary>
    readonly HashSet<string> known = [];

    /// <summary>What is stored comes from another copy of the game. This one knows only what was before.</summary>
    public bool IsOvertakenBy(OwnBlob<T> stored) => stored.Cas != Cas && !known.Overlaps(stored.known);

    public override void MergeFrom(string text)
    {
        known.Add(text);
        base.MergeFrom(text);
    }

    internal override Action? OnSaving(string text)
    {
        known.Add(text);
        return () => known.RemoveWhere(older => older != text);
    }
}

/// <summary>A record that both players of a game read, by its owner and name.</summary>
public abstract class SharedBlob<T>(Pid owner, string name, bool create, T data, string function, string key)
    : BaseBlob<T>(owner, name, create, data)
    where T : BaseBlobData
{
    public override BlobType BlobType => BlobType.Regular;

    internal override string Function => function;
    internal override string ReadPath => $"{function}/{key}/{Uri.EscapeDataString(BlobId.BlobName)}/ownerId/{Owner}";
}
