/*
 * Keeps the art book: what its categories cost, what their tiers pay, and how far a player has
 * climbed. The constructor merges the file with the overrides of the experiments once; what a
 * player has bought and earned is read from and written to the SecureRecord that is handed in. Buy
 * opens a category for some days and selects it, and Select changes to another whose time still
 * runs. AddCredits turns a reward into credits, pays a finished tier and then gives the frames for
 * the categories completed so far.
 */
namespace Pictaro.Backend.Actions;

sealed record Tier(int Id, int Credits, int Coins, int Bombs, string Badge);

/// <summary>A category of the art book. A price of -1 is not set.</summary>
sealed record ArtCategory(int Id, string Name, int Day, int DayAgain, int FiveDays, int FiveDaysAgain,
    List<Tier> Tiers);

/// <summary>
/// The art book's ladder: words of a category earn credits, credits complete tiers, tiers pay, and completed categories
/// bring frames.
/// </summary>
sealed class ArtBook
{
    const long Day = 86400;
    const float GuessFlowCreditMultiplier = 0.2f;
    const int FreeFirstCategory = 1;

    static readonly string[] difficulties = ["easy", "medium", "hard"];

    readonly ExperimentSet experiments;
    readonly List<ArtCategory> categories;
    /// <summary>
    /// By the number of completed categories that earns the frame. Of two entries with the same
    /// number the later one stays.
    /// </summary>
    readonly Dictionary<int, string> frames = [];

    public ArtBook(JsonElement file, ExperimentSet experiments)
    {
        this.experiments = experiments;
        var tiers = Overrides("new_px_art_book_tiers", "tierInfo");
        var prices = Overrides("new_px_art_book_category_selection_price", "categoryPricing");
        // Categories and tiers come from the file alone: an override can change one but not add
        // one.
        categories = file.ValueKind == JsonValueKind.Array
            ? [.. file.EnumerateArray().Select(category => Read(category, tiers, prices))]
            : [];
        var table = JsonText.TryParse(experiments.Variable("new_px_art_book_frames", "frameGrantInfo") ?? "");
        if (table is { ValueKind: JsonValueKind.Object } grants)
            foreach (var grant in grants.EnumerateObject())
                if (grant.Value.AsNumber() is { } completed)
                    frames[(int)completed] = grant.Name;
    }

    List<JsonElement> Overrides(string experiment, string variable) =>
        JsonText.TryParse(experiments.Variable(experiment, variable) ?? "") is { ValueKind: JsonValueKind.Array } list
            ? [.. list.EnumerateArray()]
            : [];

    static ArtCategory Read(JsonElement category, List<JsonElement> tiers, List<JsonElement> prices)
    {
        var id = (int)(category.Number("ID") ?? 0);
        // The file's own entry stands first, so that Last takes it only where no override sets the
        // value.
        List<JsonElement> own = [category, .. prices.Where(entry => entry.Number("categoryID") == id)];
        int Price(string name) => Last(own, name);
        return new ArtCategory(id, category.Text("name") ?? "", Price("actual_price_1day"),
            Price("discounted_price_1day"), Price("actual_price_5day"), Price("discounted_price_5day"),
            [.. category.Items("tiers").Select(tier =>
            {
                List<JsonElement> changes = [tier, .. tiers.Where(
                    entry => entry.Number("categoryID") == id && entry.Number("ID") == tier.Number("ID"))];
                // With coins of 50 in the file, 80 in one override and none in the next, Last
                // gives 80. A 0 would count, a negative number would not. An empty badge in an
                // override takes the badge away.
                return new Tier((int)(tier.Number("ID") ?? 0), Last(changes, "credits"), Last(changes, "coins"),
                    Last(changes, "bombs"), changes.Select(change => change.Text("badge")).OfType<string>()
                        .LastOrDefault(""));
            })]);
    }

    /// <summary>Each entry changes only what it names, and a later one goes before an earlier.</summary>
    static int Last(List<JsonElement> entries, string name) =>
        (int)entries.Select(entry => entry.Number(name) ?? -1).LastOrDefault(number => number >= 0, -1);

    /// <summary>
    /// A variant of 0 keeps the book shut whatever the time and level. The starting second and the
    /// lowest level are already let in.
    /// </summary>
    public bool IsOpen(int level, long now) =>
        experiments.VariantNumber("new_px_art_book_onoff") > 0
        && now >= experiments.Number("new_px_art_book_onoff", "startTimestamp", 0)
        && level >= experiments.Number("new_px_art_book_onoff", "level", 1);

    /// <summary>
    /// Six numbers for each category: bought, runs out, tiers completed, credits, the last tier's limit and the current
    /// one's.
    /// </summary>
    sealed record Progress(long Bought, long Expires, int Tier, int Credits, int LastLimit, int Limit)
    {
        public static Progress Read(SecureRecord record, int category)
        {
            // A category without an entry reads as six zeros. The order has to match that in
            // Write, and fewer than six numbers would throw.
            var numbers = (record.Part("ArtBookProgress")[$"c-{category}"]?.GetValue<string>() ?? "0,0,0,0,0,0")
                .Split(',').Select(part => long.Parse(part, CultureInfo.InvariantCulture)).ToArray();
            return new Progress(numbers[0], numbers[1], (int)numbers[2], (int)numbers[3], (int)numbers[4],
                (int)numbers[5]);
        }

