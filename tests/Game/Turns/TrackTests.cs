/*
 * Pins down the byte format of drawing and guess tracks by recording commands, comparing the
 * buffer as hexadecimal text and reading it back with the parser. Time reaches a recorder through
 * UpdateTime, in seconds, and belongs to the commands recorded after it, so the order of the two
 * calls matters. In the track it is counted in units of 16 ms. Stroke and Read are also used by
 * ReplayTests, whose timings rest on the pauses that Stroke puts in.
 */
using Pictaro.Turns;

namespace Game.Tests.Turns;

public sealed class TrackTests
{
    [Fact]
    public void A_drawing_is_written_byte_for_byte()
    {
        var recorder = new DrawingRecorder();
        recorder.RecordCurrentDrawingData("GEN", "abc", 1, 2);
        recorder.RecordCommand(new() { Type = DrawingCommandType.SetDrawingSize, DrawingSize = new(600, 600) });
        recorder.RecordCommand(new() { Type = DrawingCommandType.SetPenSize, PenSize = 16 });
        recorder.RecordCommand(new() { Type = DrawingCommandType.SetPenColor, ColorValue = 0x000000FF });
        recorder.UpdateTime(1.6f);
        Stroke(recorder, (100, 50), (103, 48));
        // Pen size and colour were recorded before the pause but carry it, as they are written
        // only when the stroke begins. The pause of 1.6 s would be 100 units and is cut to 62, or
        // 3E. A header ending in 3 has no time byte after it, one ending in 0 has one. Difficulty
        // 1 and reward 2 stand there as their complements FE and FD.
        Assert.Equal("03FC47454EFEFD61626300" + "1302580258" + "203E00000010" + "33000000FF" + "736432" + "43" + "60023E" + "5001", Hex(recorder.DrawingBuffer));

        var drawing = Read(recorder.DrawingBuffer);
        Assert.Equal([1u, 1, 62, 1, 1, 1, 2, 1], drawing.DrawingCommands.Select(c => c.DTime));
        // The units add up to 70, and 70 * 16 = 1120.
        Assert.Equal(1120, drawing.DrawingTimeInMs);
        Assert.Equal(("abc", "GEN", 1, 2, new Vector2(600, 600)),
            (drawing.DrawingWord, drawing.DrawingWordCategory, drawing.DrawingWordDifficulty, drawing.CoinReward,
                drawing.RemoteDrawingSize));
        Assert.Equal(new(103, 48), drawing.DrawingCommands[^2].PenPosition);
    }

    /// <summary>
    /// Each distance in the shortest form that holds it; the lowest number of each form is never written.
    /// </summary>
    [Theory]
    [InlineData(7, 7, "6377")]
    [InlineData(-6, -1, "63AF")]
    [InlineData(-7, 0, "73F900")]
    [InlineData(127, -126, "737F82")]
    [InlineData(-127, 0, "83FF810000")]
    [InlineData(1000, -1000, "8303E8FC18")]
    public void Moves_are_short_and_come_back(int dx, int dy, string bytes)
    {
        var recorder = new DrawingRecorder();
        recorder.RecordCommand(new() { Type = DrawingCommandType.MovePen, X = dx, Y = dy });
        // The rows show where the forms end: half a byte for each distance holds -6 to 7, a whole
        // byte -126 to 127, and beyond that each takes two bytes. Both distances share one form,
        // so -7 makes the 0 beside it longer too.
        Assert.Equal(bytes, Hex(recorder.DrawingBuffer));
        Assert.Equal((dx, dy), Read(recorder.DrawingBuffer).DrawingCommands.Select(c => (c.X, c.Y)).Single());
    }

    [Fact]
    public void Undo_leaves_no_trace_in_the_track()
    {
        var recorder = new DrawingRecorder();
        Stroke(recorder, (10, 10), (50, 50));
        // The bytes are kept as text, because the recorder goes on writing to the same buffer.
        var (before, state) = (Hex(recorder.DrawingBuffer), recorder.GetCurrentState());
        recorder.UpdateTime(3);
        Stroke(recorder, (500, 500), (10, 700));
        recorder.RestoreRecorderState(state);
        Assert.Equal(before, Hex(recorder.DrawingBuffer));

        // The next stroke says size and colour again, and its time goes on from where the undone one began.
        Stroke(recorder, (10, 10));
        Assert.Equal([DrawingCommandType.SetPenSize, DrawingCommandType.MovePen, DrawingCommandType.PenDown, DrawingCommandType.PenUp],
            Read(recorder.DrawingBuffer).DrawingCommands.TakeLast(4).Select(c => c.Type));
        // Even cut to 62 units, the undone pause of three seconds would not fit below this bound.
        Assert.InRange(Read(recorder.DrawingBuffer).DrawingETA, 0u, 20u);
    }

