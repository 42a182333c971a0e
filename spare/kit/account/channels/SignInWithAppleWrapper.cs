/*
 * Holds the data of a platform sign-in and the wrapper through which a login channel reaches it.
 * The two records turn into JSON text and back, which lets the channel keep them in the
 * preferences. The wrappers here answer at once without any sign-in: Authenticate gives
 * NotSupported with a reason, and the credential state is NotAvailable.
 */
using AppleResult = Corvane.Core.Result<Corvane.Account.SiwaLoginInfo, Corvane.Account.LoginChannelFailure>;

namespace Corvane.Account;

public enum SignInWithAppleCredentialState
{
    /// <summary>
    /// Counting on from -2, NotAvailable is -1, Revoked 0 and Authorized 1, so an unset value reads
    /// as Revoked.
    /// </summary>
    Precondition = -2, NotAvailable, Revoked, Authorized, NotFound, Transferred, Unknown,
}

/// <summary>Who has signed in at the platform. The code can be exchanged for a token once.</summary>
public sealed record SiwaLoginInfo(string? Name, string? Email, string? UserId, string? AuthCode, string? IdToken)
{
    public JsonObject ToJson()
    {
        (string Key, string? Value)[] members =
            [("name", Name), ("mail", Email), ("userId", UserId), ("authCode", AuthCode), ("idToken", IdToken)];
        // Null and empty members are left out: with only UserId "u1" the result has the single key
        // userId.
        return members.Where(member => !string.IsNullOrEmpty(member.Value))
            .ToDictionary(member => member.Key, object? (member) => member.Value);
    }

    public static SiwaLoginInfo? Parse(JsonReader reader) => From(reader.ReadDictionary());

    /// <summary>
    /// Also takes the nested value of SiwaCvisLoginInfo; anything but a JSON object, null included,
    /// gives null, while an object lacking members gives a record with nulls.
    /// </summary>
    internal static SiwaLoginInfo? From(object? value) => value is JsonObject json
        ? new(Text(json, "name"), Text(json, "mail"), Text(json, "userId"), Text(json, "authCode"),
            Text(json, "idToken"))
        : null;

    /// <summary>
    /// Replaces the record's generated text with JSON that Parse can read back, so its format is a
    /// stored format.
    /// </summary>
    public override string ToString() => Json.Serialize(ToJson()) ?? "";

    /// <summary>An empty text counts as none.</summary>
    internal static string? Text(JsonObject json, string key) =>
        json.GetValueOrDefault(key) is string { Length: > 0 } text ? text : null;
}

public sealed record SiwaCvisLoginInfo(SiwaLoginInfo? LoginInfo, string? AccessToken)
{
    /// <summary>
    /// Unlike the inner record, this one keeps both keys even when their values are null.
    /// </summary>
    public JsonObject ToJson() => new() { ["loginInfo"] = LoginInfo?.ToJson(), ["accessToken"] = AccessToken };

    public static SiwaCvisLoginInfo? Parse(JsonReader reader) => reader.ReadDictionary() is { } json
        ? new(SiwaLoginInfo.From(json.GetValueOrDefault("loginInfo")), SiwaLoginInfo.Text(json, "accessToken"))
        : null;

    public override string ToString() => Json.Serialize(ToJson()) ?? "";
}

/// <summary>The sign-in of a platform that has one.</summary>
public abstract class SignInWithAppleWrapperBase
{
    public abstract Task<AppleResult> Authenticate();
    public abstract Task<SignInWithAppleCredentialState> GetCredentialState(string? userId);
}

/// <summary>
/// Base for platforms without this sign-in; a subclass need only change the reason.
/// </summary>
public class SignInWithAppleWrapperNoOp : SignInWithAppleWrapperBase
{
    protected virtual string Reason => "NoOp implementation";

    public override Task<AppleResult> Authenticate() =>
        Task.FromResult(AppleResult.Error(LoginChannelFailure.NotSupported, Reason));

    /// <summary>
    /// Not Authorized, so the login channel reports the user as not authenticated.
    /// </summary>
    public override Task<SignInWithAppleCredentialState> GetCredentialState(string? userId) =>
        Task.FromResult(SignInWithAppleCredentialState.NotAvailable);
}

public sealed class SignInWithAppleWrapperVaelo : SignInWithAppleWrapperNoOp
{
    protected override string Reason => "Non-iOS implementation";
}
