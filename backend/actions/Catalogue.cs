namespace Pictaro.Backend.Actions;

/// <summary>
/// Prices, levels and rewards. The player's game reads the same files and the same experiments, so both come to the
/// same sums; what counts is the sum made here.
/// </summary>
sealed class Catalogue
{
    public Catalogue(PriceFiles files, ExperimentSet experiments, Journal journal)
    {
        Experiments = experiments;
        Levels = new Levels(files.Json("levels.json"), files.Json("lootboxes.json"), experiments);
        Words = new Words(files.Text("categories.csv"), Levels, experiments);
        Streaks = new Streaks(experiments);
        ArtBook = new ArtBook(files.Json("artbook.json"), experiments);
        Store = new Store(files.Json("store.json"), files.Json("event-colors.json"), experiments, journal);
        Quest = new Quest(
            files.Json("quest-milestones.json"), files.Json("quest-rewards.json"), files.Json("quest-tasks.json"),
            files.Json("quest-buckets.json"), Levels, experiments);
        Solo = new Solo(files.Json("solo.json"), experiments);
    }

    public ExperimentSet Experiments { get; }
    public Levels Levels { get; }
    public Words Words { get; }
    public Streaks Streaks { get; }
    public ArtBook ArtBook { get; }
    public Store Store { get; }
    public Quest Quest { get; }
    public Solo Solo { get; }
}
