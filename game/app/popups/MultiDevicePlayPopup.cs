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
    /// The drawing stays, unless the player has gone on without it. Then it waits for its riddle, if he still has that.
    /// </summary>
    async Task GoOn()
    {
        isGoingOn = true;
        var events = await EventManager.LoadStored();
        // Last, because it answers only once.
        var isUntouched = events.HasError ? null : await GameManager.TakeBackRiddle();
        isGoingOn = false;
        if (isUntouched == null) return;
        Hide(false);
        if (isUntouched == true)
        {
            // The line may have come back by itself.
            if (!Game.Cvk.Palvin.IsConnected) Game.Cvk.Palvin.Connect();
        }
        else if (SoloEventManager.HasSameRiddle(events.Data))
        {
            GameStateManager.Instance.Find<SoloDrawingState>()?.ViewController?.Keep();
            Whereabouts.PlayHere();
        }
        else GenericInfoPopup.Open(T("Multideviceplay_moved"), (_, _) => Bootstrap.Reload());
    }
}
