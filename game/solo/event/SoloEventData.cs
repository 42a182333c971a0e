/*
 * Holds the rules of the solo mode and answers questions about prices, rests and milestones from
 * them. Parse fills a new object from the rules file, and ApplyOverrides comes after it, because
 * the parsed values are the fallbacks for what an experiment leaves out. Milestones are kept
 * sorted by target, on which LastAchieved, Next and Progress rely. The private readers at the end
 * are strict about keys and their order, and throw where the list does not fit.
 */
namespace Pictaro.Solo;

/// <summary>A prize, and the number of stars that wins it. The ids count from 0 in the order of the targets.</summary>
public sealed record SoloMilestone(int MilestoneId, int Target, List<LootBoxReward> Rewards)
{
    public int Number => MilestoneId + 1;

    /// <summary>
    /// Looks at the first reward of that currency only; 0 if there is none.
    /// </summary>
    public int AmountOf(CurrencyType currency) =>
        Rewards.Find(reward => reward.CurrencyType == currency)?.Quantity ?? 0;
}

/// <summary>The rules of the solo mode. The back end reads the same file, and pays by it. Times are seconds.</summary>
public sealed class SoloEventData
{
    readonly Dictionary<SoloHelp, int> prices = [], rests = [];

    public List<SoloMilestone> Milestones { get; private set; } = [];
    public List<LootBoxReward> StarRewards { get; private set; } = [];
    public List<LootBoxReward> FreeModeRewards { get; private set; } = [];
    public string? EventId { get; private set; }
    public int UnlockLevel { get; private set; }
    public int RoundDuration { get; private set; }
    public int RoundCooldown { get; private set; }
    public int TotalRounds { get; private set; }
    public int WordsUpperCap { get; private set; }
    public int WordRevealCoinAsk => PriceOf(SoloHelp.Reveal);
    public int HintCoinAsk => PriceOf(SoloHelp.Hint);
    public int MaxDailyWordCount { get; private set; }

    /// <summary>The target of the last milestone, which brings the frame.</summary>
    public int FreeModeUnlock { get; private set; }

    public string? FrameIcon { get; private set; }

    /// <summary>Throws at anything that it does not know.</summary>
    public void Parse(JsonReader reader)
    {
        if (!reader.ReadObjectStart()) return;
        while (reader.ReadKey() is { } key)
        {
            switch (key.ToString())
            {
                case "event_id": EventId = reader.ReadString()?.ToString() ?? ""; break;
                // Here and in the numbers below, a null keeps the value held so far, which is 0 in
                // a new object.
                case "unlock_level": UnlockLevel = reader.ReadInt() ?? UnlockLevel; break;
                case "round_duration": RoundDuration = reader.ReadInt() ?? RoundDuration; break;
                case "round_cooldown": RoundCooldown = reader.ReadInt() ?? RoundCooldown; break;
                case "total_rounds": TotalRounds = reader.ReadInt() ?? TotalRounds; break;
                case "words_upper_cap": WordsUpperCap = reader.ReadInt() ?? WordsUpperCap; break;
                case "max_daily_word_count": MaxDailyWordCount = reader.ReadInt() ?? MaxDailyWordCount; break;
                case "free_mode_unlock": FreeModeUnlock = reader.ReadInt() ?? FreeModeUnlock; break;
                case "frame_icon": FrameIcon = reader.ReadString()?.ToString() ?? ""; break;
                case "milestones": Milestones = ParseMilestones(reader); break;
                case "star_reward": StarRewards = ParseRewards(reader); break;
                case "free_mode_reward": FreeModeRewards = ParseRewards(reader); break;
                // The keys for helps are built from SoloHelp.All, so a new help needs no case of
                // its own. A help whose Rule is "X" has its price under "X_Coins_ask" and its rest
                // under "X_cooldown".
                case var price when HelpOf(price, "_Coins_ask") is { } help:
                    prices[help] = reader.ReadInt() ?? PriceOf(help);
                    break;
                case var rest when HelpOf(rest, "_cooldown") is { } help:
                    rests[help] = reader.ReadInt() ?? RestOf(help);
                    break;
                default: reader.ReadNull(); break;
            }
        }

        static SoloHelp? HelpOf(string key, string end) => Array.Find(SoloHelp.All, help => help.Rule + end == key);
    }

    /// <summary>
    /// 0 for a help that the rules do not mention; RestOf does the same.
    /// </summary>
    public int PriceOf(SoloHelp help) => prices.GetValueOrDefault(help);

    /// <summary>From one purchase to the next.</summary>
    public int RestOf(SoloHelp help) => rests.GetValueOrDefault(help);

    /// <summary>The lowest target first.</summary>
    public static List<SoloMilestone> ParseMilestones(JsonReader reader)
    {
        // LastAchieved searches from the end and Next from the start, and both give the right
        // milestone only in a sorted list.
        return [.. ParseObjects(reader, Milestone).OrderBy(milestone => milestone.Target)];

        // Arguments are evaluated from left to right, so the keys have to come as id, target,
        // rewards.
        SoloMilestone Milestone() =>
            new(Number(reader, "id"), Number(reader, "target"), ParseRewards(At(reader, "rewards")));
    }

