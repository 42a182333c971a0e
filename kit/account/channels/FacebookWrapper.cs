/*
 * Puts a social network's SDK, which answers through callbacks, behind a base class whose tasks
 * the login channel can await. FacebookWrapper reads its state straight from the SDK and completes
 * a TaskCompletionSource when a callback comes. Init is to be awaited before Login, which does not
 * check for it. A failed login is an ordinary result with Error set, so callers have to read the
 * result and not wait for an exception.
 */
namespace Corvane.Account;

/// <summary>What a social network has given its user to prove who he is.</summary>
public sealed record FacebookAccessToken(
    string TokenString, DateTime ExpirationTime, IEnumerable<string> Permissions, string UserId,
    DateTime? LastRefresh = null)
{
    /// <summary>
    /// The text a record generates would list its properties, TokenString among them; this one
    /// shows the user id alone.
    /// </summary>
    public override string ToString() => "Token of " + UserId;
}

/// <summary>The error is none unless the login has failed.</summary>
public sealed record FacebookLoginResult(
    FacebookAccessToken? AccessToken, string? Error = null, JsonObject? ResultDictionary = null,
    string? RawResult = null, bool Cancelled = false);

/// <summary>The social network's own part of the program. It asks the user, and keeps his token.</summary>
public interface ISocialSdk
{
    bool IsInitialized { get; }
    bool IsLoggedIn { get; }
    FacebookAccessToken? CurrentAccessToken { get; }

    /// <summary>
    /// An implementation has to call initialized in the end: nothing else completes the task that
    /// FacebookWrapper.Init returns.
    /// </summary>
    void Init(string appId, Action initialized);
    void LogInWithReadPermissions(IEnumerable<string> permissions, Action<FacebookLoginResult> answered);
    void LogOut();
}

/// <summary>All that the sign-in knows of a social network.</summary>
public abstract class FacebookWrapperBase
{
    public abstract bool IsInitialized { get; }
    public abstract bool IsLoggedIn { get; }
    public abstract FacebookAccessToken? CurrentAccessToken { get; }

    public abstract Task Init(string appId, string? clientToken);

    /// <summary>Neither a failure nor the user's going back faults the task.</summary>
    public abstract Task<FacebookLoginResult> Login(IEnumerable<string> permissions);
    public abstract void Logout();
}

public class FacebookWrapper(ISocialSdk sdk) : FacebookWrapperBase
{
    Task? init;

    public override bool IsInitialized => sdk.IsInitialized;
    public override bool IsLoggedIn => sdk.IsLoggedIn;
    public override FacebookAccessToken? CurrentAccessToken => sdk.CurrentAccessToken;

    /// <summary>Only the first call counts.</summary>
    public override Task Init(string appId, string? clientToken)
    {
        if (init != null) return init;
        var ready = new TaskCompletionSource<bool>();
        // Stored before the SDK is started, so a second call that comes while it is starting gets
        // the same task.
        init = ready.Task;
        if (sdk.IsInitialized) ready.SetResult(true);
        else sdk.Init(appId, () => ready.TrySetResult(true));
        return init;
    }

    public override Task<FacebookLoginResult> Login(IEnumerable<string> permissions)
    {
        // A user who is logged in gets his present token at once, and the SDK is not asked. If the
        // token is null the pattern fails and the login runs as usual.
        if (sdk is { IsLoggedIn: true, CurrentAccessToken: { } token })
            return Task.FromResult(new FacebookLoginResult(token));
        var answer = new TaskCompletionSource<FacebookLoginResult>();
        sdk.LogInWithReadPermissions(permissions, result =>
        {
            // LoginChannelFacebook matches on a null Error. An empty one left as it is would turn
            // a cancelled login into Unknown instead of Canceled.
            if (string.IsNullOrEmpty(result.Error)) result = result with { Error = null };
            else
                Log<FacebookWrapper>.Error("FacebookWrapper.Login(): failed with error={0}, raw={1}.", result.Error,
                    result.RawResult);
            answer.TrySetResult(result);
        });
        return answer.Task;
    }

    public override void Logout()
    {
        // An exception ends here, so LoginChannelFacebook.Logout goes on to poll IsLoggedIn
        // whether or not the SDK threw.
        try
        {
            sdk.LogOut();
        }
        catch (Exception e)
        {
            Log<FacebookWrapper>.Error(e, "Couldn't log out of facebook");
        }
    }
}

public sealed class FacebookWrapperWebGL(ISocialSdk sdk) : FacebookWrapper(sdk);

/// <summary>Where there is no social network.</summary>
public sealed class FacebookWrapperNoOp : FacebookWrapperBase
{
    public override bool IsInitialized => false;
    public override bool IsLoggedIn => false;
    public override FacebookAccessToken? CurrentAccessToken => null;

    /// <summary>
    /// Completes although IsInitialized stays false. The channel's LoginFrictionless therefore ends
    /// as Canceled, and its Logout as an error.
    /// </summary>
    public override Task Init(string appId, string? clientToken) => Task.CompletedTask;

    public override Task<FacebookLoginResult> Login(IEnumerable<string> permissions) =>
        Task.FromResult(new FacebookLoginResult(null, "You cannot use FacebookWrapper in this mode.", []));

    public override void Logout() { }
}
