/*
 * Offers a quick match, the friends list or a search by name, and reports the pick through the
 * PopupClosed callback given to Open. Choosing hides the popup with the option as its only value;
 * the close button hides it without one, which NewGameFlow takes as no choice. The one input, a
 * bool, decides whether the quick match is offered, and with it how many sounds accompany the
 * opening.
 */
namespace Pictaro.Screens;

/// <summary>The three ways to an opponent. Answers with the choice.</summary>
public sealed class StartGamePopup : Popup
{
    public const string Id = "start_game";

    public enum GameOption { NONE, QUICK_GAME, FRIENDS, USERNAME }

    SceneObject quickMatch = null!;
    Routine? sounds;

    public static SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("StartGamePopup", Tone.Cobalt, T("start_game_title"), "think", closable: true);
        popup.IsAwaited = true;
        var view = popup.Object.Add<StartGamePopup>();
        popup.Close!.OnPointerUpEvent.AddListener(() => view.Hide(true));
        view.quickMatch = Option("QuickGameButton", "icon-dice", "start_game_random", GameOption.QUICK_GAME);
        Option("FriendsButton", "icon-people", "start_game_friends", GameOption.FRIENDS);
        Option("SearchButton", "icon-search", "start_game_search", GameOption.USERNAME);
        AdSection.Build(popup.Object);
        return popup.Object;

        // One key gives two texts, "start_game_random" and "start_game_random_text" for instance,
        // so a new option needs both.
        SceneObject Option(string name, string icon, string key, GameOption option) =>
            popup.Option(name, Tone.Pale, icon, T(key), T(key + "_text"), () => view.Choose(option)).Object;
    }

    public static void Open(bool hasQuickMatches, PopupClosed closed) =>
        PopupManager.Instance.Show(Id, [hasQuickMatches], closed);

    public override bool Takes(object?[] values) => values is [bool];

    protected override void OnShowing(object?[]? inData)
    {
        if (inData is [bool isEnabled, ..]) quickMatch.Active = isEnabled;
        // Counts by what is active and not by inData, so the number also fits when no bool came
        // and the button kept its state.
        sounds = Run(PlaySounds(quickMatch.Active ? 3 : 2));
    }

    protected override void OnHiding()
    {
        // Closing early would otherwise leave the remaining sounds to play over whatever comes
        // next.
        Stop(sounds);
        base.OnHiding();
    }

    void Choose(GameOption option)
    {
        if (option == GameOption.QUICK_GAME && !FTUEManager.Instance.CheckFTUECompleted("intro_ftue"))
            CvTrackManager.Instance.LogCounter("tutorial", 1, "step_7", "quick_match", "click");
        Hide(false, [option]);
    }

    /// <summary>
    /// With three options the whooshes come at about 0.8, 1.1 and 1.4 seconds and the last sound at
    /// 1.8; with two options it comes at 1.5.
    /// </summary>
    static IEnumerator<object?> PlaySounds(int options)
    {
        yield return new WaitSeconds(0.8f);
        for (var i = 0; i < options; i++)
        {
            VFXManager.Instance.PlaySound("whoosh1");
            yield return new WaitSeconds(0.3f);
        }
        yield return new WaitSeconds(0.1f);
        VFXManager.Instance.PlaySound("quick_match");
    }
}
