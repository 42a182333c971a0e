namespace Pictaro.Events;

public enum TaskCurrencyType { Coins, Bombs, Colors, Frames }

/// <summary>One thing in the pack of a milestone. Colours are named by their product, frames by event.</summary>
public sealed record Reward(
    TaskCurrencyType CurrencyType, int Quantity, string ProductCode, ILookup<EventType?, string> eventFrameIcons)
{
    public static Reward Parse(JsonObject json)
    {
        if (!Enum.TryParse<TaskCurrencyType>(json.TextAt("product"), out var currency))
            throw new FormatException($"\"{json.TextAt("product")}\" is no reward.");
        var frames =
            from byEvent in json.ObjectsAt("frame_icons")
            from type in byEvent.Keys
            from frame in byEvent.TextsAt(type)
            select (Event: EnumNames.Find<EventType>(type), Name: frame);
        return new(currency, json.IntAt("amount") ?? 0, json.TextAt("product_code") ?? "",
            frames.ToLookup(frame => frame.Event, frame => frame.Name));
    }

    /// <summary>As it is shown: the amount by the name of the currency, or of the frame.</summary>
    public IEnumerable<(string Key, int Amount)> GetKeyValueRewards(double multiplier) => CurrencyType switch
    {
        TaskCurrencyType.Frames => eventFrameIcons.SelectMany(frames => frames).Select(frame => (frame, 1)),
        TaskCurrencyType.Colors => [(CurrencyType.ToString(), Quantity)],
        _ => [(CurrencyType.ToString(), (int)Math.Floor(multiplier * Quantity))],
    };
}

/// <summary>What a milestone brings. The server gives it; the game only shows it.</summary>
public sealed record TaskRewards(string ID, List<Reward> Rewards)
{
    public string? ColorPackId => Rewards.Find(reward => reward.CurrencyType == TaskCurrencyType.Colors)?.ProductCode;
    public bool HasColorPacks => ColorPackId != null;
    public bool HasFrameIcons => FrameRewards.Any(reward => reward.eventFrameIcons.Count > 0);

    IEnumerable<Reward> FrameRewards => Rewards.Where(reward => reward.CurrencyType == TaskCurrencyType.Frames);

    public static TaskRewards Parse(JsonObject json) =>
        new(json.TextAt("id") ?? "", [.. json.ObjectsAt("reward_pack").Select(Reward.Parse)]);

    public List<(string Key, int Amount)> GetKeyValueRewards(double multiplier) =>
        [.. Rewards.SelectMany(reward => reward.GetKeyValueRewards(multiplier))];

    /// <summary>Does nothing: the colours come with the server's record.</summary>
    public void GiveColorPackReward(string colorPackId) { }

    public IEnumerable<string> GetFrameIconNameFromEventType(EventType type) =>
        FrameRewards.Select(reward => reward.eventFrameIcons[type]).FirstOrDefault(frames => frames.Any()) ?? [];
}
