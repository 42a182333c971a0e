namespace Pictaro.Account;

public enum AgeGateState { None, Allowed, Cooldown }

public sealed record AgeRange(int MinRange, int MaxRange);

/// <summary>The cooldown is in seconds. There are four ranges, of which the last has no end.</summary>
public sealed record RegionalAgeGateParams(int minAge, int cooldown, IReadOnlyList<AgeRange> ranges, string version)
{
    /// <summary>What cannot be read lets no child in: it leaves what was in force.</summary>
    public RegionalAgeGateParams ParseFromOVRA(ExperimentVariables variables) => new(
        variables.Number("min_age", minAge, least: 1), variables.Number("cooldown", cooldown),
        variables.Value("ranges", ranges, ParseAgeRanges), variables.Text("version") ?? version);

    /// <summary>Null unless there are four, each with its two ends.</summary>
    public static IReadOnlyList<AgeRange>? ParseAgeRanges(string json)
    {
        var ranges = (Json.Deserialize(json) as List<object?> ?? []).ConvertAll(ParseAgeRange);
        return ranges is [{ } first, { } second, { } third, { } last]
            ? [first, second, third, last with { MaxRange = 0 }]
            : null;
    }

    static AgeRange? ParseAgeRange(object? ends) =>
        ends is List<object?> and [var least, var most]
        && StringUtil.TryParseInvariant(ConvertInvariant.ToString(least), out int minimum)
        && StringUtil.TryParseInvariant(ConvertInvariant.ToString(most), out int maximum)
            ? new(minimum, maximum)
            : null;
}

/// <summary>
/// Where the law wants it, the player is asked for his age first. Whoever is too young has to wait before he is asked
/// again.
/// </summary>
public sealed class RegionalAgeGateManager
{
    public const string GATED_VARIANT = "UK_AADC_Gate";
    public const string Question = "regional_age_gate", Blocked = "regional_age_gate_blocked";

    RegionalAgeGateParams settings = new(13, 86400, [new(0, 12), new(13, 15), new(16, 17), new(18, 0)], "");

    public static RegionalAgeGateManager Instance => Game.Get<RegionalAgeGateManager>();

    /// <summary>Attribution may begin.</summary>
    public event Action? OnRegionalAgeGateSuccess;

    public string? RegionalAgeGateVariant { get; private set; }
    public int MinAge => settings.minAge;
    public int Cooldown => settings.cooldown;
    public IReadOnlyList<AgeRange> AgeRanges => settings.ranges;
    public string Version => settings.version;

    /// <summary>The place of the range that the player has chosen in the question; -1 for none.</summary>
    public int SelectedAgeRange { get; set; } = -1;

    bool IsGated => GATED_VARIANT.Equals(RegionalAgeGateVariant, StringComparison.OrdinalIgnoreCase);

    static AgeGateState State =>
        Enum.TryParse<AgeGateState>(PlayerManager.Instance.RegionalAgeGateState, ignoreCase: true, out var state)
            ? state
            : AgeGateState.None;

    public void LoadOVRAData() =>
        OvraManager.Instance.UseResult(OVRAExperimentName.REGIONAL_AGE_GATE, OnOVRARegionalAgeGateExperimentLoaded);

    /// <summary>In the shape of a callback for when the connection is back.</summary>
    public void ShowAgeGate(object?[]? restoreData) => ShowAgeGateIfApplicable();

    public void ShowAgeGateIfApplicable()
    {
        if (ShouldStartAppsFlyer()) EnableAppsFlyer();
        else PopupManager.Instance.Show(State == AgeGateState.Cooldown ? Blocked : Question);
    }

    public bool ShouldStartAppsFlyer() => !IsGated || State == AgeGateState.Allowed;

    public AgeGateState GetAgeGateState(int minRange) =>
        minRange < MinAge ? AgeGateState.Cooldown : AgeGateState.Allowed;

    public void EnableAppsFlyer()
    {
        CvTrackManager.Instance.LogCounter("appsflyer_initialization", 1, "initialize");
        OnRegionalAgeGateSuccess?.Invoke();
    }

    /// <summary>Seconds, by the server's clock; 0 while that is not known.</summary>
    public long TimeLeftForCooldown() => SessionManager.ServerTime is >= 1 and var now
        ? Math.Max(0, PlayerManager.Instance.RegionalAgeGateCooldown + Cooldown - now)
        : 0;

    public string GetTimeLeftForCooldownAsFormattedString() =>
        Utils.SecondsAsFormattedString(TimeLeftForCooldown(), 3, "dhms%");

    void OnOVRARegionalAgeGateExperimentLoaded(OVRAAssignmentResult result)
    {
        RegionalAgeGateVariant = result.Variant;
        if (string.IsNullOrEmpty(result.Variant))
            CvTrackManager.Instance.LogCounter("compliance_age_gate_error", 1, "null value");
        if (!IsGated) return;
        settings = settings.ParseFromOVRA(new(result.Variables));
        // An answer that comes after the question was due is no way round it.
        if (ComplianceManager.Instance.HasConsent && !ShouldStartAppsFlyer()) ShowAgeGateIfApplicable();
    }
}
