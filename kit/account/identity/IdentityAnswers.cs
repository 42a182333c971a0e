namespace Corvane.Account;

/// <summary>An account that this installation may use from now on.</summary>
public sealed record AccountCreated(
    InstallCredentials? InstallCredentials, GameAccount GameAccount, CvisToken CvisToken, UserAccount? UserAccount, SsoToken? SsoToken,
    VerificationMethod? VerificationMethod)
{
    public static AccountCreated Parse(JsonObject json) => new(
        InstallCredentials.Parse(json.Object("install_credentials")), AccountUpdated.ReadAccount(json), AccountUpdated.ReadToken(json),
        UserAccount.Parse(json.Object("user_account")), SsoToken.Parse(json.Object("sso_token")), AccountUpdated.ReadVerification(json));
}

/// <summary>The state of the installation's account after a change.</summary>
public sealed record AccountUpdated(
    GameAccount GameAccount, CvisToken CvisToken, UserAccount? UserAccount, SsoToken? SsoToken, VerificationMethod? VerificationMethod)
{
    public static AccountUpdated Parse(JsonObject json) => new(
        ReadAccount(json), ReadToken(json),
        UserAccount.Parse(json.Object("user_account")), SsoToken.Parse(json.Object("sso_token")), ReadVerification(json));

    // Half an answer must not be stored as an account.
    internal static GameAccount ReadAccount(JsonObject json) =>
        GameAccount.Parse(json.Object("game_account")) is { } account && account.PlayerId != default ? account : throw new FormatException("The answer names no account.");

    internal static CvisToken ReadToken(JsonObject json) =>
        CvisToken.Parse(json.Object("cvis_token")) is { Token.Length: > 0 } token ? token : throw new FormatException("The answer holds no token.");

    internal static VerificationMethod? ReadVerification(JsonObject json) =>
        json.Text("verification_method") is { } method ? IdentityServiceUtils.StringToVerificationMethod(method) : null;
}

public sealed record AccountInfo(GameAccount? GameAccount, UserAccount? UserAccount)
{
    public static AccountInfo Parse(JsonObject json) => new(GameAccount.Parse(json.Object("game_account")), UserAccount.Parse(json.Object("user_account")));
}

/// <summary>A token with which support staff acts as a player.</summary>
public sealed record AccountImpersonated(GameAccount GameAccount, CvisToken Token)
{
    static readonly TimeSpan life = TimeSpan.FromHours(2);

    public static AccountImpersonated Parse(JsonObject json)
    {
        var account = json.GetDictionaryOrDefault("account");
        var token = json.GetDictionaryOrDefault("token");
        var expires = TimeUtil.TimestampToDateTime(token.GetLong("expires_at", 0));
        return new(
            new(account.GetInt("app_id", 0), account.PlayerId("id"), true, new Dictionary<Snid, Cvid>()),
            new(token.GetString("token", ""), expires - life, expires, new HashSet<AuthenticationMethod>()));
    }
}

/// <summary>An account of the older identity system.</summary>
public sealed record Vovad5Account(string? Token, string? UserId, Cvid Id, string? Password)
{
    public static Vovad5Account Parse(JsonObject json) =>
        new(json.Text("token"), json.Text("userId"), json.GetLong("cvid", 0) is > 0 and var id ? new(id) : default, json.Text("password"));

    public override string ToString() => "Former user " + Id;
}
