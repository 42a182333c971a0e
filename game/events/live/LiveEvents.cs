namespace Pictaro.Events;

/// <summary>
/// What the static members of <see cref="EventManager"/> work on. It ends with its game, or the next player on this
/// machine would inherit the events of the last.
/// </summary>
sealed class LiveEvents : IDisposable
{
    Task<bool> saving = Task.FromResult(true);
    bool hasChanges;

    /// <summary>The last save has failed, and perhaps only its answer was lost.</summary>
    bool isUnsettled;

    public LiveEvents() => Engine.Quitting += OnQuitting;

    public List<EventManager> Managers { get; } = [];
    public Dictionary<EventType, object> Stats { get; } = [];
    public Dictionary<EventType, List<GrantedColorPack>> ColorPacks { get; } = [];
    public bool IsSaved => saving.IsCompleted && !hasChanges;

    /// <summary>Changes that come while a save is under way go out together after it.</summary>
    public Task<bool> Save()
    {
        hasChanges = true;
        return saving.IsCompleted ? saving = SaveOrTryLater() : saving;
    }

    public void Clear()
    {
        foreach (var manager in Managers) manager.Dispose();
        Managers.Clear();
        Stats.Clear();
        ColorPacks.Clear();
    }

    public void Dispose()
    {
        Engine.Quitting -= OnQuitting;
        Clear();
    }

    async Task<bool> SaveOrTryLater()
    {
        var isSaved = await SaveChanges();
        if (!isSaved) NetworkManager.Instance.TryLater(Retry);
        return isSaved;
    }

    async Task<bool> SaveChanges()
    {
        var player = PlayerManager.Instance;
        // What was never loaded or brought back must not take the place of what is stored.
        if (player.EventsBlob.Cas == null || Managers.Count == 0) return false;
        while (hasChanges)
        {
            var record = player.EventsBlob;
            if (isUnsettled && !await LearnVersion(record)) return false;
            hasChanges = false;
            EventManager.WriteTo(record.Data);
            var outcome = await player.SaveEventsBlob();
            isUnsettled = outcome.HasError;
            if (!isUnsettled) continue;
            hasChanges = true;
            // Who has written it since is asked at once: whoever waits for this save has to read why it fails.
            if (!outcome.IsConflict) return false;
        }
        return true;
    }

    /// <summary>False also when the player has gone on elsewhere, which is not to be overwritten.</summary>
    static async Task<bool> LearnVersion(EventsBlob record)
    {
        var stored = await BlobManager.LoadEventListBlob(record.Owner, create: false);
        if (stored.HasError || Whereabouts.IsElsewhere(record, stored)) return false;
        record.Cas = stored.Cas;
        return true;
    }

    void Retry()
    {
        if (hasChanges && saving.IsCompleted) saving = SaveOrTryLater();
    }

    void OnQuitting()
    {
        Retry();
        Engine.FinishBeforeEnd(() => saving.IsCompleted);
    }
}
