/*
 * Reads and writes the JSON in which mail opt-outs travel. Parse looks at the global entry first
 * and then searches the list of apps; a missing piece raises a FormatException, which Ask in
 * MessagingService turns into an InternalError. In the other direction, SetOptInStatus builds its
 * body with OptOutStatusParams.
 */
namespace Corvane.Services;

public sealed record ShowOptInConsentResult(bool ShowConsent);

/// <summary>Whether mails from this game are welcome.</summary>
public sealed record OptInStatusResult(bool OptIn)
{
    /// <summary>Whoever wants no mails at all wants none from this game either.</summary>
    internal static OptInStatusResult Parse(JsonObject data, string appId)
    {
        var everywhere = data.GetDictionary("global", null) ?? throw Unreadable("global");
        if (IsOut(everywhere, "global")) return new(false);
        var apps = data.GetValueOrDefault("apps") as List<object?> ?? throw Unreadable("list of apps");
        foreach (var app in apps.OfType<JsonObject>())
            if ((app.GetString("app_id", null) ?? throw Unreadable(" in apps")) == appId)
                return new(!IsOut(app, "app_id : " + appId));
        throw new FormatException($"Didn't find app_id : {appId} in the response.");
    }

    /// <summary>
    /// Just the value 1 counts as opted out, so 0 means welcome. A missing value throws, so it
    /// can't pass for consent.
    /// </summary>
    static bool IsOut(JsonObject entry, string place) =>
        (entry.GetNullableInt("opt_out", null) ?? throw Unreadable("opt_out inside " + place)) == 1;

    static FormatException Unreadable(string what) => new("unable to parse " + what);
}

public sealed class OptOutStatus(string appId, bool optOut)
{
    public string AppId => appId;
    public int OptOut => optOut ? 1 : 0;
}

public sealed record OptOutStatusParams(IReadOnlyList<OptOutStatus> Apps)
{
    public JsonObject ToDictionary(bool optOut)
    {
        var body = new JsonObject { ["apps"] = ToAppsList(Apps) };
        // With optOut true the key global is absent, and the body speaks of the listed apps alone.
        if (!optOut) body["global"] = new JsonObject { ["opt_out"] = 0 };
        return body;
    }

    public static List<object?> ToAppsList(IEnumerable<OptOutStatus> list) =>
        [.. list.Select(app => new JsonObject { ["app_id"] = app.AppId, ["opt_out"] = app.OptOut })];
}
