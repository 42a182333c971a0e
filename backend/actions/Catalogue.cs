namespace Pictaro.Backend.Actions;

/// <summary>
/// Prices, levels and rewards. The player's game reads the same files and the same experiments, so both come to the
/// same sums; what counts is the sum made here.
/// </summary>
sealed class Catalogue
{
    readonly string contentFolder;
    readonly Journal journal;

    public Catalogue(string contentFolder, ExperimentSet experiments, Journal journal)
    {
        this.contentFolder = contentFolder;
        this.journal = journal;
        Experiments = experiments;
        Levels = new Levels(File("levels.json"), File("lootboxes.json"), experiments);
        Words = new Words(Text("categories.csv"), Levels, experiments);
        Streaks = new Streaks(experiments);
        ArtBook = new ArtBook(File("artbook.json"), experiments);
        Store = new Store(File("store.json"), File("event-colors.json"), experiments, journal);
        Quest = new Quest(
            File("quest-milestones.json"), File("quest-rewards.json"), File("quest-tasks.json"),
            File("quest-buckets.json"), Levels, experiments);
        Solo = new Solo(File("solo.json"), experiments);
    }

    public ExperimentSet Experiments { get; }
    public Levels Levels { get; }
    public Words Words { get; }
    public Streaks Streaks { get; }
    public ArtBook ArtBook { get; }
    public Store Store { get; }
    public Quest Quest { get; }
    public Solo Solo { get; }

    JsonElement File(string name)
    {
        var text = Text(name);
        var json = JsonText.TryParse(text);
        if (json is null && text != "")
            journal.Write($"{name} is damaged; what it prices is closed.");
        return json ?? default;
    }

    string Text(string name)
    {
        var path = Path.Combine(contentFolder, "data", name);
        if (System.IO.File.Exists(path))
            return System.IO.File.ReadAllText(path).Replace("\r\n", "\n");
        journal.Write($"{path} is missing; what it prices is closed.");
        return "";
    }
}
