namespace Pictaro.App;

/// <summary>The other player has ended the game.</summary>
public sealed class GameAlreadyDeleted : InfoPopup
{
    public static SceneObject Build(SceneObject parent) =>
        Build<GameAlreadyDeleted>(parent, "gameAlreadyDeleted", "oops");

    protected override void OnButtonClick()
    {
        GameStateManager.Home(checkForPopups: true);
        Hide(true);
    }
}
