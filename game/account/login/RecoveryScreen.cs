namespace Pictaro.Account;

/// <summary>While the game goes over to the account that a login has already.</summary>
public sealed class GameStateRecoveryScreen : GameStateBase<GameStateContextBase>
{
    public override void OnAdd() => CreateView<RecoveryScreen>();
}

public sealed class RecoveryScreen : Screen
{
    public static SceneObject Build(SceneObject parent)
    {
        var screen = parent.Group("RecoveryScreen");
        screen.Add<RecoveryScreen>().id = "recovery_screen";
        screen.Backdrop("Backdrop", Tone.Sun, 1220);
        screen.Mascot("Mascot", "cheer", 720, 540, 1280);
        screen.Spinner().At(410, 1420).IsOnSun = true;
        return screen;
    }
}
