namespace Pictaro.Account;

/// <summary>
/// Asks whoever signs in where a guest has played: nothing leads back to those games, and they may be somebody else's.
/// </summary>
public sealed class GuestGamesPopup : Popup
{
    public const string Id = "guest_games";

    TextGraphic text = null!;

    /// <summary>
    /// Whoever has disconnected is a guest, too. The next one at the computer is to read whose games he would give up.
    /// </summary>
    public static string Owner =>
        Invitation.PlainName(FriendManager.Instance.LastName) is { Length: > 0 } name
            ? TextGraphic.Escape(name)
            : T("guest_games_nameless");

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("GuestGamesPopup", Tone.Ink, T("guest_games_title"), "oops");
        var view = popup.Object.Add<GuestGamesPopup>();
        view.text = popup.Paragraph("Text", "");
        popup.Button("SignIn", T("social_login_existing"), Tone.Pale, clicked: () => view.Hide(false));
        popup.Button("Back", T("CancelGameButton_Start"), clicked: () => view.Hide(true));
        return popup.Object;
    }

    protected override void OnShowing(object?[]? inData) => text.Text = T("guest_games_text", Owner);

    /// <summary>Whether the games here may go. Where nobody has played yet, there is nothing to ask.</summary>
    public static async Task<bool> MayGo() =>
        !AuthenticationUtil.IsAnonymousAccount || !HasPlayed
        || !(await PopupManager.Instance.ShowAndWait(Id)).Cancelled;

    /// <summary>
    /// A first drawing that is not sent yet has earned nothing. And who has a name may be awaited by whom he has told it.
    /// </summary>
    static bool HasPlayed =>
        PlayerManager.Instance.PlayerXP > 0 || FriendManager.OwnName != ""
        || GameManager.Instance.GetYourTurnGames().Any(GameManager.HasBegunDrawing);
}
