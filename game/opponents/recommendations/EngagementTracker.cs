namespace Pictaro.Opponents;

/// <summary>
/// How the player has played in the last two weeks, day by day. It is kept in his record as one text.
/// </summary>
public sealed partial class EngagementTracker
{
    public const int numRollingAveragePeriods = 14;
    public static readonly TimeSpan rollingAveragePeriod = TimeSpan.FromDays(1);

    /// <summary>In the order in which they are stored.</summary>
    readonly List<RollingAverage> averages = [];

    public EngagementTracker()
    {
        PvpResponseTime = Add("pvprt");
        RandomMatchAcceptanceRate = Add("rmar");
        EasyWordPickedPercentage = Add("ewpp");
        MediumWordPickedPercentage = Add("mwpp");
        HardWordPickedPercentage = Add("hwpp");
        SpecialWordPickedPercentage = Add("swpp");
        NumberOfDrawings = Add("nod");
        GuessSuccessRate = Add("gsr");
        DrawnWordGuessSuccessRate = Add("dwgsr");
    }

    public static EngagementTracker Instance => Game.Get<EngagementTracker>();

    /// <summary>A day of the metric of this name has ended; with the mean of its days.</summary>
    public event Action<string, double>? OnRollingAverageRollover;

    public RollingAverage PvpResponseTime { get; }
    public RollingAverage RandomMatchAcceptanceRate { get; }
    public RollingAverage EasyWordPickedPercentage { get; }
    public RollingAverage MediumWordPickedPercentage { get; }
    public RollingAverage HardWordPickedPercentage { get; }
    public RollingAverage SpecialWordPickedPercentage { get; }
    public RollingAverage NumberOfDrawings { get; }
    public RollingAverage GuessSuccessRate { get; }
    public RollingAverage DrawnWordGuessSuccessRate { get; }

    public void SaveBlobData() => PlayerManager.Instance.UpdateRollingAverageData(
        string.Join('|', averages.Select(average => $"{average.Name};{average.GetBlobDataToSave()}")));

    /// <summary>What is unknown or cannot be read is passed over.</summary>
    public void RestoreFromBlobData(string? membersAndValues)
    {
        foreach (var entry in (membersAndValues ?? "").Split('|'))
            if (entry.Split(';') is [var name, var data, ..])
                averages.Find(average => average.Name == name)?.RestoreFromBlobData(data);
    }

    RollingAverage Add(string name)
    {
        var average = new RollingAverage(name, rollingAveragePeriod, numRollingAveragePeriods)
        {
            StrictlyIncrementing = true,
        };
        average.OnRollover += _ => OnRollingAverageRollover?.Invoke(name, average.PreviousAverage);
        averages.Add(average);
        return average;
    }
}
