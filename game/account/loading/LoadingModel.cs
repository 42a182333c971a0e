namespace Pictaro.Account;

/// <summary>How the start has gone.</summary>
public enum LoadingEvent
{
    Successful,
    Failed,
    /// <summary>The player did not want to sign in after all.</summary>
    Canceled,
    AccountNotFound,
    /// <summary>The service answers, but it does not let this account in.</summary>
    Refused,
}

/// <summary>Waits for all that the game cannot begin without. What fails first decides.</summary>
public sealed class LoadingModel(Task<Result<AccountDetails, LoginErrorInfo>> loginTask) : ModelBase
{
    public Task<LoadingEvent> LoadingEvent { get; } = Wait(loginTask);

    static async Task<LoadingEvent> Wait(Task<Result<AccountDetails, LoginErrorInfo>> login)
    {
        var game = Game.Instance!;
        try
        {
            await foreach (var ready in Task.WhenEach(Game.Cvk!.ServiceClient.WaitForReady(), login.Unresult(), game.AcquiredSession, game.BlobsLoaded, game.PlayerBlobLoaded))
                await ready;
            return Account.LoadingEvent.Successful;
        }
        catch (Exception)
        {
            // Whoever failed has logged it.
        }
        return !login.IsCompletedSuccessfully || login.Result.IsSuccessful ? Account.LoadingEvent.Failed : login.Result.ErrorValue!.LoginError switch
        {
            LoginError.SecuringCanceledLogin => Account.LoadingEvent.Canceled,
            LoginError.AccountNotFound => Account.LoadingEvent.AccountNotFound,
            LoginError.NoConnection => Account.LoadingEvent.Failed,
            _ => Account.LoadingEvent.Refused,
        };
    }
}
