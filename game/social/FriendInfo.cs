namespace Pictaro.Social;

/// <summary>A friend on a social network who plays this game.</summary>
public sealed record FriendInfo(Pid PlayerId, string UserName, string PictureUrl)
{
    public static FriendInfo Parse(JsonObject json) => new(
        new(Utils.GetStringOrDefault(json, "playerId")), Utils.GetStringOrDefault(json, "name"),
        Utils.GetStringOrDefault(json, "pictureUrl"));
}

/// <summary>How somebody appears on a social network.</summary>
public sealed record FacebookUserInfo(string UserName, string PictureUrl, string FirstName, string LastName)
{
    /// <summary>None without a name.</summary>
    public static FacebookUserInfo? Parse(JsonObject? json)
    {
        string Text(string key) => Utils.GetStringOrDefault(json, key);
        return Text("name").Length == 0
            ? null
            : new(Text("name"), Text("picture"), Text("first_name"), Text("last_name"));
    }
}
