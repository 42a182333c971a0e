namespace Pictaro.Turns;

/// <summary>
/// The letter puzzle below a drawing. A player taps and drags the tiles, or a replay moves them; all goes the same way,
/// and every step of a player is told to the recorder before it happens.
/// </summary>
public sealed partial class TileRackHandler : Component
{
    const float DropMargin = 60;

    SceneObject letterPoolGrid = null!;
    CanvasGroup touch = null!;
    GridLetterCell? target;
    TileRackMode mode;
    bool tileRackActive;
    Action<bool>? finish;

    public TileRackModel TileRackModel { get; private set; } = new("");
    public IReadOnlyList<GridLetterCell> WordCells { get; private set; } = [];
    public IReadOnlyList<GridLetterCell> LetterCells { get; private set; } = [];

    public WordGrid wordGrid { get; private set; } = null!;

    /// <summary>The buttons below the tiles. The bomb is wired here, the others by the screen.</summary>
    public RackActions Actions { get; private set; } = null!;

    /// <summary>Moves the tiles by itself.</summary>
    public GuessPlaybackHandler Playback { get; private set; } = null!;

    /// <summary>Gets every step of the player, for whoever records it.</summary>
    public Action<GuessCommand>? GuessCommandCallback { get; private set; }

    /// <summary>The end of the puzzle, and whether the word was found.</summary>
    public Action<bool>? OnFinish { get; private set; }

    /// <summary>Two cells have exchanged what lay in them.</summary>
    public event Action? OnSwapTiles;

    IEnumerable<GridLetterCell> AllCells => WordCells.Concat(LetterCells);

    /// <summary>The answer row, the pool and the buttons, for the footer of a screen.</summary>
    public static TileRackHandler Build(INode parent)
    {
        var rack = parent.Group("TileRack").Add<TileRackHandler>();
        rack.touch = rack.Object.Add<CanvasGroup>();
        rack.wordGrid = WordGrid.Build(rack);
        rack.letterPoolGrid = rack.Group("LetterPool").At(Theme.Margin, 208, CanvasRoot.Width - 2 * Theme.Margin, 292);
        rack.Playback = GuessPlaybackHandler.Build(rack);
        rack.Actions = RackActions.Build(parent);
        rack.Actions.Bomb.OnPointerUpEvent.AddListener(rack.OnUseBombClicked);
        return rack;
    }

    /// <summary>Lays out a puzzle. In a replay nobody can touch the tiles.</summary>
    /// <param name="bombConsumed">Told that a bomb may be lit, or that there is none and no money for one.</param>
    public void Setup(TileRackModel model, TileRackMode mode, Action<GuessCommand>? guessCommand = null,
        Action<bool>? finish = null, Action<bool>? bombConsumed = null)
    {
        (TileRackModel, this.finish, OnBombConsumed) = (model, finish, bombConsumed);
        Reset(mode, guessCommand);
    }

    /// <summary>Lays out the same puzzle again, also after its end.</summary>
    public void Reset(TileRackMode mode, Action<GuessCommand>? guessCommand)
    {
        foreach (var cell in AllCells) cell.Object.DestroyNow();
        this.mode = mode;
        GuessCommandCallback = guessCommand;
        OnFinish = finish;
        tileRackActive = true;
        target = null;
        IsBombLoading = false;
        Actions.Show(mode);
        touch.BlocksPointer = mode == TileRackMode.Guessing;
        var phase = mode == TileRackMode.Guessing ? Tone.Cobalt : Tone.Jade;
        wordGrid.SetPhase(phase);
        using (Scene.Build())
        {
            var places = AnswerCell.Row(TileRackModel.Word.Length);
            WordCells = [.. TileRackModel.WordCells.Select(
                cell => GridLetterCell.BuildAnswer(wordGrid.contents, cell.Index, places[cell.Index], phase))];
            LetterCells = [.. TileRackModel.LetterPoolCells.Select(BuildPoolCell)];
        }
        Report(new() { Type = GuessCommandType.SetTiles, StringTiles = TileRackModel.StringLetterPool });
    }

    /// <summary>Exchanges what lies in two cells, by their numbers.</summary>
    public void SwapLetterTiles(uint source, uint destination, bool bombLock)
    {
        if (Find(source) is { } from && Find(destination) is { } to) Exchange(from, to, bombLock);
    }

