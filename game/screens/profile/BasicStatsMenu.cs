/*
 * Lays out the top panel of a profile for the player himself or for an opponent, with differing
 * colours and portrait. Build makes the parts, leaves both names empty and lets Refresh fill them.
 * Refresh can be called again when a name or the Facebook login has changed; title, level and
 * progress are set only in Build.
 */
namespace Pictaro.Screens;

/// <summary>The head of a profile: picture, names, rank and level.</summary>
public sealed class BasicStatsMenu : Component
{
    const float Height = 320, Left = 316;

    ProfileData profile = null!;
    TextGraphic playerName = null!, username = null!;
    PushButton editButton = null!;

    public Portrait Portrait { get; private set; } = null!;

    /// <summary>
    /// The opponent's figures win where there are any; otherwise the player's own are used. Name,
    /// level and copied text all come from here, so they belong to the same person.
    /// </summary>
    static GameStatsData StatsOf(ProfileData profile) => profile.OpponentGameStatsData ?? profile.SelfGameStatsData;

    /// <summary>As everybody sees it, not shortened yet.</summary>
    public static string NameOf(ProfileData profile) =>
        FriendManager.Instance.NameOf(profile.PlayerID, StatsOf(profile).PlayerName);

    public static BasicStatsMenu Build(INode parent, ProfileData profile, QuickAction edit, Toast toast)
    {
        var tone = profile.IsSelf ? Tone.Sun : Tone.Cobalt;
        var panel = parent.Panel("BasicStats", tone.Face, Theme.CardRadius).Sized(PlayerCard.Width, Height);
        var menu = panel.Object.Add<BasicStatsMenu>();
        menu.profile = profile;
        menu.Portrait = panel.Portrait("Picture", 244, rim: true).At(38, 38);
        if (profile.IsSelf) FrameIconAttachment.On(menu.Portrait);
        else menu.Portrait.ShowPlayer(profile.PlayerID);
        menu.playerName = panel.Text("Name", "", TextSize.Display, tone.Text, Alignment.MiddleLeft)
            .At(Left, 36, 530, 96);
        menu.editButton = panel.IconButton("Edit", "icon-draw", clicked: edit).At(860, 32);

        var line = panel.Row("Line", 14, Alignment.MiddleLeft).At(Left, 156, 664, 56);
        if (PlayerTitleManager.Instance.GetTitleLocValue(profile.PlayerID) is { Length: > 0 } title)
            line.Tag("Title", T(title), profile.IsSelf ? Tone.White : Tone.Ink);
        menu.username = line.Label("Username", "", color: tone.Text);
        // The icon is only 36 wide, so the touch area reaches 26 beyond it on each side: 36 + 2 *
        // 26 = 88.
        var copy = line.Icon("Copy", "icon-copy", 36, tone.Text).Object.Group("Touch").Fill(-26, -26, -26, -26);
        copy.Add<HitArea>();
        copy.Add<CvButton>().OnPointerUpEvent.AddListener(() => menu.onCopyToClipboardClicked(toast));

        var level = T("Level_Number", StatsOf(profile).PlayerLevel);
        panel.Text("Level", level, TextSize.Text, tone.Text, Alignment.MiddleLeft).At(Left, 238, 180, 52);
        var bar = panel.ProgressBar("LevelProgress", profile.LevelProgress).At(Left + 190, 246, 466);
        bar.Well = Theme.White;
        // Needs the profile, both name texts and the edit button, so it comes after all of them
        // are assigned.
        menu.Refresh();
        return menu;
    }

    /// <summary>Whoever is connected goes by the name that he has there.</summary>
    public void Refresh()
    {
        playerName.Text = TextGraphic.Escape(Utils.formatPlayerName(NameOf(profile), TurnsMenuItem.NameLength));
        // This is the stored name in full, while the line above may show a friend's name,
        // shortened.
        username.Text = TextGraphic.Escape(StatsOf(profile).PlayerName);
        // While Facebook is connected the name comes from there, so the player can't edit it here.
        editButton.Object.Active = profile.IsSelf && !AuthenticationUtil.IsFacebookLoggedIn;
    }

    void onCopyToClipboardClicked(Toast toast)
    {
        // Starts from the stored name and not from the label, whose text has been escaped for
        // display.
        Engine.Clipboard = Invitation.PlainName(StatsOf(profile).PlayerName);
        toast.Tell(T("text_CopyToClipboardToast_Text"));
    }
}
