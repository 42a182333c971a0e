/*
 * Builds the JSON members of a call through chained methods, each of which writes into the one
 * shared JsonFragment and returns this. The Put methods write their member in any case, while the
 * PutIfSet methods leave it out when there is no value. Since writing happens at once, the order
 * of the chain is the order in the JSON, and a member cannot be taken back.
 */
namespace Corvane.Tracking;

/// <summary>The members of one call, written in the order in which they are added.</summary>
sealed class CallBody
{
    public JsonFragment Json { get; } = new();

    public CallBody Put(string key, string? value)
    {
        Json.Put(key, value);
        return this;
    }

    public CallBody Put(string key, long value)
    {
        Json.Put(key, value);
        return this;
    }

    public CallBody Put(string key, double value)
    {
        Json.Put(key, value);
        return this;
    }

    /// <summary>
    /// Keeps the key with a JSON null where PutIfSet would leave the member out.
    /// </summary>
    public CallBody PutOrNull(string key, long? value)
    {
        if (value is { } number) Json.Put(key, number);
        else Json.PutNull(key);
        return this;
    }

    public CallBody PutTime(string key, DateTime value) => Put(key, TimeUtil.DateTimeToTimestamp(value));

    /// <summary>When it happened on this device; now, when the caller does not say.</summary>
    public CallBody PutDeviceTime(DateTime? value) =>
        Put("clientDeviceTs", value is { } time ? TimeUtil.DateTimeToTimestamp(time) : TimeUtil.DeviceTimestamp());

    /// <summary>
    /// An empty text counts as not set here, whereas Put would write it.
    /// </summary>
    public CallBody PutIfSet(string key, string? value) => string.IsNullOrEmpty(value) ? this : Put(key, value);
    /// <summary>
    /// Only null is left out; 0 is a value and is written.
    /// </summary>
    public CallBody PutIfSet(string key, long? value) => value is null ? this : Put(key, value.Value);
    public CallBody PutIfSet(string key, double? value) => value is null ? this : Put(key, value.Value);
    public CallBody PutIfSet(string key, DateTime? value) => value is null ? this : PutTime(key, value.Value);
    /// <summary>
    /// A null Pid becomes a null text, which the overload for texts leaves out.
    /// </summary>
    public CallBody PutIfSet(string key, Pid? value) => PutIfSet(key, value?.ToString());

    public CallBody PutIfSet(string key, bool? value)
    {
        if (value is { } flag) Json.Put(key, flag);
        return this;
    }

    /// <summary>An empty list is a value too.</summary>
    public CallBody PutIfSet<T>(string key, IEnumerable<T>? values)
    {
        if (values is null) return this;
        // The key has to be written before the array opens, and the array closed before the next
        // member. Elements go in as their text.
        Json.ObjectKey(key);
        Json.ArrayBegin();
        foreach (var value in values) Json.Write(value?.ToString());
        Json.ArrayEnd();
        return this;
    }

    /// <summary>The members are "key1" and so on.</summary>
    public CallBody PutNumbered(string key, params ReadOnlySpan<string?> values)
    {
        // The number follows the position and not the count of values written, so "a", null, "c"
        // under "key" gives key1 and key3.
        for (var i = 0; i < values.Length; i++) PutIfSet(key + (i + 1), values[i]);
        return this;
    }

    public CallBody PutNumbered(string key, params ReadOnlySpan<double?> values)
    {
        for (var i = 0; i < values.Length; i++) PutIfSet(key + (i + 1), values[i]);
        return this;
    }

    /// <summary>
    /// Level names become lower case keys, such as "realm"; PutOverride makes "overrideRealm" from
    /// the same name.
    /// </summary>
    public CallBody Put(Taxonomy? taxonomy) => PutLevels(taxonomy, name => name.ToLowerInvariant());

    /// <summary>In place of the taxonomy that the send key brings along.</summary>
    public CallBody PutOverride(Taxonomy? taxonomy) => PutLevels(taxonomy, name => "override" + name);

    CallBody PutLevels(Taxonomy? taxonomy, Func<string, string> toKey)
    {
        if (taxonomy is null) return this;
        // Names and values are paired by position, and levels that are null or empty are left out.
        foreach (var (name, value) in Taxonomy.LevelNames.Zip(taxonomy.Levels)) PutIfSet(toKey(name), value);
        return this;
    }
}
