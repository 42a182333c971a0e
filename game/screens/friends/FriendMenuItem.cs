namespace Pictaro.Screens;

/// <summary>
/// A player in the list of friends. The picture leads to his profile, the button to a game or a nudge, and all the
/// rest to the game, where it also shows whose turn it is.
/// </summary>
public sealed class FriendMenuItem : Component
{
    const int Minute = 60, Day = 86400;
    const string Source = "active_turns";

    readonly GameManager games = GameManager.Instance;
    PushButton playButton = null!;
    long playerID;
    string playerName = "", shownLabel = "";

    public static void Add(INode menu, PlayerProfileDocument player)
    {
        var card = Add(menu, player.PlayerID, player.ShownName, player.PlayerLevel, player.LastUpdatedTimeStamp);
        if (FriendManager.Instance.GetLocalFacebookFriendCachedName(player.PlayerID) != null)
            card.Heading.Icon("Connected", "icon-connect", 36, Theme.Soft);
        // Of whoever was found by a search nobody else knows where his picture is.
        if (FinderManager.Instance.GetPlayerDetails(player.PlayerID) == null
            && FriendManager.Instance.GetFacebookFriendCachedImage(player.PlayerID) == null)
            FriendManager.Instance.DownloadPlayerPic(player.PlayerID, player.PlayerPictureUrl,
                isRecommendedPlayer: false);
    }

    public static void Add(INode menu, GameBlob botGame, string name)
    {
        var level = name == "" ? null : PlayerProfileManager.Instance.GetBotStats(botGame.OpponentId)?.PlayerLevel;
        Add(menu, botGame.OpponentId, name, level, botGame.Data.LastMoveTime);
    }

    /// <summary>
    /// Without a level nothing is known of the player but his id. Of whoever has a document, that tells when he was
    /// active last.
    /// </summary>
    public static PlayerCard Add(INode menu, long playerId, string name, long? level, long lastActive)
    {
        using var building = Scene.Build();
        var shown = Utils.formatPlayerName(name, TurnsMenuItem.NameLength);
        var card = menu.PlayerCard("Friend_" + shown, shown, "");
        if (level != null)
        {
            card.Heading.Tag("Level", T("Level_Number", level));
            ShowActivity();
            card.Object.EverySecond(ShowActivity);
        }
        card.Portrait.ShowPlayer(playerId);
        // As far as the card's edge: who just misses the picture does not want to begin a game.
        card.Portrait.Object.Group("Touch").Fill(-20, -16, -12, -28).Add<HitArea>();
        card.Portrait.Object.Add<CvButton>()
            .OnPointerUpEvent.AddListener(() => GameStateManager.GoToProfileOf(playerId));

        var item = card.Object.Add<FriendMenuItem>();
        item.playerID = playerId;
        item.playerName = name;
        item.playButton = card.Button;
        card.Button.OnPointerUpEvent.AddListener(item.OnClick);
        card.Object.Get<Block>()!.Pressed(item.Play);
        item.CheckForNudge();
        card.Object.EverySecond(item.CheckForNudge);
        return card;

        void ShowActivity()
        {
            var last = FinderManager.Instance.GetPlayerDetails(playerId)?.LastUpdatedTimeStamp
                ?? Math.Max(lastActive, GameManager.Instance.GetLastMoveWithPlayer(playerId));
            // It is unknown where the clock of all has been set back since.
            card.Line.Text = last <= 0 ? "" : TellActivity(PXTimeUtil.SystemTimeInSeconds - last);
        }
    }

    /// <summary>
    /// After a minute without the seconds, or the line would never come to rest; after a day in whole days.
    /// </summary>
    static string TellActivity(long away)
    {
        if (away <= 0) return T("FriendsMenuItem_ActiveNow");
        away -= away % (away > Day ? Day : away > Minute ? Minute : 1);
        return T("FriendsMenuItem_Active", PXTimeUtil.GetRelativeTimeString(away, "%-"));
    }

    void CheckForNudge()
    {
        var waiting = games.GetGameIdWithOpponent(playerID);
        var isNudged = waiting != null && !games.CanOpponentBeNudged(waiting);
        var (label, icon) = isNudged ? ("Nudged", "icon-check")
            : waiting != null ? ("Nudge_Push", "icon-nudge")
            : GameListManager.Instance.IsGameExists(playerID) ? ("PlayButton_Play", "")
            : ("StartGameButton_Start", "");
        if (label == shownLabel) return;
        shownLabel = label;
        playButton.Text = T(label);
        playButton.Icon = icon;
        playButton.Tone = waiting == null ? Tone.Cobalt : Tone.White;
        playButton.Interactable = !isNudged;
    }

    void OnClick()
    {
        if (games.GetGameIdWithOpponent(playerID) is { } waiting)
            games.NudgeOpponent(waiting, playerID, playerName, Source);
        else Play();
    }

    void Play() => games.CreateNewGame(playerID, playerName, Source);
}
