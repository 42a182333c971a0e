/*
 * Builds the JSON of a mail, message or push from a template id and optional parts.
 * MessagingService calls ToDictionary without a recipient for a single message and with one for
 * each message of a batch. The push variant lets the base write the common fields, then adds its
 * own.
 */
namespace Corvane.Services;

/// <summary>A mail or message by its template, which the service fills in.</summary>
public record BasicNotificationParameters(int TemplateId)
{
    public JsonObject? TemplateParameters { get; init; }
    public string? Locale { get; init; }

    /// <summary>With a recipient for one of many messages.</summary>
    public virtual JsonObject ToDictionary(Pid? recipient = null)
    {
        var message = new JsonObject { ["template_id"] = TemplateId };
        if (TemplateParameters is not null) message["params"] = TemplateParameters;
        if (Locale is not null) message["locale"] = Locale;
        if (recipient is { } player) message["cvid"] = player.ToString();
        return message;
    }
}

public sealed record PushNotificationParameters(int TemplateId) : BasicNotificationParameters(TemplateId)
{
    public IReadOnlyDictionary<string, string>? ExtraData { get; init; }
    public PnOptionsAndroid? AndroidOptions { get; init; }
    public PnOptionsIOS? IOSOptions { get; init; }
    public PnOptionsAmazon? AmazonOptions { get; init; }

    /// <summary>
    /// SendOne and SendToAll know the parameters only by their base type, so the push fields reach
    /// the service through this override alone.
    /// </summary>
    public override JsonObject ToDictionary(Pid? recipient = null)
    {
        var message = base.ToDictionary(recipient);
        if (ExtraData is not null) message["extra"] = ExtraData;
        if (AndroidOptions is not null) message["android"] = AndroidOptions.ToDictionary();
        if (IOSOptions is not null) message["ios"] = IOSOptions.ToDictionary();
        if (AmazonOptions is not null) message["amazon"] = AmazonOptions.ToDictionary();
        return message;
    }
}

public sealed record PnOptionsAndroid(string? CollapseKey = null)
{
    /// <summary>
    /// The key is written even when its value is null; to leave the whole block out, keep
    /// AndroidOptions null.
    /// </summary>
    public JsonObject ToDictionary() => new() { ["collapse_key"] = CollapseKey };
}

public sealed record PnOptionsAmazon(string? ConsolidationKey = null)
{
    public JsonObject ToDictionary() => new() { ["consolidation_key"] = ConsolidationKey };
}

public sealed record PnOptionsIOS(
    string? ActionLocKey = null, int Badge = 0, string? Category = null, bool Mutable = false, bool Silent = false,
    string? Sound = null)
{
    /// <summary>
    /// Defaults are sent too: an instance made without arguments yields badge 0, mutable and silent
    /// false, and null for the texts.
    /// </summary>
    public JsonObject ToDictionary() => new()
    {
        ["action_loc_key"] = ActionLocKey,
        ["badge"] = Badge,
        ["category"] = Category,
        ["mutable"] = Mutable,
        ["silent"] = Silent,
        ["sound"] = Sound,
    };
}
