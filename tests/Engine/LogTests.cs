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

    sealed class FullDisk : StringWriter
    {
        public override void WriteLine(string? value) => throw new IOException("No space left.");
    }
}
