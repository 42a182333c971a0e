namespace Corvane.Services;

/// <summary>A notice for the player, with data by which the game knows what it is about.</summary>
public sealed record NotificationData(string Title, string Text)
{
    public int Id { get; init; }
    public JsonObject UserData { get; init; } = [];
}

/// <summary>
/// Keeps the game's notices until they are due, also while it does not run, and then hands them to whoever shows them.
/// There is no service behind it that could wake a game: what is due meanwhile arrives with the next start.
/// </summary>
public sealed class NotificationCenter : IDisposable
{
    const string ScheduledKey = "ScheduledNotifications";
    const string LastIdKey = "LastNotificationId";

    readonly PreferencesBase preferences;
    readonly IHeartBeat heartBeat;
    readonly Dictionary<int, (NotificationData Notice, DateTime Due)> scheduled;
    readonly Dictionary<int, NotificationData> displayed = [];

    public NotificationCenter(PreferencesBase preferences, IHeartBeat heartBeat)
    {
        this.preferences = preferences;
        this.heartBeat = heartBeat;
        scheduled = Load();
        heartBeat.HeartBeat += ShowDue;
    }

    public event EventHandler<NotificationData>? NotificationClicked;

    /// <summary>Raised when notices are due; they count as displayed until they are clicked or canceled.</summary>
    public event EventHandler<IReadOnlyList<NotificationData>>? NotificationsReceived;

    /// <summary>Raised before the click itself, for a notice that analytics wants to hear of.</summary>
    public event EventHandler<string>? SendKeyClicked;

    /// <summary>While off, what falls due is dropped.</summary>
    public bool AreNotificationsEnabled { get; set; } = true;

    /// <summary>The notice that was clicked last in this run.</summary>
    public NotificationData? LastClicked { get; private set; }

    /// <summary>The id by which the notice can be canceled, also in a later run.</summary>
    public int Schedule(NotificationData notice, DateTime due)
    {
        var id = preferences.GetInt(LastIdKey) + 1;
        preferences.SetInt(LastIdKey, id);
        scheduled[id] = (notice with { Id = id }, due);
        Save();
        return id;
    }

    /// <summary>Takes back a notice, whether it is displayed already or not.</summary>
    public void Cancel(int id)
    {
        displayed.Remove(id);
        if (scheduled.Remove(id)) Save();
    }

    public void CancelDisplayed() => displayed.Clear();

    public void CancelAll()
    {
        displayed.Clear();
        scheduled.Clear();
        Save();
    }

    /// <summary>To be called by whoever shows the notice.</summary>
    public void Click(int id)
    {
        if (!displayed.Remove(id, out var notice)) return;
        if (notice.UserData.Remove("sendkey", out var sendKey))
            EventsUtil.SafeInvoke(SendKeyClicked, Log<NotificationCenter>.Instance, this, StringUtil.ToStringInvariant(sendKey));
        LastClicked = notice;
        EventsUtil.SafeInvoke(NotificationClicked, Log<NotificationCenter>.Instance, this, notice);
    }

    void ShowDue()
    {
        if (scheduled.Count == 0) return;
        var now = TimeUtil.CurrentDateTime();
        var due = scheduled.Values.Where(entry => entry.Due <= now).OrderBy(entry => entry.Due).Select(entry => entry.Notice).ToList();
        if (due.Count == 0) return;
        foreach (var notice in due) scheduled.Remove(notice.Id);
        Save();
        if (!AreNotificationsEnabled) return;
        foreach (var notice in due) displayed[notice.Id] = notice;
        EventsUtil.SafeInvoke(NotificationsReceived, Log<NotificationCenter>.Instance, this, (IReadOnlyList<NotificationData>)due);
    }

    Dictionary<int, (NotificationData, DateTime)> Load()
    {
        var loaded = new Dictionary<int, (NotificationData, DateTime)>();
        var entries = Json.Deserialize(preferences.GetString(ScheduledKey)) as List<object?> ?? [];
        entries.SafeForEach<JsonObject>(entry =>
        {
            var id = entry.GetInt("id", 0);
            var notice = new NotificationData(entry.GetString("title", ""), entry.GetString("text", "")) { Id = id, UserData = entry.GetDictionaryOrDefault("data") };
            loaded[id] = (notice, TimeUtil.TimestampToDateTime(entry.GetLong("due", 0)));
        });
        return loaded;
    }

    void Save()
    {
        preferences.SetString(ScheduledKey, Json.Serialize(scheduled.Values.Select(entry => new JsonObject
        {
            ["id"] = entry.Notice.Id,
            ["due"] = TimeUtil.DateTimeToTimestamp(entry.Due),
            ["title"] = entry.Notice.Title,
            ["text"] = entry.Notice.Text,
            ["data"] = entry.Notice.UserData,
        })));
        preferences.Save();
    }

    public void Dispose() => heartBeat.HeartBeat -= ShowDue;
}
