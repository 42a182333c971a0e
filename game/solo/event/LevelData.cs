namespace Pictaro.Solo;

public enum LevelType { NONE = -1, REGULAR, BOSS }

public enum HintUnlockType { NONE = -1, W2E, COIN }

/// <summary>A riddle: a picture in which something is missing, and the word for it.</summary>
public sealed record LevelData(long ID)
{
    public LevelType Type { get; init; }

    /// <summary>A label of the model, with "_" between words.</summary>
    public string Answer { get; init; } = "";

    public string ImageFileName { get; init; } = "";
    public string HintImageFileName { get; init; } = "";
    public HintUnlockType FirstStageHintUnlockType { get; init; }
    public HintUnlockType SecondStageHintUnlockType { get; init; }

    /// <summary>The level is won when the answer is among so many of the recogniser's best guesses.</summary>
    public int PredictionAllowance { get; init; }

    public string AIModelFileName { get; init; } = "";

    public static List<LevelData> ParseLevelData(string text)
    {
        var reader = new JsonReader(text);
        if (reader.Peek() != JsonToken.ArrayBegin) return [];
        return [.. JsonReaderUtils.ParseList(reader, Parse)!.OfType<LevelData>()];
    }

    /// <summary>An entry without an id is no level.</summary>
    public static LevelData? Parse(JsonReader reader)
    {
        if (reader.ReadDictionary() is not { } level || !level.ContainsKey("id")) return null;
        return new(Utils.GetLongOrDefault(level, "id"))
        {
            Type = GetLevelType(Utils.GetStringOrDefault(level, "type")),
            Answer = Utils.GetStringOrDefault(level, "answer"),
            ImageFileName = Utils.GetStringOrDefault(level, "image_file_name"),
            HintImageFileName = Utils.GetStringOrDefault(level, "hint_file_name"),
            FirstStageHintUnlockType = (HintUnlockType)Utils.GetIntOrDefault(level, "first_hint_unlock_type"),
            SecondStageHintUnlockType = (HintUnlockType)Utils.GetIntOrDefault(level, "second_hint_unlock_type"),
            PredictionAllowance = Utils.GetIntOrDefault(level, "prediction_allowance"),
            AIModelFileName = Utils.GetStringOrDefault(level, "ai_model_file_name"),
        };
    }

    public static LevelType GetLevelType(string text) =>
        text.Equals("boss", StringComparison.OrdinalIgnoreCase) ? LevelType.BOSS : LevelType.REGULAR;
}
