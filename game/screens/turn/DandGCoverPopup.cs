namespace Pictaro.Screens;

public enum CoverMode { Draw = 1, Guess, Playback }

/// <summary>What comes next.</summary>
/// <param name="Word">To draw.</param>
/// <param name="Reward">For a guess.</param>
/// <param name="Game">Whose players are shown.</param>
public sealed record Cover(CoverMode Mode, int Streak, string Word = "", int Reward = 0, GameBlob? Game = null);

/// <summary>Covers the screen for a moment and says what comes: drawing or guessing.</summary>
public sealed class DandGCoverPopup : Popup, ICover
{
    public const string Id = "d_and_g_cover";

    const float autoCloseTime = 2.2f;

    /// <summary>Seconds from its end until somebody has seen what it lay over.</summary>
    const float Reaction = 0.5f;
    const float TilesTop = 746, TileDelay = 0.045f, PictureWay = 140;

    static double leftAt = double.NegativeInfinity;

    SceneObject sheet = null!, drawSubText = null!;
    Backdrop backdrop = null!;
    Players players = null!;
    TextGraphic stateTextField = null!;
    Block guessXP = null!;
    Amount guessXPText = null!;
    CvImage mascot = null!;
    Routine? autoClose;

    /// <summary>
    /// A press may still be for the cover, to get on. It lights no bomb and sends no drawing, whose buttons lie below.
    /// </summary>
    public static bool IsOnlyJustGone =>
        Engine.RealTime - leftAt is >= 0 and var since && since < Motion.Cover.Seconds + Reaction;

    public static SceneObject Build(SceneObject parent)
    {
        var cover = parent.Group("DandGCoverPopup");
        cover.Add<HitArea>();
        var view = cover.Add<DandGCoverPopup>();
        var sheet = view.sheet = cover.Group("Sheet");
        view.backdrop = sheet.Backdrop("Backdrop", Tone.Tomato);
        view.players = sheet.Players("Players").Pin(Alignment.UpperCenter, 0, 316);
        view.players.Box.Scale = new(2.1f);
        view.stateTextField = sheet.Text("Line", "", TextSize.Letter, Theme.White).At(36, 596, 1008, 110);
        view.drawSubText = sheet.Group("Word");
        view.drawSubText.Box.Scale = new(0.96f);
        view.guessXP = sheet.Block("Reward", Tone.White, Theme.LargeEdge).At(402, TilesTop, 276, 138);
        view.guessXPText = view.guessXP.Amount("Stars", "star", "", TextSize.Display).Pin(Alignment.MiddleCenter);
        view.mascot = sheet.Mascot("Mascot", "cheer", 800, 540, 1790);
        return cover;
    }

    public static void Open(Cover cover, PopupClosed closed) => PopupManager.Instance.Show(Id, [cover], closed);

    public override bool Takes(object?[] values) => values is [Cover];

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        if (inData is not [Cover cover]) return base.Show(inData, callback);
        if (cover.Mode == CoverMode.Playback)
        {
            callback?.Invoke(false, null);
            return false;
        }
        var isDrawing = cover.Mode == CoverMode.Draw;
        backdrop.Tone = isDrawing ? Tone.Tomato : Tone.Cobalt;
        stateTextField.Text = T(isDrawing ? "Draw_Intro" : "Guess_Intro");
        mascot.Sprite = Assets.Sprite(isDrawing ? "mascot-cheer" : "mascot-think");
        if (cover.Game != null) players.ShowGame(cover.Game);
        players.Streak.Text = ConvertInvariant.ToString(cover.Streak);
        guessXP.Object.Active = !isDrawing;
        guessXPText.Text = T("Reward_Text", cover.Reward);
        LayTiles(cover.Word);

        var isNew = base.Show(inData, callback);
        Stop(autoClose);
        autoClose = Run(DelayRoutineManager.StartAfterDelay(autoCloseTime, () => Hide(false)));
        return isNew;
    }

    /// <summary>Slides up from below; then the pictures come in from the sides.</summary>
    protected override Tween PlayIn()
    {
        CG.BlocksPointer = true;
        VFXManager.Instance.PlaySound("whoosh1");
        ComeIn(players.Me.Box, -PictureWay);
        ComeIn(players.Opponent.Box, PictureWay);
        return Slide(-CanvasRoot.Height, 0);
    }

    /// <summary>Whoever is in a hurry begins his first stroke while it leaves, and must not lose it.</summary>
    protected override Tween PlayOut()
    {
        CG.BlocksPointer = false;
        leftAt = Engine.RealTime;
        return Slide(0, CanvasRoot.Height);
    }

    Tween Slide(float from, float to)
    {
        Step(from);
        return Motion.Cover.Play(this, Step, from, to);

        void Step(float y) => sheet.Box.Position = new(0, y);
    }

    void ComeIn(Box picture, float from)
    {
        var shifted = 0f;
        Step(from);
        Motion.Cover.Play(this, Step, from, 0).After(Motion.Cover.Seconds / 2);

        void Step(float x)
        {
            picture.Position += new Vector2(x - shifted, 0);
            shifted = x;
        }
    }

    /// <summary>The letters pop up one after the other.</summary>
    void LayTiles(string word)
    {
        foreach (var old in drawSubText.Children.ToArray()) old.Destroy();
        var cells = AnswerCell.Row(word.Length);
        for (var i = 0; i < word.Length; i++)
        {
            var tile = drawSubText.LetterTile("Tile", word[i].ToString(), i % 6).Shape(cells[i].Width, inRow: true);
            tile.At(cells[i].X, TilesTop);
            tile.Block.BlocksPointer = false;
            tile.Box.Scale = Vector2.Zero;
            Motion.Mascot.Play(tile, size => tile.Box.Scale = new(size)).After(Motion.Cover.Seconds + i * TileDelay);
        }
    }
}
