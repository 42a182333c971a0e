namespace Pictaro.Records;

public enum SecureBlobUpdateType
{
    /// <summary>Not refused. Whether the action has landed is another question.</summary>
    SUCCESS,
    INVALID,

    /// <summary>The step was taken before, and the player's game knows what came of it.</summary>
    DUPLICATE,
}

/// <summary>How an action on the secure record has ended, as the record stood at that moment.</summary>
public sealed class ActionResult(
    SecurePlayerBlob blob, SecureBlobUpdateType type, Outcome outcome, Dictionary<string, int>? rewards)
{
    public SecurePlayerBlob Blob => blob;
    public SecureBlobUpdateType Type => type;
    public Outcome Outcome => outcome;

    /// <summary>What the server has granted, by currency. It stands in the stored record already.</summary>
    public IReadOnlyDictionary<string, int>? Rewards => rewards;

    /// <summary>The server has done it: only now may the game show what was won or paid.</summary>
    public bool IsAccepted { get; } = type == SecureBlobUpdateType.SUCCESS && !outcome.HasError;

    /// <summary>No usable answer, also after several tries. The same call again goes out under the same id.</summary>
    public bool IsUnsettled { get; } = type == SecureBlobUpdateType.SUCCESS && outcome.IsUnanswered;
    public Cas? Cas { get; } = blob.Cas;
}
