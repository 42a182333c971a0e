using System.Net.Mail;

namespace Corvane.Account;

public static class AuthenticationFlowUtils
{
    public static ServiceSession ToUserSession(this AccountDetails account)
    {
        var player = account.GameAccount.PlayerId;
        var session = new ServiceSession(null, player.ToCvid(), Snid.CvisGameAccount, new(player.ToString()),
            account.InstallCredentials.Identifier);
        session.SetPlayerId(player);
        session.SetToken(account.CvisToken.Token, account.CvisToken.ExpiresAt);
        return session;
    }

    /// <summary>Signs in again as the same player, for whom the services want a new token.</summary>
    public static async Task<SessionRenewal> RenewSession(this AuthenticationFlowBase flow)
    {
        if (flow.Account is not { } account) return SessionRenewal.Refused;
        var result = await flow.Login(account);
        if (result.IsSuccessful) return SessionRenewal.Done;
        return result.ErrorValue!.LoginError switch
        {
            LoginError.NoConnection or LoginError.Unknown => SessionRenewal.Unanswered,
            LoginError.AccountNotFound => SessionRenewal.AccountDeleted,
            _ => SessionRenewal.Refused,
        };
    }

    /// <summary>Or the next try would use the same refused login without asking.</summary>
    public static async Task<TResult> EnsureChannelLogoutOnFailure<TResult>(this Task<TResult> task,
        LoginChannelBase? channel)
        where TResult : Result
    {
        var result = await task;
        if (!result.PeekSuccessful && channel is not null) await LogOutOf(channel);
        return result;
    }

    /// <summary>A network that does not let go keeps nobody signed in here.</summary>
    internal static async Task LogOutOf(LoginChannelBase channel)
    {
        try
        {
            (await channel.Logout()).DiscardErrors();
        }
        catch (Exception e)
        {
            Log<AuthenticationFlow>.Error(e, "Couldn't log out of {0}", channel.AuthenticationMethod);
        }
    }

    /// <summary>An address and nothing else, not even blanks around it.</summary>
    public static bool IsValidEmail(string text) =>
        MailAddress.TryCreate(text, out var address) && address.Address == text;

    public static bool IsEmail(this AuthenticationMethod method) => method
        is AuthenticationMethod.CorvaneEmailUnverified or AuthenticationMethod.CorvaneEmailAuthCode
            or AuthenticationMethod.CorvaneEmailPassword;

    public static AuthSecretError ToAuthSecretError(this IdentityServiceErrorCategory category) => category switch
    {
        IdentityServiceErrorCategory.PreconditionFailure => AuthSecretError.Preconditions,
        IdentityServiceErrorCategory.InvalidAppId or IdentityServiceErrorCategory.AuthMalformed
            or IdentityServiceErrorCategory.InvalidAuthToken
            or IdentityServiceErrorCategory.MalformedRequest or IdentityServiceErrorCategory.RequestParseException
            or IdentityServiceErrorCategory.InvalidAuthCode => AuthSecretError.Invalid,
        IdentityServiceErrorCategory.InvalidExtToken or IdentityServiceErrorCategory.EmailUpdateRequestExpired =>
            AuthSecretError.Expired,
        IdentityServiceErrorCategory.NotFound => AuthSecretError.NotFound,
        IdentityServiceErrorCategory.Inactive => AuthSecretError.Inactive,
        IdentityServiceErrorCategory.ServerInternal => AuthSecretError.ServerInternal,
        IdentityServiceErrorCategory.InvalidEmailAddress => AuthSecretError.InvalidEmailAddress,
        IdentityServiceErrorCategory.RequestDenied => AuthSecretError.RequestDenied,
        IdentityServiceErrorCategory.UndeliverableEmailAddress => AuthSecretError.UndeliverableEmailAddress,
        _ => AuthSecretError.Unknown,
    };

    public static AuthSecretError ToAuthSecretError(this LoginError error) => error switch
    {
        LoginError.Preconditions => AuthSecretError.Preconditions,
        LoginError.SecuringCanceledLogin => AuthSecretError.Cancel,
        LoginError.InvalidEmailAddress => AuthSecretError.InvalidEmailAddress,
        LoginError.EmailUpdateRequestExpired or LoginError.InvalidExtToken or LoginError.InvalidAuthToken =>
            AuthSecretError.Expired,
        LoginError.SecurityChallenge or LoginError.RequestAuthCodeError or LoginError.InvalidVerificationMethod =>
            AuthSecretError.Invalid,
        LoginError.AccountNotFound => AuthSecretError.NotFound,
        LoginError.RequestDenied => AuthSecretError.RequestDenied,
        LoginError.UndeliverableEmailAddress => AuthSecretError.UndeliverableEmailAddress,
        _ => AuthSecretError.Unknown,
    };
}
