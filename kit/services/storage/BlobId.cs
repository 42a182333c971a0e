using System.Globalization;

namespace Corvane.Services;

/// <summary>Names a stored record: whose it is, and what it is called.</summary>
public sealed record BlobId(Pid UserId, string BlobName)
{
    public override string ToString() => $"[BlobId: UserId={UserId}, BlobName={BlobName}]";
}

/// <summary>
/// The version of a stored record. Handed back with a write, it makes sure that nothing newer is lost.
/// </summary>
public readonly record struct Cas
{
    readonly long cas;

    public Cas(long cas) => this.cas = cas;

    /// <summary>Empty text is version 0.</summary>
    public Cas(string? cas)
    {
        if (string.IsNullOrEmpty(cas)) return;
        var isNumber = StringUtil.TryParseInvariant(cas, out this.cas);
        Preconditions.True(isNumber, "unable to parse '{0}' as long", cas);
    }

    public long ToLong() => cas;
    public override string ToString() => cas.ToString(CultureInfo.InvariantCulture);
}

/// <summary>A record as it was read. Without a change there is no text.</summary>
public sealed record BlobData(string Blob, Cas Cas, bool IsBlobChanged);

public enum BlobType
{
    Regular,

    /// <summary>A list that grows by what is appended.</summary>
    Append,
    Private,

    /// <summary>A counter.</summary>
    Increment,
    PrivateIncrement,
}
