using System.Diagnostics;
using System.Text;

namespace Corvane.Runtime;

/// <summary>Writes a large tree of values without holding up a frame.</summary>
public static class JsonCoroutine
{
    static readonly TimeSpan slice = TimeSpan.FromMilliseconds(5);

    /// <summary>Unlike <see cref="Json"/>, throws for a bad number and for a text that ends too early.</summary>
    public static object? Deserialize(string? json) =>
        string.IsNullOrEmpty(json) ? null : new JsonParser(json, strict: true).Parse();

    /// <summary>Takes all steps at once.</summary>
    public static void Serialize(object? obj, StringBuilder? sbuilder)
    {
        if (obj is null)
            return;
        for (var steps = new Serializer(obj, sbuilder).Serialize(); steps.MoveNext();)
        {
        }
    }

    public sealed class Serializer(object? obj, StringBuilder? sbuilder)
    {
        public bool MakeHumanReadable { get; set; }

        /// <summary>
        /// The steps of a routine: nothing after each slice of time, or the error that has cut a map or list short.
        /// </summary>
        public IEnumerator<object?> Serialize()
        {
            var writer = new JsonSerializer(sbuilder ?? new(), MakeHumanReadable, listsOnly: true);
            var start = Stopwatch.GetTimestamp();
            var begun = false;
            while (Step(out var error))
                if (error is not null || Stopwatch.GetElapsedTime(start) > slice)
                {
                    yield return error;
                    start = Stopwatch.GetTimestamp();
                }

            bool Step(out Exception? failure)
            {
                failure = null;
                try
                {
                    if (begun)
                        return writer.Step();
                    begun = true;
                    writer.Begin(obj);
                }
                catch (Exception e)
                {
                    failure = e;
                    writer.Abandon();
                }
                return true;
            }
        }
    }
}
