/*
 * Holds the shared end of the factory and the calls for counters, performance, language,
 * milestones, levels and user agents. A public method checks its required arguments, collects the
 * members in a CallBody and passes it to Make, which hands the JSON to the abstract FromMembers;
 * the derived class decides there what kind of call comes out. Methods with a nullable result give
 * null on a failed check, so callers must expect it. FromString goes the other way and rebuilds a
 * call from stored text.
 */
using static Corvane.Tracking.TrackServiceConstants;

namespace Corvane.Tracking;

/// <summary>Turns arguments into calls. What the service would refuse is logged and gives no call.</summary>
public abstract partial class TrackCallFactoryBase
{
    /// <summary>A call from its stored members. Throws when they are no JSON.</summary>
    public abstract TrackCallBase FromString(string source, string type, TrackCallTag tag);
    public abstract TrackCallBase FromString(string source, string type, string batchUuid, int batchIndex,
        TrackCallTag tag);

    /// <summary>
    /// The value goes through PutOrNull and not PutIfSet like the other optional members, so a
    /// count without a value is written differently from one without an attribute.
    /// </summary>
    public virtual TrackCallBase? CreateCountTrack(string? counter, long? value = null, Taxonomy? taxonomy = null,
        string? attribute = null,
        bool? sampleByUser = null, double? sampleRate = null, DateTime? overrideFromTime = null,
        string? overrideAppId = null) =>
        !Preconditions.NotNullOrEmpty(counter, "!string.IsNullOrEmpty(counter)") ? null
        : Make("count", new CallBody().Put("counter", counter).PutDeviceTime(overrideFromTime).PutOrNull("value", value)
            .PutIfSet("attribute", attribute)
            .PutIfSet("sampleByUser", sampleByUser).PutIfSet("sampleRate", sampleRate)
            .PutIfSet("overrideAppId", overrideAppId).Put(taxonomy));

    public virtual TrackCallBase? CreateCountDetailTrack(string?[]? stringValues, int[]? numberValues,
        bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null)
    {
        var checks = new MultiPreconditions();
        // Values are named by position from StringNames and NumberNames, so a longer array would
        // index past the names in the loops below. A null array counts as 0 and passes.
        checks.True((stringValues?.Length ?? 0) <= StringNames.Count,
            "stringValues length should not exceed {0} if set", StringNames.Count);
        checks.True((numberValues?.Length ?? 0) <= NumberNames.Count,
            "numberValues length should not exceed {0} if set", NumberNames.Count);
        if (!checks.IsSuccessful) return null;
        var body = new CallBody().PutDeviceTime(clientDeviceTs).PutIfSet("sampleByUser", sampleByUser)
            .PutIfSet("sampleRate", sampleRate);
        // With a null array the comparison with a null length is false and the loop does not run.
        // Null entries are still passed to Put under their names, so later values keep their
        // positions.
        for (var i = 0; i < stringValues?.Length; i++) body.Put(StringNames[i], stringValues[i]);
        for (var i = 0; i < numberValues?.Length; i++) body.Put(NumberNames[i], numberValues[i]);
        return Make("countDetail", body);
    }

    public virtual TrackCallBase CreatePerfTrack(PerfMetric metric, int? value = null, Taxonomy? taxonomy = null,
        bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null) =>
        Make("perf", new CallBody().PutDeviceTime(clientDeviceTs).Put("metric", TrackEnums.StringValue(metric))
            .PutIfSet("value", value)
            .PutIfSet("sampleByUser", sampleByUser).PutIfSet("sampleRate", sampleRate).Put(taxonomy));

    public virtual TrackCallBase? CreateLanguageTrack(string? language, int? value1 = null, int? value2 = null,
        Taxonomy? taxonomy = null, bool? isChanged = null, DateTime? clientDeviceTs = null) =>
        !Preconditions.NotNullOrEmpty(language, "!string.IsNullOrEmpty(language)") ? null
        : Make("language", new CallBody().Put("language", language).PutDeviceTime(clientDeviceTs)
            .PutIfSet("value1", value1).PutIfSet("value2", value2).PutIfSet("isChanged", isChanged).Put(taxonomy));

    /// <summary>
    /// Unlike in the count call, the optional value goes through plain Put, even when it is null.
    /// </summary>
    public virtual TrackCallBase? CreateMilestoneTrack(string? milestone, string? value = null,
        DateTime? clientDeviceTs = null) =>
        !Preconditions.NotNullOrEmpty(milestone, "!string.IsNullOrEmpty(milestone)") ? null
        : Make("milestone", new CallBody().Put("milestone", milestone).Put("value", value)
            .PutDeviceTime(clientDeviceTs));

    public virtual TrackCallBase CreateLevelTrack(int level, DateTime? clientDeviceTs = null) =>
        Make("level", new CallBody().Put("level", level).PutDeviceTime(clientDeviceTs));

    public virtual TrackCallBase? CreateUserAgentTrack(string? userAgent, string? browser = null,
        string? version = null, string? os = null, string? locale = null, DateTime? clientDeviceTs = null) =>
        !Preconditions.NotNullOrEmpty(userAgent, "!string.IsNullOrEmpty(userAgent)") ? null
        : Make("userAgent", new CallBody().Put("userAgent", userAgent).PutDeviceTime(clientDeviceTs)
            .PutIfSet("browser", browser).PutIfSet("version", version).PutIfSet("os", os).PutIfSet("locale", locale));

    /// <summary>
    /// Gets the members without the braces around them, as they come from the CallBody, and the
    /// type name given to Make.
    /// </summary>
    protected abstract TrackCallBase FromMembers(JsonFragment members, string type);

    TrackCallBase Make(string type, CallBody body) => FromMembers(body.Json, type);

    // Two lists that say the same of the same people; the check is left to those who need it even for empty lists.
    static bool SameLength<T1, T2>(T1[]? one, T2[]? other) =>
        one is null || other is null || one.Length == other.Length;
    /// <summary>
    /// An empty list counts as not set, so null with an empty array gives false. Callers pair this
    /// with SameLength, which accepts two missing or two empty lists by itself.
    /// </summary>
    static bool IsAnySet<T1, T2>(T1[]? one, T2[]? other) => one is { Length: > 0 } || other is { Length: > 0 };
}