    [Fact]
    public void Clearing_gives_a_full_track_room_again()
    {
        var recorder = new DrawingRecorder();
        recorder.RecordCurrentDrawingData("GEN", "CAT", 1, 1);
        recorder.RecordCommand(new() { Type = DrawingCommandType.SetDrawingSize, DrawingSize = new(1080, 960) });
        for (var i = 0; !recorder.IsFull; i++) Stroke(recorder, (i % 2 * 900, 100), (100, 900));
        var length = recorder.DrawingBuffer.Length;
        // The track is full once it is longer than 921600 bytes. The stroke that crosses the limit
        // is still finished, hence the room above it.
        Assert.InRange(length, 921601, 921700);
        recorder.RecordCommand(new() { Type = DrawingCommandType.PenDown });
        Assert.Equal(length, recorder.DrawingBuffer.Length);

        // Unlike the PenDown before, this is taken by a full track. It empties the drawing but
        // leaves the word.
        recorder.RecordCommand(new() { Type = DrawingCommandType.Trash });
        Assert.True(Read(recorder.DrawingBuffer).IsDrawingEmpty);
        Stroke(recorder, (1, 1));
        var drawing = Read(recorder.DrawingBuffer);
        Assert.Equal(("CAT", false, true), (drawing.DrawingWord, drawing.IsDrawingEmpty, drawing.IsValid));
    }

    [Fact]
    public void A_guess_keeps_long_pauses_until_the_drawing_is_finished()
    {
        var recorder = new GuessRecorder();
        void Record(float seconds, GuessCommand command)
        {
            recorder.UpdateTime(seconds);
            recorder.RecordCommand(command);
        }
        recorder.RecordCommand(new() { Type = GuessCommandType.Recall });
        recorder.Init();
        Record(0, new() { Type = GuessCommandType.SetTiles, StringTiles = "CAT" });
        Record(4.8f, new() { Type = GuessCommandType.MoveTiles, SourceIndex = 4, DestinationIndex = 0 });
        Record(0, new() { Type = GuessCommandType.Shuffle, Seed = 12345 });
        Record(0.016f, new() { Type = GuessCommandType.DrawingFinished });
        Record(0, new() { Type = GuessCommandType.DrawingFinished });
        Record(4.8f, new() { Type = GuessCommandType.GiveUp });
        // Neither the Recall from before Init nor the second DrawingFinished is in the track. The
        // first 4.8 s are 300 units, written in two bytes as 012C; the same pause after the finish
        // is cut to 62, or 3E.
        Assert.Equal("0343415400" + "11012C0400" + "4300003039" + "8001" + "603E", Hex(recorder.GuessingBuffer));

        var guess = new GuessParser();
        guess.SetBuffer(recorder.GuessingBuffer);
        guess.ReadCommands();
        Assert.Equal([0u, 300, 0, 1, 62], guess.GuessCommands.Select(c => c.DTime));
        Assert.Equal(("CAT", true), (guess.StringTiles, guess.DidGiveUp));
    }

    [Fact]
    public void A_buffer_writes_the_highest_byte_first_and_grows()
    {
        var bytes = new ByteArray(0);
        bytes.WriteShort(0x1234);
        bytes.WriteInt(-2);
        bytes.WriteString("abc");
        bytes.WriteStringWithLength("");
        bytes.WriteStringWithLength("abc");
        // A plain string ends with a zero byte. One with its length begins with the complement of
        // that length: FF for 0, FC for 3.
        Assert.Equal("1234FFFFFFFE" + "61626300" + "FF" + "FC616263", Hex(bytes));
        Assert.Equal(16384, bytes.Size);
        bytes.Position = 0;
        Assert.Equal((4660, -2, "abc", "", "abc"),
            (bytes.ReadShort(), bytes.ReadInt(), bytes.ReadString(), bytes.ReadStringWithLength(),
                bytes.ReadStringWithLength()));

        // Writing in the middle cuts; a text that is too long keeps whole characters.
        bytes.Position = 2;
        bytes.WriteByte(7);
        Assert.Equal("123407", Hex(bytes));
        bytes.Clear();
        bytes.WriteString(new('é', 100));
        bytes.Position = 0;
        // Each é takes two bytes, so 63 of them are 126; one more would make 128.
        Assert.Equal(new('é', 63), bytes.ReadString());

        var part = new ByteArray(4);
        bytes.SetData([0, 1, 2, 3, 4, 5]);
        // The end is exclusive: from 2 up to 5 are three bytes. An empty range gives false and
        // leaves the target empty.
        Assert.True(part.CopyContents(bytes, 2, 5));
        Assert.Equal("020304", Hex(part));
        Assert.False(part.CopyContents(bytes, 0, 0));
        Assert.Equal(0, part.Length);
        part.Position = part.Size;
        Assert.Throws<IndexOutOfRangeException>(() => part.ReadByte());
    }

    /// <summary>
    /// The way needs at least one place, where the pen goes down. Each further place comes 0.032 s
    /// or two units later, and the pen goes up after one more unit.
    /// </summary>
    internal static void Stroke(DrawingRecorder recorder, params ReadOnlySpan<(int X, int Y)> way)
    {
        recorder.RecordCommand(new() { Type = DrawingCommandType.PenDown, X = way[0].X, Y = way[0].Y });
        foreach (var (x, y) in way[1..])
        {
            recorder.UpdateTime(0.032f);
            recorder.RecordCommand(new() { Type = DrawingCommandType.MovePen, X = x, Y = y });
        }
        recorder.UpdateTime(0.016f);
        recorder.RecordCommand(new() { Type = DrawingCommandType.PenUp });
    }

    internal static DrawingParser Read(ByteArray track)
    {
        var drawing = new DrawingParser();
        drawing.SetBuffer(track);
        drawing.ReadCommands();
        return drawing;
    }

    static string Hex(ByteArray track) => Convert.ToHexString(track.Contents);
}
