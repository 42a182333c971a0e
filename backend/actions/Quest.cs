namespace Pictaro.Backend.Actions;

/// <summary>
/// The week's quest. Only the player's game knows his tasks, so its record says which milestone he is at; whether he
/// can be there, what that brings and what a skip costs is decided here.
/// </summary>
sealed class Quest(
    JsonElement milestoneFile, JsonElement rewardFile, JsonElement taskFile, JsonElement bucketFile,
    Levels levels, ExperimentSet experiments)
{
    const string Event = "QUEST_EVENT";
    const string Switch = "new_px_quest_event_on_off";
    const string Skips = "quest skips", FirstEnd = "first quest";
    const long FrameLife = 7 * 86400;

    /// <summary>No milestone is done in fewer turns: its tasks are of several kinds.</summary>
    const int LeastTurns = 2;

    /// <summary>A turn that was cut off and played again may have counted twice in the game.</summary>
    const int TurnsInDoubt = 1;

    /// <summary>Of the player's own account. Each day with the robot adds twenty letters to it, for ever.</summary>
    const int LongestRecord = 256 * 1024;

    /// <summary>
    /// The player's game stores its events, as it does at once when it begins a quest. Notes when the first one ends
    /// that he can be in. False when there is nothing to note.
    /// </summary>
    public bool Admit(Connection db, long player, long now) =>
        Running(now) is { } week && (Reopen(db, player, week) | NoteFirst(db, player, week));

    /// <summary>A week that is on was closed by a clock that was ahead.</summary>
    static bool Reopen(Connection db, long player, Week week)
    {
        if (!Step.IsClosed(db, player, week.Name))
            return false;
        Step.Reach(db, player, week.Name, Step.Reached(db, player, week.Name));
        return true;
    }

    bool NoteFirst(Connection db, long player, Week week)
    {
        if (Step.Reached(db, player, FirstEnd) > 0 || !HasLevel(SecureRecords.Read(db, player)))
            return false;
        Step.Reach(db, player, FirstEnd, week.End);
        return true;
    }

    /// <summary>The colours of a quest are sold to those who were let into one, from its end on.</summary>
    public static bool IsFirstOver(PlayerAction action) =>
        Step.Reached(action.Db, action.Player, FirstEnd) is > 0 and var end && action.Now >= end;

    /// <summary>A drawing or a guess has been accepted.</summary>
    public void CountTurn(PlayerAction action, bool isGuess)
    {
        if (Running(action.Now) is not { } week)
            return;
        Step.CountWithin(action.Db, action.Player, week.Turns, week.Start);
        if (isGuess)
            Step.CountWithin(action.Db, action.Player, week.Guesses, week.Start);
    }

    /// <summary>
    /// Pays the milestone that the player has completed, once, and before it those whose report was lost. Its tasks
    /// must be such as the files have, and he must have played the turns that they take.
    /// </summary>
    public void Complete(PlayerAction action)
    {
        var (week, milestone) = Find(action, mayBeOver: true);
        var number = NumberOf(milestone);
        var model = Model(number) ?? throw new InvalidAction("There is no such milestone.");
        var reached = Step.Reached(action.Db, action.Player, week.Name);
        if (number <= reached)
            throw new DuplicateAction();
        var tasks = Tasks(milestone).ToList();
        if (action.Number(0) != tasks.Count || !tasks.All(IsComplete))
            throw new InvalidAction("The tasks of the milestone are not done.");
        if (tasks.Count < Math.Max(1, model.Number("taskLimit") ?? 0) || !tasks.All(task => IsOfFiles(task, number)))
            throw new InvalidAction("The tasks of the milestone are made up.");
        RequireTurns(action, week, number, tasks);

        for (var lost = reached + 1; lost < number; lost++)
            Pay(action, week, Model(lost) ?? default);
        Pay(action, week, model);
        Step.Reach(action.Db, action.Player, week.Name, number);
    }

    void RequireTurns(PlayerAction action, Week week, int number, List<JsonProperty> tasks)
    {
        var turns = Step.CountedWithin(action.Db, action.Player, week.Turns, week.Start);
        var drawings = turns - Step.CountedWithin(action.Db, action.Player, week.Guesses, week.Start);
        var (toDraw, toGuess) = (Most("DRAW"), Most("GUESS"));
        var toPlay = Math.Max(toDraw + toGuess, Math.Max(Most("NEW_GAME"), Most("STREAK")));
        if (drawings + TurnsInDoubt < toDraw || turns + TurnsInDoubt < LeastTurns * (number - 1) + toPlay)
            throw new InvalidAction("Too few turns have been played for this milestone.");

        long Most(string group) => tasks.Where(task => task.Name == group).Select(TurnsFor).DefaultIfEmpty().Max();
    }

    /// <summary>One guess can take several bombs, and a streak takes its turns with each opponent.</summary>
    static long TurnsFor(JsonProperty task)
    {
        var goal = task.Value.Number("goal") ?? 0;
        return task.Name == "STREAK" ? goal * Opponents(task)
            : task.Value.Text("taskType") == "USE_BOMB" ? 1
            : goal;
    }

    /// <summary>In its group, and with no lower goal than it can be drawn with.</summary>
    bool IsOfFiles(JsonProperty task, int milestone)
    {
        var type = task.Value.Text("taskType");
        var least = taskFile.Items("tasks").FirstOrDefault(known => known.Text("type") == type).Number("min_goals");
        var multiplier = Multiplier("new_px_quest_task_multiplier", "task_multiplier", milestone);
        return task.Value.Number("goal") >= (long?)(least * Math.Min(1, multiplier))
            && bucketFile.EnumerateObject().Any(bucket => bucket.Value.Member("task_mapping") is { } groups
                && groups.Items(task.Name).Any(known => known.AsText() == type));
    }

    /// <summary>A task that has been paid for, but is still in the record, is not paid for again.</summary>
    public void Skip(PlayerAction action)
    {
        var (week, milestone) = Find(action, mayBeOver: false);
        var type = action.Text(0);
        var skipped = Tasks(milestone).Select(task => task.Value).FirstOrDefault(task => task.Text("taskType") == type);
        if (skipped.ValueKind == JsonValueKind.Undefined)
            throw new InvalidAction("The milestone has no such task.");
        Step.Once(action.Db, action.Player, Skips, $"{NumberOf(milestone)} {type} {skipped.Number("taskStartTime")}");
        var cost = taskFile.Items("tasks").FirstOrDefault(task => task.Text("type") == type).Number("skip_cost")
            ?? throw new InvalidAction("The task has no price.");
        var number = Math.Max(NumberOf(milestone), Step.Reached(action.Db, action.Player, week.Name) + 1);
        action.Record.Pay((long)(cost * Multiplier("new_px_quest_task_multiplier", "skip_cost_multiplier", number)));
    }

    /// <summary>Closes the week that the player's record still holds. By now the next one is on.</summary>
    public void End(PlayerAction action)
    {
        if (Entry(action).Number("startTime") is not { } start)
            return;
        if (Running(action.Now)?.Start == start)
            throw new InvalidAction("The quest is still on.");
        Step.Close(action.Db, action.Player, new Week(start, action.Now).Name);
    }

    /// <param name="mayBeOver">What was completed in time is paid whenever its player comes back.</param>
    (Week Week, JsonElement Milestone) Find(PlayerAction action, bool mayBeOver)
    {
        var entry = Entry(action);
        var start = entry.Number("startTime") ?? 0;
        if (Running(start) is not { } week || week.Start != start
            || action.Now < start || (action.Now > week.End && !mayBeOver))
            throw new InvalidAction("The player's quest is not on.");
        if (Step.IsClosed(action.Db, action.Player, week.Name))
            throw new InvalidAction("The player's quest has ended.");
        if (!HasLevel(action.Record))
            throw new InvalidAction("The quest begins at a higher level.");
        return (week, entry.Member("milestone") ?? throw new InvalidAction("The quest has no milestone."));
    }

    bool HasLevel(SecureRecord record) => Math.Max(record.Level, levels.For(record.Experience).Id)
        >= experiments.Number(Switch, "unlockLevel", otherwise: 4);

    Week? Running(long now) =>
        experiments.VariantNumber(Switch) == 1 && experiments.Find(Switch)?.WindowAt(now) is var (start, duration)
            && now >= start && now <= start + duration
            ? new Week(start, start + duration)
            : null;

    static JsonElement Entry(PlayerAction action) =>
        RecordTable.Get(action.Db, action.Player, "eventsList", action.Now, LongestRecord) is { } record
            ? Payload.TryRead(record.Value)?.Member("eventsBlobSave")?.Member(Event) ?? default
            : default;

    /// <summary>Each under the name of its group.</summary>
    static IEnumerable<JsonProperty> Tasks(JsonElement milestone) => milestone.Items("milestoneTasks")
        .Where(entry => entry.ValueKind == JsonValueKind.Object)
        .SelectMany(entry => entry.EnumerateObject());

    static bool IsComplete(JsonProperty task) =>
        task.Value.Number("taskProgress") >= (task.Name == "STREAK" ? Opponents(task) : task.Value.Number("goal"));

    /// <summary>With how many a streak has to reach its goal.</summary>
    static int Opponents(JsonProperty task) => task.Value.Text("taskType") switch
    {
        "STREAK_OPPONENTS_3" => 3,
        "STREAK_OPPONENTS_4" => 4,
        _ => 1,
    };

    static int NumberOf(JsonElement milestone) =>
        milestone.Text("id")?.Split('_') is [_, _, var third, ..] && int.TryParse(third, out var number) ? number : 0;

    JsonElement? Model(long number) =>
        milestoneFile.Items("milestone").Where(model => NumberOf(model) == number).Cast<JsonElement?>()
            .FirstOrDefault();

    double Multiplier(string experiment, string kind, long milestone)
    {
        var bucket = milestone <= bucketFile.Member("easyBucket")?.Number("bucketCap") ? 1
            : milestone <= bucketFile.Member("mediumBucket")?.Number("bucketCap") ? 2
            : 3;
        var multiplier = experiments.Real(experiment, $"bucket{bucket}_{kind}", 1);
        return float.IsFinite(multiplier) && multiplier >= 0 ? multiplier : 1;
    }

    void Pay(PlayerAction action, Week week, JsonElement model)
    {
        var multiplier = Multiplier("new_px_quest_reward_multiplier", "reward_multiplier", NumberOf(model));
        var rewardId = model.Text("rewardId");
        var pack = rewardFile.Items("task_rewards").FirstOrDefault(pack => pack.Text("id") == rewardId);
        // Booked as paid, it could not be collected once the file is mended.
        if (pack.ValueKind == JsonValueKind.Undefined && !string.IsNullOrEmpty(rewardId))
            throw new InvalidAction($"The rewards lack \"{rewardId}\".");
        foreach (var reward in pack.Items("reward_pack"))
            switch (reward.Text("product"))
            {
                case "Colors":
                    action.Catalogue.Store.GiveColors(action.Record, reward.Text("product_code") ?? "", action.Now);
                    break;
                case "Frames":
                    var frames = reward.Items("frame_icons").SelectMany(group => group.Items(Event));
                    if (frames.LastOrDefault().AsText() is { } frame)
                        SecureRecord.AddIcon(action.Record.Part("Frames"), Event, "frame", frame, week.End + FrameLife);
                    break;
                case { } currency:
                    action.Record.Add(currency, (long)Math.Floor(multiplier * (reward.Number("amount") ?? 0)));
                    break;
            }
    }

    /// <summary>Its first and its last second.</summary>
    sealed record Week(long Start, long End)
    {
        public string Name => FormattableString.Invariant($"quest {Start}");
        public string Turns => Name + " turns";
        public string Guesses => Name + " guesses";
    }
}
