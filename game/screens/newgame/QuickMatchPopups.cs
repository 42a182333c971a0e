namespace Pictaro.Screens;

/// <summary>Covers the game while an opponent is looked for. Whoever opened it closes it.</summary>
public sealed class FindingPlayerPopup : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Waiting("FindingPlayerPopup", T("finding_player_text"));
        popup.Object.Add<FindingPlayerPopup>().canAndroidBackClose = false;
        return popup.Object;
    }
}

/// <summary>A quick match has found nobody.</summary>
public sealed class PlayerNotFoundPopup : Popup
{
    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("PlayerNotFoundPopup", Tone.Cobalt, T("quickmatch_player_not_found_title"), "oops");
        popup.Paragraph("Text", T("quickmatch_player_not_found_text"));
        var view = popup.Object.Add<PlayerNotFoundPopup>();
        popup.Button("Okay", T("Okay"), clicked: () => view.Hide(false));
        return popup.Object;
    }
}
