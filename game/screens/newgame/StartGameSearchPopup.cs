/*
 * Takes a typed name or address, has it checked by a function that the opener supplies, and closes
 * only when the answer is VALID. OnStart turns away invitations at once and passes the rest to
 * Check, which waits behind a spinner and then either hides the popup with the result or shows a
 * complaint. The field checking holds the current task; it locks the start button and tells a
 * current answer from an outdated one.
 */
namespace Pictaro.Screens;

/// <summary>
/// Asks for an opponent's name or address. Answers with the opponent's id and the text.
/// </summary>
public sealed class StartGameSearchPopup : Popup
{
    public const string Id = "start_game_search";

    public enum OpponentValidation
    {
        VALID, SELF_GAME_USERNAME, SELF_GAME_EMAIL, NOT_EXISTS, OPPONENT_TOO_MANY_GAMES, BLOCKED,
    }

    /// <summary>
    /// VALID may come with the id 0: the popup still closes, and NewGameFlow then searches the
    /// friends for the text instead of starting a game.
    /// </summary>
    public delegate Task<(OpponentValidation Validation, long OpponentId)> ValidateOpponent(string playerName);

    /// <summary>Of an e-mail address. The link of an invitation is within it, too.</summary>
    public const int LongestAddress = 254;

    TextInput input = null!;
    TextGraphic message = null!;
    PushButton start = null!;
    ValidateOpponent? validate;

    /// <summary>The check that is awaited. One that ends after the popup was closed is nobody's any more.</summary>
    Task? checking;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("StartGameSearchPopup", Tone.Cobalt, T("start_game_search_title"));
        var view = popup.Object.Add<StartGameSearchPopup>();
        view.input = popup.TextInput("Name", T("Friends_Search_Hint"), LongestAddress);
        // Any edit drops the last complaint, which was about the former text, and decides anew
        // whether the start button can be used.
        view.input.Field.Changed += _ => view.Refresh();
        view.input.Field.Submitted += _ => view.OnStart();
        view.message = popup.Paragraph("Text", "");
        popup.Button("Back", T("CancelGameButton_Start"), Tone.Pale, clicked: () => view.Hide(true));
        view.start = popup.Button("Start", T("StartGameButton_Start"), clicked: view.OnStart);
        view.Refresh();
        return popup.Object;
    }

    /// <param name="validate">Checks what is typed.</param>
    public static void Open(ValidateOpponent validate, PopupClosed closed) =>
        PopupManager.Instance.Show(Id, [ConvertInvariant.ToString(LambdaService.PlayerId), validate], closed);

    public override bool Takes(object?[] values) => values is [string, ValidateOpponent];

    protected override void OnShowing(object?[]? inData)
    {
        // Without a validator OnStart does nothing.
        validate = inData is [_, ValidateOpponent given, ..] ? given : null;
        input.Text = "";
        input.Field.Focused = true;
        Refresh();
        CvTrackManager.Instance.LogCounter("game_selection", 1, "new_game_button", "view", "search_player");
    }

    protected override void OnHiding()
    {
        checking = null;
        input.Field.Focused = false;
        base.OnHiding();
    }

    void Refresh(string? complaint = null)
    {
        message.Text = T(complaint ?? "start_game_search_hint");
        input.IsWrong = complaint != null;
        // Checks the trimmed text, as OnStart does, so blanks alone can't be sent.
        start.Interactable = checking == null && input.Text.Trim() != "";
    }

    void Complain(string complaint)
    {
        input.Field.Focused = true;
        Refresh(complaint);
    }

    void OnStart()
    {
        // Submitting from the text field doesn't go through the button, so its state has to be
        // asked here, or a second check could start during the first.
        if (!start.Interactable || validate == null) return;
        var typed = input.Text.Trim();
        if (Invitation.IsIn(typed))
        {
            Complain("Search_Invitation");
            return;
        }
        // Check runs up to its first await before this call returns, so the button is already
        // locked by then.
        Check(typed, validate(typed)).LogIfAnyErrors(Log<StartGameSearchPopup>.Instance, "ValidateOpponent");
        CvTrackManager.Instance.LogCounter("game_selection", 1, "new_game_button", "click", "", typed);
    }

    async Task Check(string typed, Task<(OpponentValidation, long)> check)
    {
        checking = check;
        Refresh();
        var (validation, opponentId) = await PopupManager.Instance.BehindSpinner(check);
        // Compares the tasks themselves. If the popup was closed, checking is null; if it was
        // opened again and another check begun, it is that other task. Either way the late answer
        // must not close the popup or complain.
        if (checking != check) return;
        // Has to be cleared before the result is handled, since Complain calls Refresh, which
        // keeps the button locked while a check is set.
        checking = null;
        OnPlayerValidated(validation, opponentId, typed);
    }

    void OnPlayerValidated(OpponentValidation validation, long opponentId, string typed)
    {
        if (validation == OpponentValidation.VALID)
        {
            // NewGameFlow.StartGame matches a long followed by a string, so order and types must
            // stay as they are.
            Hide(false, [opponentId, typed]);
            return;
        }
        // A blocked opponent falls under the last case and reads like a name that doesn't exist.
        Complain(validation switch
        {
            OpponentValidation.SELF_GAME_USERNAME or OpponentValidation.SELF_GAME_EMAIL => "Search_Own_Break",
            OpponentValidation.OPPONENT_TOO_MANY_GAMES => "Search_Too_Many_Games",
            _ => "Search_No_Results",
        });
    }
}
