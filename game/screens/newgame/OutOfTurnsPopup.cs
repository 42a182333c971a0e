namespace Pictaro.Screens;

/// <summary>
/// One of the two players has as many games as he may have. Takes title, text and the word on the button.
/// </summary>
public sealed class OutOfTurnsPopup : Popup
{
    TextGraphic header = null!, body = null!;
    PushButton button = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("OutOfTurnsPopup", Tone.Cobalt, T("Out_of_Turns_Title"), "oops");
        var view = popup.Object.Add<OutOfTurnsPopup>();
        view.header = popup.Title!;
        view.body = popup.Paragraph("Text", T("Out_of_Turns_Description"));
        view.button = popup.Button("Okay", T("Out_of_Turns_Button"), clicked: () => view.Hide(false));
        return popup.Object;
    }

    /// <summary>True when the player may not begin another game. Then he is told.</summary>
    public static bool ShowIfFull()
    {
        if (GameManager.Instance.GetNumberOfTotalGames() < HomeScreenManager.Instance.MaxActiveGamesCap) return false;
        Tell(T("Out_of_Turns_Title"), T("Out_of_Turns_Description"), T("Out_of_Turns_Button"));
        return true;
    }

    public static void ShowForOpponent() =>
        Tell(T("Out_of_Turns_Opponent_Title"), T("Out_of_Turns_Opponent_Description"),
            T("Out_of_Turns_Opponent_Button"));

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        Count("view");
        if (inData is [string title, string text, string word, ..])
        {
            header.Text = title;
            body.Text = text;
            button.Text = word;
        }
        return base.Show(inData, callback);
    }

    static void Tell(params object?[] texts) =>
        PopupManager.Instance.Show("OutOfTurns", texts, (_, _) => Count("close"));

    static void Count(string what) => CvTrackManager.Instance.LogCounter("dialog_box", 1, "max_games_reached", what);
}
