namespace Corvane.Services;

/// <summary>A notice for the player, with data by which the game knows what it is about.</summary>
public sealed record NotificationData(string Title, string Text)
{
    public int Id { get; init; }
    public IReadOnlyDictionary<string, string> UserData { get; init; } = new Dictionary<string, string>();

    /// <summary>The channel by which it comes.</summary>
    public string NotificationProfile { get; init; } = "";
    public int BadgeNumber { get; init; }
}

/// <summary>
/// What a phone's system does for notices. It keeps them until they are due and have been shown, also while the game
/// does not run. Nothing here can wake a game: what falls due meanwhile waits for the next start.
/// </summary>
public sealed class NotificationCenter : IDisposable
{
    public const string PushProfile = "push";

    const string ScheduledKey = "ScheduledNotifications";
    const string LastIdKey = "LastNotificationId";
    const string RegistrationKey = "PushRegistrationId";

    /// <summary>Pushes that wait, and letters of one. The back end sends no more at once.</summary>
    const int MostPushes = 10, LongestPush = 10_000;

    /// <summary>The kind of push service that the back end stands for.</summary>
    const string Provider = "FCM";

    readonly PreferencesBase preferences;
    readonly IHeartBeat heartBeat;

    /// <summary>The earliest first.</summary>
    readonly List<(NotificationData Notice, DateTime Due)> notices;
    readonly HashSet<int> received = [];
    bool isInitialized, willHandleReceived, isRegistrationDue, isDisposed;

    public NotificationCenter(PreferencesBase preferences, IHeartBeat heartBeat)
    {
        this.preferences = preferences;
        this.heartBeat = heartBeat;
        notices = Load();
        heartBeat.HeartBeat += Update;
    }

    /// <summary>With the name of the provider, and the id under which this profile gets its pushes.</summary>
    public event Action<string?, string>? RegistrationIdReceived;

    /// <summary>Never raised: nobody here refuses a registration.</summary>
    public event Action<string>? RegistrationFailed { add { } remove { } }
    public event Action<NotificationData>? NotificationClicked;

    /// <summary>These have fallen due.</summary>
    public event Action<IReadOnlyList<NotificationData>>? NotificationsReceived;

    public bool ArePushNotificationsEnabled { get; private set; }

    /// <summary>The notice that was clicked last in this run.</summary>
    public NotificationData? LastClicked { get; private set; }

    /// <summary>What waits to be shown, the oldest first.</summary>
    public IEnumerable<NotificationData> Due => notices.Where(IsDue).Select(entry => entry.Notice);

    public bool Initialize(bool willHandleReceivedNotifications)
    {
        willHandleReceived = willHandleReceivedNotifications;
        return isInitialized = !isDisposed;
    }

    /// <summary>The id of the registration follows with the next beat.</summary>
    public bool EnablePushNotifications() =>
        isRegistrationDue = ArePushNotificationsEnabled = isInitialized && !isDisposed;

    public void DisablePushNotifications() => isRegistrationDue = ArePushNotificationsEnabled = false;

    /// <summary>The id by which the notice can be canceled, also in a later run.</summary>
    public int Schedule(NotificationData notice, DateTime due)
    {
        var id = preferences.GetInt(LastIdKey) + 1;
        preferences.SetInt(LastIdKey, id);
        notices.Insert(notices.FindLastIndex(entry => entry.Due <= due) + 1, (notice with { Id = id }, due));
        Save();
        return id;
    }

    /// <summary>A stranger's server may push without end, and all that waits is kept on the disk: the latest stay.</summary>
    public void Receive(IEnumerable<JsonObject> pushes)
    {
        foreach (var push in pushes.TakeLast(MostPushes).Where(push => Json.Serialize(push).Length <= LongestPush))
            Schedule(Read(push) with { NotificationProfile = PushProfile }, TimeUtil.CurrentDateTime());
        var waiting = notices.Where(entry => entry.Notice.NotificationProfile == PushProfile).ToList();
        foreach (var (old, _) in waiting.SkipLast(MostPushes)) Cancel(old.Id);
    }

    /// <summary>Takes a notice back, due or not; also for one that has been shown.</summary>
    public void Cancel(int id)
    {
        if (notices.RemoveAll(entry => entry.Notice.Id == id) > 0) Save();
    }

    public void CancelAll()
    {
        notices.Clear();
        Save();
    }

    /// <summary>To be called by whoever shows the notice.</summary>
    public void Click(int id)
    {
        if (Due.FirstOrDefault(notice => notice.Id == id) is not { } clicked) return;
        Cancel(id);
        LastClicked = clicked;
        EventsUtil.SafeInvoke(NotificationClicked, Log<NotificationCenter>.Instance, clicked);
    }

    public void Dispose()
    {
        isDisposed = true;
        heartBeat.HeartBeat -= Update;
    }

    void Update()
    {
        if (isRegistrationDue) Register();
        if (!willHandleReceived || !notices.Exists(IsDue)) return;
        IReadOnlyList<NotificationData> fresh = [.. Due.Where(notice => received.Add(notice.Id))];
        if (fresh.Count > 0) EventsUtil.SafeInvoke(NotificationsReceived, Log<NotificationCenter>.Instance, fresh);
    }

    /// <summary>What was pushed is due when it comes, whatever is done to the clock after that.</summary>
    static bool IsDue((NotificationData Notice, DateTime Due) entry) =>
        entry.Notice.NotificationProfile == PushProfile || entry.Due <= TimeUtil.CurrentDateTime();

    void Register()
    {
        isRegistrationDue = false;
        if (!preferences.HasKey(RegistrationKey))
        {
            preferences.SetString(RegistrationKey, Guid.NewGuid().ToString("N"));
            preferences.Save();
        }
        RegistrationIdReceived?.Invoke(Provider, preferences.GetString(RegistrationKey)!);
    }

    List<(NotificationData, DateTime)> Load()
    {
        var entries = Json.Deserialize(preferences.GetString(ScheduledKey)) as List<object?> ?? [];
        return [.. entries.OfType<JsonObject>()
            .Select(entry => (Read(entry), TimeUtil.TimestampToDateTime(entry.GetLong("due", 0))))];
    }

    /// <summary>In this form they are kept here, and pushed by the back end.</summary>
    static NotificationData Read(JsonObject entry) => new(
        entry.GetString("title", "")!, entry.GetString("text", "")!)
    {
        Id = entry.GetInt("id", 0),
        NotificationProfile = entry.GetString("profile", PushProfile)!,
        BadgeNumber = entry.GetInt("badge", 0),
        UserData = entry.GetDictionaryOrDefault("data")
            .ToDictionary(data => data.Key, data => StringUtil.ToStringInvariant(data.Value)),
    };

    void Save()
    {
        preferences.SetString(ScheduledKey, Json.Serialize(notices.Select(entry => new JsonObject
        {
            ["id"] = entry.Notice.Id,
            ["due"] = TimeUtil.DateTimeToTimestamp(entry.Due),
            ["title"] = entry.Notice.Title,
            ["text"] = entry.Notice.Text,
            ["profile"] = entry.Notice.NotificationProfile,
            ["badge"] = entry.Notice.BadgeNumber,
            ["data"] = entry.Notice.UserData,
        })));
        preferences.Save();
    }
}
