/*
 * Plays the guessing turn on a rack of word cells and letter cells, by taps, drags and direct
 * calls. Deal sets up a word and passes what the rack reports to the commands list and to the
 * recorder, while results go to ends. Watch reads the recording back and plays it on a second
 * rack, whose cells can then be compared with the first. Commands number the cells in one row,
 * first those of the word and then the letters, so with CAT letter cell 0 is number 3. Bombs
 * choose their letter by chance, so their tests run many rounds.
 */
using Pictaro.Turns;

namespace Game.Tests.Turns;

public sealed class RackTests : IDisposable
{
    readonly HeadlessHost host = Stage.Open();
    readonly TileRackHandler rack;
    readonly GuessRecorder recorder = new();
    readonly List<GuessCommand> commands = [];
    readonly List<bool> ends = [];

    public RackTests()
    {
        rack = Lay(0);
        recorder.Init();
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_guess_is_dealt_spelt_and_solved_once()
    {
        Deal(new("CAT"));
        // Setting up already reports one command, which carries the letters. With none given, the
        // rack deals twelve that include those of the word.
        var dealt = Assert.Single(commands).StringTiles!;
        Assert.Equal(12, dealt.Length);
        Assert.All("CAT", letter => Assert.Contains(letter, dealt));

        foreach (var letter in "TAC") Tap(letter);
        Assert.Equal(("TAC", TileRackState.Lose), (Row(rack), rack.wordGrid.State));
        // There is no room for a fourth one.
        var told = commands.Count;
        Tap(rack.LetterCells.First(cell => cell.LetterTile != null));
        Assert.Equal(told, commands.Count);

        rack.OnRecall(false);
        Assert.Equal(("", TileRackState.Normal), (Row(rack), rack.wordGrid.State));
        foreach (var letter in "CAT") Tap(letter);
        Assert.Equal((TileRackState.Win, 1), (rack.wordGrid.State, ends.Count));
        // A solved word is closed, so a tap on its cell takes no letter back.
        Tap(rack.WordCells[0]);
        Assert.Equal("CAT", Row(rack));

        rack.DeactivateTileRack();
        // A rack that is switched off ignores a shuffle and an ordinary recall; only the forced
        // recall below empties the solved word.
        rack.OnShuffle(1);
        rack.OnRecall(false);
        Assert.Equal(("CAT", 1), (Row(rack), ends.Count));

        // The server did not accept it, so all begins anew.
        rack.OnRecall(true);
        Assert.Equal("", Row(rack));
        // Reset deals the same letters again and reports to the list alone, not to the recorder.
        // The results still go to ends, as Deal has set it up.
        rack.Reset(TileRackMode.Guessing, commands.Add);
        Assert.Equal(dealt, commands[^1].StringTiles);
        foreach (var letter in "CAT") Tap(letter);
        rack.OnGiveUp();
        // The results are the two solved words and then the surrender, which counts even after a
        // win.
        Assert.Equal("True True False", string.Join(' ', ends));
    }

    /// <summary>
    /// Taps, drags onto empty and taken cells, shuffles, bombs and a recall: the recording does the same on another
    /// rack.
    /// </summary>
    [Fact]
    public void A_recorded_guess_ends_with_the_same_cells()
    {
        Deal(new("LIGHTHOUSE", "THGILESUOHXY"));
        Tap('H');
        Drag(rack.LetterCells[3], rack.WordCells[4]);
        Drag(rack.LetterCells[5], rack.WordCells[4]);
        Assert.Equal('E', rack.WordCells[4].LetterTile?.TileLetter);
        rack.OnShuffle(12345);
        // Two of the twelve tiles lie in the word, and the shuffle moves the other ten together
        // into the first cells without gaps.
        Assert.Equal([0, 1, 2, 3, 4, 5, 6, 7, 8, 9],
            rack.LetterCells.Index().Where(cell => cell.Item.LetterTile != null).Select(cell => cell.Index));
        Drag(rack.WordCells[4], rack.LetterCells[11]);
        rack.UseBomb();
        rack.UseBomb();
        Drag(rack.WordCells[0], rack.WordCells[9]);
        rack.OnRecall(false);
        rack.OnShuffle(0);
        rack.UseBomb();
        for (var i = 0; i < 2; i++) Tap(rack.LetterCells.First(cell => cell.LetterTile != null));
        host.Advance(1);
        Assert.Contains(commands, c => c.Type == GuessCommandType.SwapTiles);
        // There were three bombs, and each reports one locked command, a move or a swap.
        Assert.Equal(
            3, commands.Count(c => c.Type is GuessCommandType.MoveTileLocked or GuessCommandType.SwapTilesLocked));
        // This goes only to the recorder, not to the rack, and lets the playback end unsolved
        // while the cells stay as they are.
        recorder.RecordCommand(new() { Type = GuessCommandType.GiveUp });

        var (solved, other) = Watch(seconds: 30);
        Assert.Equal((false, Cells(rack)), (solved, Cells(other)));
    }

    [Fact]
    public void Each_quick_click_on_shuffle_counts_and_none_puts_the_tiles_back()
    {
        Deal(new("LIGHTHOUSE", "THGILESUOHXY"));
        var dealt = Cells(rack);
        var button = rack.Actions.Shuffle;
        button.OnPointerUpEvent.AddListener(() => rack.OnShuffle(0));
        // The clicks follow each other without a pause. Both use seed 0, and the second must
        // neither get lost nor undo the first.
        for (var i = 0; i < 2; i++) host.Click(button.Object);
        Assert.Equal(2, commands.Count(command => command.Type == GuessCommandType.Shuffle));
        Assert.NotEqual(dealt, Cells(rack));
    }

    /// <summary>The opponent's program may have written anything, and the turn goes on only after his guess.</summary>
    [Fact]
    public void A_move_that_is_said_to_have_taken_days_is_watched_for_a_minute()
    {
        Deal(new("LIGHTHOUSE", "THGILESUOHXY"));
        // A million seconds are more than eleven days, yet the playback has to be over within the
        // 62 seconds given below.
        recorder.UpdateTime(1_000_000);
        Tap('H');
        Assert.Equal(Cells(rack), Cells(Watch(seconds: 62).Rack));
    }

    /// <summary>Plays back what was recorded.</summary>
    (bool Solved, TileRackHandler Rack) Watch(float seconds)
    {
        var guess = new GuessParser();
        guess.SetBuffer(recorder.GuessingBuffer);
        guess.ReadCommands();
        var other = Lay(800);
        // The word is fixed here and only the letters come from the recording, so whoever calls
        // Watch must have dealt LIGHTHOUSE.
        other.Setup(new("LIGHTHOUSE", guess.StringTiles), TileRackMode.Playback);
        bool? ended = null;
        other.Playback.StartPlayback(guess, solved => ended = solved);
        Assert.True(host.WaitUntil(() => ended != null, seconds));
        return (ended == true, other);
    }

    /// <summary>
    /// A shuffle is stored by its seed, so the numbers must stay those of the platform's classic generator.
    /// </summary>
    [Theory]
    [InlineData(12345)]
    [InlineData(1790000000)]
    [InlineData(-7)]
    [InlineData(int.MinValue)]
    public void Seeds_always_give_the_same_numbers(int seed)
    {
        // Negative seeds are tried because a generator may use their absolute value, and
        // int.MinValue has none that fits into an int.
        var (ours, classic) = (new SeededRandom(seed), new Random(seed));
        for (var i = 0; i < 500; i++) Assert.Equal(classic.Next(0, 12), ours.Next(12));
    }

    [Fact]
    public void A_bomb_puts_one_letter_right_for_good()
    {
        var moves = new SortedSet<string>();
        // Many rounds make it all but certain that each of the three possible bombs turns up; the
        // set keeps each only once.
        for (var i = 0; i < 60; i++)
        {
            Deal(new("CAT", "ACTXXXXXXXXX"));
            Tap('A');
            rack.UseBomb();
            moves.Add($"{commands[^1].Type} {commands[^1].SourceIndex} {commands[^1].DestinationIndex}");
        }
        // After the tap the A lies in word cell 0, C is number 4 and T number 5. So A moves from 0
        // to 1, T moves from 5 to 2, and C has to swap with the A that is in its place.
        Assert.Equal(["MoveTileLocked 0 1", "MoveTileLocked 5 2", "SwapTilesLocked 4 0"], moves);

        rack.UseBomb();
        rack.UseBomb();
        Assert.Equal(("CAT", 1), (Row(rack), ends.Count));
        var told = commands.Count;
        rack.UseBomb();
        Assert.Equal(told, commands.Count);
        // Even a forced recall leaves letters that bombs have placed, and they cannot be dragged
        // away either.
        rack.OnRecall(true);
        Drag(rack.WordCells[0], rack.LetterCells[0]);
        Assert.Equal("CAT", Row(rack));
    }

    [Fact]
    public void No_bomb_is_wasted_on_a_letter_that_lies_right_already()
    {
        for (var i = 0; i < 60; i++)
        {
            Deal(new("CAT", "AACTXXXXXXXX"));
            rack.MoveLetter('A', 0, false);
            rack.MoveLetter('A', 1, false);
            rack.UseBomb();
            // One A lies right in cell 1 and the other wrong in cell 0. The bomb must bring C or
            // T, which makes two right letters; spent on the A it would leave only one.
            Assert.Equal(2, rack.WordCells.Count(cell => cell.LetterTile?.TileLetter == "CAT"[cell.Index]));
        }
    }

    [Fact]
    public void What_bombs_have_done_elsewhere_stays_also_where_the_player_has_put_the_letter_here()
    {
        Deal(new("CAT", "CATXXXXXXXXX"));
        Tap('C');
        // C was put there by the player and could be recalled. This call locks it where it lies
        // and fetches the T.
        rack.PlaceForGood([0, 2]);
        rack.OnRecall(false);
        Assert.Equal("CT", Row(rack));
    }

    /// <summary>The hand slides so far, and so far back, before it lets go.</summary>
    [Theory]
    [InlineData(18, 0, "C")]
    [InlineData(60, 0, "C")]
    [InlineData(300, 290, "")]
    public void A_slip_of_the_hand_is_a_click_but_a_tile_that_is_put_back_stays(float there, float back, string row)
    {
        Deal(new("CAT", "CATXXXXXXXXX"));
        host.Step();
        var (x, y) = HeadlessHost.Centre(rack.LetterCells[0].Object);
        // What counts is how far the hand went, not where it ended: 300 out and 290 back ends only
        // 10 pixels away and is still a drag, while a slip of 60 is a click.
        host.Drag(0.1, new Vector2(x, y), new Vector2(x + there, y), new Vector2(x + there - back, y));
        Assert.Equal(row, Row(rack));
    }

    [Fact]
    public void A_computer_player_spells_the_word_in_its_time_or_fails()
    {
        for (var i = 0; i < 20; i++)
        {
            rack.Setup(new("APPLE"), TileRackMode.Playback);
            bool? solved = null;
            // The two flags go through all four combinations, and in each the word has to be
            // solved, but not before 2.8 of the 3 seconds.
            rack.Playback.StartPlaybackSimulation(end => solved = end, new(3, i % 2 == 0, i % 3 == 0));
            host.Advance(2.8);
            Assert.Null(solved);
            Assert.True(host.WaitUntil(() => solved != null, 4));
            Assert.Equal((true, "APPLE"), (solved, Row(rack)));
        }
        bool? failed = null;
        // Without a guess the playback fails by itself, between 0.9 and 1.2 seconds after the
        // start.
        rack.Playback.StartPlaybackSimulation(end => failed = end, null);
        host.Advance(0.9);
        Assert.Null(failed);
        host.Advance(0.3);
        Assert.False(failed);
    }

    /// <summary>Words and letters come from other players' tracks.</summary>
    [Fact]
    public void Any_word_and_any_letters_can_be_laid_out()
    {
        foreach (var (word, letters) in new[]
        {
            ("", ""),
            (new string('W', 128), new string('\0', 127)),
            ("ÄÖ \n\u202E漢", ""),
        })
        {
            rack.Setup(new(word, letters), TileRackMode.Playback);
            // The longest case has 128 + 127 = 255 characters, numbered 0 to 254, so 255 lies just
            // past them. The next call names the first letter cell, which follows the word.
            rack.SwapLetterTiles(0, 255, true);
            rack.SwapLetterTiles(1, (uint)word.Length, false);
            // The mask has all 32 bits set, whatever the length of the word. It is enough that
            // nothing throws and a picture comes out.
            rack.ApplyBombMask(uint.MaxValue);
            rack.OnShuffle(3);
            host.Step();
            Assert.NotEmpty(host.Picture());
        }
    }

    TileRackHandler Lay(float y)
    {
        using (Scene.Build()) return TileRackHandler.Build(CanvasRoot.Root.Group("Footer").At(0, y, 1080, 708));
    }

    void Deal(TileRackModel model)
    {
        // The lists are emptied before Setup, because Setup already reports the dealt letters. The
        // recorder is not emptied and goes on from one deal to the next.
        commands.Clear();
        ends.Clear();
        rack.Setup(model, TileRackMode.Guessing, command =>
        {
            commands.Add(command);
            recorder.RecordCommand(command);
        }, ends.Add);
    }

    /// <summary>
    /// Of equal letters the first is taken, and a letter that is not among the letter cells makes
    /// the test fail here.
    /// </summary>
    void Tap(char letter) => Tap(rack.LetterCells.First(cell => cell.LetterTile?.TileLetter == letter));

    void Tap(GridLetterCell cell)
    {
        host.Advance(0.5);
        host.Click(cell.Object);
    }

    void Drag(GridLetterCell from, GridLetterCell to)
    {
        host.Advance(0.5);
        var ((x, y), (toX, toY)) = (HeadlessHost.Centre(from.Object), HeadlessHost.Centre(to.Object));
        // The tile is let go 30 pixels left of and above the centre, so hitting the cell has to be
        // enough.
        host.Drag(0.2, new Vector2(x, y), new Vector2(toX - 30, toY - 30));
    }

    /// <summary>
    /// Empty cells leave no trace, so "CT" may also mean a gap between the letters; Cells shows the
    /// places.
    /// </summary>
    static string Row(TileRackHandler rack) =>
        string.Concat(rack.WordCells.Select(cell => cell.LetterTile?.TileLetter));

    /// <summary>
    /// An empty cell is written as a dash, and a letter locked by a bomb has an exclamation mark
    /// after it, so two racks are equal only if their locks are too.
    /// </summary>
    static string Cells(TileRackHandler rack) =>
        string.Concat(rack.WordCells.Concat(rack.LetterCells).Select(
            cell => $"{cell.LetterTile?.TileLetter ?? '-'}{(cell.LetterTile is { BombLocked: true } ? "!" : "")}"));
}
