/*
 * Clicks through a test menu for ads on a headless host and compares the toasts that appear. The
 * constructor builds the menu below the canvas root, and each test then walks it with Click, which
 * finds its target by Find and lets time pass through Watch. Time moves only when a test steps or
 * advances the host, so the waits are given in the host's seconds.
 */
using Corvane.Ads;
using Corvane.Ui;
using Vaelo;

namespace Kit.Tests.Ads;

/// <summary>The tester's menu, by clicks.</summary>
public sealed class TestMenuTests : IDisposable
{
    readonly HeadlessHost host = new();

    public TestMenuTests()
    {
        Engine.Prefs.SetInt("CVADE.AutomationDialogEnabled", 0);
        TestDemo.Build(CanvasRoot.Root, "app");
        host.Advance(0.1);
    }

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData("The game's slots, Banner, Show, BannerAd", "Ad displayed. | Ad clicked.")]
    [InlineData("No fill, Banner, Show", "Ad failed to display.")]
    [InlineData("Other kinds, Prestitial, Show", "Ad skipped.")]
    [InlineData("Other kinds, Prestitial, Precache, Show, Close", "Ad loaded. | Ad displayed. | Ad dismissed.")]
    [InlineData("The game's slots, Interstitial, Show", "Ad failed to display at surface MOB_PX_I12_SHOW_BUTTON")]
    [InlineData("No fill, Rewarded, Precache", "Ad failed to load.")]
    [InlineData("Other kinds, Several rewarded, Row1/Precache, Row1/Show",
        "Ad loaded. | Ad displayed. At surface: '' | Ad dismissed with credit.")]
    [InlineData("Other kinds, Custom content, Load, Line item, Handle", "Failed to handle click: ")]
    [InlineData("No fill, Custom content, Load", "Error message: No fill")]
    [InlineData("OpenSettings, gam, helium", "Mediator changed to helium. Restart the app to use the new mediator.")]
    public void Each_page_tells_what_happens_to_its_ad(string clicks, string toasts)
    {
        var seen = new List<string>();
        foreach (var name in clicks.Split(", ")) Click(name, seen);
        // Some toasts come long after the last click, such as "Ad dismissed with credit." after
        // Show, so the watch goes on for 12 seconds more.
        Watch(12, seen);
        Assert.Equal(toasts, string.Join(" | ", seen));
    }

    [Fact]
    public void A_slot_of_ones_own_is_kept_pays_and_goes_with_its_page()
    {
        Click("Custom");
        Click("Add new custom Ad slot");
        Find("CustomSlot/Content/Kind").Get<TextInput>()!.Text = "RWD";
        Find("CustomSlot/Content/Name").Get<TextInput>()!.Text = "mine";
        Click("Add");
        // The slot is stored under its kind, "RWD", with a colon before the name.
        Assert.Equal(":mine", Engine.Prefs.GetString("RWD"));

        foreach (var name in new[] { "mine", "Precache", "Show" }) Click(name);
        host.Advance(5.5);
        Assert.Equal("Reward: test = 1", Find("Reward").Get<TextGraphic>()!.Text);
        Click("Navigation/Back");
        Assert.False(CVADEManager.Instance!.IsRewardedAdExists("mine"));
        Assert.Equal("Custom", Find("Navigation/Title").Get<TextGraphic>()!.Text);
    }

    /// <summary>
    /// A path in the scene counts only if its object is active. Otherwise the first cell whose name
    /// starts with the text is taken, and First throws when there is none, which fails the test at
    /// the click.
    /// </summary>
    static SceneObject Find(string path) => Scene.Current.Find(path) is { ActiveInTree: true } found
        ? found
        : CanvasRoot.Root.GetAllBelow<CVADECell>(false).First(cell => cell.Object.Name.StartsWith(path)).Object;

    void Click(string path, List<string>? toasts = null)
    {
        host.Click(Find(path));
        // Not a double click with the next one, which may be at the same place.
        Watch(0.6, toasts ?? []);
    }

    void Watch(double seconds, List<string> toasts)
    {
        for (var passed = 0.0; passed < seconds; passed += 0.1)
        {
            host.Step(0.1);
            if (Scene.Current.Find("Toast/Text") is not { ActiveInTree: true } toast) continue;
            var text = toast.Get<TextGraphic>()!.Text;
            // Compares with the last toast only: one that stays up for many steps is noted once,
            // while A, B, A gives three.
            if (toasts.LastOrDefault() != text) toasts.Add(text);
        }
    }
}
