namespace Pictaro.Screens;

/// <summary>
/// Shows the two players while their game is fetched. Takes both names, and perhaps the opponent's picture, the kind of
/// game, where it was asked for and the opponent's id. Whoever opened it closes it.
/// </summary>
public sealed class GameStartingPopup : Popup
{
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

    /// <summary>Shows it with the names and the picture by which the game knows the two.</summary>
    public static void Open(long opponentId, string opponentName, GameType gameType, string gameSource)
    {
        var friends = FriendManager.Instance;
        var ownName = friends.GetFacebookFriendCachedName(LambdaService.PlayerId);
        var name = friends.NameOf(opponentId, opponentName);
        var picture = friends.GetProfilePic(opponentId);
        PopupManager.Instance.Show("starting_game", [ownName, name, picture, gameType, gameSource, opponentId]);
    }

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        me.Name = inData?.ElementAtOrDefault(0) as string;
        me.Portrait.ShowPlayer(LambdaService.PlayerId);
        opponent.Name = inData?.ElementAtOrDefault(1) as string;
        if (inData is [_, _, _, var gameType, var source, long opponentId, ..])
        {
            opponent.Portrait.ShowPlayer(opponentId);
            CvTrackManager.Instance.LogCounter("game_start", 1, "game_start", $"{source}", $"{gameType}",
                ConvertInvariant.ToString(opponentId));
        }
        opponent.Portrait.Show(inData?.ElementAtOrDefault(2) as Sprite);
        return base.Show(inData, callback);
    }

    protected override Tween PlayIn()
    {
        CG.BlocksPointer = true;
        Approach(0);
        return Motion.Cover.Play(this, Approach);
    }

    protected override Tween PlayOut()
    {
        CG.BlocksPointer = false;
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
            set => Label.Text = TextGraphic.Escape(Utils.formatPlayerName(value, TurnsMenuItem.NameLength));
        }

        public static Seat Build(INode parent, string name, float left)
        {
            var seat = parent.Group(name).At(left, Top, 480, 500);
            var portrait = seat.Portrait("Picture", 360, rim: true).At(60, 18);
            return new(seat, left, portrait, seat.Text("Name", "", TextSize.Title).At(0, 420, 480, 70));
        }

        public void Shift(float x) => Object.At(Left + x, Top);
    }
}
