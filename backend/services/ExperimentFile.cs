using System.Text.RegularExpressions;

namespace Pictaro.Backend.Services;

/// <summary>
/// The file of experiments, which people write. What is damaged or missing in it leaves what held before: of a file
/// that cannot be read the whole, else single values. A value has to be of the same kind as the shipped one.
/// </summary>
/// <param name="goodFile">Keeps what held last for the next start.</param>
sealed class ExperimentFile(string path, string goodFile, Action<string> complain)
{
    const string Variables = "variables", Variant = "variant";

    /// <summary>Where 0 would lock players out, let children in, or make everybody a friend.</summary>
    static readonly string[] aboveZero = ["maxActiveGamesCap", "min_age", "friendsStreakLength", "max_level"];

    /// <summary>Such as "Coins:50;Bombs:2".</summary>
    static readonly Regex rewards = new(@"^\s*\w+\s*:\s*\d+\s*(;\s*\w+\s*:\s*\d+\s*)*$");

    /// <summary>Other encodings would show players broken letters.</summary>
    static readonly UTF8Encoding utf8 = new(false, throwOnInvalidBytes: true);

    /// <summary>A name that stands twice is a mistake, and nobody knows which of the two was meant.</summary>
    static readonly JsonDocumentOptions byHand = new()
    {
        CommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
        AllowDuplicateProperties = false,
    };

    static readonly JsonObject shipped = ReadShipped();

    JsonObject? good;

    public DateTime WrittenAt => File.GetLastWriteTimeUtc(path);

    /// <summary>What holds now, after a complaint about each thing that does not.</summary>
    public JsonObject Read()
    {
        good ??= ReadGood();
        try
        {
            good = Mend(Parse(File.ReadAllText(path, utf8)), good, fault => complain($"{path}: {fault}"));
            Keep(good);
        }
        catch (Exception error) when (IsDamage(error))
        {
            complain($"{path} can't be read, so all experiments stay as they were: {Explain(error)}");
        }
        return good;
    }

    /// <summary>The reader finds half a letter, such as "\ud800", only when the text is used.</summary>
    static bool IsDamage(Exception error) => error is JsonException or IOException or UnauthorizedAccessException
        or DecoderFallbackException or InvalidOperationException;

    /// <summary>Lines count from 1, as in an editor.</summary>
    static string Explain(Exception error) => error switch
    {
        JsonException { LineNumber: { } line } => $"line {line + 1}: {error.Message.Split(" LineNumber:")[0]}",
        DecoderFallbackException => "Save it as UTF-8.",
        _ => error.Message,
    };

    static JsonObject ReadShipped()
    {
        using var stream = typeof(ExperimentFile).Assembly.GetManifestResourceStream("experiments.json")!;
        using var text = new StreamReader(stream);
        return Parse(text.ReadToEnd());
    }

    static JsonObject Parse(string text) =>
        JsonNode.Parse(text, documentOptions: byHand) as JsonObject ?? throw new JsonException("It is no object.");

    /// <summary>From the last start, perhaps of an older program. None is kept before the first good one.</summary>
    JsonObject ReadGood()
    {
        try
        {
            return File.Exists(goodFile) ? Mend(Parse(File.ReadAllText(goodFile)), shipped, _ => { }) : shipped;
        }
        catch (Exception error) when (IsDamage(error))
        {
            return shipped;
        }
    }

    void Keep(JsonObject experiments)
    {
        try
        {
            WholeFile.Write(goodFile, JsonText.Bytes(experiments));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            complain($"{goodFile} can't be written, so these experiments hold until the next start: {error.Message}");
        }
    }

    static JsonObject Mend(JsonObject file, JsonObject before, Action<string> complain)
    {
        var mended = new JsonObject();
        foreach (var (name, experiment) in file)
            mended[name] = shipped[name] is JsonObject model
                ? Mend(experiment, model, before[name], fault => complain($"{name}: {fault}"))
                : experiment?.DeepClone();
        // Perhaps misspelt: what is to be off says so.
        var missing = shipped.Select(experiment => experiment.Key).Where(name => !file.ContainsKey(name)).ToList();
        if (missing.Count > 0)
            complain($"There is no {string.Join(", ", missing)}, so what held before stays.");
        foreach (var name in missing)
            mended[name] = (before[name] ?? shipped[name])!.DeepClone();
        return mended;
    }

    /// <summary>An experiment, or its variables. Members that are not shipped are let through.</summary>
    static JsonObject Mend(JsonNode? given, JsonObject model, JsonNode? before, Action<string> complain)
    {
        var mended = given is JsonObject members ? members.DeepClone().AsObject() : [];
        foreach (var (name, example) in model)
        {
            var known = before?[name] ?? example!;
            var value = mended[name];
            // The server and the game need not agree on what "5 " is.
            if (value?.GetValueKind() == JsonValueKind.String)
                mended[name] = value = value.GetValue<string>().Trim();
            if (name == Variables)
                mended[name] = Mend(value, example!.AsObject(), known, complain);
            else if (value is null || !IsAllowed(name, value, example!))
            {
                var fault = value is null ? "is missing" : $"can't be {JsonText.Of(value)}";
                complain($"\"{name}\" {fault}, so {JsonText.Of(known)} holds.");
                mended[name] = known.DeepClone();
            }
        }
        return mended;
    }

    /// <summary>Most are as shipped, and need no closer look, which would take a while at every start.</summary>
    static bool IsAllowed(string name, JsonNode value, JsonNode example) =>
        JsonText.Of(value) == JsonText.Of(example)
            || IsLike(Plain(value), Plain(example))
                && (!aboveZero.Contains(name) || Plain(value).AsReal() > 0)
                && (name != Variant || IsVariant($"{value}", $"{example}"));

    /// <summary>A misspelt one would switch off what it is for, such as the question for the age.</summary>
    static bool IsVariant(string value, string example) =>
        value.Equals(example, StringComparison.OrdinalIgnoreCase)
            || value.ToLowerInvariant() is "holdout" or "control"
            || (ExperimentSet.NumberOf(example) is not null && ExperimentSet.NumberOf(value) is not null);

    /// <summary>Numbers, lists and documents may also be written as texts.</summary>
    static JsonElement Plain(JsonNode value) =>
        (value.GetValueKind() == JsonValueKind.String ? JsonText.TryParse(value.GetValue<string>()) : null)
            ?? JsonSerializer.SerializeToElement(value);

    /// <summary>
    /// No number is below 0, and only one that is shipped with a fraction may have one. A text is only empty where the
    /// shipped one is.
    /// </summary>
    static bool IsLike(JsonElement value, JsonElement example) => example.ValueKind switch
    {
        JsonValueKind.Number when example.GetRawText().Contains('.') => value.AsReal() >= 0,
        JsonValueKind.Number =>
            long.TryParse(value.AsText(), NumberStyles.None, CultureInfo.InvariantCulture, out _),
        JsonValueKind.Array => value.ValueKind == JsonValueKind.Array
            && (example.GetArrayLength() == 0 || value.EnumerateArray().All(item => IsLike(item, example[0]))),
        JsonValueKind.Object => value.ValueKind == JsonValueKind.Object
            && example.EnumerateObject().All(
                member => value.Member(member.Name) is not { } own || IsLike(own, member.Value)),
        _ when bool.TryParse(example.AsText(), out _) => bool.TryParse(value.AsText(), out _),
        _ when rewards.IsMatch(example.AsText()!) => rewards.IsMatch(value.AsText() ?? ""),
        _ => value.AsText() is { } text && (text != "" || example.AsText() == ""),
    };
}
