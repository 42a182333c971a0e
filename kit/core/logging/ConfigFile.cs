/*
 * Turns the lines of a rule file into a Config and reports failure as an error code instead of an
 * exception. LoadFromFile reads the lines and hands them to Load, where the Config constructor
 * runs ParseRule on each. Lines that are too short or have too few fields are dropped there, while
 * a bad level or pattern throws and fails the whole load.
 */
namespace Corvane.Core;

public enum CvLoggerLoadError
{
    None = 1,
    Unknown = -1,
    NotFound = -2,
    InvalidFormat = -3,
}

public sealed class LoadConfigResult
{
    public bool IsSuccessful { get; }
    public CvLoggerLoadError Error { get; }
    public Config? Config { get; }

    public LoadConfigResult(Config config) => (IsSuccessful, Error, Config) = (true, CvLoggerLoadError.None, config);
    /// <summary>
    /// IsSuccessful stays false and Config stays null.
    /// </summary>
    public LoadConfigResult(CvLoggerLoadError error) => Error = error;
}

public sealed partial class Config
{
    /// <summary>
    /// Reads rules, one a line. The first character of a line separates its fields: enable, level, pattern, appenders
    /// and perhaps players.
    /// </summary>
    public Config(IEnumerable<string>? configLines) =>
        logConfigs = [.. (configLines ?? []).Select(ParseRule).OfType<LogConfig>()];

    public static LoadConfigResult Load(IEnumerable<string> configLines)
    {
        try { return new(new Config(configLines)); }
        catch (Exception) { return new(CvLoggerLoadError.InvalidFormat); }
    }

    public static LoadConfigResult LoadFromFile(string filename)
    {
        if (!File.Exists(filename)) return new(CvLoggerLoadError.NotFound);
        try
        {
            var lines = File.ReadAllLines(filename);
            if (StorageProfiler.IsEnabled)
                StorageProfiler.RegisterStorageInputTransfer(filename, (ulong)new FileInfo(filename).Length);
            // Load turns its own failures into InvalidFormat, so Unknown is left for errors in
            // reading.
            return Load(lines);
        }
        catch (Exception)
        {
            return new(CvLoggerLoadError.Unknown);
        }
    }

    static LogConfig? ParseRule(string? line)
    {
        if (line is not { Length: > 1 }) return null;
        // In ";enable;Warn;A|B;console" the separator is ';', which leaves '|' free for the
        // pattern; the four fields make a rule without players.
        var fields = line[1..].Split(line[0]);
        if (fields.Length < 4) return null;
        return new LogConfig(
            fields[0].ToLowerInvariant() == "enable",
            Enum.Parse<LogLevel>(fields[1], ignoreCase: true),
            fields[2],
            [.. fields[3].Split(',')],
            fields.Length > 4 ? [.. fields[4].Split(',').Select(id => id.Trim())] : null,
            safeMode: false);
    }
}
