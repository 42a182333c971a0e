/*
 * Plain records of performance and session data for the remote log, one class for each metric.
 * Each passes its metric name to a base, and the choice of base decides which common data comes
 * along: load time, device information, the login funnel, or only what PerformanceMetric has. The
 * classes themselves compute nothing. Their values are strings, so the caller does the measuring
 * and formatting. Public properties make up the data, so adding one, or turning a field into one,
 * changes what is sent.
 */
namespace Corvane.RemoteLog;

public sealed class PerformanceMetricInteractive() : PerformanceMetricWithLoadTime("interactive");

public sealed class PerformanceMetricLevel() : PerformanceMetricWithLoadTime("level")
{
    /// <summary>
    /// The level is named by text, and Sequence is separate from it. Neither is derived from the
    /// other.
    /// </summary>
    public string? LevelId { get; set; }
    public string? Sequence { get; set; }
}

public sealed class PerformanceMetricLoadToInteractive() : PerformanceMetricWithLoadTime("load_to_interactive")
{
    /// <summary>
    /// Frame times and memory are given as text without a unit in the name, so callers have to
    /// agree on one.
    /// </summary>
    public string? AvgFrameTime { get; set; }
    public string? MaxFrameTime { get; set; }
    public string? MemUsage { get; set; }
    public string? LoadTier { get; set; }
}

public sealed class PerformanceMetricBetweenLevels() : PerformanceMetricWithDeviceInfo("between_levels")
{
    public string? AvgFrameTime { get; set; }
    public string? LoadTier { get; set; }
    public string? LevelId { get; set; }
    public string? MaxFrameTime { get; set; }
    public string? MemUsage { get; set; }
}

public sealed class PerformanceMetricDeviceInfo() : PerformanceMetricWithDeviceInfo("device_info")
{
    /// <summary>
    /// The only value this metric adds; the rest comes from the device information base.
    /// </summary>
    public string? OSVersion { get; set; }
}

public sealed class PerformanceMetricLast60Seconds() : PerformanceMetricWithDeviceInfo("last_60_seconds")
{
    /// <summary>The service has no place for it, so it is a field, and not sent.</summary>
    public string? LevelId;

    /// <summary>
    /// The names here carry their units, MS and MB, so they differ from AvgFrameTime and MemUsage
    /// in the other metrics. Code that reads both kinds has to look for both names.
    /// </summary>
    public string? AvgFrameTimeMS { get; set; }
    public string? LoadTier { get; set; }
    public string? MaxFrameTimeMS { get; set; }
    public string? MemUsageMB { get; set; }
}

public sealed class PerformanceMetricStutterGameAction() : PerformanceMetricWithDeviceInfo("stutter_game_action")
{
    public string? GameActionId { get; set; }
    /// <summary>
    /// Four metrics have a StutterRate, and the metric name tells what it covers: a game action,
    /// the last 60 seconds, a level or the load.
    /// </summary>
    public string? StutterRate { get; set; }
}

public sealed class PerformanceMetricStutterLast60Seconds()
    : PerformanceMetricWithDeviceInfo("stutter_last_60_seconds")
{
    public string? StutterRate { get; set; }
}

public sealed class PerformanceMetricStutterLevel() : PerformanceMetricWithDeviceInfo("stutter_level")
{
    /// <summary>
    /// Ties the rate to one level, which the 60-second and load variants have no property for.
    /// </summary>
    public string? LevelId { get; set; }
    public string? StutterRate { get; set; }
}

public sealed class PerformanceMetricStutterLoadToInteractive()
    : PerformanceMetricWithDeviceInfo("stutter_load_to_interactive")
{
    public string? StutterRate { get; set; }
}

public sealed class PerformanceMetricToActivity() : PerformanceMetricWithDeviceInfo("to_activity")
{
    public string? AvgFrameTime { get; set; }
    public string? LoadTier { get; set; }
    /// <summary>
    /// Names the action by GameActionId, as the stutter metric for game actions does, so the two
    /// can be matched.
    /// </summary>
    public string? GameActionId { get; set; }
    public string? MaxFrameTime { get; set; }
    public string? MemUsage { get; set; }
}