    public static List<LootBoxReward> ParseRewards(JsonReader reader) => ParseObjects(reader, () =>
    {
        var product = At(reader, "product").ReadString()?.ToString() ?? "";
        // An unknown product makes Enum.Parse throw an ArgumentException, which OverrideMilestones
        // catches; Parse lets it through.
        return new LootBoxReward(Enum.Parse<CurrencyType>(product), Number(reader, "amount"));
    });

    /// <summary>The last that so many stars have reached, if any.</summary>
    public SoloMilestone? LastAchieved(long stars) => Milestones.FindLast(milestone => milestone.Target <= stars);

    /// <summary>
    /// Strictly above, whereas LastAchieved takes a target that is met exactly: with 30 stars, a
    /// target of 30 is achieved and not next. Null once all are reached.
    /// </summary>
    public SoloMilestone? Next(long stars) => Milestones.Find(milestone => milestone.Target > stars);

    /// <summary>From 0 to 1. Every milestone has an equal share, however many stars it takes.</summary>
    public float Progress(long stars)
    {
        if (Milestones.Count == 0) return 0;
        var last = LastAchieved(stars);
        // Below the first target the stretch starts at 0. Past the last one it ends at
        // FreeModeUnlock, normally the same target, so there is no stretch left and the share is
        // 0.
        var (from, to) = (last?.Target ?? 0, Next(stars)?.Target ?? FreeModeUnlock);
        var towardsNext = to > from ? Math.Min((float)(stars - from) / (to - from), 1) : 0;
        // With targets 10, 30 and 60, 20 stars are one milestone and half of the way to the next:
        // (1 + 0.5) / 3 = 0.5. With 60 stars it is 3 / 3 = 1.
        return Math.Min(1, ((last?.Number ?? 0) + towardsNext) / Milestones.Count);
    }

    /// <summary>Experiments change single values; what cannot be read of them is passed over.</summary>
    public void ApplyOverrides(Func<OVRAExperimentName, ExperimentVariables?> find)
    {
        // A null from find means that the experiment changes nothing.
        if (find(OVRAExperimentName.NEW_PX_VQM_EVENT_ON_OFF) is { } offer)
            UnlockLevel = offer.Number("unlockLevel", UnlockLevel);
        if (find(OVRAExperimentName.NEW_PX_VQM_HELP_OPTIONS) is { } helps)
            foreach (var help in SoloHelp.All)
            {
                // The experiment writes "_coin_ask" where the rules file has "_Coins_ask". The
                // present value goes along as the fallback.
                prices[help] = helps.Number(help.Rule + "_coin_ask", PriceOf(help));
                rests[help] = helps.Number(help.Rule + "_cooldown", RestOf(help));
            }
        if (find(OVRAExperimentName.NEW_PX_VQM_WORDS_PER_DAY) is { } words)
            WordsUpperCap = words.Number("upper_cap", WordsUpperCap);
        if (find(OVRAExperimentName.NEW_PX_VQM_MILESTONES)?.Text("milestones") is { } milestones)
            OverrideMilestones(milestones);
    }

    void OverrideMilestones(string text)
    {
        try
        {
            var changed = ParseMilestones(new(text));
            // An empty list changes nothing, and the check also ensures that there is a last
            // milestone to take the target from below.
            if (changed.Count == 0 || Milestones.Count == 0) return;
            // Matched by id, and only milestones of the rules survive. With own targets 10 (id 0)
            // and 30 (id 1), a change of id 1 to 50 and a new id 7 give 10 and 50. If an id comes
            // twice, the one with the higher target wins.
            var merged = Milestones.Select(own => changed.FindLast(each => each.MilestoneId == own.MilestoneId) ?? own);
            Milestones = [.. merged.OrderBy(milestone => milestone.Target)];
            // Moves along with the last target, otherwise Progress would measure towards the old
            // one. Everything that parses the text has run before the first assignment, so
            // unreadable text leaves the rules as they were.
            FreeModeUnlock = Milestones[^1].Target;
        }
        catch (Exception e) when (e is ParseException or FormatException or ArgumentException)
        {
            Log<SoloEventData>.Error(e, "The milestones of the experiment cannot be read.");
        }
    }

    /// <summary>The keys of these objects stand in a fixed order, and there are no others.</summary>
    static List<T> ParseObjects<T>(JsonReader reader, Func<T> parseMembers) => JsonReaderUtils.ParseList(reader, _ =>
    {
        reader.ReadObjectStart();
        var parsed = parseMembers();
        // ReadKey gives null at the end of the object; any further key is an error.
        return reader.ReadKey() is { } extra ? throw new FormatException($"\"{extra}\" is not expected.") : parsed;
    }) ?? [];

    /// <summary>
    /// Gives the same reader back, now standing before the value, so that the caller can read on in
    /// one expression.
    /// </summary>
    static JsonReader At(JsonReader reader, string key) =>
        reader.ReadKey()?.ToString() == key ? reader : throw new FormatException($"\"{key}\" is expected.");

    /// <summary>
    /// Unlike the numbers in Parse, a null is an error here, since a milestone or reward has no
    /// earlier value to keep.
    /// </summary>
    static int Number(JsonReader reader, string key) =>
        At(reader, key).ReadInt() ?? throw new FormatException($"\"{key}\" is no number.");
}
