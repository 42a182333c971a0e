namespace Corvane.Account;

public enum LoginChannelFailure { Unknown, Canceled, NotImplemented, ResponseParsing, NotSupported }

public sealed record LoginChannelErrorInfo(LoginChannelFailure LoginChannelFailure,
    LoginCredentials? LoginCredentials = null);

/// <summary>A way to sign in through somebody else, such as a social network.</summary>
public abstract class LoginChannelBase
{
    public abstract AuthenticationMethod AuthenticationMethod { get; }

    /// <summary>It may know the player already and then asks nothing.</summary>
    public abstract bool SupportsFrictionless { get; }
    public abstract Task<bool> IsAuthenticated { get; }
    public abstract Task<Result<LoginCredentials, LoginChannelErrorInfo>> Login();
    public abstract Task<Result<LoginCredentials, LoginChannelErrorInfo>> LoginFrictionless();
    public abstract Task<Result<LoginChannelErrorInfo>> Logout();
}

/// <summary>The channels of this game. Their packages add themselves.</summary>
public sealed class LoginChannels : List<LoginChannelBase>;

/// <summary>Counts what is done through a channel.</summary>
sealed class LoginChannelTracked(LoginChannelBase channel, AuthenticationFlowTracking tracking) : LoginChannelBase
{
    public override AuthenticationMethod AuthenticationMethod => channel.AuthenticationMethod;
    public override bool SupportsFrictionless => channel.SupportsFrictionless;
    public override Task<bool> IsAuthenticated => channel.IsAuthenticated;

    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> Login() =>
        Track(TrackFlowState.Connect, channel.Login);
    public override Task<Result<LoginCredentials, LoginChannelErrorInfo>> LoginFrictionless() =>
        Track(TrackFlowState.ConnectFrictionless, channel.LoginFrictionless);
    public override Task<Result<LoginChannelErrorInfo>> Logout() => Track(TrackFlowState.Logout, channel.Logout);

    async Task<TResult> Track<TResult>(TrackFlowState state, Func<Task<TResult>> operation)
        where TResult : Result<LoginChannelErrorInfo>
    {
        tracking.FlowStep(AuthenticationMethod, state, TrackPromptAction.Submit);
        var result = await operation();
        if (result.PeekSuccessful)
            tracking.FlowStep(AuthenticationMethod, state, TrackPromptAction.Success);
        else if (result.ErrorValue?.LoginChannelFailure is var failure && failure == LoginChannelFailure.Canceled)
            tracking.FlowStep(AuthenticationMethod, TrackFlowState.Connect, TrackPromptAction.Cancel);
        else
            tracking.FlowStep(AuthenticationMethod, state, TrackPromptAction.Fail, failure.ToString());
        return result;
    }
}
