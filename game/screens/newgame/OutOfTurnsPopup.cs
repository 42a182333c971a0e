namespace Pictaro.Screens;

/// <summary>One of the two players has as many games as he may have.</summary>
public sealed class OutOfTurnsPopup : MessagePopup
{
    public static SceneObject Build(SceneObject parent) => Build<OutOfTurnsPopup>(
        parent, Tone.Cobalt, T("Out_of_Turns_Title"), T("Out_of_Turns_Description"), T("Out_of_Turns_Button"));

    /// <summary>The player may not begin another game.</summary>
    public static bool IsFull => GamesLeft < 1;

    /// <summary>So many more he may begin.</summary>
    public static int GamesLeft =>
        HomeScreenManager.Instance.MaxActiveGamesCap - GameManager.Instance.GetNumberOfTotalGames();

    /// <summary>The same, and then he is told.</summary>
    public static bool ShowIfFull()
    {
        if (!IsFull) return false;
        Tell(T("Out_of_Turns_Title"), T("Out_of_Turns_Description"), T("Out_of_Turns_Button"));
        return true;
    }

    public static void ShowForOpponent() =>
        Tell(T("Out_of_Turns_Opponent_Title"), T("Out_of_Turns_Opponent_Description"),
            T("Out_of_Turns_Opponent_Button"));

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        Count("view");
        return base.Show(inData, callback);
    }

    static void Tell(params object?[] texts) =>
        PopupManager.Instance.Show("OutOfTurns", texts, (_, _) => Count("close"));

    static void Count(string what) => CvTrackManager.Instance.LogCounter("dialog_box", 1, "max_games_reached", what);
}
