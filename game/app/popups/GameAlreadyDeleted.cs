namespace Pictaro.App;

/// <summary>The other player has ended the game. The turn beneath is over at once, and every way out leads home.</summary>
public sealed class GameAlreadyDeleted : InfoPopup
{
    public override bool IsLastWord => true;

    public static SceneObject Build(SceneObject parent) =>
        Build<GameAlreadyDeleted>(parent, "gameAlreadyDeleted", "oops");

    public override void Hide(bool cancelled, object?[]? outData)
    {
        base.Hide(cancelled, outData);
        GameStateManager.Home(checkForPopups: true);
    }

    protected override void OnButtonClick() => Hide(true);

    /// <summary>In the next frame: the screen of the turn may just be coming up.</summary>
    protected override void OnShowing(object?[]? inData) => DelayRoutineManager.Instance.DoAfterDelay(0, () =>
    {
        GameStateManager.Home();
        PopupManager.Instance.CloseAll(this);
        // Nobody waits for an answer about this turn any more.
        PopupManager.Instance.CloseActivePopup(LoadingIndicatorPopup.Id);
    });
}
