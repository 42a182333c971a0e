namespace Pictaro.Account;

/// <summary>
/// A card that offers to connect an account: whether it is shown, the keys of its texts, and what connecting brings.
/// </summary>
public record NewPXLoginCardParams
{
    public bool loginSurfacing { get; init; }
    public string? headerId { get; init; }
    public string? bodyId { get; init; }
    public string? imageId { get; init; }
    public string? ctaId { get; init; }
    public Dictionary<string, int>? rewards { get; init; }

    /// <summary>Every variable may be left out.</summary>
    public static NewPXLoginCardParams ParseFromOVRA(IReadOnlyDictionary<string, string> variables)
    {
        return new()
        {
            loginSurfacing = variables.ContainsKey("loginSurfacing")
                && new ExperimentVariables(variables).Flag("loginSurfacing", false),
            headerId = Text("headerId"),
            bodyId = Text("bodyId"),
            imageId = Text("imageId"),
            ctaId = Text("ctaId"),
            rewards = Text("rewards") is { } rewards ? RewardManager.ParseReward(rewards) : null,
        };

        string? Text(string key) => variables.GetValueOrDefault(key)?.Trim();
    }
}

/// <summary>The same offer as a popup, made again after so many sessions or seconds.</summary>
public sealed record NewPXLoginCardPopupParams : NewPXLoginCardParams
{
    public NewPXLoginCardPopupParams(NewPXLoginCardParams card) : base(card) { }

    public long sessionGap { get; init; }
    public long sessionTimeGap { get; init; }

    public static new NewPXLoginCardPopupParams ParseFromOVRA(IReadOnlyDictionary<string, string> variables)
    {
        return new(NewPXLoginCardParams.ParseFromOVRA(variables))
        {
            sessionGap = Gap("sessionGap"),
            sessionTimeGap = Gap("sessionTimeGap"),
        };

        long Gap(string key) => variables.ContainsKey(key) ? new ExperimentVariables(variables).Number(key, 0L) : 0;
    }
}
