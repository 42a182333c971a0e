namespace Corvane.Ads;

/// <summary>What the network says that a credit is worth.</summary>
public sealed record Reward(string? type, string? value, string? validity, string? validitySignature)
{
    public static Reward? CreateFromJSON(string? json) => Utils.FromJson<Reward>(json);
}

public sealed record RewardMsg(string? impressionId, Reward? reward)
{
    public static RewardMsg? CreateFromJSON(string? json) => Utils.FromJson<RewardMsg>(json);
}

public sealed record RewardErrorMsg(string? impressionId, string? errorCode, string? errorMsg)
{
    public static RewardErrorMsg? CreateFromJSON(string? json) => Utils.FromJson<RewardErrorMsg>(json);
}

public abstract record CreditEventArgs(string? SlotName, string? SurfaceName)
{
    /// <summary>Tells which ad it was for: an answer may come when the next one runs.</summary>
    public string? ImpressionId { get; init; }
}

public sealed record CreditSuccessEventArgs(
    string? SlotName, string? SurfaceName,
    string? RewardType, string? RewardValue, string? RewardValidity, string? RewardValiditySignature)
    : CreditEventArgs(SlotName, SurfaceName);

public sealed record CreditFailureEventArgs(
    string? SlotName, string? SurfaceName, string ErrorCode, string ErrorMessage)
    : CreditEventArgs(SlotName, SurfaceName);
