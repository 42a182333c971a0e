/*
 * Follows a tester's taps through a JSON tree of ad slots, showing either a list of names or the
 * page for one slot. The way taken is kept in depth: GoTo adds a name, the back button drops one,
 * and both call ShowPlace to draw the new place. Slots added by hand are kept in customConfig and
 * in the preferences, from which Load brings them back. Settings and impression details open and
 * close without touching depth.
 */
namespace Corvane.Ads;

/// <summary>A tester's tool: leads through a tree of ad slots to a page on which each can be tried by hand.</summary>
public sealed partial class CVADEUIManager : Component
{
    public const string BANNER_KEY = "BAN", PRESTITIAL_KEY = "PRE", INTERSTITIAL_KEY = "I12", REWARDED_KEY = "RWD";
    public const string REWARDED_MULTIPLE_KEY = "RMD", CUSTOM_CONTENT_KEY = "CC";
    public const string CUSTOM_KEY = "Custom", CUSTOM_ADD_SLOT_KEY = "Add new custom Ad slot";

    static readonly string[] CustomKinds =
        [BANNER_KEY, PRESTITIAL_KEY, INTERSTITIAL_KEY, REWARDED_KEY, CUSTOM_CONTENT_KEY];

    /// <summary>The way to what is shown, beginning with the root.</summary>
    readonly List<string> depth = [];

    /// <summary>The kinds of the slots that the tester has added, by their names.</summary>
    readonly Dictionary<string, string> customConfig = [];
    /// <summary>
    /// Null when the text is not a JSON object; CurrentNode then starts from an empty one.
    /// </summary>
    JsonObject? config;

    /// <summary>The set-up of the ad exchange, as JSON.</summary>
    public static string? TelkConfig { get; set; }

    public void ShowMenu()
    {
        Logger.Info("setting PresentSelectionsPanel");
        Object.Active = layoutPanel.Active = true;
        depth.Clear();
        GoTo("ad_slots");
    }

    public void OnBackButtonPressed()
    {
        // An open overlay takes the press, one per press, and the place below stays as it was.
        // Only when both are closed does the press go one step back.
        if (impressionsDetailPanel.Active) impressionsDetailPanel.Active = false;
        else if (settingsManager.Object.Active) settingsManager.Object.Active = false;
        else if (depth.Count > 0)
        {
            depth.RemoveAt(depth.Count - 1);
            // ShowPlace hides only the selection list, so the pages and the form for custom slots
            // have to be hidden here.
            foreach (var page in pages.Values) page.Object.Active = false;
            customAdSlotsPanel.Active = false;
            // When depth holds just "ad_slots", the press empties it and the menu closes.
            layoutPanel.Active = depth.Count > 0;
            ShowPlace();
        }
    }

    public void OnPauseButtonPressed()
    {
        var ads = CVADEManager.Provide();
        // IsPaused is read before the switch, so the icon shows the state that the press leads to:
        // play once ads are resumed, pause once they are paused.
        managerControlButton.Icon = ads.IsPaused ? PlaySprite : PauseSprite;
        if (ads.IsPaused) ads.Resume();
        else ads.Pause();
    }

    public void OnSettingsButtonPressed() => settingsManager.Object.Active = !settingsManager.Object.Active;

    public void OnImpressionsDetailButtonPressed() => impressionsDetailPanel.Active = !impressionsDetailPanel.Active;

    public void OnCustomAdSlotAddButtonPressed()
    {
        var (kind, name) = (customAdSlotType.Text, customAdSlotName.Text);
        // The kind must match exactly. With another text nothing is stored and the inputs keep
        // their content, but the menu still goes back.
        if (CustomKinds.Contains(kind))
        {
            customConfig[name] = kind;
            // Each name is added behind a colon, so "a" and then "b" give ":a:b". Load relies on
            // this form.
            Engine.Prefs.SetString(kind, $"{Engine.Prefs.GetString(kind)}:{name}");
            customAdSlotType.Text = customAdSlotName.Text = "";
        }
        // Closes the form; ShowPlace then lists the custom slots again, now with the new name.
        OnBackButtonPressed();
    }

