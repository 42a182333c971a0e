namespace Pictaro.App;

/// <summary>These names are stored.</summary>
public enum ErrandKind { BeginGame, EndGame, TellOfGame, TellOfBlock, TakeGame }

/// <summary>Something that another player has to hear of, or find done.</summary>
/// <param name="Subject">The id of the game that it is about, or a word.</param>
public readonly record struct Errand(ErrandKind Kind, long OpponentId, string Subject);

public enum ErrandResult
{
    Done,

    /// <summary>It can never be done.</summary>
    Refused,

    /// <summary>There was no usable answer: it may be done already, or yet succeed.</summary>
    MayYetLand,
}
