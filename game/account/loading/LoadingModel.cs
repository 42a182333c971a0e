namespace Pictaro.Account;

/// <summary>How the start has gone.</summary>
public enum LoadingEvent
{
    Successful,
    Failed,
    /// <summary>The player did not want to sign in after all.</summary>
    Canceled,
    AccountNotFound,
    /// <summary>Another password was chosen elsewhere.</summary>
    SignedOut,
    /// <summary>The service will not take this account's token, now or later.</summary>
    Refused,
    ComplianceBlocked,
}

/// <summary>Waits for all that the game cannot begin without. What fails first decides.</summary>
public sealed class LoadingModel : ModelBase
{
    public LoadingModel(Task<Result<AccountDetails, LoginErrorInfo>> loginTask) => LoadingEvent = Wait(loginTask);

    public Task<LoadingEvent> LoadingEvent { get; }

    /// <summary>For the log.</summary>
    public string Failure { get; private set; } = "";

    public static async Task WhenAnyFailOrAllSucceed(params Task[] tasks)
    {
        await foreach (var ended in Task.WhenEach(tasks)) await ended;
    }

    async Task<LoadingEvent> Wait(Task<Result<AccountDetails, LoginErrorInfo>> login)
    {
        var game = Game.Instance;
        try
        {
            await WhenAnyFailOrAllSucceed(Game.Cvk.ServiceClient.WaitForReady(), login.Unresult(),
                game.AcquiredSession, game.BlobsLoaded, game.PlayerBlobLoaded);
            return Account.LoadingEvent.Successful;
        }
        catch (Exception e)
        {
            Failure = e.Message;
        }
        if (!login.IsCompletedSuccessfully || login.Result.IsSuccessful) return Account.LoadingEvent.Failed;
        return login.Result.ErrorValue!.LoginError switch
        {
            LoginError.SecuringCanceledLogin => Account.LoadingEvent.Canceled,
            LoginError.AccountNotFound => Account.LoadingEvent.AccountNotFound,
            LoginError.InvalidInstallCredentials => Account.LoadingEvent.SignedOut,
            LoginError.InvalidAuthToken => Account.LoadingEvent.Refused,
            _ => Account.LoadingEvent.Failed,
        };
    }
}
