namespace Corvane.Account;

/// <summary>Proves for some hours that the game speaks for an account.</summary>
public sealed record CvisToken(string Token, DateTime IssuedAt, DateTime ExpiresAt,
    IReadOnlySet<AuthenticationMethod> AuthenticationContexts)
    : IIdentityRecord<CvisToken>
{
    public string Token { get; } = Preconditions.NotNull(Token, "token") ? Token : "";

    public JsonObject ToJson() => new()
    {
        ["token"] = Token,
        ["issued_at"] = IdentityJson.Write(IssuedAt),
        ["expires_at"] = IdentityJson.Write(ExpiresAt),
        ["auth_context"] = TokenParts.Write(AuthenticationContexts),
    };

    public static CvisToken? Parse(JsonObject? json) =>
        json is null
            ? null
            : new(json.Text("token") ?? "", json.Time("issued_at"), json.Time("expires_at"),
                TokenParts.ReadContexts(json));

    public bool Equals(CvisToken? other) =>
        other is not null && Token == other.Token && TokenParts.SameTime(IssuedAt, other.IssuedAt)
        && TokenParts.SameTime(ExpiresAt, other.ExpiresAt)
        && AuthenticationContexts.SetEquals(other.AuthenticationContexts);

    public override int GetHashCode() => Token.GetHashCode();
    public override string ToString() => $"Token until {ExpiresAt:u}";
}

/// <summary>Leads to the user's account without asking anything, also from another game of the maker.</summary>
public sealed record SsoToken(string Token, DateTime IssuedAt,
    IReadOnlySet<AuthenticationMethod> AuthenticationContexts)
    : IIdentityRecord<SsoToken>
{
    public string Token { get; } = Preconditions.NotNull(Token, "token") ? Token : "";

    public JsonObject ToJson() => new()
    {
        ["token"] = Token,
        ["issued_at"] = IdentityJson.Write(IssuedAt),
        ["auth_context"] = TokenParts.Write(AuthenticationContexts),
    };

    public static SsoToken? Parse(JsonObject? json) =>
        json is null ? null : new(json.Text("token") ?? "", json.Time("issued_at"), TokenParts.ReadContexts(json));

    public bool Equals(SsoToken? other) =>
        other is not null && Token == other.Token && TokenParts.SameTime(IssuedAt, other.IssuedAt)
        && AuthenticationContexts.SetEquals(other.AuthenticationContexts);

    public override int GetHashCode() => Token.GetHashCode();
    public override string ToString() => $"Sign-on token of {IssuedAt:u}";
}

static class TokenParts
{
    /// <summary>Whole seconds are all that is stored, and a stored token is still the same.</summary>
    public static bool SameTime(DateTime left, DateTime right) =>
        (left.ToUniversalTime() - right.ToUniversalTime()).Duration() <= TimeSpan.FromSeconds(1);

    public static List<object?> Write(IEnumerable<AuthenticationMethod> contexts) =>
        [.. contexts.Select(method => method.ToServiceString())];

    public static HashSet<AuthenticationMethod> ReadContexts(JsonObject json) =>
        [.. json.GetListOrDefault<string>("auth_context").Select(IdentityServiceUtils.ToAuthenticationMethod)
            .OfType<AuthenticationMethod>()];
}