    /// <summary>Takes the first such letter of the pool.</summary>
    public void MoveLetter(char letter, int destination, bool bombLock)
    {
        if (LetterCells.FirstOrDefault(cell => cell.LetterTile?.TileLetter == letter) is { } from
            && Find((uint)destination) is { } to)
            Exchange(from, to, bombLock);
    }

    /// <summary>
    /// Shuffles the pool; the same seed does the same with the same tiles. Without one a fresh one is taken.
    /// </summary>
    public void OnShuffle(int seed)
    {
        if (!tileRackActive || wordGrid.State == TileRackState.Win) return;
        if (seed == 0) seed = RandomSeed;
        Arrange(Motion.Shuffle, () =>
        {
            var (left, random) = (LetterCells.ToList(), new SeededRandom(seed));
            while (left.Count > 1)
            {
                var (a, b) = (left[random.Next(left.Count)], left[random.Next(left.Count)]);
                Swap(a, b);
                left.Remove(a);
                left.Remove(b);
            }
            // The tiles close up to the beginning.
            var free = 0;
            foreach (var cell in LetterCells)
                if (cell.LetterTile != null)
                    Swap(LetterCells[free++], cell);
        });
        Report(new() { Type = GuessCommandType.Shuffle, Seed = (uint)seed });
    }

    /// <summary>
    /// Brings the tiles of the answer back into the pool, but for those that a bomb has placed. When the state is to be
    /// reset, this also undoes the end of a puzzle.
    /// </summary>
    public void OnRecall(bool resetState)
    {
        if (!resetState && (!tileRackActive || wordGrid.State == TileRackState.Win)) return;
        wordGrid.UpdateState(TileRackState.Normal);
        Arrange(Motion.Tile, () =>
        {
            foreach (var cell in WordCells)
                if (cell.LetterTile is { BombLocked: false } && FirstEmpty(LetterCells) is { } free)
                    Swap(cell, free);
        });
        Report(new() { Type = GuessCommandType.Recall });
    }

    /// <summary>What has moved lies in its place: nobody has seen where it came from.</summary>
    public void Settle()
    {
        foreach (var cell in AllCells) cell.LetterTile?.Settle();
        wordGrid.Settle();
    }

    /// <summary>Ends the puzzle unsolved.</summary>
    public void OnGiveUp()
    {
        OnFinish?.Invoke(false);
        DeactivateTileRack();
    }

    /// <summary>Nothing moves any more, nobody is told, and the buttons are gone.</summary>
    public void DeactivateTileRack()
    {
        tileRackActive = false;
        (GuessCommandCallback, OnFinish) = (null, null);
        touch.BlocksPointer = false;
        Actions.Object.Active = false;
    }

    /// <summary>Another one each time: the same shuffle, done twice, puts every tile back.</summary>
    public static int RandomSeed => Random.Shared.Next(1, int.MaxValue);

    GridLetterCell BuildPoolCell(GridLetterCellModel model, int place)
    {
        var cell = GridLetterCell.BuildPool(letterPoolGrid, model.Index, PoolPlace(place));
        var tile = LetterTile.Build(
            cell, model.LetterTileModel! with { Locked = mode == TileRackMode.Playback }, place);
        tile.OnTap += OnTileTapped;
        tile.OnDrag += dragged => Aim(CellUnder(dragged));
        tile.EndDrag += OnTileDropped;
        return cell;
    }

    void OnTileTapped(LetterTile tile)
    {
        if (CanPlay && TapTarget(tile) is { } free) Exchange(tile.Cell, free, false);
    }

    GridLetterCell? TapTarget(LetterTile tile) => FirstEmpty(tile.Cell.IsInWord ? LetterCells : WordCells);

    void OnTileDropped(LetterTile tile)
    {
        Aim(null);
        var to = CellUnder(tile);
        // In quick spelling the hand is on its way to the next tile before it lets go.
        if (to == tile.Cell && tile.HasOnlySlipped) to = TapTarget(tile);
        // Thrown out of the answer.
        if (to == null && tile.Cell.IsInWord) to = FirstEmpty(LetterCells);
        if (CanPlay && to != null && to != tile.Cell && to.LetterTile is not { BombLocked: true })
            Exchange(tile.Cell, to, false);
        else
        {
            Arrange(Motion.Tile, () => tile.Put(tile.Cell), tile);
            if (tileRackActive && tile.Cell.IsInWord) OnProgress();
        }
    }

