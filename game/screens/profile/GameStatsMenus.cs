/*
 * Lays out the figures in a profile: six tiles or fewer for the player's own page, or a line by
 * line comparison for somebody else's. ProfileMenu picks one of the two by IsSelf and adds it to
 * its list. Below the comparison stand the buttons to block and report. Blocking and reporting
 * only open a popup that asks first, while unblocking starts at once and shows the profile again
 * when it has worked.
 */
namespace Pictaro.Screens;

/// <summary>The player's own figures.</summary>
public static class SelfGameStatsMenu
{
    const float Height = 128, Gap = 14;

    public static void Build(INode parent, GameStatsData stats)
    {
        var menu = parent.Group("SelfGameStats").Sized(PlayerCard.Width, 2 * Height + Gap);
        Figure("Games", "icon-play", "Stats_Games", stats.GamesPlayedCount, row: 0, place: 0);
        Figure("Drawings", "icon-draw", "Stats_Drawings", stats.DrawingsCount, row: 0, place: 1);
        Figure("Guessed", "icon-guess", "Stats_Guessed", stats.DrawingsGuessed, row: 0, place: 2);
        Figure("LongestStreak", "flame", "Stats_Longest_Streak", stats.LongestStreak, row: 1, place: 0);
        Figure("HardDrawings", "difficulty-hard", "Stats_Hard_Drawings", stats.HardDrawings, row: 1, place: 1);

        void Figure(string name, string icon, string key, long value, int row, int place)
        {
            // Row 0 holds three tiles and row 1 two, hence 3 - row. A row of n tiles has only n -
            // 1 gaps, so one Gap is added before dividing and taken off each share. At a card
            // width of 1008, row 1 gets 1022 / 2 - 14 = 497.
            var width = (PlayerCard.Width + Gap) / (3 - row) - Gap;
            var field = menu.Panel(name, Theme.Field).At(place * (width + Gap), row * (Height + Gap), width, Height);
            field.Icon("Icon", icon, 56).At(28, 36);
            field.Text("Value", ConvertInvariant.ToString(value), TextSize.Head, align: Alignment.MiddleLeft)
                .Fill(104, 18, 12, 58);
            field.Label("Label", T(key), align: Alignment.MiddleLeft).Fill(104, 70, 12, 18);
        }
    }
}

/// <summary>The player's figures beside another's, and what can be done about somebody who is a nuisance.</summary>
public static class OpponentGameStatsCompareMenu
{
    const float Head = 164, Line = 126, Bar = 230;

    /// <summary>
    /// The order here is the order on the page, and the panel's height follows the length. Each key
    /// serves both as the name of the line's group and as the key of its label.
    /// </summary>
    static readonly (string Key, Func<GameStatsData, long> Of)[] figures =
    [
        ("Level", stats => stats.PlayerLevel),
        ("Stats_Games", stats => stats.GamesPlayedCount),
        ("Stats_Drawings", stats => stats.DrawingsCount),
        ("Stats_Guessed", stats => stats.DrawingsGuessed),
        ("Stats_Longest_Streak", stats => stats.LongestStreak),
        ("Stats_Hard_Drawings", stats => stats.HardDrawings),
    ];

    public static void Build(INode parent, ProfileData profile, BlobId? currentDrawing)
    {
        var panel = parent.Panel("Comparison", Theme.Field, Theme.CardRadius)
            .Sized(PlayerCard.Width, Head + figures.Length * Line + 24);
        panel.Portrait("Me", 120).At(24, 28).ShowPlayer(LambdaService.PlayerId);
        panel.Portrait("Opponent", 120).At(864, 28).ShowPlayer(profile.PlayerID);
        // Shortened before it is escaped, since a cut through the escaped text could split an
        // escape sequence.
        var name = Utils.formatPlayerName(BasicStatsMenu.NameOf(profile), TurnsMenuItem.NameLength);
        panel.Text("Title", T("Stats_You_And", TextGraphic.Escape(name)), TextSize.Head).At(160, 48, 688, 80);
        foreach (var (i, (key, of)) in figures.Index())
        {
            var line = panel.Group(key).At(0, Head + i * Line, PlayerCard.Width, Line);
            // Needs the opponent's figures to be there. ProfileMenu sees to that: for another
            // player it waits until OpponentGameStatsData is no longer null.
            Compare(line, T(key), of(profile.SelfGameStatsData), of(profile.OpponentGameStatsData!));
        }

        var buttons = parent.Group("Actions").Sized(PlayerCard.Width, 112);
        var id = profile.PlayerID;
        // Read once, so that caption and action agree. A later change shows only when the page is
        // built again.
        var isBlocked = FriendManager.Instance.BlockListBlob.Data.ContainsPlayerId(id);
        buttons.Button("Block", T(isBlocked ? "Unblock" : "Block"), Tone.White, ButtonSize.Medium, "icon-block",
            isBlocked ? () => UnblockFriend(id) : () => BlockFriend(id))
            .At(0, 0, 497);
        buttons.Button("Report", T("Report"), Tone.White, ButtonSize.Medium, "icon-give-up",
            () => ReportFriend(id, currentDrawing))
            .At(511, 0, 497);
    }

    /// <summary>The bars grow outwards from the middle, and the larger figure fills its own.</summary>
    static void Compare(SceneObject line, string label, long mine, long theirs)
    {
        // At least 1, so two zeros give empty bars and no division by zero. With 30 against 120
        // the bars are filled to 0.25 and 1.
        float most = Math.Max(1, Math.Max(mine, theirs));
        Number("Mine", mine, theirs).At(14, 33, 118, 60);
        // The negative x scale mirrors the bar, so that it fills towards the left.
        line.ProgressBar("MyBar", mine / most, Tone.Sun).At(142, 45, Bar).Box.Scale = new(-1, 1);
        line.Label("Label", label, color: Theme.Ink).At(380, 33, 248, 60);
        line.ProgressBar("TheirBar", theirs / most, Tone.Cobalt).At(636, 45, Bar);
        Number("Theirs", theirs, mine).At(876, 33, 118, 60);

        // Only the smaller figure is softened; equal figures both keep the full ink.
        TextGraphic Number(string name, long value, long other) =>
            line.Text(name, ConvertInvariant.ToString(value), TextSize.Head, value < other ? Theme.Soft : Theme.Ink);
    }

    /// <summary>
    /// Counts the click only. The block itself, and its own count, wait for the confirmation in
    /// BlockPlayerPopup.
    /// </summary>
    static void BlockFriend(long playerId)
    {
        BlockPlayerPopup.Open(playerId);
        PlayerPopup.Count(playerId, "block", "click");
    }

    static void UnblockFriend(long playerId)
    {
        PlayerPopup.Count(playerId, "unblock", "click");
        Unblock().LogIfAnyErrors(Log<FriendManager>.Instance, "unblock");

        async Task Unblock()
        {
            // The button still says Unblock after the work is done, so success shows the profile
            // anew; failure leaves the page as it is and tells the player.
            var isDone = await PopupManager.Instance.BehindSpinner(FriendManager.Instance.UnBlock(playerId));
            if (isDone) GameStateManager.ShowProfileAgain();
            else GenericInfoPopup.Open(T("Player_Action_Failed"));
        }
    }

    static void ReportFriend(long playerId, BlobId? currentDrawing)
    {
        ReportPlayerPopup.Open(playerId, currentDrawing);
        CvTrackManager.Instance.LogCounter(Stats.SocialActions, 1, "report", "click");
    }
}
