/*
 * Shows the number of the current round for 1.5 seconds, then hides itself and starts the solo
 * game.
 */
namespace Pictaro.Solo;

/// <summary>Names the round for a moment, and starts the game.</summary>
public sealed class SoloRoundIntroPopup : Popup
{
    const float Seconds = 1.5f;

    TextGraphic roundText = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Message("SoloRoundIntroPopup", "", width: 620);
        var view = popup.Object.Add<SoloRoundIntroPopup>();
        view.canAndroidBackClose = false;
        popup.Image("Robo", "robot", 300, 300);
        view.roundText = popup.Text("Round", "", TextSize.Letter);
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData)
    {
        roundText.Text = T("Solo_Round", SoloEventManager.Instance.CurrentRoundId);
        // The popup has no button and ignores the back key, so this delay is what leads on to the
        // game.
        Run(DelayRoutineManager.StartAfterDelay(Seconds, () =>
        {
            Hide(false);
            SoloGameManager.Instance.StartGame();
        }));
    }
}
