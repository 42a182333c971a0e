namespace Pictaro.Notifications;

/// <summary>The kinds of notices that the game gives itself. Their names are stored.</summary>
public enum LocalNotificationID
{
    NONE,
    REVISIT_LN,
    REVISIT_LN_DAY3,
    BOT_SENT_TURN_LN,
    LAPSER_LN,
    DX_AUTOSTART_LN,
    BOT_NUDGE_LN,
    REVISIT_LN_12_HR,
    ACTIVE_LN_REMINDER,
}

/// <summary>
/// What the notices say, and when. The file of the game names the kinds; an experiment can only amend them.
/// </summary>
public sealed class LocalNotificationParams
{
    public long Version { get; private set; }
    public bool Enabled { get; private set; } = true;
    public string? Variant { get; private set; }

    /// <summary>None until the first list has been read.</summary>
    public LocalNotificationData[]? LocalNotificationsArray { get; private set; }

    public void ParseFromOVRA(ExperimentVariables read)
    {
        if (read.IsEmpty) return;
        Version = read.Number("version", Version);
        Variant = read.Variant;
        Enabled = read.Flag("enabled", Enabled);
        ParseLNParams(read.Text("localNotificationsData"));
    }

    public void ParseLNParams(string? json)
    {
        var kinds = (ExperimentVariables.Objects(json) ?? []).Select(LocalNotificationData.Parse)
            .Where(kind => LocalNotificationManager.GetLocalNotificationIDs().Contains(kind.ID));
        if (LocalNotificationsArray == null) LocalNotificationsArray = [.. kinds];
        else foreach (var kind in kinds) Find(kind.ID)?.UpdateLNData(kind);
    }

    public LocalNotificationData? Find(string id) => LocalNotificationsArray?.FirstOrDefault(kind => kind.ID == id);
}

/// <summary>One kind of notice.</summary>
public sealed class LocalNotificationData
{
    /// <summary>Many times what any kind needs. A stranger's server may name times without end.</summary>
    const int MostNotices = 20;

    public string ID { get; private init; } = "";
    public bool Enabled { get; private set; }

    /// <summary>The kinds of devices that show it.</summary>
    public ClientId[] Platforms { get; private set; } = [];
    public string TitleLocKeyVal { get; private set; } = "";
    public string SubTextLocKeyVal { get; private set; } = "";

    /// <summary>These come before the game's own texts.</summary>
    public LocalizedTexts? TitleTexts { get; private set; }
    public LocalizedTexts? SubTexts { get; private set; }

    /// <summary>Seconds; there is a notice for each.</summary>
    public IReadOnlyList<long>? TriggerGaps { get; private set; }

    public static LocalNotificationData Parse(JsonObject json)
    {
        return new()
        {
            ID = Utils.GetStringOrDefault(json, "id"),
            Enabled = Utils.GetBoolOrDefault(json, "enabled", true),
            Platforms = [.. (Numbers("platforms") ?? []).Select(platform => (ClientId)platform)],
            TitleLocKeyVal = Utils.GetStringOrDefault(json, "title_key"),
            SubTextLocKeyVal = Utils.GetStringOrDefault(json, "subtext_key"),
            TitleTexts = Texts("title"),
            SubTexts = Texts("subtext"),
            TriggerGaps = Numbers("trigger_gaps")?.Take(MostNotices).ToList(),
        };

        List<long>? Numbers(string key) => (json.GetValueOrDefault(key) as List<object?>)?.OfType<long>().ToList();
        LocalizedTexts? Texts(string key) =>
            json.GetValueOrDefault(key) is JsonObject texts ? LocalizedTexts.Parse(texts) : null;
    }

    /// <summary>Takes over whatever the other one gives.</summary>
    public void UpdateLNData(LocalNotificationData other)
    {
        Enabled = other.Enabled;
        if (other.Platforms.Length > 0) Platforms = other.Platforms;
        TriggerGaps = other.TriggerGaps ?? TriggerGaps;
        // A notice shows no sender: what a server elsewhere says would pass for the game's own words.
        if (AppSettings.IsVisit) return;
        if (other.TitleLocKeyVal != "") TitleLocKeyVal = other.TitleLocKeyVal;
        if (other.SubTextLocKeyVal != "") SubTextLocKeyVal = other.SubTextLocKeyVal;
        TitleTexts = TitleTexts?.AmendedBy(other.TitleTexts) ?? other.TitleTexts;
        SubTexts = SubTexts?.AmendedBy(other.SubTexts) ?? other.SubTexts;
    }

    /// <summary>In the player's language, with a name in the place of "{0}".</summary>
    public string Title(string token) => Word(TitleTexts, TitleLocKeyVal, token);
    public string SubText(string token) => Word(SubTexts, SubTextLocKeyVal, token);

    static string Word(LocalizedTexts? texts, string key, string token)
    {
        if (texts?.Get(LocaleCode) is { Length: > 0 } text) return text.Replace("{0}", token);
        return key == "" ? "" : T(key, token);
    }
}
