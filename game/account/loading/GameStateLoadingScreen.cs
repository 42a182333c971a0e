namespace Pictaro.Account;

/// <summary>Shown from the start until the home screen can be.</summary>
public sealed class GameStateLoadingScreen : GameStateBase<GameStateContextBase>
{
    public override void OnAdd() => CreateView<LoadingScreen>();
}
