namespace Pictaro.Solo;

/// <summary>
/// The solo mode's own page. It reads all that it shows from the event, so it needs neither model nor controller.
/// </summary>
public sealed class SoloFeatureUIState : GameStateBase<GameStateContextBase>
{
    public static void Open() => GameStateManager.Instance.Add<SoloFeatureUIState, GameStateContextBase>(new());

    public override void OnAdd()
    {
        CreateView<SoloModeFeatureUIScreen>();
        // The network loads while the player looks around, and not for those who never come here.
        if (SoloGameManager.Instance.GetCurrentLevelData() is { } level) _ = new SoloDrawingModel(level).IsReady;
    }
}
