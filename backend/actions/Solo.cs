namespace Pictaro.Backend.Actions;

/// <summary>
/// The rewards of the solo mode: stars and coins for each word, more at every milestone, and coins alone after the
/// last one. Experiments may change what its file says.
/// </summary>
sealed class Solo
{
    const long Day = 86400;
    const string Switch = "new_px_vqm_event_onoff";

    readonly JsonElement file;
    readonly ExperimentSet experiments;
    readonly List<Milestone> milestones;

    public Solo(JsonElement file, ExperimentSet experiments)
    {
        this.file = file;
        this.experiments = experiments;
        milestones = [.. ReadMilestones().OrderBy(milestone => milestone.Target)];
    }

    int WordsADay => Value("new_px_vqm_words_per_day", "upper_cap", "words_upper_cap");

    /// <param name="help">How the name of its price begins.</param>
    public void PayHelp(PlayerAction action, string help)
    {
        MustBeOpen(action);
        action.Record.Pay(Value("new_px_vqm_help_options", help + "_coin_ask", help + "_Coins_ask"));
    }

    /// <summary>
    /// A win comes without a proof, so no day has more of them than words. The player's own day begins in his night,
    /// wherever he lives, and begins again in another time zone. So a day here can hold the words of three.
    /// </summary>
    public void Win(PlayerAction action, bool free)
    {
        MustBeOpen(action);
        var last = milestones.Count > 0 ? milestones[^1].Target : int.MaxValue;
        if (free && action.Record.Stars < last)
            throw new InvalidAction("The free mode has not been reached.");
        if (Step.CountWithin(action.Db, action.Player, "solo", action.Now / Day) > 3 * WordsADay)
            throw new InvalidAction("The words of this day are used up.");

        var before = action.Record.Stars;
        Give(action, Rewards(file, free ? "free_mode_reward" : "star_reward"), free ? "_free" : "_star");
        foreach (var (target, rewards) in milestones)
        {
            if (target > before && target <= action.Record.Stars) Give(action, rewards, "_milestone");
        }
        if (action.Record.Stars >= last) GiveFrame(action, isNew: before < last);
    }

    void MustBeOpen(PlayerAction action)
    {
        if (experiments.VariantNumber(Switch) < 1 || action.Record.Level < experiments.Number(Switch, "unlockLevel", 0))
            throw new InvalidAction("The solo mode is closed.");
    }

    /// <summary>
    /// For good, since it cannot be won again. It used to run out after a week: whoever has lost it gets it back.
    /// </summary>
    void GiveFrame(PlayerAction action, bool isNew)
    {
        if (file.Text("frame_icon") is not { Length: > 0 } frame) return;
        SecureRecord.AddIcon(action.Record.Part("Frames"), "SOLO_MODE", "frame", frame);
        if (isNew) action.Rewards["frame_icon"] = 1;
    }

    /// <summary>The name of a reward tells the game which of its popups shows it.</summary>
    static void Give(PlayerAction action, List<Reward> rewards, string suffix)
    {
        foreach (var reward in rewards)
        {
            action.Record.Add(reward.Currency, reward.Amount);
            var name = reward.Currency + suffix;
            action.Rewards[name] = action.Rewards.GetValueOrDefault(name) + reward.Amount;
        }
    }

    /// <summary>The experiment replaces milestones by their ids, and adds none.</summary>
    IEnumerable<Milestone> ReadMilestones()
    {
        var variable = JsonText.TryParse(Variable("new_px_vqm_milestones", "milestones") ?? "");
        var changed = variable is { ValueKind: JsonValueKind.Array } list ? list.EnumerateArray().ToList() : [];
        foreach (var own in file.Items("milestones"))
        {
            var milestone = changed.LastOrDefault(other => other.Number("id") == own.Number("id"), own);
            yield return new((int)(milestone.Number("target") ?? 0), Rewards(milestone, "rewards"));
        }
    }

    string? Variable(string experiment, string name) =>
        experiments.VariantNumber(experiment) > 0 ? experiments.Variable(experiment, name) : null;

    int Value(string experiment, string variable, string member) =>
        int.TryParse(Variable(experiment, variable), out var changed) ? changed : (int)(file.Number(member) ?? 0);

    static List<Reward> Rewards(JsonElement json, string name) =>
    [
        .. json.Items(name)
            .Select(reward => new Reward(reward.Text("product") ?? "", (int)(reward.Number("amount") ?? 0))),
    ];

    sealed record Milestone(int Target, List<Reward> Rewards);
}
