namespace Pictaro.Notifications;

/// <summary>
/// The notices that the game gives itself: a bot has drawn, a game has been started for the player, he has been away
/// for long. Their ids are kept in the preferences under the name of their kind, so that a later run can take them
/// back.
/// </summary>
public sealed partial class LocalNotificationManager : IDisposable
{
    const string LNKeysRegister = "LNKeysRegister";
    const string Receiver = "NoticesOf";

    /// <summary>In a notice's data: its key, and after a ":" whatever its feature needs.</summary>
    const string Intent = "intent";

    /// <summary>Ten years, in seconds. Who wants no notice of a kind may say that it comes in a million days.</summary>
    const long LongestGap = 315_360_000;

    readonly NotificationCenter center;
    readonly PreferencesBase preferences;
    readonly LocalNotificationParams localNotificationParams = new();
    readonly Dictionary<LocalNotificationID, Action<LocalNotificationID>> LNClickCallbacks = [];
    readonly Dictionary<LocalNotificationID, Action<string>> promises = [];

    /// <summary>A notice that had to make way is shown again.</summary>
    readonly HashSet<int> kept = [];

    public LocalNotificationManager(NotificationCenter center, PreferencesBase preferences)
    {
        this.center = center;
        this.preferences = preferences;
        center.NotificationClicked += TrackClickedLN;
        Engine.FocusChanged += OnFocusChanged;
    }

    public static LocalNotificationManager Instance => Game.Get<LocalNotificationManager>();

    /// <summary>Of the notice that was clicked last.</summary>
    public CvTrackNotifMessage? CvTrackNotificationMessage { get; private set; }
    public LocalNotificationID ClickedLNID { get; private set; }
    public string ClickedLNExtraData { get; private set; } = "";

    /// <summary>Who was signed in last.</summary>
    public long ReceiverId => preferences.GetLong(Receiver);

    public static string[] GetLocalNotificationIDs() => Enum.GetNames<LocalNotificationID>();

    public void Initialize()
    {
        localNotificationParams.ParseLNParams(AssetManifest.lnParamsFile);
        LoadOVRAData();
        NoticeToast.Build(UICanvasRoot.Instance.NoticeContainer).Add<NoticeBoard>();
    }

    /// <summary>Whatever waits for somebody else, who has played here before, is not for this player.</summary>
    public void Receive(long playerId)
    {
        if (ReceiverId == playerId) return;
        UnscheduleAllLocalNotifications();
        preferences.SetLong(Receiver, playerId);
        preferences.Save();
    }

    public void LoadOVRAData() => OvraManager.Instance.UseVariables(
        OVRAExperimentName.NEW_PX_LOCAL_NOTIFICATIONS, localNotificationParams.ParseFromOVRA);

    public void SetCallbackForAppResumeOnLNClick(LocalNotificationID lnID, Action<LocalNotificationID> callback) =>
        LNClickCallbacks[lnID] = callback;

    /// <summary>Brings the game that a notice of this kind speaks of. Takes the notice's extra data.</summary>
    public void SetPromise(LocalNotificationID kind, Action<string> bringGame) => promises[kind] = bringGame;

    /// <summary>The notice is on the screen, and its game is there, clicked or not.</summary>
    public void KeepPromise(NotificationData notice)
    {
        if (promises.TryGetValue(KindOf(notice), out var bringGame) && kept.Add(notice.Id)) bringGame(ExtraOf(notice));
    }

    /// <summary>
    /// In place of those of the same kind and suffix, which is the id of the bot that has something to say. Without
    /// gaps, in seconds, those of the kind count.
    /// </summary>
    public void ScheduleLocalNotification(
        LocalNotificationID id, string titleTokenValue = "", string subtextTokenValue = "",
        string suffix = "", IReadOnlyList<long>? triggerGaps = null) =>
        Schedule(id, suffix, replace: true, triggerGaps, _ => (titleTokenValue, subtextTokenValue, ""));

    /// <summary>
    /// Each notice with values of its own. The answer is the base time, or with 0 the present one, plus each gap; none
    /// when this kind is off.
    /// </summary>
    public List<long>? ScheduleLocalNotificationWithCustomValues(LocalNotificationID id, long baseTimestamp,
        bool unscheduleSameSessionLNs, IReadOnlyList<string>? titleTokenValues,
        IReadOnlyList<string>? subtextTokenValues, string suffix,
        IReadOnlyList<string>? extraData, IReadOnlyList<long>? triggerGaps)
    {
        var start = baseTimestamp == 0 ? (long)PXTimeUtil.UnixTimestamp : baseTimestamp;
        var gaps = Schedule(id, suffix, unscheduleSameSessionLNs, triggerGaps,
            place => (At(titleTokenValues, place), At(subtextTokenValues, place), At(extraData, place)));
        return gaps?.Select(gap => start + gap).ToList();

        static string At(IReadOnlyList<string>? values, int place) => values?.ElementAtOrDefault(place) ?? "";
    }

