namespace Pictaro.Economy;

/// <summary>How a category is shown and told, wherever that is.</summary>
static class ArtBookBlocks
{
    public const string Drop = "token-credit";

    const string IconPrefix = "artbook_category_icon_", DefaultIcon = IconPrefix + "creatures";

    /// <summary>The pictures that a style can name.</summary>
    public static void RegisterIcons()
    {
        foreach (var name in "animals sea food space travel sport toys music home nature".Split(' '))
            Register(IconPrefix + name, name);
        Register(DefaultIcon, "animals");

        static void Register(string template, string name) => AssetManifest.AddPiece(template,
            parent => parent.Image("Icon", "category-" + name, 0, 0).Object);
    }

    /// <summary>An empty pad for the picture of a category.</summary>
    public static Panel CategoryPad(this INode parent, float size)
    {
        var pad = parent.Panel("Category", Theme.Field, MathF.Min(Theme.BlockRadius, size / 4)).Sized(size, size);
        pad.BlocksPointer = false;
        return pad;
    }

    public static Panel UpdateStyling(this Panel pad, ArtBookCategoryMetaData category)
    {
        pad.Object.DestroyChildren();
        var style = ArtBookManager.Instance.GetCategoryStyleById(category.ID);
        pad.Color = style?.MainGradientTop ?? Theme.Field;
        var template = AssetManifest.GetTemplateByName(style?.Icon ?? "")
            ?? AssetManifest.GetTemplateByName(DefaultIcon)!;
        var margin = 0.1f * pad.Box.Width;
        Templates.Create(template, pad.Object)!.Fill(margin, margin, margin, margin);
        return pad;
    }

    /// <summary>"40 more drops to step 2", or that all are done.</summary>
    public static string RequiredCredits(this ArtBookCategoryMetaData category)
    {
        if (category.NextTier is not { } tier) return T("Complete");
        var missing = category.CreditsMissing();
        return T("art_book_required_credits_info_message", missing, Counted("credit", missing), tier.ID);
    }

    /// <summary>None are missing where a turn has passed two limits at once.</summary>
    public static int CreditsMissing(this ArtBookCategoryMetaData category) =>
        Math.Max(0, (category.NextTier?.Credits ?? 0) - (category.Progress?.CurrentCredits ?? 0));

    /// <summary>How long the category lasts, as a warning when that is not long.</summary>
    public static void UpdateCategoryValidityTime(this TextGraphic line, int categoryId)
    {
        var seconds = ArtBookManager.Instance.GetTimeRemaining(categoryId);
        line.Text = T("art_book_category_valid_till", Utils.SecondsAsFormattedString(seconds, 2, "dhms%"));
        line.Color = seconds < ArtBookManager.ExpiryTimeRemainingThreshold ? Theme.Letters[0] : Theme.Soft;
    }

    public static string PriceText(int price) => price == 0 ? T("Free") : Formatter.formatNumber(price, "");

    /// <summary>Beside the price of five days, for what five single ones would cost.</summary>
    public static TextGraphic StruckPrice(this PushButton button, Color color)
    {
        var price = button.Text("Undiscounted", "", TextSize.Label, color);
        // Aslant and thin, so that the figures can still be read.
        var stroke = price.Panel("Stroke", color, 0).Sized(54, 2.5f).Pin(Alignment.MiddleCenter);
        stroke.BlocksPointer = false;
        stroke.Box.Rotation = 16;
        return price;
    }

    public static string Days(int days) => T("Counted_Thing", days, Counted("day", days));

    public static void Count(string realm, string sector, string clazz, string family = "", string variety = "",
        int value = 1) =>
        CvTrackManager.Instance.LogCounter("artmastery", value, realm, sector, clazz, family, variety);

    /// <summary>The player's own profile: at his frames, or at the badges of a category.</summary>
    public static void GoToCollection(bool frames, string category = "") => GameStateManager.GoToProfile(
        PlayerProfileManager.Instance.GetPlayerProfileData(LambdaService.PlayerId, false),
        frames, category != "", BadgeType.ART_BOOK, category);
}
