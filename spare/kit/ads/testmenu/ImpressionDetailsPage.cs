/*
 * Shows the details of the last banner or the last full screen impression as a column of named
 * fields. Build makes one field for each entry of Details, and SetData fills them in the same
 * order, so that table decides what is shown. Values are read when a button is pressed and don't
 * follow later impressions.
 */
namespace Corvane.Ads;

public sealed class CVADEUIImpressionDetailsManager : Component
{
    static readonly (string Name, Func<AdImpressionDetails, string?> Read)[] Details =
    [
        ("impressionId", details => details.impressionId),
        ("slotName", details => details.slotName),
        ("slotType", details => details.slotType),
        ("creativeType", details => details.creativeType),
        ("lineItemId", details => details.lineItemId),
        ("creativeId", details => details.creativeId),
        ("providerId", details => details.providerId),
        ("network", details => details.network),
        ("attemptDate", details => details.attemptDate),
        ("adGroupId", details => details.adGroupId),
    ];

    /// <summary>
    /// Runs parallel to Details: the field at a position shows the entry at that position, so
    /// fields must be added in the order of the table.
    /// </summary>
    readonly List<TextInput> fields = [];

    /// <summary>
    /// Without a manager this passes null on, which empties the fields.
    /// </summary>
    public void OnGetLastBannerImpressionDetailsButtonPressed() =>
        SetData(CVADEManager.Instance?.GetLastBannerImpressionDetails());

    public void OnGetLastFullScreenImpressionDetailsButtonPressed() =>
        SetData(CVADEManager.Instance?.GetLastFullScreenImpressionDetails());

    public void SetData(AdImpressionDetails? details)
    {
        // Missing details and single null values are written as empty text, so nothing from an
        // earlier reading stays in a field.
        foreach (var (field, (_, read)) in fields.Zip(Details)) field.Text = details == null ? "" : read(details) ?? "";
    }

    internal static SceneObject Build(SceneObject parent)
    {
        var page = parent.MenuPage("ImpressionDetails");
        var view = page.Object.Add<CVADEUIImpressionDetailsManager>();
        var strip = page.Strip("Buttons");
        strip.Action("Last banner", view.OnGetLastBannerImpressionDetailsButtonPressed);
        strip.Action("Last full screen", view.OnGetLastFullScreenImpressionDetailsButtonPressed);
        foreach (var (name, _) in Details)
        {
            // The name takes 220 and the value 788, which together fill the row's 1008.
            var line = page.Group(name).Sized(1008, 112);
            line.Label("Name", name, align: Alignment.MiddleLeft).At(0, 0, 220, 112);
            view.fields.Add(line.TextInput("Value", "").At(220, 0, 788));
        }
        return page.Object;
    }

    protected override void OnEnabled() => SetData(null);
}
