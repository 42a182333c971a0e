/*
 * Tests the Facebook and Apple login channels against scripted platforms that answer at once.
 * `Network` gives one fixed answer and counts how often the player is asked; `Platform` always
 * authenticates and recognises a single user id. The Apple channel also sends the platform's code
 * to a service, whose reply decides whether the login succeeds and anything is stored.
 */
using Corvane.Account;
using Corvane.Core;
using Corvane.Runtime;
using Kit.Tests.Services;

namespace Kit.Tests.Account;

public sealed class LoginChannelTests : ServiceTest
{
    sealed class Network(FacebookLoginResult answer) : ISocialSdk
    {
        public int Questions { get; private set; }
        public bool IsInitialized { get; private set; }
        public bool IsLoggedIn => CurrentAccessToken != null;
        public FacebookAccessToken? CurrentAccessToken { get; private set; }

        public void Init(string appId, Action initialized)
        {
            IsInitialized = true;
            initialized();
        }

        /// <summary>
        /// The token is set before the callback runs, so a caller that looks at
        /// `CurrentAccessToken` from inside it sees the new state. A refused login leaves it null.
        /// </summary>
        public void LogInWithReadPermissions(IEnumerable<string> permissions, Action<FacebookLoginResult> answered)
        {
            Questions++;
            CurrentAccessToken = answer.AccessToken;
            answered(answer);
        }

        public void LogOut() => CurrentAccessToken = null;
    }

    sealed class Platform : SignInWithAppleWrapperBase
    {
        public override Task<Result<SiwaLoginInfo, LoginChannelFailure>> Authenticate() =>
            Task.FromResult(Result<SiwaLoginInfo, LoginChannelFailure>.Success(
                new("Ann", "ann@example.org", "user", "code", "id token")));

        public override Task<SignInWithAppleCredentialState> GetCredentialState(string? userId) =>
            Task.FromResult(
                userId == "user" ? SignInWithAppleCredentialState.Authorized : SignInWithAppleCredentialState.NotFound);
    }

    /// <summary>
    /// An empty error text counts as no error. In the last row an error and a cancellation come
    /// together, and the error wins: `Unknown`, not `Canceled`.
    /// </summary>
    [Theory]
    [InlineData("token", "", false, null)]
    [InlineData(null, null, true, LoginChannelFailure.Canceled)]
    [InlineData(null, "broken", true, LoginChannelFailure.Unknown)]
    public async Task The_social_network_is_asked_only_when_the_player_wants_it(string? token, string? error,
        bool cancelled, LoginChannelFailure? failure)
    {
        var network = new Network(
            new(token == null ? null : new(token, DateTime.MaxValue, [], "7"), error, Cancelled: cancelled));
        var wrapper = new FacebookWrapper(network);
        var channel = new LoginChannelFacebook(wrapper, new("app", null, wrapper), new ImmediateThreadDispatcher());
        // Before any login there is no token, so the quiet login gives up as cancelled without
        // asking.
        Assert.Equal(LoginChannelFailure.Canceled, (await channel.LoginFrictionless()).ErrorValue!.LoginChannelFailure);
        var login = await channel.Login();
        Assert.Equal((token, failure),
            (login.GetValueOrDefaultOnError()?.Secret, login.ErrorValue?.LoginChannelFailure));
        Assert.Equal(token != null, (await channel.LoginFrictionless()).IsSuccessful);
        Assert.True((await channel.Logout()).IsSuccessful);
        // One question in all: neither quiet login, before or after the real one, has bothered the
        // player.
        Assert.Equal((1, false), (network.Questions, network.IsLoggedIn));
    }

    [Theory]
    [InlineData("""{"accessToken":"issued"}""", "issued", null)]
    [InlineData("{}", null, LoginChannelFailure.ResponseParsing)]
    public async Task The_platforms_code_is_exchanged_and_no_secret_is_kept(string reply, string? token,
        LoginChannelFailure? failure)
    {
        Reply = reply;
        var preferences = new InMemoryPreferences();
        var channel = new LoginChannelSignInWithApple(new Platform(), Client, preferences, "apple");
        var login = Wait(channel.Login());
        Assert.Equal((token, failure),
            (login.GetValueOrDefaultOnError()?.Secret, login.ErrorValue?.LoginChannelFailure));
        Assert.Equal("code", TakeOne().Headers["auth-code"]);
        // Only the user id is kept, with the access token written as null; after a reply without a
        // token nothing is stored. The stored id is what later lets `GetCredentialState` answer
        // `Authorized`, so `IsAuthenticated` follows it until logout.
        Assert.Equal(token == null ? "" : """{"loginInfo":{"userId":"user"},"accessToken":null}""",
            preferences.GetString("apple_5000"));
        Assert.Equal(token != null, await channel.IsAuthenticated);
        Assert.True((await channel.Logout()).IsSuccessful);
        Assert.False(await channel.IsAuthenticated);
    }
}
