namespace Pictaro.Turns;

/// <summary>A letter of the rack. It lies in a cell, and is tapped or dragged into another one.</summary>
public sealed class LetterTile : DragHandeler, ITileRackStateUpdate
{
    const float Arc = 60;

    Corvane.Ui.LetterTile view = null!;
    DrawOrder order = null!;
    CvImage hintUsedLayer = null!;
    Tween? moving;

    public char TileLetter { get; private set; }

    /// <summary>Where it lies, or belongs while it is in the air.</summary>
    public GridLetterCell Cell { get; private set; } = null!;

    /// <summary>Only a replay moves it.</summary>
    public bool Locked { get; private set; }

    /// <summary>A bomb has put it where it belongs, and there it stays.</summary>
    public bool BombLocked { get; private set; }

    public bool IsEmpty => TileLetter == 0;

    public event Action<LetterTile>? OnTap, OnDrag, EndDrag;

    protected override bool CanDrag => !Locked && !BombLocked;

    internal static LetterTile Build(GridLetterCell cell, LetterTileModel model, int poolPlace)
    {
        var view = cell.LetterTile("LetterTile", model.Letter.ToString(), poolPlace);
        var tile = view.Object.Add<LetterTile>();
        tile.view = view;
        tile.order = view.Object.Add<DrawOrder>();
        tile.hintUsedLayer = view.Block.Icon("HintUsedLayer", "icon-lock", 32);
        tile.Initialize(model);
        view.OnPointerUpEvent.AddListener(() => tile.OnTap?.Invoke(tile));
        tile.Put(cell);
        return tile;
    }

    public void Initialize(LetterTileModel model)
    {
        TileLetter = model.Letter;
        Locked = model.Locked;
        view.Letter = model.Letter.ToString();
        hintUsedLayer.Object.Active = false;
    }

    /// <summary>Lets it fill its cell.</summary>
    public void ResetAnchors() => view.Shape(Cell.Width, Cell.IsInWord).At(0, 0);

    /// <summary>Belongs to the cell from now on and takes the form for it.</summary>
    internal void Put(GridLetterCell cell)
    {
        Cell = cell;
        cell.LetterTile = this;
        if (!cell.IsInWord) SetNormalColor();
        CancelDrag();
        view.IsLifted = false;
        view.Block.BlocksPointer = !BombLocked;
        moving?.Kill();
        Object.SetParent(cell.Object);
        ResetAnchors();
        (Box.Rotation, Box.Scale, order.Order) = (0, Vector2.One, 0);
    }

    /// <summary>Shows the way from where the tile was seen last to its cell.</summary>
    internal void FlyFrom(Vector2 place, float width, Motion motion, float delay = 0)
    {
        var home = Box.Position;
        var way = place - Box.WorldPosition;
        var arc = MathF.Min(Arc, way.Length() / 4);
        var size = width / Box.Width;
        // What a replay moves while a popup is open stays behind it.
        order.Order = PopupManager.Instance.Top == null ? 1 : 0;
        // On its way it must not catch the click for a tile below it.
        view.Block.BlocksPointer = false;
        Step(0);
        moving = Tween.Float(0, 1, motion.Seconds, Step, Object).With(motion.Ease).After(delay).Then(Land);

        void Step(float t)
        {
            var height = MathF.Sin(t * MathF.PI);
            Box.Position = home + way * (1 - t) + new Vector2(0, arc * height);
            Box.Rotation = 7 * height;
            Box.Scale = new(float.Lerp(size, 1, t));
        }
    }

    /// <summary>Skips the rest of the way.</summary>
    internal void Settle() => moving?.Finish();

    /// <summary>Stays here for good: flat, since it cannot be pressed any more, and with a lock.</summary>
    public void UseBombHint()
    {
        BombLocked = true;
        view.Block.BlocksPointer = false;
        hintUsedLayer.Object.Active = true;
        hintUsedLayer.Sized(Box.Width / 5, Box.Width / 5).Pin(Alignment.UpperRight, -Box.Width / 20, Box.Width / 20);
        view.Block.Sink = 1;
    }

    public void Show(bool show) => Object.Active = show;

    /// <summary>Takes the letter off the tile.</summary>
    public void ResetTile()
    {
        TileLetter = default;
        view.Letter = "";
    }

    public void UpdateUI(TileRackState state)
    {
        if (state == TileRackState.Win) SetWinColor();
        else if (state == TileRackState.Lose) SetLoseColor();
        else SetNormalColor();
    }

    public void SetWinColor() => SetColor(Theme.Letters[2]);

    public void SetLoseColor() => SetColor(Theme.Letters[0]);

    /// <summary>The one that it was dealt with.</summary>
    public void SetNormalColor() => SetColor(view.OwnColor);

    protected override void Tapped()
    {
        VFXManager.Instance.PlaySound("tap1");
        OnTap?.Invoke(this);
    }

    protected override void DragBegan()
    {
        moving?.Kill();
        SetNormalColor();
        order.Order = 2;
        view.IsLifted = true;
        VFXManager.Instance.PlaySound("tap1");
    }

    protected override void DragMoved() => OnDrag?.Invoke(this);

    protected override void DragEnded()
    {
        VFXManager.Instance.PlaySound("tap1");
        EndDrag?.Invoke(this);
    }

    void SetColor(Color color) => view.Label.Color = view.Line.LineColor = hintUsedLayer.Color = color;

    /// <summary>The tile gives way a little under its own weight.</summary>
    void Land()
    {
        order.Order = 0;
        view.Block.BlocksPointer = !BombLocked;
        if (!BombLocked) moving = Motion.Release.Play(view, sink => view.Block.Sink = sink, 1, 0);
    }
}
