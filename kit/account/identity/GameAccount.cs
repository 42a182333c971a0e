namespace Corvane.Account;

/// <summary>The player's account in this game, with the user's id on every network that leads to it.</summary>
public sealed record GameAccount(int AppId, Pid PlayerId, bool Active, IReadOnlyDictionary<Snid, Cvid>? Logins)
    : IIdentityRecord<GameAccount>
{
    public GameAccount(int appId, Pid playerId, bool active)
        : this(appId, playerId, active, new Dictionary<Snid, Cvid>()) { }

    public JsonObject ToJson() => new JsonObject
    {
        ["app_id"] = AppId,
        ["player_id"] = PlayerId.ToString(),
        ["active"] = Active,
    }.With("logins",
        Logins?.Select(login => new JsonObject { ["sn_id"] = (int)login.Key, ["cvid"] = login.Value.ToString() })
            .ToList());

    public static GameAccount? Parse(JsonObject? json) =>
        json is null
            ? null
            : new(json.GetInt("app_id", 0), json.PlayerId("player_id"), json.Flag("active"),
                ReadLogins(json.GetList("logins", null)));

    static Dictionary<Snid, Cvid>? ReadLogins(List<object?>? list)
    {
        if (list is null) return null;
        var logins = new Dictionary<Snid, Cvid>();
        foreach (var login in list.OfType<JsonObject>())
            if (login.GetNullableInt("sn_id", null) is { } network && Enum.IsDefined((Snid)network)
                && login.UserId("cvid") is var user && user != default)
                logins[(Snid)network] = user;
        return logins;
    }

    public bool Equals(GameAccount? other) =>
        other is not null && (AppId, PlayerId, Active) == (other.AppId, other.PlayerId, other.Active)
        && (Logins ?? new Dictionary<Snid, Cvid>()).SequenceEqual(other.Logins ?? new Dictionary<Snid, Cvid>());

    public override int GetHashCode() => HashCode.Combine(AppId, PlayerId, Active);
}
