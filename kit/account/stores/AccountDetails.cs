namespace Corvane.Account;

/// <summary>
/// An account as this installation holds it: the one that is signed in, and those it has signed in with before.
/// </summary>
public sealed record AccountDetails(
    InstallCredentials InstallCredentials, GameAccount GameAccount, CvisToken CvisToken, UserAccount? UserAccount,
    SsoToken? SsoToken, JsonObject? Metadata = null)
    : IIdentityRecord<AccountDetails>
{
    public CvisToken CvisToken { get; private set; } = CvisToken;

    /// <summary>Whatever a game wants to keep with the account.</summary>
    public JsonObject? Metadata { get; private set; } = Metadata;

    /// <summary>Nobody but this installation can get at the account.</summary>
    public bool IsAnonymous => GameAccount.Logins is not { Count: > 0 } && UserAccount is null;

    /// <summary>What the answer lacks stays as it was.</summary>
    public static AccountDetails From(AccountCreated created, AccountDetails? existing) => new(
        created.InstallCredentials ?? existing?.InstallCredentials ?? InstallCredentials.None,
        created.GameAccount, created.CvisToken, created.UserAccount, created.SsoToken, existing?.Metadata ?? []);

    public static AccountDetails From(AccountUpdated updated, AccountDetails existing) =>
        new(existing.InstallCredentials, updated.GameAccount, updated.CvisToken, updated.UserAccount, updated.SsoToken,
            existing.Metadata);

    public static AccountDetails From(AccountImpersonated impersonated) =>
        new(InstallCredentials.None, impersonated.GameAccount, impersonated.Token, null, null);

    public void UpdateToken(CvisToken token)
    {
        if (Preconditions.NotNull(token, "token")) CvisToken = token;
    }

    /// <summary>Keeps a copy.</summary>
    public void SetMetadata(IReadOnlyDictionary<string, object?>? metadata) => Metadata = metadata?.ToDictionary();

    /// <summary>The same account of the same installation, whatever its tokens are by now.</summary>
    public bool IsSameAccount(AccountDetails? other) =>
        InstallCredentials.Identifier == other?.InstallCredentials.Identifier;

    public JsonObject ToJson() => new JsonObject()
        .With("install_credentials", InstallCredentials.ToJson())
        .WithAccount(GameAccount, CvisToken, UserAccount, SsoToken)
        .With("metadata", Metadata);

    /// <summary>Nothing when a part is missing without which nobody can sign in.</summary>
    public static AccountDetails? Parse(JsonObject? json) =>
        json is not null
            && InstallCredentials.Parse(json.Object("install_credentials")) is { } install
            && GameAccount.Parse(json.Object("game_account")) is { } account
            && CvisToken.Parse(json.Object("cvis_token")) is { } token
            ? new(install, account, token, UserAccount.Parse(json.Object("user_account")),
                SsoToken.Parse(json.Object("sso_token")), json.Object("metadata"))
            : null;

    public bool Equals(AccountDetails? other) =>
        other is not null && InstallCredentials == other.InstallCredentials && GameAccount == other.GameAccount
        && CvisToken == other.CvisToken && UserAccount == other.UserAccount && SsoToken == other.SsoToken
        && CollectionsUtil.SameContents(Metadata, other.Metadata);

    public override int GetHashCode() => InstallCredentials.GetHashCode();
}

/// <summary>Whose a sign-on token is.</summary>
public sealed record SsoTokenInfo(UserAccount UserAccount, SsoToken SsoToken) : IIdentityRecord<SsoTokenInfo>
{
    /// <summary>False when a part was not given. Such a token is never stored.</summary>
    internal bool IsWhole { get; } = Given.All((UserAccount, "userAccount"), (SsoToken, "ssoToken"));

    public JsonObject ToJson() => new() { ["user_account"] = UserAccount.ToJson(), ["sso_token"] = SsoToken.ToJson() };

    public static SsoTokenInfo? Parse(JsonObject? json) =>
        UserAccount.Parse(json?.Object("user_account")) is { } user
            && SsoToken.Parse(json?.Object("sso_token")) is { } token
            ? new(user, token)
            : null;
}
