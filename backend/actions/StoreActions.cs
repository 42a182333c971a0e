namespace Pictaro.Backend.Actions;

/// <summary>What is bought with coins or earned by watching an advertisement.</summary>
static class StoreActions
{
    public static readonly Dictionary<string, Action<PlayerAction>> All = new()
    {
        ["on_purchase/coins"] = action => action.Catalogue.Store.Buy(action.Record, action.Text(0), "coin", action.Now),
        ["on_purchase/bombs"] = action => action.Catalogue.Store.Buy(action.Record, action.Text(0), "bomb", action.Now),
        ["on_purchase/color_packs"] = action => action.Catalogue.Store.Buy(action.Record, action.Text(0), "colorpack", action.Now),
        ["on_artbook_category_purchased"] = action => action.Catalogue.ArtBook.Buy(action.Record, action.Number(0), action.Number(1), action.Now),
        ["on_artbook_category_selected"] = action => action.Catalogue.ArtBook.Select(action.Record, action.Number(0), action.Now),
        ["on_rewarded_ad_watched/coin_pack"] = Watched("coin_pack", "coinpack", (Packs, "coinpack_cooldown_period"),
            action => action.Record.Coins += Amount(action, "coins_granted", 50)),
        ["on_rewarded_ad_watched/bomb_pack"] = Watched("bomb_pack", "bombpack", (Packs, "bombpack_cooldown_period"),
            action => action.Record.Bombs += Amount(action, "bombs_granted", 50)),
        ["on_rewarded_ad_watched/color_pack_extension"] = Watched("color_pack_extension", "colorpackextension", null,
            action => action.Catalogue.Store.Extend(action.Record, action.Text(4), Amount(action, "colorpack_extension_granted", 2), action.Now)),
        ["on_rewarded_ad_watched/refresh_words"] = Watched("refresh_words", "refreshword",
            ("new_px_refresh_word_ad_cooldown", "refresh_word_ad_cooldown_period"), _ => { }),
        ["on_rewarded_ad_watched/special_categories"] = Watched("special_categories", "specialcategory",
            ("new_px_special_word_selection", "cooldown"), _ => { }),
        ["on_rewarded_ad_watched/quest_event_skip_task"] = Watched("quest_event_skip_task", null, null, _ => { }),
    };

    const string Packs = "new_px_purchase_pack_parameters";

    static int Amount(PlayerAction action, string name, int otherwise) => action.Catalogue.Experiments.Number(Packs, name, otherwise);

    /// <summary>Credits a watched advertisement where its experiment shows any, after a pause in minutes since the last one.</summary>
    static Action<PlayerAction> Watched(string place, string? flag, (string Experiment, string Variable)? pause, Action<PlayerAction> credit) => action =>
    {
        var experiments = action.Catalogue.Experiments;
        if (flag is not null && !string.Equals(experiments.Variable("new_px_ad_surfacing_onoff", flag), "true", StringComparison.OrdinalIgnoreCase))
            throw new InvalidAction("No advertisement is shown here.");
        action.Server.AdClaims.Use(action, place);
        var minutes = pause is var (experiment, variable) ? experiments.Number(experiment, variable, 10) : 0;
        var times = action.Record.Part("AdShownTimestamps");
        if ((times[place]?.GetValue<long>() ?? 0) + minutes * 60 > action.Now)
            throw new InvalidAction("The next advertisement is not due yet.");
        credit(action);
        times[place] = action.Now;
    };
}
