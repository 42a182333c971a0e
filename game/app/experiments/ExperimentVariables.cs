using System.Globalization;

namespace Pictaro.App;

/// <summary>
/// Reads the variables of an experiment, each on its own. For one that is missing or bad the value before stays, and
/// the log says so, once.
/// </summary>
public sealed class ExperimentVariables(
    IReadOnlyDictionary<string, string> variables, string variant = "", string complaint = "Parsing error : ")
{
    /// <summary>Of an experiment that is off: every value is the one before.</summary>
    public static readonly ExperimentVariables None = new(new Dictionary<string, string>());

    /// <summary>Many times what any needs. A list without end, from a stranger's server, would stop the window.</summary>
    const int LongestText = 100_000;

    static readonly HashSet<string> told = [];

    delegate bool Parser<T>(string text, out T value);

    public string Variant => variant;
    public bool IsEmpty => variables.Count == 0;

    public bool Flag(string key, bool before) => Read(key, before, bool.TryParse);

    /// <param name="least">Anything below it is as bad as a text.</param>
    public T Number<T>(string key, T before, T least = default) where T : struct, IBinaryInteger<T> => Read(key, before,
        (string text, out T value) =>
            T.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out value) && value >= least);

    /// <summary>Not below 0 either.</summary>
    public float Real(string key, float before) => Read(key, before, (string text, out float value) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out value)
            && float.IsFinite(value) && value >= 0);

    /// <summary>By its name, spelt exactly, or its number.</summary>
    public T Choice<T>(string key, T before) where T : struct, Enum =>
        Read(key, before, (string text, out T value) => Enum.TryParse(text, out value) && Enum.IsDefined(value));

    /// <summary>What stands between commas, each once.</summary>
    public IReadOnlyList<string> Names(string key, IReadOnlyList<string> before) => Value(key, before, text =>
        text.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries) is { Length: > 0 } names
            ? names.Distinct().ToArray()
            : null);

    /// <param name="parse">Gives null for what it cannot read.</param>
    public T Value<T>(string key, T before, Func<string, T?> parse) where T : class =>
        Read(key, before, (string text, out T value) => (value = parse(text)!) != null);

    public string? Text(string key)
    {
        if (variables.TryGetValue(key, out var text) && text.Length <= LongestText) return text;
        if (this != None) Complain($"the variable \"{key}\" is {(text == null ? "missing" : "too long")}.");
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
        Complain($"the variable \"{key}\" cannot be \"{text}\".");
        return before;
    }

    /// <summary>Experiments are read again with every load.</summary>
    void Complain(string fault)
    {
        if (told.Add(complaint + fault)) Log<OvraManager>.Error("{0}{1}", complaint, fault);
    }
}