    /// <summary>Those that are due may be spared: they have not been seen yet.</summary>
    public void UnscheduleLocalNotification(LocalNotificationID id, string suffix = "", bool keepDue = false)
    {
        var key = id + suffix;
        var ids = Ids(key);
        if (ids.Count == 0) return;
        var kept = ids.FindAll(notice => keepDue && center.Due.Any(due => due.Id == notice));
        Store(key, kept);
        foreach (var notice in ids.Except(kept)) center.Cancel(notice);
    }

    public void UnscheduleAllLocalNotifications()
    {
        foreach (var key in Elements(LNKeysRegister)) preferences.DeleteKey(key);
        preferences.DeleteKey(LNKeysRegister);
        center.CancelAll();
    }

    /// <summary>
    /// The kind with the longest name that fits: a bot's id may follow it, but so may the rest of another name. None
    /// for a push, whose data come from another player.
    /// </summary>
    public static LocalNotificationID KindOf(NotificationData notice)
    {
        if (notice.NotificationProfile == NotificationCenter.PushProfile) return LocalNotificationID.NONE;
        var intent = notice.UserData.GetValueOrDefault(Intent, "");
        return Enum.GetValues<LocalNotificationID>().OrderByDescending(kind => kind.ToString().Length)
            .FirstOrDefault(kind => intent.StartsWith(kind.ToString(), StringComparison.Ordinal));
    }

    public void Dispose()
    {
        center.NotificationClicked -= TrackClickedLN;
        Engine.FocusChanged -= OnFocusChanged;
    }

    IReadOnlyList<long>? Schedule(LocalNotificationID id, string suffix, bool replace, IReadOnlyList<long>? gaps,
        Func<int, (string Title, string SubText, string Extra)> valuesAt)
    {
        if (replace) UnscheduleLocalNotification(id, suffix, keepDue: !IsComeBackReminder(id));
        if (!localNotificationParams.Enabled
            || localNotificationParams.Find(id.ToString()) is not { Enabled: true } kind
            || !kind.Platforms.Contains(Game.Cvk.DeviceInfoBase.GetClientId())) return null;
        gaps ??= kind.TriggerGaps ?? [];
        var key = id + suffix;
        var ids = Ids(key);
        foreach (var (place, gap) in gaps.Index())
        {
            var (title, subText, extra) = valuesAt(place);
            var notice = new NotificationData(kind.Title(title), kind.SubText(subText))
            {
                NotificationProfile = GameConstants.Package,
                UserData = new Dictionary<string, string>
                {
                    [Intent] = extra == "" ? key : $"{key}:{extra}",
                    ["sender"] = suffix,
                },
            };
            ids.Add(center.Schedule(notice, Engine.UtcNow.AddSeconds(Math.Min(gap, LongestGap))));
        }
        if (gaps.Count == 0) return gaps;
        Store(key, ids);
        preferences.Save();
        return gaps;
    }

    void TrackClickedLN(NotificationData notice)
    {
        var kind = KindOf(notice);
        if (kind == LocalNotificationID.NONE) return;
        ClickedLNID = kind;
        ClickedLNExtraData = ExtraOf(notice);
        LNClickCallbacks.GetValueOrDefault(kind)?.Invoke(kind);
        var click = CvTrackNotificationMessage = new("local_notif", kind.ToString(), ClickedLNExtraData);
        CvTrackManager.Instance.LogMessage(
            [], click.type, taxonomy: new(Sector: click.id, Family: click.extraData), status: "click");
    }

    static string ExtraOf(NotificationData notice) =>
        notice.UserData[Intent].Split(':', 2).ElementAtOrDefault(1) ?? "";

    /// <summary>The register lists every key that has ids.</summary>
    void Store(string key, List<int> ids)
    {
        var others = Elements(LNKeysRegister).Where(other => other != key);
        preferences.SetString(key, string.Join(',', ids));
        preferences.SetString(LNKeysRegister, string.Join(',', ids.Count > 0 ? others.Append(key) : others));
    }

    List<int> Ids(string key) => [.. Elements(key).Select(id => StringUtil.ParseInt(id, 0)).Where(id => id > 0)];

    string[] Elements(string key) =>
        (preferences.GetString(key) ?? "")
            .Split(',', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
}
