/*
 * Compares the Corvane JSON reader and writer with System.Text.Json, then checks the batcher's
 * slowest frame and the allocations of log calls whose level is off. Run builds one JSON text of
 * about a million characters before any timing and gives it to both readers, as a string to one
 * and as UTF-8 bytes to the other. The writers each produce 5000 games with the same fields, so
 * WriteGame and WriteRecordUtf8 have to change together or the ratio loses its meaning.
 */
using System.Buffers;
using System.Diagnostics;
using System.Text;
using System.Text.Json;
using Corvane.Core;
using Corvane.Runtime;
using static Bench.Figures;

namespace Bench;

/// <summary>The kit against the platform's own JSON, its batcher in frames, and its switched-off logging.</summary>
static class KitBench
{
    public static void Run()
    {
        var record = MakeRecord(1 << 20);
        var utf8 = Encoding.UTF8.GetBytes(record);
        Compare("JSON reader", () => Walk(record), () => Walk(utf8), 0.5);
        Compare("JSON writer", WriteRecord, WriteRecordUtf8, 0.5);
        QueueJobs();
        LogNothing();
    }

    static void Compare(string name, Action ours, Action platform, double atLeast)
    {
        // The platform's time is divided by ours, so higher is better: 10 ms against 16 ms gives
        // 0.625, which passes a floor of 0.5.
        var speed = Best(platform) / Best(ours);
        Report(name, speed >= atLeast, $"{speed:P0} of the platform's speed");
    }

    static string MakeRecord(int length)
    {
        var text = new StringWriter();
        var writer = new Corvane.Runtime.JsonWriter(text);
        writer.ArrayBegin();
        // The length is checked before each game and counts characters, so the text ends up longer
        // than asked by at most one game and the closing bracket.
        for (var i = 0; text.GetStringBuilder().Length < length; i++)
            WriteGame(writer, i);
        writer.ArrayEnd();
        return text.ToString();
    }

    /// <summary>
    /// Covers the kinds of value a record can hold: long and short numbers, a fraction with many
    /// digits, text that needs escaping, null and a nested array. For i = 3 the strokes are 0, 3, 6
    /// and so on up to 21.
    /// </summary>
    static void WriteGame(IJsonWriter writer, int i)
    {
        writer.ObjectBegin();
        writer.Put("gameId", $"game-{i}");
        writer.Put("playerId", 1234567890L + i);
        writer.Put("level", i % 100);
        writer.Put("ratio", i / 7.0);
        writer.Put("isFinished", i % 2 == 0);
        writer.Put("word", "a \"quoted\" word\n");
        writer.PutNull("guess");
        writer.ObjectKey("strokes");
        writer.ArrayBegin();
        for (var point = 0; point < 8; point++)
            writer.Write(point * i);
        writer.ArrayEnd();
        writer.ObjectEnd();
    }

    static void Walk(string json)
    {
        var reader = new JsonReader(json);
        reader.IgnoreObject();
    }

    static void Walk(byte[] json)
    {
        // Read goes token by token to the end and throws on malformed JSON, but no value is
        // converted to a string or number here.
        var reader = new Utf8JsonReader(json);
        while (reader.Read())
        {
        }
    }

    static void WriteRecord()
    {
        // The buffer starts at 1 << 20 characters, as the platform's starts at as many bytes, so
        // that growing it weighs little in the comparison.
        var writer = new Corvane.Runtime.JsonWriter(new StringWriter(new StringBuilder(1 << 20)));
        writer.ArrayBegin();
        for (var i = 0; i < 5000; i++)
            WriteGame(writer, i);
        writer.ArrayEnd();
    }

    static void WriteRecordUtf8()
    {
        using var writer = new Utf8JsonWriter(new ArrayBufferWriter<byte>(1 << 20));
        writer.WriteStartArray();
        for (var i = 0; i < 5000; i++)
        {
            writer.WriteStartObject();
            writer.WriteString("gameId", $"game-{i}");
            writer.WriteNumber("playerId", 1234567890L + i);
            writer.WriteNumber("level", i % 100);
            writer.WriteNumber("ratio", i / 7.0);
            writer.WriteBoolean("isFinished", i % 2 == 0);
            writer.WriteString("word", "a \"quoted\" word\n");
            writer.WriteNull("guess");
            writer.WriteStartArray("strokes");
            for (var point = 0; point < 8; point++)
                writer.WriteNumberValue(point * i);
            writer.WriteEndArray();
            writer.WriteEndObject();
        }
        writer.WriteEndArray();
        writer.Flush();
    }

    static void QueueJobs()
    {
        var slowest = new List<double>();
        for (var round = 0; round < 25; round++)
        {
            var sent = 0;
            // Nothing beats by itself: the batches move on when the loop below pumps, which lets
            // each pump be timed as one frame.
            var heartBeat = new ManualHeartBeat();
            using var batcher = new Batcher<string>(heartBeat, (jobs, done) =>
            {
                sent += jobs.Count;
                done(BatchRetryType.None);
            });
            batcher.Add(Enumerable.Range(0, 10_000).Select(i => "job"));
            // Opens this round's slot at zero; the loop raises it to the longest pump. Adding the
            // jobs happens before the clock starts and is not part of the figure.
            slowest.Add(0);
            while (sent < 10_000)
            {
                var start = Stopwatch.GetTimestamp();
                heartBeat.Pump();
                slowest[^1] = Math.Max(slowest[^1], Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            }
        }
        // The middle one of many rounds: the first is the compiler's, and some belong to whatever else runs on the
        // machine.
        slowest.Sort();
        Report("Slowest frame of 10,000 jobs through the batcher", slowest[slowest.Count / 2], 4, "ms");
    }

    static void LogNothing()
    {
        var log = Log<Batcher<int>>.Instance;
        // The first round only warms up, since first use may allocate; the second is reported and
        // must come to exactly 0 bytes.
        for (var round = 0; round < 2; round++)
        {
            // Counts this thread alone, so allocations on other threads cannot disturb the result.
            var before = GC.GetAllocatedBytesForCurrentThread();
            for (var i = 0; i < 1000; i++)
                if (log.IsEnabled(LogLevel.Debug))
                    log.Debug("job {0} of {1}", i, 1000);
            var bytes = GC.GetAllocatedBytesForCurrentThread() - before;
            if (round == 1)
                Report("1,000 log calls that are switched off", bytes == 0, $"{bytes} bytes");
        }
    }
}
