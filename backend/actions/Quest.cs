namespace Pictaro.Backend.Actions;

/// <summary>The quest's milestones, in their order, and what each brings.</summary>
sealed class Quest
{
    const string Event = "QUEST_EVENT";
    const string Switch = "new_px_quest_event_on_off";
    const long FrameLife = 7 * 86400;

    readonly ExperimentSet experiments;
    readonly Dictionary<string, string> packOfMilestone;
    readonly Dictionary<string, List<JsonElement>> packs;

    public Quest(JsonElement milestoneFile, JsonElement rewardFile, ExperimentSet experiments)
    {
        this.experiments = experiments;
        packOfMilestone = milestoneFile.Items("milestone").ToDictionary(milestone => milestone.Text("id") ?? "", milestone => milestone.Text("rewardId") ?? "");
        packs = rewardFile.Items("task_rewards").ToDictionary(pack => pack.Text("id") ?? "", pack => pack.Items("reward_pack").ToList());
    }

    /// <summary>The player's quest, as his own record of the events has it. Nobody else knows which milestone he is at.</summary>
    public JsonElement Find(Connection db, long player, long now)
    {
        var record = RecordTable.Get(db, player, "eventsList", now);
        var quest = record is null ? null : Payload.TryRead(record.Value)?.Member("eventsBlobSave")?.Member(Event);
        if (quest is null || experiments.VariantNumber(Switch) < 1 || now < quest.Value.Number("startTime") || now > End(quest.Value))
            throw new InvalidAction("No quest is on.");
        return quest.Value;
    }

    static long End(JsonElement quest) => (quest.Number("startTime") ?? 0) + (quest.Number("duration") ?? 0);

    /// <summary>Gives the pack of the milestone that the player has just completed: each once, and one after another.</summary>
    public void Complete(PlayerAction action)
    {
        var quest = Find(action.Db, action.Player, action.Now);
        var milestone = quest.Member("milestone") ?? throw new InvalidAction("The quest has no milestone.");
        var id = milestone.Text("id") ?? "";
        if (!packOfMilestone.TryGetValue(id, out var pack) || !int.TryParse(id.Split('_')[^1], out var number))
            throw new InvalidAction("There is no such milestone.");
        var start = quest.Number("startTime") ?? 0;
        Step.Reached(action.Db, action.Player, $"quest {start}", number, mayBegin: start == experiments.Number(Switch, "startTime", 0));

        var largest = Enumerable.Range(1, 3).Max(bucket => experiments.Real("new_px_quest_reward_multiplier", $"bucket{bucket}_reward_multiplier", 1));
        var multiplier = Math.Clamp(milestone.Real("rewardMultiplier") ?? 1, 0, largest);
        foreach (var reward in packs.GetValueOrDefault(pack) ?? [])
            switch (reward.Text("product"))
            {
                case "Colors":
                    action.Catalogue.Store.GiveColors(action.Record, reward.Text("product_code") ?? "", action.Now);
                    break;
                case "Frames":
                    var frames = reward.Items("frame_icons").SelectMany(group => group.Items(Event)).Select(frame => frame.AsText()).OfType<string>();
                    if (frames.LastOrDefault() is { } frame)
                        SecureRecord.AddIcon(action.Record.Part("Frames"), Event, "frame", frame, End(quest) + FrameLife);
                    break;
                case { } currency:
                    action.Record.Add(currency, (long)Math.Floor(multiplier * (reward.Number("amount") ?? 0)));
                    break;
            }
    }

    /// <summary>Takes the price that is shown at the task.</summary>
    public void Skip(PlayerAction action)
    {
        var milestone = Find(action.Db, action.Player, action.Now).Member("milestone") ?? default;
        var task = milestone.Items("milestoneTasks").SelectMany(entry => entry.EnumerateObject()).Select(entry => entry.Value)
            .FirstOrDefault(task => task.Text("taskType") == action.Text(0));
        action.Record.Pay(task.Number("skipCost") ?? throw new InvalidAction("The milestone has no such task."));
    }
}
