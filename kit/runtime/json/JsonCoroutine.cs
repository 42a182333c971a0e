using System.Diagnostics;
using System.Text;

namespace Corvane.Runtime;

/// <summary>Writes a large tree of values without holding up a frame.</summary>
public static class JsonCoroutine
{
    static readonly TimeSpan slice = TimeSpan.FromMilliseconds(5);

    /// <summary>The steps of a routine; the text is complete when they end.</summary>
    public static IEnumerator<object?> Serialize(object? obj, StringBuilder sbuilder, bool makeHumanReadable = false)
    {
        var serializer = new JsonSerializer(sbuilder, makeHumanReadable);
        var start = Stopwatch.GetTimestamp();
        serializer.Begin(obj);
        while (serializer.Step())
            if (Stopwatch.GetElapsedTime(start) > slice)
            {
                yield return null;
                start = Stopwatch.GetTimestamp();
            }
    }
}
