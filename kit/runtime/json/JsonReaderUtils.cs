/*
 * Reads an object or array from a JsonReader, leaving each value to the caller's function; a JSON
 * null gives null. That function must read exactly one value, or the next key or comma is not
 * where the reader expects it.
 */
namespace Corvane.Runtime;

/// <summary>Objects and arrays whose values the caller reads.</summary>
public static class JsonReaderUtils
{
    public static Dictionary<string, TValue>? ParseDictionary<TValue>(JsonReader reader,
        Func<JsonReader, TValue> parser)
    {
        if (!reader.ReadObjectStart())
            return null;
        var result = new Dictionary<string, TValue>();
        while (reader.ReadKey() is { } key)
        {
            var value = parser(reader);
            // A repeated key keeps the later value.
            result[key.ToString()] = value;
        }
        return result;
    }

    public static List<TInternal>? ParseList<TInternal>(JsonReader reader, Func<JsonReader, TInternal> parser)
    {
        if (!reader.ReadArrayStart())
            return null;
        var result = new List<TInternal>();
        for (var more = reader.ReadArrayInitial(); more; more = reader.ReadArrayNext())
            result.Add(parser(reader));
        return result;
    }
}
