namespace Pictaro.Screens;

public sealed class GameStateHomeContext : GameStateContextBase
{
    public bool isFromLoadingScreen { get; init; }
}

public sealed class GameStateHome : GameState<GameStateHomeContext, HomeScreen, HomeController>
{
    protected override HomeController Control(HomeScreen view) => new(new HomeModel(Context.isFromLoadingScreen), view);
}

public sealed class HomeModel(bool isFromLoadingScreen) : ModelBase
{
    public bool IsFromLoadingScreen { get; } = isFromLoadingScreen;
}

/// <summary>Leads from the home screen to the rest of the game.</summary>
public sealed class HomeController(HomeModel model, HomeScreen view) : BaseController<HomeModel, HomeScreen>(model, view)
{
    public HomeScreen View => view;
}
