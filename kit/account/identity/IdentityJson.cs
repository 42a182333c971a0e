namespace Corvane.Account;

/// <summary>How the identity service writes values: ids and times are texts. A value of another kind counts as missing.</summary>
static class IdentityJson
{
    public static string? Text(this JsonObject json, string key) => json.GetOrDefault<string>(key, null);

    public static long Id(this JsonObject json, string key) => StringUtil.TryParseInvariant(json.Text(key), out long id) ? id : 0;

    public static Pid PlayerId(this JsonObject json, string key) => json.Id(key) is > 0 and var id ? new(id) : default;

    public static Cvid UserId(this JsonObject json, string key) => json.Id(key) is > 0 and var id ? new(id) : default;

    public static DateTime Time(this JsonObject json, string key) =>
        StringUtil.TryParseInvariant(json.Text(key), out long seconds) ? TimeUtil.TimestampToDateTime(seconds) : default;

    public static bool Flag(this JsonObject json, string key) => json.GetOrDefault<object>(key, null) is true;

    public static JsonObject? Object(this JsonObject json, string key) => json.GetDictionary(key, null);

    public static string Write(DateTime time) => StringUtil.ToStringInvariant(TimeUtil.DateTimeToTimestamp(time));

    /// <summary>Leaves out what is missing.</summary>
    public static JsonObject With(this JsonObject json, string key, object? value)
    {
        if (value is not null) json[key] = value;
        return json;
    }
}
