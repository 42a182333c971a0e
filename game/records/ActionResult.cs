namespace Pictaro.Records;

public enum SecureBlobUpdateType
{
    /// <summary>Not refused. Whether the action has landed is another question.</summary>
    SUCCESS,
    INVALID,

    /// <summary>The step was taken before, and the player's game knows what came of it.</summary>
    DUPLICATE,

    /// <summary>It costs more or less than the player has read, and he has not agreed to that. Nothing is taken.</summary>
    OTHER_PRICE,
}

/// <summary>How an action on the secure record has ended.</summary>
/// <param name="Rewards">What the server has granted, by currency. It stands in the record already.</param>
public sealed record ActionResult(
    SecureBlobUpdateType Type, Outcome Outcome, IReadOnlyDictionary<string, int>? Rewards)
{
    /// <summary>
    /// The record as it was when the action went out for the first time. What has changed since is what it has brought.
    /// </summary>
    public SecurePlayerBlobData Before { get; init; } = new();

    /// <summary>With <see cref="SecureBlobUpdateType.OTHER_PRICE"/> what it costs now.</summary>
    public int NewPrice { get; init; }

    /// <summary>The record has been loaded since, and shows what has become of the action.</summary>
    public bool IsInRecord { get; init; }

    /// <summary>No answer has come, but the record has changed.</summary>
    public bool HasLanded { get; init; }

    /// <summary>The server has done it: only now may the game show what was won or paid.</summary>
    public bool IsAccepted => Type == SecureBlobUpdateType.SUCCESS && (!Outcome.HasError || HasLanded);

    /// <summary>No usable answer, also after several tries, and no trace in the record. It may yet land.</summary>
    public bool IsUnsettled => Type == SecureBlobUpdateType.SUCCESS && Outcome.IsUnanswered && !HasLanded;
}
