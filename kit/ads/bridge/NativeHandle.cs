using System.Globalization;

namespace Corvane.Ads;

/// <summary>
/// Names one object of the ad network. Callbacks carry only its hash, so <see cref="Equals(NativeHandle)"/> goes by
/// the hash; the operators go by the object, which tells a live handle from <see cref="Zero"/>.
/// </summary>
public readonly struct NativeHandle : IEquatable<NativeHandle>
{
    public static readonly NativeHandle Zero;

    readonly int hash;

    public NativeHandle(object? nativeObject)
    {
        NativeObject = nativeObject;
        hash = nativeObject?.GetHashCode() ?? 0;
    }

    NativeHandle(int hash) => this.hash = hash;

    public object? NativeObject { get; }

    /// <summary>What is no number names nothing.</summary>
    public static NativeHandle CreateWithNativeMessage(string? text) =>
        int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var hash)
            ? new(hash)
            : Zero;

    public bool Equals(NativeHandle other) => hash == other.hash;
    public override bool Equals(object? obj) => obj is NativeHandle other && Equals(other);
    public override int GetHashCode() => hash;

    public static bool operator ==(NativeHandle a, NativeHandle b) => ReferenceEquals(a.NativeObject, b.NativeObject);
    public static bool operator !=(NativeHandle a, NativeHandle b) => !(a == b);
}

/// <summary>Finds the object that a callback is about, without keeping it alive.</summary>
public sealed class WeakReferenceMap<AdType> where AdType : class
{
    readonly Dictionary<NativeHandle, WeakReference<AdType>> entries = [];

    public void Add(NativeHandle handle, AdType ad)
    {
        if (handle != NativeHandle.Zero) entries[handle] = new(ad);
    }

    public AdType? Get(NativeHandle handle) =>
        entries.TryGetValue(handle, out var entry) && entry.TryGetTarget(out var ad) ? ad : null;

    public void Remove(NativeHandle handle) => entries.Remove(handle);

    public bool ContainsKey(NativeHandle handle) => entries.ContainsKey(handle);
}