    public void OnSessionStartReceived(AdsRunner.SDK sdk, string message) =>
        Logger.Info($"{sdk} started successfully!");

    public void OnSessionStartFailed(AdsRunner.SDK sdk, string message) =>
        Logger.Error($"{sdk} failed to start. Error: {message}");

    public void HandleOnCellSelected(CVADECell cell)
    {
        Logger.Info("HandleOnCellSelected: " + cell.Object.Name);
        GoTo(cell.id);
    }

    void Load(string? slotTree, string? exchange)
    {
        config = Json.Deserialize(slotTree) as JsonObject;
        // ":a:b" splits into an empty piece, "a" and "b", and Skip(1) drops the empty one. A name
        // stored under two kinds gets the one that comes later in CustomKinds.
        foreach (var kind in CustomKinds)
            foreach (var name in Engine.Prefs.GetString(kind).Split(':').Skip(1))
                customConfig[name] = kind;
        // Set to the unchanged text first, so each early return below leaves a usable value. Only
        // in the production environment, and with a production host present, does that host
        // replace "telk_host".
        TelkConfig = exchange;
        if (settingsManager.CVAPEnvironment != (int)AdsRunner.CVAPEnvironment.production) return;
        if (Json.Deserialize(exchange) is not JsonObject hosts) return;
        if (!hosts.TryGetValue("telk_host_production", out var host)) return;
        hosts["telk_host"] = host;
        TelkConfig = Json.Serialize(hosts);
    }

    void GoTo(string name)
    {
        depth.Add(name);
        ShowPlace();
    }

    void ShowPlace()
    {
        // The root is left out: "ad_slots", "Custom", "x" gives "Custom/x".
        titleLabel.Text = string.Join('/', depth.Skip(1));
        selectionsPanel.Clear();
        selectionsPanel.Object.Active = false;
        if (depth is not [.., var last]) return;
        var node = CurrentNode();
        var isCustom = depth.Skip(1).Contains(CUSTOM_KEY);
        // The order of the tests matters. The entry for adding and the names added by hand need
        // not be in the tree, so they are tried before the node. A node with "ad_slot_name" is a
        // slot; without it, its keys become the next list.
        if (last == CUSTOM_ADD_SLOT_KEY) customAdSlotsPanel.Active = true;
        else if (isCustom && customConfig.TryGetValue(last, out var kind)) OpenPage(kind, last);
        else if (node.TryGetValue("ad_slot_name", out var slot))
            OpenPage(node.GetValueOrDefault("type") as string, slot as string);
        else List(isCustom ? [CUSTOM_ADD_SLOT_KEY, .. node.Keys, .. customConfig.Keys] : node.Keys);
    }

    JsonObject CurrentNode()
    {
        var node = config ?? [];
        // A name that the tree lacks is passed over and the node stays. For "ad_slots", "Custom"
        // and a hand-added "x" the result is the "Custom" node. A member that is not an object
        // counts as empty.
        foreach (var name in depth)
            if (node.TryGetValue(name, out var member))
                node = member as JsonObject ?? [];
        return node;
    }

    void List(IEnumerable<string> names)
    {
        selectionsPanel.Object.Active = true;
        // The tree may be shared with another platform.
        foreach (var name in names.Where(name => !name.Contains("ios", StringComparison.OrdinalIgnoreCase)))
        {
            var color = name is CUSTOM_KEY or CUSTOM_ADD_SLOT_KEY ? Tone.Cobalt.Face : Theme.Ink;
            CVADECell.Add(selectionsPanel, name, name, HandleOnCellSelected, color);
        }
        // Brings the list back to its top, since an earlier, longer list may have been scrolled.
        selectionsPanel.Content.Box.Position = Vector2.Zero;
    }

    void OpenPage(string? kind, string? slot)
    {
        // With a missing or unknown kind no page opens, and only the title tells where the tester
        // is.
        if (!pages.TryGetValue(kind ?? "", out var page)) return;
        page.Object.Active = true;
        page.SlotName = slot;
    }
}
