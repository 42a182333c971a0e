/*
 * Base classes for test pages that drive one ad slot by buttons and report its events. Build makes
 * the page, its label and its controls; enabling it subscribes to the ads manager once, and
 * disabling it disposes of the ad. FullScreenAdPage fixes the cycle of create, precache, show and
 * destroy, leaves the ad itself to its subclass through Exists and the four Ad methods, and keeps
 * the buttons in step. Event handlers pass through Tell, which drops what concerns other slots.
 */
namespace Corvane.Ads;

/// <summary>A page of the test menu on which a slot is tried by hand. Hiding the page destroys its ad.</summary>
public abstract class AdPage : Component
{
    TextGraphic? slotNameLabel;
    bool isListening;

    public bool autoCreate { get; set; } = true;

    public virtual string? SlotName
    {
        get;
        set
        {
            // Stored before Create runs, so that the new ad can use the name. Setting the same
            // name again also creates again, and autoCreate must be turned off beforehand to
            // prevent that.
            field = value;
            slotNameLabel?.Text = value ?? "";
            if (autoCreate) Create();
        }
    }

    protected static CVADEManager Ads => CVADEManager.Provide();

    public virtual void Create() { }
    public virtual void Precache() { }
    public virtual void Show() { }
    public virtual void Hide() { }
    public virtual void Dispose() { }
    public virtual void DismissBrandedHUD() { }

    internal static T Build<T>(SceneObject parent) where T : AdPage, new()
    {
        var list = parent.MenuPage(typeof(T).Name);
        var page = list.Object.Add<T>();
        page.slotNameLabel = list.Text("SlotName", "", TextSize.Head);
        // Fill has to run before the page is used: a full-screen page gets its buttons and offer
        // there, and its other methods rely on them.
        page.Fill(list);
        return page;
    }

    protected abstract void Fill(ScrollList page);

    /// <summary>Called once. The handlers pass over what comes while the page is hidden.</summary>
    protected abstract void Listen(CVADEManager ads);

    protected override void OnEnabled()
    {
        if (!isListening) Listen(Ads);
        // Set only after Listen returns, so if that throws, the next enabling tries again.
        isListening = true;
    }

    protected override void OnDisabled()
    {
        // Without a manager Dispose is not called at all.
        if (CVADEManager.Instance != null) Dispose();
    }

    protected virtual bool IsAbout(string? slot) => IsRunning && slot != null && slot == SlotName;

    /// <summary>Shows what has happened to the page's ad. False when it is not this page's matter.</summary>
    protected bool Tell(object? sender, string label, string message, bool forAutomation = false,
        bool logsMessage = true)
    {
        // The sender may be the slot or just its name; anything else becomes null, which IsAbout
        // refuses.
        if (!IsAbout(sender is AdSlot ad ? ad.SlotName : sender as string)) return false;
        // logsMessage only keeps the message out of the log; the screen still shows it.
        Logger.Info($"{GetType().Name}: {label}{(logsMessage ? " " + message : "")}");
        Commons.ShowDebugUI(forAutomation ? Commons.GetAutomationUIType() : Commons.DebugUIType.Toast, message);
        return true;
    }
}

/// <summary>The page of an ad that is created, loaded, shown over the whole window, and destroyed.</summary>
public abstract class FullScreenAdPage : AdPage
{
    AdButtons buttons = null!;

    private protected OfferImage Offer { get; private set; } = null!;

    /// <summary>
    /// Guards every step below, so it must be true from CreateAd until DestroyAd.
    /// </summary>
    protected abstract bool Exists { get; }

    /// <summary>
    /// For slot "A" this is "A_SHOW_BUTTON", or null when surface names are turned off.
    /// </summary>
    protected string? SurfaceName => CVADEUISettingsManager.SurfaceNameEnabled ? SlotName + "_SHOW_BUTTON" : null;

    public sealed override void Create()
    {
        // An old ad goes first, so the page never holds two. Dispose also resets the buttons,
        // hence the new state is set last.
        if (Exists) Dispose();
        CreateAd();
        // The flags follow the order Create, Precache, Show, Dispose. Show is open already, so
        // precaching is optional.
        buttons.Enable(false, true, true, true);
    }

    public sealed override void Precache()
    {
        if (!Exists) return;
        PrecacheAd();
        buttons.Enable(false, false, true, true);
    }

    public sealed override void Show()
    {
        if (!Exists) return;
        ShowAd();
        buttons.Enable(false, false, false, true);
    }

    public override void Dispose()
    {
        // Comes before the check, so the offer is hidden even when there is no ad.
        DismissBrandedHUD();
        if (!Exists) return;
        DestroyAd();
        buttons.Enable(true, false, false, false);
    }

    public sealed override void DismissBrandedHUD() => Offer.Hide();

    protected abstract void CreateAd();
    protected abstract void PrecacheAd();
    protected abstract void ShowAd();
    protected abstract void DestroyAd();

    protected override void Fill(ScrollList page)
    {
        var strip = page.Strip("Buttons");
        buttons = new(
            strip.Action("Create", Create), strip.Action("Precache", Precache),
            strip.Action("Show", Show), strip.Action("Dispose", Dispose));
        Offer = OfferImage.Add(page);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        // Back to Create alone, as hiding the page has disposed of its ad.
        buttons.Enable(true, false, false, false);
    }
}
