namespace Pictaro.Backend.Actions;

/// <summary>
/// A place where a watched advertisement earns something: its switch, its pause in minutes, and what it pays for one
/// that began then.
/// </summary>
sealed record AdPlace(
    string Name, string? Switch, (string Experiment, string Variable)? Pause, Action<PlayerAction, long>? Pay = null)
{
    const string Surfacing = "new_px_ad_surfacing_onoff", Packs = "new_px_purchase_pack_parameters";

    /// <summary>Where nothing is paid, the game gives the reward itself.</summary>
    public static readonly AdPlace[] All =
    [
        new("coin_pack", "coinpack", (Packs, "coinpack_cooldown_period"),
            (action, _) => action.Record.Coins += Amount(action, "coins_granted", 50)) { Sells = "coin" },
        new("bomb_pack", "bombpack", (Packs, "bombpack_cooldown_period"),
            (action, _) => action.Record.Bombs += Amount(action, "bombs_granted", 50)) { Sells = "bomb" },
        new("color_pack_extension", "colorpackextension", null, ExtendColors) { Sells = "colorpack" },
        new("refresh_words", "refreshword", ("new_px_refresh_word_ad_cooldown", "refresh_word_ad_cooldown_period")),
        new("special_categories", "specialcategory", ("new_px_special_word_selection", "cooldown")),
        new("quest_event_skip_task", null, null),
    ];

    /// <summary>The kind of products that the shop may list for a film here, instead of what it pays.</summary>
    public string? Sells { get; init; }

    public static Dictionary<string, Action<PlayerAction>> Actions =>
        All.ToDictionary(place => "on_rewarded_ad_watched/" + place.Name, Action<PlayerAction> (place) => place.Credit);

    /// <summary>The game shows the advertisements of special categories on two surfaces.</summary>
    public static AdPlace? OfSurface(string surface)
    {
        var name =
            surface is "special_categories_inside" or "special_categories_outside" ? "special_categories" : surface;
        return All.FirstOrDefault(place => place.Name == name);
    }

    /// <summary>Why this player is not offered an advertisement here and now, if so.</summary>
    public string? Obstacle(Catalogue catalogue, SecureRecord record, long now)
    {
        var experiments = catalogue.Experiments;
        if (Switch is not null && !(bool.TryParse(experiments.Variable(Surfacing, Switch), out var on) && on))
            return "No advertisement is shown here.";
        if (catalogue.Levels.For(record.Experience).Id < experiments.Number(Surfacing, "ad_start_level", 1))
            return "Advertisements begin at a higher level.";
        var minutes = Pause is var (experiment, variable) ? experiments.Number(experiment, variable, 10) : 0;
        var last = record.Part("AdShownTimestamps")[Name]?.GetValue<long>() ?? 0;
        // One in the future counts as none: the clock has been set back since.
        return last <= now && last + minutes * 60 > now ? "The next advertisement is not due yet." : null;
    }

    static int Amount(PlayerAction action, string name, int otherwise) =>
        action.Catalogue.Experiments.Number(Packs, name, otherwise);

    static void ExtendColors(PlayerAction action, long began) => action.Catalogue.Store.Extend(
        action.Record, action.Text(4), Amount(action, "colorpack_extension_granted", 2), began, action.Now);

    void Credit(PlayerAction action)
    {
        var began = action.Server.AdClaims.Use(action, this);
        if (Obstacle(action.Catalogue, action.Record, action.Now) is { } obstacle)
            throw new InvalidAction(obstacle);
        if (Sells is null || !action.Has(4) || !action.Catalogue.Store.GiveForFilm(action, action.Text(4), Sells))
            Pay?.Invoke(action, began);
        action.Record.Part("AdShownTimestamps")[Name] = action.Now;
    }
}
