/*
 * Turns a played action, with its time and opponent, into a JSON object and back; both methods
 * must use the same keys.
 */
namespace Pictaro.Events;

/// <summary>What was played after the end of a week, before the next one had begun.</summary>
/// <param name="OpponentId">See <see cref="QuestEventManager.CountGameAction"/>.</param>
sealed record LateAction(long Time, GameAction Action, long? OpponentId)
{
    /// <summary>
    /// An unknown kind is read as DRAW and a missing time as 0, while a missing opponent stays
    /// null.
    /// </summary>
    public static LateAction ParseBlobData(JsonObject stored) => new(
        stored.LongAt("time") ?? 0,
        new(
            EnumNames.Find<UpperTaskType>(stored.TextAt("kind")) ?? UpperTaskType.DRAW,
            EnumNames.Find<WordComplexity>(stored.TextAt("complexity")) ?? default,
            stored.FlagAt("isSpecialWord") == true,
            stored.IntAt("streak") ?? 0,
            stored.IntAt("bombs") ?? 0,
            stored.FlagAt("isSolved") == true),
        stored.LongAt("opponent"));

    /// <summary>
    /// Enums are stored by name, so entries saved before a member is renamed are read with the
    /// default.
    /// </summary>
    public JsonObject GetBlobToSave() => new()
    {
        ["time"] = Time,
        ["kind"] = Action.Kind.ToString(),
        ["complexity"] = Action.Complexity.ToString(),
        ["isSpecialWord"] = Action.IsSpecialWord,
        ["streak"] = Action.Streak,
        ["bombs"] = Action.Bombs,
        ["isSolved"] = Action.IsSolved,
        ["opponent"] = OpponentId,
    };
}