public sealed class PerformanceMetricLoginFunnel() : PerformanceMetricWithLoginFunnel("login_funnel")
{
    /// <summary>
    /// Present on the funnel and its failure, but not on the view metric, which has ViewName
    /// instead.
    /// </summary>
    public string? ConfirmationMethod { get; set; }
}

public sealed class PerformanceMetricLoginFunnelFailure() : PerformanceMetricWithLoginFunnel("login_funnel_failure")
{
    /// <summary>
    /// Sets a failure apart from the plain funnel metric, which otherwise has the same property.
    /// </summary>
    public string? ErrorMessage { get; set; }
    public string? ConfirmationMethod { get; set; }
}

public sealed class PerformanceMetricLoginFunnelView() : PerformanceMetricWithLoginFunnel("login_funnel_view")
{
    public string? ViewName { get; set; }
}

public sealed class PerformanceMetricAppInfo() : PerformanceMetric("app_info")
{
    public string? AppBuildNumber { get; set; }
    public string? AppVersion { get; set; }
    public string? BuildId { get; set; }
    public string? GameSKU { get; set; }
    /// <summary>
    /// PerformanceMetricSessionInfo has a SessionId too. Give both the same text so that build and
    /// session can be joined.
    /// </summary>
    public string? SessionId { get; set; }
}

/// <summary>
/// Holds personal data such as name, email, phone and birthdate, so take care where an instance is
/// kept or printed.
/// </summary>
public sealed class PerformanceMetricDemographic() : PerformanceMetric("demographic")
{
    /// <summary>
    /// The age range isn't worked out from Birthdate. A caller who knows only one of them fills in
    /// just that.
    /// </summary>
    public string? AgeMax { get; set; }
    public string? AgeMin { get; set; }
    public string? Birthdate { get; set; }
    public string? City { get; set; }
    public string? Country { get; set; }
    public string? Email { get; set; }
    public string? EmailStatus { get; set; }
    public string? FirstName { get; set; }
    public string? Gender { get; set; }
    public string? IpCountry { get; set; }
    public string? LastName { get; set; }
    public string? Locale { get; set; }
    public string? Phone { get; set; }
    public string? PictureUrl { get; set; }
    public string? State { get; set; }
    public string? Timezone { get; set; }
    public string? UserName { get; set; }
    public string? Zip { get; set; }
}

public sealed class PerformanceMetricLevelUp() : PerformanceMetric("level_up")
{
    public string? LevelId { get; set; }
    /// <summary>
    /// Supplied by the caller as text. The class neither takes the time itself nor checks the
    /// format.
    /// </summary>
    public string? Timestamp { get; set; }
}

public sealed class PerformanceMetricNetworkPerf() : PerformanceMetric("network_perf")
{
    /// <summary>
    /// The prefixes group the values: Conn for the connection, Req for the request and Res for the
    /// response. Lengths, times and the status are text as well, so a status of 200 is given as
    /// "200".
    /// </summary>
    public string? ConnTime { get; set; }
    public string? ConnType { get; set; }
    public string? DeviceModel { get; set; }
    public string? DeviceType { get; set; }
    public string? ReqContLength { get; set; }
    public string? ReqHost { get; set; }
    public string? ReqMethod { get; set; }
    public string? ReqSendTime { get; set; }
    public string? ReqUri { get; set; }
    public string? ResCompressed { get; set; }
    public string? ResContLength { get; set; }
    public string? ResStatus { get; set; }
}

public sealed class PerformanceMetricSessionInfo() : PerformanceMetric("session_info")
{
    /// <summary>
    /// Describes the connection at session level, while ConnType in the network metric belongs to a
    /// single request.
    /// </summary>
    public string? NetworkConnection { get; set; }
    public string? ResumeType { get; set; }
    public string? SessionId { get; set; }
}
