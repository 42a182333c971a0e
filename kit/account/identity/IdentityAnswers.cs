namespace Corvane.Account;

/// <summary>An account that this installation may use from now on.</summary>
public sealed record AccountCreated(
    InstallCredentials? InstallCredentials, GameAccount GameAccount, CvisToken CvisToken, UserAccount? UserAccount,
    SsoToken? SsoToken, VerificationMethod? VerificationMethod) : IIdentityRecord<AccountCreated>
{
    public JsonObject ToJson() => new JsonObject()
        .With("install_credentials", InstallCredentials?.ToJson())
        .WithAccount(GameAccount, CvisToken, UserAccount, SsoToken);

    public static AccountCreated? Parse(JsonObject? json) => AccountUpdated.Parse(json) is { } rest
        ? new(InstallCredentials.Parse(json!.Object("install_credentials")),
            rest.GameAccount, rest.CvisToken, rest.UserAccount, rest.SsoToken, rest.VerificationMethod)
        : null;
}

/// <summary>The state of the installation's account after a change.</summary>
public sealed record AccountUpdated(
    GameAccount GameAccount, CvisToken CvisToken, UserAccount? UserAccount, SsoToken? SsoToken,
    VerificationMethod? VerificationMethod) : IIdentityRecord<AccountUpdated>
{
    public JsonObject ToJson() => new JsonObject().WithAccount(GameAccount, CvisToken, UserAccount, SsoToken);

    /// <summary>Nothing of half an answer: it must not be stored as an account.</summary>
    public static AccountUpdated? Parse(JsonObject? json)
    {
        if (GameAccount.Parse(json?.Object("game_account")) is not { PlayerId.Value: > 0 } account) return null;
        if (CvisToken.Parse(json!.Object("cvis_token")) is not { Token.Length: > 0 } token) return null;
        return new(account, token, UserAccount.Parse(json!.Object("user_account")),
            SsoToken.Parse(json!.Object("sso_token")),
            json!.Text("verification_method") is { } method
                ? IdentityServiceUtils.StringToVerificationMethod(method)
                : null);
    }
}

public sealed record AccountInfo(GameAccount? GameAccount, UserAccount? UserAccount) : IIdentityRecord<AccountInfo>
{
    public JsonObject ToJson() => new JsonObject().WithAccount(GameAccount, null, UserAccount, null);

    public static AccountInfo? Parse(JsonObject? json) => json is null
        ? null
        : new(GameAccount.Parse(json.Object("game_account")), UserAccount.Parse(json.Object("user_account")));
}

/// <summary>A token with which support staff acts as a player.</summary>
public sealed record AccountImpersonated(GameAccount GameAccount, CvisToken Token)
    : IIdentityRecord<AccountImpersonated>
{
    static readonly TimeSpan life = TimeSpan.FromHours(2);

    public JsonObject ToJson() =>
        new JsonObject().With("account", GameAccount?.ToJson()).With("token", Token?.ToJson());

    public static AccountImpersonated? Parse(JsonObject? json) =>
        GameAccount.Parse(json?.Object("account")) is { } account && CvisToken.Parse(json?.Object("token")) is { } token
            ? new(account, token)
            : null;

    /// <summary>The service answers in an older form.</summary>
    internal static AccountImpersonated ReadAnswer(JsonObject json)
    {
        var account = json.GetDictionaryOrDefault("account");
        var token = json.GetDictionaryOrDefault("token");
        var expires = TimeUtil.TimestampToDateTime(token.GetLong("expires_at", 0));
        return new(
            new(account.GetInt("app_id", 0), account.GetLong("id", 0) is > 0 and var id ? new(id) : default, true),
            new(token.GetString("token", ""), expires - life, expires, new HashSet<AuthenticationMethod>()));
    }
}

/// <summary>The detail of a refused attachment: the account that the login leads to already.</summary>
public sealed record AttachConflictDetails(Pid RemotePlayerId) : IIdentityRecord<AttachConflictDetails>
{
    public JsonObject ToJson() => new() { ["game_account_id"] = RemotePlayerId.ToString() };

    public static AttachConflictDetails? Parse(JsonObject? json) =>
        json is null ? null : new(json.PlayerId("game_account_id"));
}

/// <summary>An account of the older identity system.</summary>
public sealed record Vovad5Account(string? Token, string? UserId, Cvid Id, string? Password)
    : IIdentityRecord<Vovad5Account>
{
    public JsonObject ToJson() =>
        new() { ["token"] = Token, ["userId"] = UserId, ["cvid"] = Id.Value, ["password"] = Password };

    public static Vovad5Account? Parse(JsonObject? json) => json is null ? null : new(
        json.Text("token"), json.Text("userId"), json.GetLong("cvid", 0) is > 0 and var id ? new(id) : default,
        json.Text("password"));

    public override string ToString() => "Former user " + Id;
}
