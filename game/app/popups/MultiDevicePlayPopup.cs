namespace Pictaro.App;

/// <summary>The same player has started the game elsewhere. Going on here takes it back.</summary>
public sealed class MultiDevicePlayPopup : InfoPopup
{
    public const string Id = "Multideviceplay";

    bool isGoingOn;

    public override bool IsLastWord => true;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = Build<MultiDevicePlayPopup>(parent, Id, "think");
        popup.Get<MultiDevicePlayPopup>()!.canAndroidBackClose = false;
        return popup;
    }

    protected override void OnButtonClick()
    {
        if (!GameStateManager.Instance.HasDrawingToLose) Whereabouts.PlayHere();
        else if (!isGoingOn) GoOn().LogIfAnyErrors(Log<MultiDevicePlayPopup>.Instance, "GoOn");
    }

    /// <summary>
    /// The drawing stays, unless the player has gone on without it. Then it waits for its riddle, if that is not won
    /// yet: in the free mode no star tells.
    /// </summary>
    async Task GoOn()
    {
        isGoingOn = true;
        var stars = PlayerManager.Instance.SoloStars;
        var isUntouched = await GameManager.TakeBackRiddle();
        isGoingOn = false;
        if (isUntouched == null) return;
        Hide(false);
        if (isUntouched == true) Game.Cvk.Palvin.Connect();
        else if (PlayerManager.Instance.SoloStars == stars && !SoloEventManager.Instance.IsFreeModeActive)
        {
            GameStateManager.Instance.Find<SoloDrawingState>()?.ViewController?.Keep();
            Whereabouts.PlayHere();
        }
        else GenericInfoPopup.Open(T("Multideviceplay_moved"), (_, _) => Bootstrap.Reload());
    }
}
