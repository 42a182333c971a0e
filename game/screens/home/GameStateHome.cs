/*
 * Sets up the home screen's controller with a model that says whether the player comes from the
 * loading screen. Each activation has an existing controller check whether its game lists are
 * stale, and starts the settling of doubles without waiting for it.
 */
namespace Pictaro.Screens;

public sealed class GameStateHomeContext : GameStateContextBase
{
    public bool isFromLoadingScreen { get; init; }
}

public sealed class GameStateHome : GameState<GameStateHomeContext, HomeScreen, HomeController>
{
    public override void OnActivate(Action? activated, bool back, IGameState gameState)
    {
        base.OnActivate(activated, back, gameState);
        ViewController?.RefreshGames(false, gameState);
        GameManager.Instance.SettleDoubles().LogIfAnyErrors(Log<GameStateHome>.Instance, "SettleDoubles");
    }

    protected override HomeController Control(HomeScreen view) => new(new HomeModel(Context.isFromLoadingScreen), view);
}

public sealed class HomeModel(bool isFromLoadingScreen) : ModelBase
{
    public bool IsFromLoadingScreen { get; } = isFromLoadingScreen;
}
