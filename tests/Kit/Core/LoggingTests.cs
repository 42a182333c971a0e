/*
 * Checks the way of a log message from a Logger through the rules of Config to the appenders, and
 * on to the console of the engine. LogCapture collects what arrives, and Take returns and empties
 * it. Rules, appenders and the player's id are static and shared, so each test that changes them
 * puts them back. Busy and Appender are small appenders that run an action of the test at the
 * moment the logger calls them.
 */
using Corvane.Core;
using Vaelo;

namespace Kit.Tests.Core;

public sealed class LoggingTests : IDisposable
{
    readonly LogCapture logged = new();

    public void Dispose() => logged.Dispose();

    [Fact]
    public void Messages_are_written_whatever_their_format_and_arguments()
    {
        var log = new Logger("A.B");
        var first = new InvalidOperationException("first");
        // Lists and dictionaries are written out by their elements, null as (null), and a function
        // is called for its text.
        object?[] arguments = [5, null, new[] { 1, 2 }, new Dictionary<string, int> { ["a"] = 1 }, () => "lazy"];
        log.ErrorParams("{0} {1} {2} {3} {4}", arguments);
        log.Error("broken {1}", 5);
        log.Error("a {{b}}");
        log.Error("failed", first);
        log.Error("failed {0}", (object)first.GetType());
        // An empty message writes nothing, even with an exception, and the warning below is under
        // the level. Seven calls therefore give five lines.
        log.Error(first, "");
        log.Warn("below the level of this build");

        Assert.Equal(["5 (null) [ { 1 } { 2 } ] [ { a=1 } ] lazy", "broken {1}", "a {{b}}", "first: failed", "failed System.InvalidOperationException"], logged.Take());
        // Rendering must not write its texts back into the array of the caller.
        Assert.Equal(5, arguments[0]);

        // The message has no place for the second exception, so it is added below the text instead
        // of being lost.
        log.Error(first, "failed", new InvalidOperationException("second"));
        Assert.StartsWith($"first: failed{Environment.NewLine}Detected exception in incorrectly formatted log:{Environment.NewLine}System.InvalidOperationException: second", Assert.Single(logged.Take()));
    }

    [Fact]
    public void A_failing_or_logging_appender_disturbs_nobody()
    {
        var log = new Logger("A.B");
        var calls = 0;
        // The name is " Talker " here, "talker" when registered and "TALKER" when removed: neither
        // case nor outer blanks count.
        var rule = new Config.LogConfig(true, LogLevel.Error, "A", [" Talker "], null, false);
        Config.RegisterAppender("talker", new Appender(() =>
        {
            calls++;
            // Logging from inside an appender would call it again without end. The inner message
            // is dropped, so calls stays at 1 and "again" is not captured, and the exception after
            // it does not keep "once" from the other appender.
            log.Error("again");
            throw new InvalidOperationException();
        }));
        Config.Current.AddLogConfig(rule);
        try
        {
            log.Error("once");
            Assert.Equal(["once"], logged.Take());
            Assert.Equal(1, calls);
        }
        finally
        {
            Config.Current.RemoveLogConfig(rule);
            Config.UnRegisterAppender("TALKER");
        }
        // This logger is older than the rule, so it has to notice both that the rule came and that
        // it went.
        log.Error("later");
        Assert.Equal(["later"], logged.Take());
        Assert.Equal(1, calls);
    }

    [Fact]
    public void An_appender_that_comes_while_a_logger_is_made_gets_its_messages()
    {
        // The rule names both appenders before either is registered, and "late" is registered only
        // while the logger asks "early" about stack traces. The one message must reach it, and
        // only once.
        var rule = new Config.LogConfig(true, LogLevel.Error, "A", ["early", "late"], null, false);
        var written = 0;
        Config.Current.AddLogConfig(rule);
        Config.RegisterAppender("early", new Busy(() =>
            Config.RegisterAppender("late", new Appender(() => written++))));
        try
        {
            new Logger("A.B").Error("once");
            Assert.Equal(1, written);
        }
        finally
        {
            Config.Current.RemoveLogConfig(rule);
            Config.UnRegisterAppender("early");
            Config.UnRegisterAppender("late");
        }
    }

