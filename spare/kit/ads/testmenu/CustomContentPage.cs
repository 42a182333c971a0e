/*
 * Lets a tester load custom content for one slot, pick a line item, read its JSON and report
 * clicks with a URL of choice. Loaded items arrive by event in ListLineItems, which stores them
 * and adds a cell for each. A tap on a cell makes its item the activeItem and opens the payload
 * panel, whose URL buttons act on that item. The page owns the loaded items and disposes them
 * through Keep.
 */
namespace Corvane.Ads;

/// <summary>Loads a slot's line items, shows the JSON of one, and reports clicks on it.</summary>
public sealed class CVADEUICustomContentManager : AdPage
{
    AdButtons buttons = null!;
    ScrollList slotsItemPanel = null!, lineItemJSONPanel = null!;
    PushButton payloadBack = null!;
    TextGraphic jsonLabel = null!;
    TextInput urlInputField = null!;
    CustomContent[] customContents = [];
    /// <summary>
    /// Set by ShowPayload and cleared by the payload's back button or when the page is enabled.
    /// While it is null the URL buttons do nothing.
    /// </summary>
    CustomContent? activeItem;

    public override void Create()
    {
        Ads.CreateCustomContentLoader(SlotName);
        buttons.Enable(false, true, true);
    }

    public override void Precache() => Load();

    public void Load() => Ads.LoadCustomContentLoader(SlotName);

    public override void Dispose()
    {
        // Keeping an empty array releases the items still held, before their loader is destroyed.
        Keep([]);
        Ads.DestroyCustomContentLoader(SlotName);
        buttons.Enable(false, true, false);
    }

    public void SlotsItemPanelBackButtonPushed()
    {
        // Only the cells go; the items stay in customContents until the next load or Dispose.
        slotsItemPanel.Clear();
        slotsItemPanel.Object.Active = false;
    }

    public void LineItemJSONPanelBackButtonPushed()
    {
        activeItem = null;
        jsonLabel.Text = "";
        lineItemJSONPanel.Object.Active = false;
    }

    public void URLHandleButtonPushed()
    {
        if (activeItem == null) return;
        Logger.Info("handling: " + urlInputField.Text);
        activeItem.TrackAndHandleClicked(urlInputField.Text);
    }

    public void URLTrackButtonPushed()
    {
        if (activeItem == null) return;
        Logger.Info("tracking: " + urlInputField.Text);
        activeItem.TrackClicked(urlInputField.Text);
    }

    protected override void Fill(ScrollList page)
    {
        var strip = page.Strip("Buttons");
        buttons = new(strip.Action("Create", Create), strip.Action("Load", Load), strip.Action("Dispose", Dispose));
        slotsItemPanel = page.Object.MenuPage("LineItems");
        lineItemJSONPanel = page.Object.MenuPage("Payload");
        payloadBack = lineItemJSONPanel.Action("Back", LineItemJSONPanelBackButtonPushed);
        jsonLabel = lineItemJSONPanel.Line("Json");
        urlInputField = lineItemJSONPanel.TextInput("Url", "URL");
        var clicks = lineItemJSONPanel.Strip("Clicks");
        clicks.Action("Handle", URLHandleButtonPushed);
        clicks.Action("Track", URLTrackButtonPushed);
    }

    protected override void Listen(CVADEManager ads)
    {
        ads.OnCustomContentFailedHandleClick += (_, e) =>
            Tell(e.adSlotName, "HandleFailedClickHandle", $"Failed to handle click: {e.urlString}");
        ads.OnCustomContentFailedToLoad += (_, e) =>
            Tell(e.adSlotName, "HandleContentFailedToLoad", $"Error message: {e.errorMessage}");
        ads.OnCustomContentHandledClick += (_, e) =>
            Tell(e.adSlotName, "HandleSucceededClickHandle", $"Successfully handled click: {e.urlString}");
        ads.OnCustomContentLoaded += ListLineItems;
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        // The page is shared by all slots of its kind, so panels left open for an earlier slot are
        // closed before the page is used again.
        SlotsItemPanelBackButtonPushed();
        LineItemJSONPanelBackButtonPushed();
        buttons.Enable(false, true, false);
    }

    /// <summary>
    /// Takes over the given items and disposes the ones held before. Never pass the array that is
    /// already held, as its items would be disposed and then kept.
    /// </summary>
    void Keep(CustomContent[] contents)
    {
        foreach (var old in customContents) old.Dispose();
        customContents = contents;
    }

    void ListLineItems(object? loader, ContentLoadedEventArgs loaded)
    {
        // The manager raises this event for its loaders in general. Without the test, items of
        // another slot would replace the ones held here.
        if (!IsAbout(loaded.adSlotName)) return;
        // Null counts as no items: the list then has no cells, and its back button reads "<
        // (Unknown)".
        Keep(loaded.customContents ?? []);
        slotsItemPanel.Clear();
        slotsItemPanel.Object.Active = true;
        slotsItemPanel.Action("Back", SlotsItemPanelBackButtonPushed).Text =
            "< " + (customContents.FirstOrDefault()?.slotName ?? "(Unknown)");
        // The cell's id is just the position, "0", "1" and so on. The item itself is captured by
        // the callback, so a tap needs no lookup by id.
        foreach (var (index, content) in customContents.Index())
            CVADECell.Add(slotsItemPanel, $"{index}", "Line item: " + content.lineItemId, _ => ShowPayload(content));
    }

    void ShowPayload(CustomContent content)
    {
        activeItem = content;
        lineItemJSONPanel.Object.Active = true;
        // The button is made once in Fill; only its text follows the item.
        payloadBack.Text = "< " + content.slotName;
        jsonLabel.Text = content.JSONPayloadString;
    }
}