        public void Write(SecureRecord record, int category) =>
            record.Part("ArtBookProgress")[$"c-{category}"] =
                $"{Bought},{Expires},{Tier},{Credits},{LastLimit},{Limit}";
    }

    /// <summary>
    /// Tier is an index into the list and not a tier's Id, so reaching the count means that all are
    /// done. A category without tiers is completed from the start.
    /// </summary>
    bool IsCompleted(SecureRecord record, ArtCategory category) =>
        Progress.Read(record, category.Id).Tier >= category.Tiers.Count;

    /// <summary>Adds a turn's credits and pays the tier that they complete, one at most.</summary>
    public void AddCredits(SecureRecord record, int categoryId, int reward, int difficulty, bool guessed)
    {
        // Difficulties count from 1. An unknown one, an unknown category or a completed one earns
        // nothing; the last check also keeps the index into Tiers below within range.
        if (difficulties.ElementAtOrDefault(difficulty - 1) is not { } difficultyName
            || categories.Find(category => category.Id == categoryId) is not { } category
            || IsCompleted(record, category))
            return;
        var multiplier = experiments.Real("new_px_art_book_credit_multiplier", difficultyName, 1);
        // The fraction is cut off: a guessed turn worth 12 at a multiplier of 1 comes to 2.4, so 2
        // credits.
        var credits = (int)(multiplier * (guessed ? GuessFlowCreditMultiplier : 1f) * reward);
        var progress = Progress.Read(record, category.Id);
        progress = progress with { Credits = progress.Credits + credits };

        var tier = category.Tiers[progress.Tier];
        // The stored limit is 0 until the first tier is completed. From then on it holds, even if
        // the tier's credits have changed in the catalogue.
        var limit = progress.Limit > 0 ? progress.Limit : tier.Credits;
        if (progress.Credits >= limit)
        {
            // Credits are not reset, so limits count from the beginning. With tiers at 100 and
            // 250, 90 credits and 20 more make 110: the first tier is paid, 250 becomes the limit
            // and 140 are still missing. After the last tier the limit stays as it was.
            var next = progress.Tier + 1 < category.Tiers.Count ? category.Tiers[progress.Tier + 1].Credits : limit;
            progress = progress with { Tier = progress.Tier + 1, LastLimit = limit, Limit = next };
            // An amount that is not set is -1, and must not take a coin away.
            record.Coins += Math.Max(0, tier.Coins);
            record.Bombs += Math.Max(0, tier.Bombs);
            if (tier.Badge != "")
                SecureRecord.AddIcon(
                    SecureRecord.Part(record.Part("Badges"), "ART_BOOK"), category.Name, "badge", tier.Badge);
        }
        // Has to come before AddFrames, which reads the progress from the record again.
        progress.Write(record, category.Id);
        AddFrames(record);
    }

    void AddFrames(SecureRecord record)
    {
        var completed = categories.Count(category => IsCompleted(record, category));
        // Goes through all the numbers reached, not just the newest. Asking for more than 0 keeps
        // a frame listed under 0 from players who have completed nothing.
        foreach (var (needed, frame) in frames)
            if (completed > 0 && completed >= needed)
                SecureRecord.AddIcon(record.Part("Frames"), "ART_BOOK", "frame", frame);
    }

    public void Buy(SecureRecord record, int categoryId, int days, long now)
    {
        if (!IsOpen(record.Level, now))
            throw new InvalidAction("The art book is not open yet.");
        var category = categories.Find(category => category.Id == categoryId)
            ?? throw new InvalidAction("There is no such category.");
        var completed = IsCompleted(record, category);
        // One day of category 1 is free as long as no category has been bought before; five days
        // of it are paid for even then.
        var price = days switch
        {
            1 when categoryId == FreeFirstCategory
                && !categories.Exists(other => Progress.Read(record, other.Id).Bought > 0) => 0,
            1 => completed ? category.DayAgain : category.Day,
            5 => completed ? category.FiveDaysAgain : category.FiveDays,
            _ => throw new InvalidAction("A category is bought for one day or for five."),
        };
        // Tier and credits outlive a new purchase. The time runs from now, so five days end at now
        // + 432000, whatever was left of an earlier purchase.
        record.Pay(price);
        (Progress.Read(record, categoryId) with { Bought = now, Expires = now + days * Day }).Write(record, categoryId);
        record.Json["SelectedArtBookCategoryID"] = categoryId;
    }

    public void Select(SecureRecord record, int categoryId, long now)
    {
        // 0 selects no category and needs no check. A category is closed from the very second in
        // which it expires.
        if (categoryId != 0
            && (!categories.Exists(category => category.Id == categoryId)
                || Progress.Read(record, categoryId).Expires <= now))
            throw new InvalidAction("The category is not open now.");
        record.Json["SelectedArtBookCategoryID"] = categoryId;
    }
}
