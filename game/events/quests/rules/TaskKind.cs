using static Pictaro.Events.TaskType;

namespace Pictaro.Events;

/// <summary>The names are stored, sent to the server, and the keys of the tasks' titles.</summary>
public enum TaskType
{
    SEND_DRAWING,
    START_NEW_GAME,
    SEND_EASY_DRAWING,
    SEND_MEDIUM_DRAWING,
    SEND_HARD_DRAWING,
    SEND_SPECIAL_EASY_DRAWING,
    SEND_SPECIAL_MEDIUM_DRAWING,
    SEND_SPECIAL_HARD_DRAWING,
    STREAK,
    STREAK_OPPONENTS_3,
    STREAK_OPPONENTS_4,
    GUESS_DRAWING,
    USE_BOMB,
}

/// <summary>What a task of one type asks for.</summary>
/// <param name="Noun">What its goal counts: a key of the texts.</param>
/// <param name="Steps">By how much a turn advances it; without it, every turn by one.</param>
/// <param name="Opponents">With how many a streak has to reach its goal.</param>
public sealed record TaskKind(string Noun, Func<GameAction, int>? Steps = null, int Opponents = 1)
{
    /// <summary>A game has it when it is new, and again after a word was missed.</summary>
    const int NEW_GAME_STREAK = 1;

    static readonly Dictionary<TaskType, TaskKind> all = new()
    {
        [SEND_DRAWING] = new("drawing"),
        [SEND_EASY_DRAWING] = DrawingOf(WordComplexity.EASY),
        [SEND_MEDIUM_DRAWING] = DrawingOf(WordComplexity.MEDIUM),
        [SEND_HARD_DRAWING] = DrawingOf(WordComplexity.HARD),
        [SEND_SPECIAL_EASY_DRAWING] = DrawingOf(WordComplexity.EASY, isSpecial: true),
        [SEND_SPECIAL_MEDIUM_DRAWING] = DrawingOf(WordComplexity.MEDIUM, isSpecial: true),
        [SEND_SPECIAL_HARD_DRAWING] = DrawingOf(WordComplexity.HARD, isSpecial: true),
        [GUESS_DRAWING] = new("drawing", guess => guess.IsSolved ? 1 : 0),
        [USE_BOMB] = new("bomb", guess => guess.Bombs),
        [START_NEW_GAME] = new("game", turn => turn.Streak == NEW_GAME_STREAK ? 1 : 0),
        [STREAK] = new("opponent"),
        [STREAK_OPPONENTS_3] = new("opponent", Opponents: 3),
        [STREAK_OPPONENTS_4] = new("opponent", Opponents: 4),
    };

    public static TaskKind Of(TaskType type) => all[type];

    static TaskKind DrawingOf(WordComplexity word, bool isSpecial = false) =>
        new("drawing", drawing => drawing.Complexity == word && drawing.IsSpecialWord == isSpecial ? 1 : 0);
}
