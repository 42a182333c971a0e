namespace Corvane.Account;

/// <summary>
/// A record as the identity service sends it and the stores keep it. Its JSON holds secrets, so unlike other values it
/// never prints as that.
/// </summary>
public interface IIdentityRecord<T> where T : class, IIdentityRecord<T>
{
    static abstract T? Parse(JsonObject? json);
    JsonObject ToJson();
}

/// <summary>Each of them is also read from a text or a reader. What is no object gives nothing.</summary>
public static class IdentityRecords
{
    extension<T>(T) where T : class, IIdentityRecord<T>
    {
        public static T? Parse(string? text) => T.Parse(Json.Deserialize(text) as JsonObject);
        public static T? Parse(JsonReader? reader) => T.Parse(reader?.ReadRecord());
    }
}

/// <summary>
/// How the identity service writes values: ids and times are texts. A value of another kind counts as missing.
/// </summary>
static class IdentityJson
{
    /// <summary>The next value, if it is an object. Its own whole numbers keep all their digits.</summary>
    public static JsonObject? ReadRecord(this JsonReader reader)
    {
        if (reader.Peek() == JsonToken.ObjectBegin) return JsonReaderUtils.ParseDictionary(reader, ReadMember);
        reader.IgnoreObject();
        return null;
    }

    static object? ReadMember(JsonReader reader)
    {
        const double largestExact = 1L << 53;
        var again = new JsonReader(reader);
        var value = reader.ReadObject();
        try
        {
            return value is double and >= largestExact ? again.ReadLong() : value;
        }
        catch (ParseException)
        {
            return value; // large, but no id
        }
    }

    public static string? Text(this JsonObject json, string key) => json.GetOrDefault<string>(key, null);

    public static long Id(this JsonObject json, string key) =>
        StringUtil.TryParseInvariant(json.Text(key), out long id) ? id : 0;

    public static Pid PlayerId(this JsonObject json, string key) => json.Id(key) is > 0 and var id ? new(id) : default;

    public static Cvid UserId(this JsonObject json, string key) => json.Id(key) is > 0 and var id ? new(id) : default;

    public static DateTime Time(this JsonObject json, string key) =>
        StringUtil.TryParseInvariant(json.Text(key), out long seconds)
            ? TimeUtil.TimestampToDateTime(seconds)
            : default;

    public static bool Flag(this JsonObject json, string key) => json.GetOrDefault<object>(key, null) is true;

    public static JsonObject? Object(this JsonObject json, string key) => json.GetDictionary(key, null);

    public static string Write(DateTime time) => StringUtil.ToStringInvariant(TimeUtil.DateTimeToTimestamp(time));

    public static JsonObject WithAccount(
        this JsonObject json, GameAccount? account, CvisToken? token, UserAccount? user, SsoToken? ssoToken) => json
        .With("game_account", account?.ToJson())
        .With("cvis_token", token?.ToJson())
        .With("user_account", user?.ToJson())
        .With("sso_token", ssoToken?.ToJson());

    /// <summary>Leaves out what is missing.</summary>
    public static JsonObject With(this JsonObject json, string key, object? value)
    {
        if (value is not null) json[key] = value;
        return json;
    }
}
