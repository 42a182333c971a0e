/*
 * Asks the experiment service for the settings of conversion values and for the value itself. Both
 * requests go through Ask, which checks the operating system, sends its major version along and
 * gives the answer to a reader function. The readers turn missing, failed or malformed answers
 * into null or a status instead of throwing.
 */
namespace Corvane.Attribution;

/// <summary>The number by which phones of one make tell advertisers what an install was worth.</summary>
public abstract class SKAdConversionValueAdapterBase
{
    public enum ConversionRequestResult { Success, NotAvailable, ServiceError, InternalError, OtherError }

    public sealed record ConversionConfiguration(
        bool UseCorvaneCv = false, TimeSpan MaxCvUpdateTimeSec = default, TimeSpan CvPollIntervalSec = default,
        int ReservedErrorValue = 0);

    /// <summary>
    /// The defaults describe an answer without a value: NotAvailable and -1. The readers below rely
    /// on this when they return an empty new().
    /// </summary>
    public sealed record ConversionResult(
        ConversionRequestResult Status = ConversionRequestResult.NotAvailable, int ConversionValue = -1);

    public abstract Task<ConversionConfiguration?> GetConfigurationAsync();
    public abstract Task<ConversionResult?> GetConversionValueAsync();
}

/// <summary>Reads both from experiments. On any other system the answer is nothing.</summary>
public sealed class SKAdConversionValueAdapter(OVRAService ovraService, DeviceInfoBase? deviceInfo = null)
    : SKAdConversionValueAdapterBase
{
    const string requestConfiguration = "all_games_ios_cv_initialize", requestConversionValue = "all_games_ios_cv_poll";
    const int MAX_ERROR_MSG_LENGTH = 60;

    public override Task<ConversionConfiguration?> GetConfigurationAsync() =>
        Ask(requestConfiguration, OVRAResultToConfiguration);
    public override Task<ConversionResult?> GetConversionValueAsync() =>
        Ask(requestConversionValue, OVRAResultToConversionValue);

    /// <summary>
    /// A null from here means that the system was not recognized, or that the reader itself
    /// answered null.
    /// </summary>
    Task<T?> Ask<T>(string experiment, Func<AssignmentsResult?, T?> read) where T : class
    {
        var system = (deviceInfo ?? DeviceInfo.Instance).OperatingSystem;
        // Expects exactly two words, the second a version with at least major and minor: "iOS
        // 17.4" passes, while "Android 14" and "iOS 17" end in null.
        if (system.Split(' ') is not ["iOS", var number] || !Version.TryParse(number, out var version))
        {
            Log<SKAdConversionValueAdapter>.Error("Invalid iOS version");
            return Task.FromResult<T?>(null);
        }
        // Only the major version counts for the assignment, so 17.4 is sent as "17.00".
        var attributes = new Dictionary<string, string> { ["request.client.os_major_version"] = $"{version.Major}.00" };
        // A failed or cancelled request reaches the reader as null, so each reader decides what a
        // failure means.
        return ovraService.Assignments([experiment], attributes)
            .Callback(ended => read(ended.IsCompletedSuccessfully ? ended.Result : null));
    }

    /// <summary>
    /// Null stands for every failure. Variables that are absent are none: with only
    /// "use_corvane_cv" = "true" and "cv_poll_interval_sec" = "30", the result is true, zero
    /// seconds, 30 seconds and 0.
    /// </summary>
    static ConversionConfiguration? OVRAResultToConfiguration(AssignmentsResult? answer)
    {
        const string step = nameof(OVRAResultToConfiguration);
        if (!IsAnswered(answer, step)) return null;
        var assignment = answer!.Assignments.GetValueOrDefault(requestConfiguration);
        if (assignment is not { IsSuccessful: true, Variables: var given }) return null;
        if (!Holds(given.Count > 0, step, "no values returned")) return null;
        try
        {
            return new(bool.Parse(given.GetValueOrDefault("use_corvane_cv", "false")),
                Seconds("max_cv_update_time_sec"), Seconds("cv_poll_interval_sec"),
                ConvertInvariant.ToInt32(given.GetValueOrDefault("reserved_error_value", "0")));
        }
        catch (Exception e) when (e is FormatException or OverflowException or ArgumentException)
        {
            return null;
        }

        TimeSpan Seconds(string name) =>
            TimeSpan.FromSeconds(ConvertInvariant.ToDouble(given.GetValueOrDefault(name, "0")));
    }

    /// <summary>
    /// Unlike the configuration, this always yields a result, and its status tells the failures
    /// apart.
    /// </summary>
    static ConversionResult OVRAResultToConversionValue(AssignmentsResult? answer)
    {
        const string step = nameof(OVRAResultToConversionValue);
        var failed = new ConversionResult(ConversionRequestResult.OtherError);
        if (!IsAnswered(answer, step)) return failed;
        var assignment = answer!.Assignments.GetValueOrDefault(requestConversionValue);
        if (!Holds(assignment is not null, step, "missing experiment")) return failed;
        // An unsuccessful assignment counts as NotAvailable and is not logged, whereas a missing
        // one is logged and gives OtherError.
        if (!assignment!.IsSuccessful) return new();
        if (!Holds(assignment.Variables.Count > 0, step, "no values returned")) return failed;
        // A value takes precedence over an error code. "12" gives Success with 12, and a text that
        // is no whole number gives NotAvailable with -1.
        if (assignment.Variables.TryGetValue("conversion_value", out var text))
            return StringUtil.TryParseInvariant(text, out int value)
                ? new(ConversionRequestResult.Success, value) : new();
        return assignment.Variables.GetValueOrDefault("code") switch
        {
            "CONDITION_EVALUATION_ERROR_FROM_SEGMENTS_SERVICE" => new(ConversionRequestResult.ServiceError),
            "INTERNAL_ERROR" => new(ConversionRequestResult.InternalError),
            _ => failed,
        };
    }

    /// <summary>
    /// The order matters: the second check reads the answer and is reached only when there is one.
    /// The error text is cut to 60 characters for the log.
    /// </summary>
    static bool IsAnswered(AssignmentsResult? answer, string step) =>
        Holds(answer is not null, step, "received null response")
        && Holds(answer!.IsSuccessful, step, string.Concat($"{answer.ErrorInfo}".Take(MAX_ERROR_MSG_LENGTH)));

    /// <summary>
    /// Returns the condition itself, so that a check and its log entry fit into one if.
    /// </summary>
    static bool Holds(bool condition, string step, string otherwise)
    {
        if (!condition) Log<SKAdConversionValueAdapter>.Error("{0} {1}", step, otherwise);
        return condition;
    }
}

/// <summary>Where the number would go. This system has nobody who takes it.</summary>
public static class SkadIOS
{
    public static void SkadUpdateConversionValue(int value) { }
    public static void SkadRegisterForAttribution() { }
}
