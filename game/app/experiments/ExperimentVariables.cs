using System.Globalization;

namespace Pictaro.App;

/// <summary>
/// Reads the variables of an experiment, each on its own: for one that is missing or bad the value before stays, and
/// the complaint is logged with its key.
/// </summary>
public sealed class ExperimentVariables(
    IReadOnlyDictionary<string, string> variables, string complaint = "Parsing error : ")
{
    delegate bool Parser<T>(string text, out T value);

    public bool Flag(string key, bool before) => Read(key, before, bool.TryParse);

    public T Number<T>(string key, T before) where T : struct, IBinaryInteger<T> => Read(key, before,
        (string text, out T value) => T.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out value));

    /// <summary>A text that is no number gives 0.</summary>
    public float Real(string key, float before) => Text(key) is { } text ? StringUtil.ParseFloat(text, 0) : before;

    /// <summary>By its name, spelt exactly, or its number.</summary>
    public T Choice<T>(string key, T before) where T : struct, Enum =>
        Read(key, before, (string text, out T value) => Enum.TryParse(text, out value) && Enum.IsDefined(value));

    public string? Text(string key)
    {
        if (variables.TryGetValue(key, out var text)) return text;
        Log<OvraManager>.Error("{0}the variable \"{1}\" is missing.", complaint, key);
        return null;
    }

    /// <summary>
    /// The objects of a list in JSON; none of what is no list. Null when nothing is to change: for an empty list, and
    /// for a text that cannot be read.
    /// </summary>
    public static List<JsonObject>? Objects(string? json)
    {
        if (json == null) return null;
        try
        {
            // The game's own reader would give what is left of a damaged text.
            using var whole = System.Text.Json.JsonDocument.Parse(json);
        }
        catch (System.Text.Json.JsonException e)
        {
            Log<OvraManager>.Error("Parsing error : {0}", e.Message);
            return null;
        }
        if (Json.Deserialize(json) is not List<object?> list) return [];
        return list.Count == 0 ? null : [.. list.OfType<JsonObject>()];
    }

    T Read<T>(string key, T before, Parser<T> parse)
    {
        if (Text(key) is not { } text) return before;
        if (parse(text, out var value)) return value;
        Log<OvraManager>.Error("{0}the variable \"{1}\" cannot be \"{2}\".", complaint, key, text);
        return before;
    }
}