    [Fact]
    public void A_level_that_is_off_costs_no_memory()
    {
        var log = new Logger("A.B");
        // The first call pays for whatever is set up only once. It comes before the measurement so
        // that the loop shows the cost of a call alone.
        log.Debug("warm {0} {1}", 1, 2.5);
        var before = GC.GetAllocatedBytesForCurrentThread();
        // Parameters of type object would box both numbers at each call, so zero bytes also rules
        // that out.
        for (var i = 0; i < 1000; i++) log.Debug("off {0} {1}", i, 2.5);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    /// <summary>
    /// The first character of a line is its separator, followed by enable or disable, level,
    /// pattern for the name, appenders and, if wanted, players. Enabling Info turns on Info, Warn
    /// and Error. Disabling Warn for ^A then takes away Info and Warn, so A.B keeps Error while B
    /// keeps all three. An unknown level or a broken pattern makes the load fail with
    /// InvalidFormat.
    /// </summary>
    [Theory]
    [InlineData("|enable|Info|.*|capture", "A.B", "Info Warn Error")]
    [InlineData("|enable|info|.*|capture\n;disable;Warn;^A;Capture,other", "A.B", "Error")]
    [InlineData("|enable|info|.*|capture\n;disable;Warn;^A;Capture,other", "B", "Info Warn Error")]
    [InlineData("|enable|Error|.*|capture|me, you", "A.B", "Error")]
    [InlineData("|enable|Error|.*|capture|Me", "A.B", "")]
    [InlineData("|enable|Error|.*", "A.B", "")]
    [InlineData("|enable|Loud|.*|capture", "A.B", "InvalidFormat")]
    [InlineData("|enable|Error|(|capture", "A.B", "InvalidFormat")]
    public void Rules_decide_by_name_level_and_player(string file, string name, string levels)
    {
        var loaded = Config.Load(file.Split('\n'));
        // The players of a rule are compared with this id when appenders are looked up, so it can
        // be set after loading. It is cleared before the assertion, so a failing case does not
        // pass it on.
        Config.PlayerId = "you";
        var actual = loaded.Config is { } config
            ? string.Join(" ", Enum.GetValues<LogLevel>().Where(level => config.GetAppenders(name, level) != 0))
            : loaded.Error.ToString();
        Config.PlayerId = null;
        Assert.Equal(levels, actual);
    }

    [Fact]
    public void The_engine_gets_long_entries_in_chunks_and_those_of_other_threads_with_the_next_frame()
    {
        using var host = new HeadlessHost();
        var entries = new List<string>();
        void Collect(string text, string trace, LogKind kind) => entries.Add(text);
        Engine.MessageLogged += Collect;
        try
        {
            var console = new VaeloConsoleAppender();
            console.WriteMessage(LogLevel.Error, "A", new string('x', 2000), new InvalidOperationException("boom"));
            // The 2000 characters and their prefix are cut at 900. The third entry carries the
            // rest with the type of the exception.
            Assert.Equal([900, 900], entries.Take(2).Select(entry => entry.Length));
            Assert.EndsWith("x - with exception System.InvalidOperationException:", entries[2]);
            Assert.Equal("InvalidOperationException: boom", entries[3]);

            entries.Clear();
            var other = new Thread(() =>
            {
                console.WriteMessage(LogLevel.Error, "A", "one\ntwo", null);
                console.WriteMessage(LogLevel.Error, "A", "three", null);
            });
            other.Start();
            other.Join();
            // Entries from another thread wait until the host makes its next step, then arrive in
            // order, each whole even with a line break in it.
            Assert.Empty(entries);
            host.Step();
            Assert.Equal(["one\ntwo", "three"], entries.Select(entry => entry.Split("ERROR: ")[1]));

            // The engine's errors are logged too, but not those that come from there.
            using var forwarder = new LogCallbackForwarder();
            Engine.MessageLogged += forwarder.Handler;
            logged.Take();
            // The exception is really thrown and caught, so it carries a stack trace when it is
            // logged.
            var thrown = Assert.Throws<FormatException>(() => int.Parse("x"));
            other = new Thread(() => new Logger("A.B").Error(thrown, "later"));
            other.Start();
            other.Join();
            // The step delivers the waiting entry to the engine and so to the forwarder. If that
            // logged it once more, Take would hold two lines.
            host.Step();
            Assert.EndsWith("later", Assert.Single(logged.Take()));
            Engine.MessageLogged -= forwarder.Handler;
        }
        finally
        {
            Engine.MessageLogged -= Collect;
        }
    }

    /// <summary>Does something while a logger asks it what it needs.</summary>
    sealed class Busy(Action asked) : AppenderBase
    {
        public override bool UsesStackTrace
        {
            get
            {
                // Runs inside the logger's own question, which is how the test changes the
                // registration at that very moment.
                asked();
                return false;
            }
        }

        public override void WriteMessage(LogLevel level, string name, string message, Exception? e,
            string? stackTrace, DateTime timeOccurred) { }
    }

    sealed class Appender(Action written) : IAppender
    {
        public void WriteMessage(LogLevel level, string name, string message, Exception? e) => written();
    }
}
