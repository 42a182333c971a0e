/*
 * Presents the player and an opponent side by side while a game is got ready. Open works out both
 * names and the picture, packs them into one StartingGame and hands it to PopupManager; Show
 * unpacks that into the two seats which Build has made. Entry and exit both go through Approach,
 * where 0 is invisible with the seats pushed apart and 1 is fully shown with them in place.
 */
namespace Pictaro.Screens;

/// <summary>The two players, by the names and the picture under which the game knows them.</summary>
public sealed record StartingGame(string? OwnName, string OpponentName, Sprite? Picture, long OpponentId = 0);

/// <summary>Shows the two players while their game is fetched. Whoever opened it closes it.</summary>
public sealed class GameStartingPopup : Popup
{
    public const string Id = "starting_game";

    /// <summary>
    /// Way must carry a seat clear of the backdrop. The left one rests at 36 and is 480 wide, so
    /// shifted by -540 its right edge lies at -24; the right one goes from 564 to 1104.
    /// </summary>
    const float ExitSeconds = 1.5f, Way = 540;

    /// <summary>The part of the exit after which the turn is seen.</summary>
    const float Fading = 0.16f;

    Seat me = null!, opponent = null!;

    public static SceneObject Build(SceneObject parent)
    {
        var page = parent.Group("GameStartingPopup");
        var view = page.Add<GameStartingPopup>();
        view.canAndroidBackClose = false;
        var backdrop = page.Backdrop("Backdrop", Tone.Sun);
        backdrop.Text("Title", T("starting_game_text"), TextSize.Display).At(36, 300, 1008, 100);
        view.me = Seat.Build(backdrop, "Me", 36);
        view.opponent = Seat.Build(backdrop, "Opponent", 564);
        backdrop.Spinner().At(410, 1110).IsOnSun = true;
        backdrop.Mascot("Mascot", "wave", 460, 540, 1780);
        return page;
    }

    public static void Open(long opponentId, string opponentName, GameType gameType, string gameSource)
    {
        var friends = FriendManager.Instance;
        var ownName = friends.GetFacebookFriendCachedName(LambdaService.PlayerId);
        var name = friends.NameOf(opponentId, opponentName);
        var shown = new StartingGame(ownName, name, friends.GetProfilePic(opponentId), opponentId);
        PopupManager.Instance.Show(Id, [shown]);
        CvTrackManager.Instance.LogCounter("game_start", 1, "game_start", gameSource, $"{gameType}",
            ConvertInvariant.ToString(opponentId));
    }

    public override bool Takes(object?[] values) => values is [StartingGame];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // Other data still shows the popup, but the seats then keep what they last held.
        if (inData is not [StartingGame game]) return base.Show(inData, callback);
        me.Name = game.OwnName;
        me.Portrait.ShowPlayer(LambdaService.PlayerId);
        opponent.Name = game.OpponentName;
        opponent.Portrait.ShowPlayer(game.OpponentId);
        opponent.Portrait.Show(game.Picture);
        return base.Show(inData, callback);
    }

    protected override Tween PlayIn()
    {
        CG.BlocksPointer = true;
        // Sets the starting state before the tween's first step, so the seats aren't seen in their
        // resting places first.
        Approach(0);
        return Motion.Cover.Play(this, Approach);
    }

    protected override Tween PlayOut()
    {
        // Touches pass through from the start of the exit, as the popup is invisible for most of
        // it.
        CG.BlocksPointer = false;
        // Fading squeezes the visible movement into the first 0.16 of 1.5 seconds, or 0.24
        // seconds. At part 0.08 Approach gets 0.5, from 0.16 on it gets 0. Without Max the value
        // would turn negative and drive the seats further out while the tween runs on.
        return Tween.Float(0, 1, ExitSeconds, part => Approach(MathF.Max(0, 1 - part / Fading)), Object)
            .With(Ease.Linear);
    }

    /// <summary>The two come in from the sides.</summary>
    void Approach(float part)
    {
        CG.Alpha = part;
        me.Shift(-Way * (1 - part));
        opponent.Shift(Way * (1 - part));
    }

    sealed record Seat(SceneObject Object, float Left, Portrait Portrait, TextGraphic Label)
    {
        const float Top = 520;

        public string? Name
        {
            // Shortened first and escaped afterwards, so that escape characters don't count
            // towards the length and aren't cut in two.
            set => Label.Text = TextGraphic.Escape(Utils.formatPlayerName(value, TurnsMenuItem.NameLength));
        }

        public static Seat Build(INode parent, string name, float left)
        {
            var seat = parent.Group(name).At(left, Top, 480, 500);
            var portrait = seat.Portrait("Picture", 360, rim: true).At(60, 18);
            return new(seat, left, portrait, seat.Text("Name", "", TextSize.Title).At(0, 420, 480, 70));
        }

        /// <summary>
        /// Counts from Left and not from the present place, so repeated calls in a tween don't add
        /// up, and 0 is the resting place.
        /// </summary>
        public void Shift(float x) => Object.At(Left + x, Top);
    }
}
