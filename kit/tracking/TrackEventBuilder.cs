/*
 * Gathers key and value pairs through chained calls and turns them into one TrackEvent. The
 * DatumIfSet forms and DatumSetEmptyIfNotSet convert their value and end in Datum(key, value),
 * which alone decides whether a pair is kept. Build then adds the device time, serializes the
 * pairs in ordinal key order and hands the text to the record. If the name or the version was
 * refused, the chain still works but collects nothing, and Build gives null.
 */
namespace Corvane.Tracking;

/// <summary>Collects the members of one event and writes them out once.</summary>
public sealed class TrackEventBuilder(string eventName, string eventVersion)
{
    const string deviceTime = "clientDeviceTs";

    // Without a name or a version there is no event to collect for.
    readonly SortedDictionary<string, object?>? data =
        Check(eventName, eventVersion) ? new(StringComparer.Ordinal) : null;
    bool highPriority;
    long? clientDeviceTs;

    /// <summary>Payloads that are no JSON objects are logged.</summary>
    public static bool LogBadDataErrorsEnabled { get; set; }

    public TrackEventBuilder HighPriority()
    {
        highPriority = true;
        return this;
    }

    /// <summary>When it happened on this device, in seconds; otherwise the time of building counts.</summary>
    public TrackEventBuilder ClientDeviceTs(long? ts)
    {
        clientDeviceTs = ts;
        return this;
    }

    /// <summary>
    /// A null value is skipped rather than stored, so it does not erase what an earlier call set
    /// under the same key. A second value that is not null replaces the first.
    /// </summary>
    public TrackEventBuilder Datum(string key, object? value)
    {
        if (Preconditions.NotNullOrEmpty(key, "key") && value is not null && data is not null) data[key] = value;
        return this;
    }

    /// <summary>
    /// Empty text counts as not set here; use DatumSetEmptyIfNotSet where the member has to appear
    /// regardless.
    /// </summary>
    public TrackEventBuilder DatumIfSet(string key, string? value) => Datum(key, value is "" ? null : value);
    public TrackEventBuilder DatumSetEmptyIfNotSet(string key, string? value) => Datum(key, value ?? "");
    public TrackEventBuilder DatumIfSet(string key, long? value, bool asString = false) => Datum(key, value, asString);
    public TrackEventBuilder DatumIfSet(string key, double? value, bool asString = false) =>
        Datum(key, value, asString);
    /// <summary>
    /// Written out by hand because .NET's own text for a bool is "True" or "False", with a capital.
    /// </summary>
    public TrackEventBuilder DatumIfSet(string key, bool? value, bool asString = false) =>
        Datum(key, asString ? value switch { true => "true", false => "false", _ => null } : value);
    public TrackEventBuilder DatumIfSet(string key, Snuid? value) => Datum(key, value?.ToString());
    /// <summary>
    /// Goes out as the number behind the enum, not as its name; a null stays null through the cast
    /// and is skipped.
    /// </summary>
    public TrackEventBuilder DatumIfSet(string key, Snid? value, bool asString = false) =>
        Datum(key, (int?)value, asString);
    public TrackEventBuilder DatumIfSet(string key, ClientId? value, bool asString = false) =>
        Datum(key, (int?)value, asString);
    public TrackEventBuilder DatumIfSet(string key, Cvid? value, bool asString = false) =>
        Datum(key, value?.Value, asString);
    public TrackEventBuilder DatumIfSet(string key, Pid? value, bool asString = false) =>
        Datum(key, value?.Value, asString);
    /// <summary>
    /// The default date stands for not set. The time of day is cut off: 14:30 on 5 March 2020
    /// becomes "2020-03-05".
    /// </summary>
    public TrackEventBuilder DatumIfSet(string key, DateTime value) =>
        value == default ? this : Datum(key, StringUtil.ToStringInvariant(value, "yyyy-MM-dd"));

    /// <summary>Nothing when there is nothing to tell.</summary>
    public TrackEventBase? Build()
    {
        // Counted before the time is added, so a builder that was given nothing but ClientDeviceTs
        // yields null.
        if (!Preconditions.True(data is { Count: > 0 }, "track data is valid") || data is null) return null;
        // TryAdd lets a clientDeviceTs that came through Datum win over both the set time and the
        // clock.
        data.TryAdd(deviceTime, clientDeviceTs ?? TimeUtil.DeviceTimestamp());
        var text = Json.Serialize(data);
        // Logging does not stop the build: the constructor below checks the text again, and a
        // record with bad text has IsValid false.
        if (LogBadDataErrorsEnabled && !TrackEvent.IsSerializedDataValid(text))
            Log<TrackEventBuilder>.Error("TrackEventBase.Build formed invalid data:" + string.Join(',',
                data.Select(member => $"{member.Key}={member.Value}")));
        return new TrackEvent(eventName, eventVersion, text, highPriority);
    }

    /// <summary>
    /// Null must pass through unconverted, or Datum could no longer tell that the value is not set.
    /// </summary>
    TrackEventBuilder Datum(string key, object? value, bool asString) =>
        Datum(key, value is not null && asString ? StringUtil.ToStringInvariant(value) : value);

    static bool Check(string eventName, string eventVersion)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(eventName, "eventName");
        checks.NotNullOrEmpty(eventVersion, "eventVersion");
        return checks.IsSuccessful;
    }
}
