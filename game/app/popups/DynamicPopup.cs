namespace Pictaro.App;

/// <summary>A message that comes from afar, not with the game. Each version of it is seen once.</summary>
public sealed class DynamicPopupData
{
    public string? ID { get; private set; }
    public int Version { get; private set; }
    public LocalizedTexts? TitleTexts { get; private set; }
    public LocalizedTexts? SubTexts { get; private set; }
    public LocalizedTexts? ActionTexts { get; private set; }

    /// <summary>Throws when anything in it cannot be understood: half a message is worse than none.</summary>
    public static DynamicPopupData? Parse(JsonReader reader)
    {
        if (!reader.ReadObjectStart()) return null;
        var data = new DynamicPopupData();
        while (reader.ReadKey() is { } key)
        {
            switch (key.ToString())
            {
                case "id": data.ID = reader.ReadString()?.ToString(); break;
                case "version": data.Version = reader.ReadInt() ?? 0; break;
                case "title": data.TitleTexts = LocalizedTexts.Parse(reader); break;
                case "subtext": data.SubTexts = LocalizedTexts.Parse(reader); break;
                case "ctatext": data.ActionTexts = LocalizedTexts.Parse(reader); break;
                default: reader.ReadNull(); break;
            }
        }
        return data;
    }

    /// <summary>There may be none for the player's language.</summary>
    public bool HasText(string currentLocale) => GetTitle(currentLocale) + GetSubText(currentLocale) != "";

    public string GetTitle(string currentLocale) => TitleTexts?.Get(currentLocale) ?? "";
    public string GetSubText(string currentLocale) => SubTexts?.Get(currentLocale) ?? "";
    public string GetActionText(string currentLocale) => ActionTexts?.Get(currentLocale) ?? "";
}

/// <summary>Holds the message of this run, and shows it to players who come home and have not closed it yet.</summary>
public sealed class DynamicPopupManager
{
    const string PopupDataVariable = "PopupData";

    DynamicPopupData? currentDynamicPopup;

    public DynamicPopupManager()
    {
        if (OvraManager.Instance.GetExperimentResult(OVRAExperimentName.NEW_PX_DYNAMIC_POPUP, Take) is { } known)
            Take(known);
    }

    public static DynamicPopupManager Instance => Game.Get<DynamicPopupManager>();

    public void CheckAndShowDynamicPopup()
    {
        if (currentDynamicPopup is { } message && PlayerManager.Instance.DynamicPopupVersion < message.Version
            && message.HasText(LocaleCode) && !FTUEManager.Instance.IsFTUEActive())
            DynamicPopup.Open(message);
    }

    void Take(OVRAAssignmentResult result)
    {
        if (OvraManager.GetExperimentVariantAsInt(result.Variant) < 1
            || !result.Variables.TryGetValue(PopupDataVariable, out var text))
            return;
        try
        {
            currentDynamicPopup = DynamicPopupData.Parse(new JsonReader(text));
        }
        catch (Exception e)
        {
            Log<DynamicPopupManager>.Error("Parsing error : " + e.Message);
        }
    }
}

/// <summary>Shows the message. However it is closed, this version of it does not come again.</summary>
public sealed class DynamicPopup : Popup
{
    public const string Id = "DynamicPopup";

    const float Width = 840, MostHeight = 900;

    TextGraphic title = null!, subtitle = null!;
    ScrollList page = null!;
    PushButton cta = null!;
    int version;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("DynamicPopup", Tone.Ink, "", "wave");
        var view = popup.Object.Add<DynamicPopup>();
        view.title = popup.Title!;
        // It must not pass for the game's own words, and ask for a password.
        if (AppSettings.IsVisit)
            popup.Paragraph("Elsewhere", T("dynamic_popup_elsewhere"), TextSize.Label, Theme.Soft);
        view.page = popup.List("Page", 0, default(Padding));
        view.subtitle = view.page.Paragraph("Text", "").Sized(Width, null);
        view.cta = popup.Button("Okay", T("Okay"), clicked: () => view.Hide(false));
        // With lines enough, or in another size, their texts would paint over whose message it is.
        popup.Lid!.Object.Add<Clip>();
        view.cta.Object.Add<Clip>();
        return popup.Object;
    }

    public static void Open(DynamicPopupData message) => PopupManager.Instance.Show(Id, [message]);

    public override bool Takes(object?[] values) => values is [DynamicPopupData];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is [DynamicPopupData message, ..])
        {
            version = message.Version;
            title.Text = message.GetTitle(LocaleCode);
            subtitle.Text = message.GetSubText(LocaleCode);
            // Also below a long text the button is in sight.
            page.Sized(Width, MathF.Min(subtitle.PreferredHeight, MostHeight));
            cta.Text = message.GetActionText(LocaleCode) is { Length: > 0 } text ? text : T("Okay");
        }
        return base.Show(inData, callback);
    }

    public override void Hide(bool cancelled, object?[]? outData)
    {
        PlayerManager.Instance.DynamicPopupVersion = version;
        base.Hide(cancelled, outData);
    }
}
