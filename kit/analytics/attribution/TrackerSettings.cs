namespace Corvane.Attribution;

public enum TrackerEnvironment { Sandbox, Production }
public enum TrackerLogLevel { Verbose = 1, Debug, Info, Warning, Error, Assert }

public sealed record UATrackerSettings
{
    public TrackerEnvironment TrackerEnvironment { get; init; } = TrackerEnvironment.Sandbox;
    public TrackerLogLevel TrackerLogLevel { get; init; } = TrackerLogLevel.Verbose;

    // How the question which strategies are on is asked again
    public TimeSpan MMPToggleConfigRetryInitialDelay { get; init; } = TimeSpan.FromSeconds(1);
    public double MMPToggleConfigRetryIntervalMultiplier { get; init; } = 2;
    public int MMPToggleConfigMaxRetries { get; init; } = 3;
    public TimeSpan MMPToggleConfigMaxRetryDelay { get; init; } = TimeSpan.FromMinutes(1);
}

/// <summary>Whom and what a session is for. With a bad argument it stays empty, and no tracker takes it.</summary>
public sealed class SessionStartSettings
{
    public SessionStartSettings(string? cvid, string? gameId, TrackerEnvironment environment, string? gameBundleVersion)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(cvid, "cvid");
        checks.True(IsValidCVID(cvid), "IsValidCVID(cvid)");
        checks.NotNull(gameId, "gameId");
        checks.NotNull(gameBundleVersion, "gameBundleVersion");
        if (!checks.IsSuccessful) return;
        CVID = cvid;
        GameID = gameId;
        Environment = environment;
        GameBundleVersion = gameBundleVersion;
    }

    public string? CVID { get; }
    public string? GameID { get; }
    public TrackerEnvironment Environment { get; }
    public string? GameBundleVersion { get; }
    public TrackerLogLevel LogLevel { get; init; } = TrackerLogLevel.Info;

    /// <summary>Ids of users are handed out in ranges, which their first digits tell.</summary>
    public static bool IsValidCVID(string? cvid)
    {
        if (StringUtil.TryParseInvariant(cvid, out long id))
            return id / 10_000_000_000 is (>= 2 and <= 4) or (>= 7 and <= 9999);
        Log<SessionStartSettings>.Error("Invalid CVID.");
        return false;
    }
}
