namespace Pictaro.Account;

public sealed class GameStateLoadingScreenContext : GameStateContextBase
{
    public required Task<Result<AccountDetails, LoginErrorInfo>> LoginTask { get; init; }
}

/// <summary>Shown from the start until the home screen can be.</summary>
public sealed class GameStateLoadingScreen : GameState<GameStateLoadingScreenContext, LoadingScreen, LoadingController>
{
    protected override LoadingController Control(LoadingScreen view) => new(new LoadingModel(Context.LoginTask), view);
}
