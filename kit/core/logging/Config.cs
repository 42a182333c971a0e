using System.Diagnostics.CodeAnalysis;

namespace Corvane.Core;

/// <summary>
/// Which appenders get which messages: a registry of appenders under short keys, and a list of rules that switch them
/// on and off by logger name and level. Loggers turn the rules into bit masks again after every change.
/// </summary>
public sealed partial class Config
{
    // Loggers keep one bit per appender; the last one stays free.
    public const int MaxAppenders = 31;

    const string ConsoleAppenderReplaced =
        "NO LONGER SUPPORTED: RegisterAppender() called with ConsoleAppender inside of Vaelo.  ConsoleAppender is now stdout-only; "
        + "VaeloConsoleAppender must be used in Vaelo.  The given appender has been swapped with VaeloConsoleAppender instead.  "
        + "Please change all RegisterAppender() calls made within Vaelo to use VaeloConsoleAppender rather than ConsoleAppender.";

    // Re-entrant on purpose: loggers read the configuration while a change is being announced. They hold it for as long
    // as they do, or of two changes at once the older one could win.
    internal static readonly object lockObj = new();
    static readonly List<(string Key, IAppender Appender)> registry = [];
    static Config? currentConfig;
    static string? playerId;

    readonly List<LogConfig> logConfigs;

    public static event Action? OnConfigChanged;

    public Config(IEnumerable<LogConfig> logConfigs) => this.logConfigs = [.. logConfigs];

    /// <summary>Set to none, the next reader gets the default configuration again.</summary>
    [AllowNull]
    public static Config Current
    {
        get
        {
            lock (lockObj)
            {
                if (currentConfig != null) return currentConfig;
                var created = currentConfig = new Config(
                    [new LogConfig(true, LogLevel.Info, ".*", ["console"], [], true)]);
                RegisterDefaultAppender();
                return created;
            }
        }
        set
        {
            lock (lockObj)
            {
                currentConfig = value;
                if (registry.Count == 0) RegisterDefaultAppender();
            }
            RaiseConfigChanged();
        }
    }

    /// <summary>The player whom rules with player ids are compared with.</summary>
    public static string? PlayerId
    {
        get { lock (lockObj) return playerId; }
        set => SetPlayerId(value);
    }

    public static void SetPlayerId(string? value)
    {
        lock (lockObj) playerId = value;
        RaiseConfigChanged();
    }

    public LogConfig[] LogConfigs { get { lock (lockObj) return [.. logConfigs]; } }

    public bool AddLogConfig(LogConfig? logConfig)
    {
        if (logConfig == null) return false;
        lock (lockObj)
        {
            if (logConfigs.Contains(logConfig)) return false;
            logConfigs.Add(logConfig);
        }
        RaiseConfigChanged();
        return true;
    }

    public bool RemoveLogConfig(LogConfig? logConfig)
    {
        if (logConfig == null) return false;
        lock (lockObj)
            if (!logConfigs.Remove(logConfig)) return false;
        RaiseConfigChanged();
        return true;
    }

    public static bool RegisterAppender(string? key, IAppender? appender)
    {
        if (key == null || appender == null) return false;
        if (appender is ConsoleAppender)
        {
            // The standard output belongs to whoever drives the program by it.
            var console = new VaeloConsoleAppender();
            console.WriteMessage(LogLevel.Warn, typeof(Config).FullName!, ConsoleAppenderReplaced, null);
            appender = console;
        }
        key = Normalise(key);
        lock (lockObj)
        {
            if (registry.Count >= MaxAppenders) return false;
            var known = registry.FindIndex(entry => entry.Key == key);
            if (known >= 0)
            {
                registry[known] = (key, appender);
                return true;
            }
            registry.Add((key, appender));
        }
        RaiseConfigChanged();
        return true;
    }

    public static bool UnRegisterAppender(string? key)
    {
        if (key == null) return false;
        key = Normalise(key);
        lock (lockObj)
            if (registry.RemoveAll(entry => entry.Key == key) == 0) return false;
        // Later appenders have moved down by one bit.
        RaiseConfigChanged();
        return true;
    }

    public static void ClearAppenders() { lock (lockObj) registry.Clear(); }

    public static IAppender? GetAppender(int index)
    {
        lock (lockObj) return (uint)index < registry.Count ? registry[index].Appender : null;
    }

    public static void CompileAppenders(List<IAppender> appenderList)
    {
        lock (lockObj) appenderList.AddRange(registry.Select(entry => entry.Appender));
    }

    /// <summary>
    /// One bit per appender that gets messages of this level from the logger of this name; later rules win.
    /// </summary>
    public uint GetAppenders(string? name, LogLevel level)
    {
        if (string.IsNullOrEmpty(name)) return 0;
        lock (lockObj)
        {
            uint mask = 0;
            foreach (var rule in logConfigs)
            {
                if (!rule.AppliesTo(name, level, playerId)) continue;
                for (var i = 0; i < registry.Count; i++)
                    if (rule.Names(registry[i].Key)) mask = rule.Enable ? mask | 1u << i : mask & ~(1u << i);
            }
            return mask;
        }
    }

    static void RegisterDefaultAppender() => RegisterAppender("console", new VaeloConsoleAppender());

    static void RaiseConfigChanged()
    {
        try { OnConfigChanged?.Invoke(); }
        catch (Exception)
        {
            // Logging cannot report its own failures.
        }
    }

    internal static string Normalise(string key) => key.ToLowerInvariant().Trim();
}
