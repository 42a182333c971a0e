/*
 * Turns a login at the social network into LoginCredentials for the sign-in flow. Login and
 * LoginFrictionless both lead to ExecuteLogin, which starts the wrapper, asks it for a token and
 * maps the answer to credentials or to a failure; the frictionless way goes there only if the
 * network reports a user already logged in. The channel sees the network only through
 * FacebookWrapperBase, which one dependency below binds to the no-op and the other to a wrapper
 * over ISocialSdk.
 */
using ChannelResult = Corvane.Core.Result<Corvane.Account.LoginCredentials, Corvane.Account.LoginChannelErrorInfo>;

namespace Corvane.Account;

/// <summary>Without the id of an application nothing is set.</summary>
public sealed class LoginChannelFacebookSettings
{
    public static readonly IReadOnlyList<string> DefaultPermissions = ["email"];

    public LoginChannelFacebookSettings(string facebookAppId, IEnumerable<string>? permissions,
        FacebookWrapperBase facebookWrapper)
    {
        // A refused id leaves the initial values standing: an empty id, no permissions and a null
        // wrapper.
        if (!Preconditions.NotNullOrEmpty(facebookAppId)) return;
        FacebookAppId = facebookAppId;
        // Null permissions become the default, email; an empty list stays empty.
        FacebookPermissions = permissions ?? DefaultPermissions;
        FacebookWrapper = facebookWrapper;
    }

    public string FacebookAppId { get; } = "";
    public IEnumerable<string> FacebookPermissions { get; } = [];
    public FacebookWrapperBase? FacebookWrapper { get; }
}

/// <summary>Signs in with the token of a social network.</summary>
public class LoginChannelFacebook(FacebookWrapperBase facebook, LoginChannelFacebookSettings settings,
    ThreadDispatcherBase mainThread)
    : LoginChannelBase
{
    const int Polls = 10;

    static readonly TimeSpan pollInterval = TimeSpan.FromMilliseconds(100);

    public override AuthenticationMethod AuthenticationMethod => AuthenticationMethod.Facebook;
    public override bool SupportsFrictionless => true;
    public override Task<bool> IsAuthenticated => Task.FromResult(facebook.IsInitialized && facebook.IsLoggedIn);

    public override Task<ChannelResult> Login() => ExecuteLogin(null);

    public override async Task<ChannelResult> LoginFrictionless()
    {
        // Has to come first, since IsAuthenticated is false until the wrapper is initialized. What
        // Init returns is not needed, because IsAuthenticated shows whether it worked.
        await Init(null);
        return await IsAuthenticated
            ? await ExecuteLogin(null)
            : ChannelResult.Error(new LoginChannelErrorInfo(LoginChannelFailure.Canceled));
    }

    /// <summary>Waits a second at most for the network to let go, and then succeeds all the same.</summary>
    public override async Task<Result<LoginChannelErrorInfo>> Logout()
    {
        if (!facebook.IsInitialized) await Init(null);
        // Checked again because Init can end without the wrapper being initialized, as with
        // FacebookWrapperNoOp.
        if (!facebook.IsInitialized)
        {
            Log<LoginChannelFacebook>.Error("Failed to init Facebook plugin");
            return Result<LoginChannelErrorInfo>.Error(new LoginChannelErrorInfo(LoginChannelFailure.Unknown));
        }
        if (facebook.IsLoggedIn) facebook.Logout();
        // IsLoggedIn is read before each wait, so a network that lets go at once costs no delay,
        // and one that does not costs 10 times 100 ms. If it is still logged in then, the next
        // login may be given the old token.
        for (var poll = 0; poll < Polls && facebook.IsLoggedIn; poll++) await TaskUtil.Delay(pollInterval, mainThread);
        return Result<LoginChannelErrorInfo>.Success();
    }

    public virtual async Task<ChannelResult> ExecuteLogin(string? clientToken)
    {
        // A failed start is only logged. The login is tried all the same, and its result decides.
        if (!await Init(clientToken))
            Log<LoginChannelFacebook>.Error("ExecuteLogin(Facebook): facebook.Init() failed.");
        var result = await facebook.Login(settings.FacebookPermissions);
        // Without a secret these name just the method, which is what a failure carries; a success
        // gets a copy with the token in it.
        var credentials = new LoginCredentials(AuthenticationMethod, null, null);
        if (result is { Error: null, Cancelled: false, AccessToken: { } token })
            return ChannelResult.Success(credentials with { Secret = token.TokenString });
        // Canceled needs a null error. An error together with Cancelled, or an answer with no
        // error, no cancel and no token, comes out as Unknown.
        var failure = result is { Error: null, Cancelled: true }
            ? LoginChannelFailure.Canceled
            : LoginChannelFailure.Unknown;
        return ChannelResult.Error(new LoginChannelErrorInfo(failure, credentials));
    }

    Task<bool> Init(string? clientToken) =>
        facebook.Init(settings.FacebookAppId, clientToken)
            .Callback(ended => ended.Exception == null && !ended.IsCanceled);
}

public sealed class LoginChannelFacebookWebGL(FacebookWrapperBase facebook, LoginChannelFacebookSettings settings,
    ThreadDispatcherBase mainThread)
    : LoginChannelFacebook(facebook, settings, mainThread);

/// <summary>The channel's settings are the game's to register.</summary>
public sealed class CvkDependencyAuthenticationFacebook : Cvk.Dependency<CvkDependencyAuthentication>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory<FacebookWrapperBase>(_ => new FacebookWrapperNoOp());
        builder.SetFactory(init => new LoginChannelFacebook(
            init.Get<FacebookWrapperBase>(), init.Get<LoginChannelFacebookSettings>(),
            init.Get<ThreadDispatcherBase>()));
        builder.AddDecorator<LoginChannels>((init, channels) =>
        {
            // A Facebook channel that is in the list already is kept, and no second one is added
            // for the same method.
            if (!channels.Exists(channel => channel.AuthenticationMethod == AuthenticationMethod.Facebook))
                channels.Add(init.Get<LoginChannelFacebook>());
            return channels;
        });
    }
}

/// <summary>So is the <see cref="ISocialSdk"/>.</summary>
public sealed class CvkDependencyAuthenticationFacebookVaelo : Cvk.Dependency<CvkDependencyAuthenticationFacebook>
{
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory<FacebookWrapperBase>(init => new FacebookWrapper(init.Get<ISocialSdk>()));
}