    /// <summary>A solved word is left in peace until the rack is laid out again or the answer is recalled.</summary>
    bool CanPlay => tileRackActive && mode == TileRackMode.Guessing && wordGrid.State != TileRackState.Win;

    void Exchange(GridLetterCell from, GridLetterCell to, bool bombLock)
    {
        if (!tileRackActive || from.LetterTile is { BombLocked: true } || to.LetterTile is { BombLocked: true }) return;
        Report(new()
        {
            Type = (to.LetterTile == null, bombLock) switch
            {
                (true, true) => GuessCommandType.MoveTileLocked,
                (true, false) => GuessCommandType.MoveTiles,
                (false, true) => GuessCommandType.SwapTilesLocked,
                (false, false) => GuessCommandType.SwapTiles,
            },
            SourceIndex = (uint)from.Index,
            DestinationIndex = (uint)to.Index,
        });
        Arrange(Motion.Tile, () =>
        {
            Swap(from, to);
            if (bombLock) to.LetterTile?.UseBombHint();
        });
        OnSwapTiles?.Invoke();
    }

    static void Swap(GridLetterCell a, GridLetterCell b)
    {
        if (a == b) return;
        var (first, second) = (a.LetterTile, b.LetterTile);
        a.LetterTile = b.LetterTile = null;
        first?.Put(b);
        second?.Put(a);
    }

    /// <summary>
    /// Shows the way of every tile that has changed its cell, and looks at the answer when that has changed.
    /// </summary>
    void Arrange(Motion motion, Action change, LetterTile? returning = null)
    {
        const float stagger = 0.015f;
        var before = AllCells.Where(cell => cell.LetterTile != null)
            .Select(cell => (Tile: cell.LetterTile!, Cell: cell, Place: cell.LetterTile!.Box.WorldPosition, cell.Width))
            .ToArray();
        change();
        var (delay, answered) = (0f, false);
        foreach (var (tile, cell, place, width) in before)
        {
            if (tile.Cell == cell && tile != returning) continue;
            tile.FlyFrom(place, width, motion, delay);
            delay += stagger;
            answered |= tile != returning && (cell.IsInWord || tile.Cell.IsInWord);
        }
        if (answered) OnProgress(motion.Seconds + delay);
    }

    /// <summary>It counts at once, and is seen and heard when the last tile has landed.</summary>
    void OnProgress(float landing = 0)
    {
        var answer = string.Concat(WordCells.Select(cell => cell.LetterTile?.TileLetter));
        var state = answer == TileRackModel.Word
            ? TileRackState.Win
            : answer.Length == TileRackModel.Word.Length ? TileRackState.Lose : TileRackState.Normal;
        wordGrid.UpdateState(state, landing);
        if (state != TileRackState.Win) return;
        OnFinish?.Invoke(true);
        if (!FTUEManager.Instance.CheckFTUECompleted("streak_ftue"))
            CvTrackManager.Instance.LogCounter("tutorial", 1, "guess_ftue", "complete", "success");
    }

    /// <summary>The cell nearest to the middle of a tile in the air, if it is near enough.</summary>
    GridLetterCell? CellUnder(LetterTile tile)
    {
        var at = tile.Box.WorldPosition;
        return AllCells.Where(cell => cell.Box.GetWorldRect().Grow(DropMargin).Contains(at with { Y = -at.Y }))
            .MinBy(cell => Vector2.Distance(cell.Box.WorldPosition, at));
    }

    void Aim(GridLetterCell? at)
    {
        if (target == at) return;
        if (target != null) target.IsTarget = false;
        if (at != null) at.IsTarget = true;
        target = at;
    }

    GridLetterCell? Find(uint index) => AllCells.FirstOrDefault(cell => cell.Index == index);

    static GridLetterCell? FirstEmpty(IReadOnlyList<GridLetterCell> cells) =>
        cells.FirstOrDefault(cell => cell.LetterTile == null);

    void Report(GuessCommand command) => GuessCommandCallback?.Invoke(command);

    /// <summary>Two rows on the grid of the screen. More than twelve letters share its width.</summary>
    Rect PoolPlace(int place)
    {
        var columns = Math.Max(6, (TileRackModel.LetterPool.Count + 1) / 2);
        var gap = columns == 6 ? Theme.ColumnGap : 8;
        var width = (CanvasRoot.Width - 2 * Theme.Margin - (columns - 1) * gap) / columns;
        return new(place % columns * (width + gap), place / columns * 154, width, Corvane.Ui.LetterTile.Height);
    }
}
