namespace Corvane.Tracking;

/// <summary>Turns arguments into calls. What the service would refuse is logged and gives no call.</summary>
public sealed partial class JsonTrackCallFactory
{
    const int maxDetails = 8;

    /// <summary>A call from its stored members. Throws when they are no JSON.</summary>
    public JsonTrackCall FromString(string source, string type, TrackCallTag tag) => new(new(source), type, tag);
    public JsonTrackCall FromString(string source, string type, string batchUuid, int batchIndex, TrackCallTag tag) =>
        new(new(source), type, batchUuid, batchIndex, tag);

    public JsonTrackCall? CreateCountTrack(string? counter, long? value = null, Taxonomy? taxonomy = null, string? attribute = null,
        bool? sampleByUser = null, double? sampleRate = null, DateTime? overrideFromTime = null, string? overrideAppId = null) =>
        !Preconditions.NotNullOrEmpty(counter, "!string.IsNullOrEmpty(counter)") ? null
        : Make("count", new CallBody().Put("counter", counter).PutDeviceTime(overrideFromTime).PutOrNull("value", value).PutIfSet("attribute", attribute)
            .PutIfSet("sampleByUser", sampleByUser).PutIfSet("sampleRate", sampleRate).PutIfSet("overrideAppId", overrideAppId).Put(taxonomy));

    public JsonTrackCall? CreateCountDetailTrack(string?[]? stringValues, int[]? numberValues, bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null)
    {
        var checks = new MultiPreconditions();
        checks.True(stringValues is not { Length: > maxDetails }, "stringValues length should not exceed {0} if set", maxDetails);
        checks.True(numberValues is not { Length: > maxDetails }, "numberValues length should not exceed {0} if set", maxDetails);
        if (!checks.IsSuccessful) return null;
        var body = new CallBody().PutDeviceTime(clientDeviceTs).PutIfSet("sampleByUser", sampleByUser).PutIfSet("sampleRate", sampleRate);
        for (var i = 0; i < stringValues?.Length; i++) body.Put("string" + (i + 1), stringValues[i]);
        for (var i = 0; i < numberValues?.Length; i++) body.Put("number" + (i + 1), numberValues[i]);
        return Make("countDetail", body);
    }

    public JsonTrackCall CreatePerfTrack(PerfMetric metric, int? value = null, Taxonomy? taxonomy = null, bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null) =>
        Make("perf", new CallBody().PutDeviceTime(clientDeviceTs).Put("metric", TrackEnums.StringValue(metric)).PutIfSet("value", value)
            .PutIfSet("sampleByUser", sampleByUser).PutIfSet("sampleRate", sampleRate).Put(taxonomy));

    public JsonTrackCall? CreateLanguageTrack(string? language, int? value1 = null, int? value2 = null, Taxonomy? taxonomy = null, bool? isChanged = null, DateTime? clientDeviceTs = null) =>
        !Preconditions.NotNullOrEmpty(language, "!string.IsNullOrEmpty(language)") ? null
        : Make("language", new CallBody().Put("language", language).PutDeviceTime(clientDeviceTs)
            .PutIfSet("value1", value1).PutIfSet("value2", value2).PutIfSet("isChanged", isChanged).Put(taxonomy));

    public JsonTrackCall? CreateMilestoneTrack(string? milestone, string? value = null, DateTime? clientDeviceTs = null) =>
        !Preconditions.NotNullOrEmpty(milestone, "!string.IsNullOrEmpty(milestone)") ? null
        : Make("milestone", new CallBody().Put("milestone", milestone).Put("value", value).PutDeviceTime(clientDeviceTs));

    public JsonTrackCall CreateLevelTrack(int level, DateTime? clientDeviceTs = null) =>
        Make("level", new CallBody().Put("level", level).PutDeviceTime(clientDeviceTs));

    public JsonTrackCall? CreateUserAgentTrack(string? userAgent, string? browser = null, string? version = null, string? os = null, string? locale = null, DateTime? clientDeviceTs = null) =>
        !Preconditions.NotNullOrEmpty(userAgent, "!string.IsNullOrEmpty(userAgent)") ? null
        : Make("userAgent", new CallBody().Put("userAgent", userAgent).PutDeviceTime(clientDeviceTs)
            .PutIfSet("browser", browser).PutIfSet("version", version).PutIfSet("os", os).PutIfSet("locale", locale));

    static JsonTrackCall Make(string type, CallBody body) => new(body.Json, type, TrackCallTag.None);

    // Two lists that say the same of the same people; the check is left to those who need it even for empty lists.
    static bool SameLength<T1, T2>(T1[]? one, T2[]? other) => one is null || other is null || one.Length == other.Length;
    static bool IsAnySet<T1, T2>(T1[]? one, T2[]? other) => one is { Length: > 0 } || other is { Length: > 0 };
}
