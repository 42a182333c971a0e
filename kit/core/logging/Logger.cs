using System.Globalization;
using System.Text;

namespace Corvane.Core;

public sealed class Logger : LoggerBase
{
    /// <summary>The lowest level that this build writes, whatever the configuration enables.</summary>
#if LOG_ALL
    const LogLevel LowestWritten = LogLevel.Trace;
#else
    const LogLevel LowestWritten = LogLevel.Error;
#endif
    const int Levels = 5;

    [ThreadStatic] static bool reentrancyGuard;

    readonly string name;
    // Per level: bit i set means that the appender at index i of the registry gets the message.
    uint[] appenders = new uint[Levels];
    bool errorNeedsStackTrace;

    public Logger(Type type) : this(type.FullName ?? type.Name) { }

    public Logger(string logName)
    {
        name = logName;
        // In this order, or what changes in between would never be heard of.
        Config.OnConfigChanged += ConfigureAppenders;
        ConfigureAppenders();
    }

    public override bool IsEnabled(LogLevel logLevel) => (uint)logLevel < Levels && appenders[(int)logLevel] != 0;

    public override void Log(LogLevel level, Exception? e, string message, object?[] substitutions)
    {
        // What an appender or a text conversion logs while a message is being written would recurse.
        if (reentrancyGuard || level < LowestWritten || !IsEnabled(level) || string.IsNullOrEmpty(message)) return;
        reentrancyGuard = true;
        try
        {
            var text = substitutions is { Length: > 0 } ? Compose(message, substitutions, ref e) : message;
            var stackTrace = level == LogLevel.Error && errorNeedsStackTrace ? Environment.StackTrace : null;
            Write(level, text, e, stackTrace, DateTime.UtcNow);
        }
        finally
        {
            reentrancyGuard = false;
        }
    }

    public static void ProcessLoggedMessages()
    {
        var all = new List<IAppender>();
        Config.CompileAppenders(all);
        foreach (var appender in all.OfType<AppenderBase>()) appender.ProcessLoggedMessages();
    }

    static string Compose(string message, object?[] substitutions, ref Exception? e)
    {
        var texts = new object[substitutions.Length];
        StringBuilder? unplaced = null;
        for (var i = 0; i < substitutions.Length; i++)
        {
            var value = substitutions[i] is Func<string> lazy ? lazy() : substitutions[i];
            if (value is Exception exception && !References(message, i))
            {
                if (e == null) e = exception;
                else
                    (unplaced ??= new()).AppendLine().AppendLine("Detected exception in incorrectly formatted log:")
                        .Append(exception);
            }
            texts[i] = PrintUtil.ConvertToString(value);
        }
        string text;
        try { text = string.Format(CultureInfo.InvariantCulture, message, texts); }
        catch (FormatException) { text = message; }
        return text + unplaced;
    }

    static bool References(string message, int index) =>
        message.Replace("{{", "").Replace("}}", "").Contains($"{{{index}}}", StringComparison.Ordinal);

    void Write(LogLevel level, string text, Exception? e, string? stackTrace, DateTime time)
    {
        var mask = appenders[(int)level];
        for (var i = 0; mask != 0; i++, mask >>= 1)
        {
            if ((mask & 1) == 0) continue;
            try
            {
                var appender = Config.GetAppender(i);
                if (appender is AppenderBase full) full.WriteMessage(level, name, text, e, stackTrace, time);
                else appender?.WriteMessage(level, name, text, e);
            }
            catch (Exception)
            {
                // A failing sink must not keep the others from the message, nor reach whoever logs.
            }
        }
    }

    void ConfigureAppenders()
    {
        lock (Config.lockObj) Configure(Config.Current);
    }

    void Configure(Config config)
    {
        var masks = new uint[Levels];
        for (var level = 0; level < Levels; level++) masks[level] = config.GetAppenders(name, (LogLevel)level);
        appenders = masks;
        var needed = false;
        for (var i = 0; i < Config.MaxAppenders; i++)
            if ((masks[(int)LogLevel.Error] >> i & 1) != 0
                && Config.GetAppender(i) is AppenderBase { UsesStackTrace: true } a)
                needed |= a.UsesStackTraceForLevel(LogLevel.Error);
        errorNeedsStackTrace = needed;
    }

    protected override void Dispose(bool disposing) => Config.OnConfigChanged -= ConfigureAppenders;
}
