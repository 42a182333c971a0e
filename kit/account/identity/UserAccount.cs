namespace Corvane.Account;

/// <summary>The person behind one or more games. A guest has none.</summary>
public sealed record UserAccount(Cvid Id, string? Name, EmailState? Email, FacebookState? Facebook = null,
    SiwaState? Siwa = null)
    : IIdentityRecord<UserAccount>
{
    public JsonObject ToJson() => new JsonObject { ["id"] = Id.ToString(), ["name"] = Name }
        .With("email", Email?.ToJson()).With("facebook", Facebook?.ToJson()).With("siwa", Siwa?.ToJson());

    public static UserAccount? Parse(JsonObject? json) => json is null ? null : new(
        json.UserId("id"), json.Text("name"), EmailState.Parse(json.Object("email")),
        FacebookState.Parse(json.Object("facebook")), SiwaState.Parse(json.Object("siwa")));

    public override string ToString() => "User " + Id;
}

/// <summary>The id is the address.</summary>
public sealed record EmailState(string Id, bool Verified, bool MarketingOptIn) : IIdentityRecord<EmailState>
{
    public JsonObject ToJson() => new() { ["id"] = Id, ["verified"] = Verified, ["marketing_opt_in"] = MarketingOptIn };

    public static EmailState? Parse(JsonObject? json) =>
        json is null ? null : new(json.Text("id") ?? "", json.Flag("verified"), json.Flag("marketing_opt_in"));

    public override string ToString() => Verified ? "verified" : "unverified";
}

public sealed record FacebookState(bool Verified) : IIdentityRecord<FacebookState>
{
    public JsonObject ToJson() => new() { ["verified"] = Verified };

    public static FacebookState? Parse(JsonObject? json) => json is null ? null : new(json.Flag("verified"));
}

public sealed record SiwaState(bool Verified, Cvid Id) : IIdentityRecord<SiwaState>
{
    public JsonObject ToJson() => new() { ["verified"] = Verified, ["cvid"] = Id.ToString() };

    public static SiwaState? Parse(JsonObject? json) =>
        json is null ? null : new(json.Flag("verified"), json.UserId("cvid"));
}
