/*
 * Checks how recorded tracks are shown again: at what pace, with which callbacks, and what stays
 * on the canvas when a replay is stopped, begun anew or fed broken bytes. Strokes are recorded
 * with TrackTests.Stroke, turned into a DrawingParser by TrackTests.Read or the local Read, and
 * handed to StartPlayback. From there the test moves time on through drawing.Host, so it can say
 * between which two moments a callback has to come. The playback speed is a static setting, which
 * the constructor changes and Dispose puts back.
 */
using Pictaro.Turns;

namespace Game.Tests.Turns;

public sealed class ReplayTests : IDisposable
{
    readonly Drawing drawing = new();
    /// <summary>
    /// Field initialisers run before the constructor body, so this holds the value from before the
    /// test and not MEDIUM.
    /// </summary>
    readonly PlaybackSpeeds speed = GameConstants.PlaybackFFSpeed;

    public ReplayTests() => GameConstants.PlaybackFFSpeed = PlaybackSpeeds.MEDIUM;

    public void Dispose()
    {
        GameConstants.PlaybackFFSpeed = speed;
        drawing.Dispose();
    }

    [Theory]
    [InlineData(0, 2)]
    [InlineData(12000, 2)]
    [InlineData(32000, 4)]
    [InlineData(100000, 6)]
    public void Long_drawings_are_shown_faster(double milliseconds, float speed) =>
        Assert.Equal(speed, DrawingPlaybackHandler.GetPlaybackSpeed(milliseconds));

    [Fact]
    public void A_replay_keeps_its_time_and_can_be_sped_up_stopped_and_begun_again()
    {
        // Twelve seconds, which take six, with a word half-way.
        for (var i = 0; i < 12; i++)
            TrackTests.Stroke(drawing.Recorder, [.. Enumerable.Range(0, 31).Select(x => (x * 30, 50 + i * 70))]);
        var said = new List<string>();
        var track = TrackTests.Read(drawing.Recorder.DrawingBuffer);
        var canvas = drawing.Replay(drawing.Recorder.DrawingBuffer, fast: false);
        void Start() => canvas.Playback.StartPlayback(track, () => said.Add("whole"), () => said.Add("half"));
        Start();
        // At double speed the half is reached after about 3 seconds and the end after about 6. The
        // steps add up to 2.8 (nothing yet), 3.4 (half), 5.8 (still only half) and 6.4 (whole).
        // The ten minimised seconds must not count, or both words would be said too early.
        drawing.Host.Advance(2.8);
        Assert.Empty(said);
        drawing.Host.SetMinimised(true);
        drawing.Host.Advance(10);
        drawing.Host.SetMinimised(false);
        Assert.Empty(said);
        drawing.Host.Advance(0.6);
        Assert.Equal(["half"], said);
        Assert.InRange(canvas.Playback.Progress, 0.5f, 0.6f);
        drawing.Host.Advance(2.4);
        Assert.Equal(["half"], said);
        drawing.Host.Advance(0.6);
        Assert.Equal(["half", "whole"], said);

        Start();
        drawing.Host.Advance(1);
        canvas.Playback.StopPlayback();
        var stopped = canvas.Playback.Progress;
        drawing.Host.Advance(10);
        Assert.Equal((stopped, 2), (canvas.Playback.Progress, said.Count));

        // 25 commands a frame.
        Start();
        canvas.Playback.EnableFastPlay = true;
        // The first run left two entries in said and the stopped one added none, so four are
        // reached when this run has said both. Adding 24 rounds the division up: 51 commands would
        // take 75 / 25 = 3 frames.
        var frames = 0;
        for (; said.Count < 4; frames++) drawing.Host.Step();
        Assert.Equal((track.DrawingCommands.Count + 24) / 25, frames);
    }

    [Fact]
    public void A_replay_that_is_begun_again_within_a_stroke_draws_no_line_to_its_start()
    {
        TrackTests.Stroke(drawing.Recorder, (100, 100), (100, 200), (100, 300));
        // With 60 places against 3 this stroke makes up nearly the whole track, so a progress
        // above one half lies within it, while the pen is down at x = 900.
        TrackTests.Stroke(drawing.Recorder, [.. Enumerable.Range(0, 60).Select(i => (900, 100 + i * 12))]);
        var whole = drawing.Replay(drawing.Recorder.DrawingBuffer).drawingSurface.Target!.ReadRgba();
        var canvas = drawing.Replay(drawing.Recorder.DrawingBuffer, fast: false);
        Assert.True(drawing.Host.WaitUntil(() => canvas.Playback.Progress > 0.5f));
        canvas.Playback.StopPlayback();
        canvas.Playback.StartPlayback(TrackTests.Read(drawing.Recorder.DrawingBuffer));
        Assert.True(drawing.Host.WaitUntil(() => !canvas.Playback.Enabled));

        // Between the two strokes the paper has stayed white.
        var again = canvas.drawingSurface.Target!.ReadRgba();
        // A line from the interrupted stroke at x = 900 to the new start at x = 100 would have to
        // cross x = 500. One colour byte of that column is compared in each row, at four bytes a
        // pixel and 1080 pixels a row.
        Assert.DoesNotContain(
            Enumerable.Range(0, 960), y => again[(y * 1080 + 500) * 4] != whole[(y * 1080 + 500) * 4]);
    }

    [Fact]
    public void An_empty_drawing_is_over_at_once()
    {
        var said = "";
        // The host is not moved on here, so both callbacks have to come from within StartPlayback,
        // the half before the whole.
        drawing.Canvas.Playback.StartPlayback(new DrawingParser(), () => said += "whole", () => said += "half ");
        Assert.Equal("half whole", said);
    }

    /// <summary>Whoever guesses reads the word in the track, and has to see it drawn within a bearable time.</summary>
    [Fact]
    public void Computer_players_draw_what_they_say()
    {
        const string folder = "files/Bots/BotDrawPlaybacks/Easy/";
        // Each line is a word, a colon and the number of its drawings, which are numbered from 1.
        // An empty line would fail below for want of a second part.
        var words = Assets.Text(folder + "bot_easy.txt")!.Split('\n').Select(line => line.Split(':')).ToArray();
        Assert.InRange(words.Length, 1500, 2000);
        // The plain word has a drawing; one that stands for another thing in its language has none.
        Assert.Equal(["CHAPEU", "LIMON", "LOEWE"],
            words.Select(w => w[0]).Intersect(["CHAPEU", "LIMON", "LOEWE", "FRESA", "NEIGE"]));
        foreach (var (word, number) in words.SelectMany(
            w => Enumerable.Range(1, int.Parse(w[1])).Select(n => (w[0], n))))
        {
            var track = Read(Assets.Bytes($"{folder}{word}/{number}.bytes")!);
            Assert.Equal((word, true, false), (track.DrawingWord, track.IsValid, track.IsDrawingEmpty));
            Assert.InRange(track.DrawingTimeInMs, 4000, 30000);
        }
    }

    /// <summary>
    /// Whatever a track says, reading and showing it ends soon, stays on the canvas and breaks nothing.
    /// </summary>
    [Fact]
    public void Damaged_and_hostile_tracks_do_no_harm()
    {
        TrackTests.Stroke(drawing.Recorder, (100, 100), (500, 500), (100, 900));
        var good = drawing.Recorder.DrawingBuffer.Contents.ToArray();
        var whole = TrackTests.Read(drawing.Recorder.DrawingBuffer).DrawingCommands;
        var errors = new List<string>();
        void Note(string text, string trace, LogKind kind)
        {
            if (kind is LogKind.Error or LogKind.Exception) errors.Add(text + trace);
        }
        Engine.MessageLogged += Note;

        // Cut anywhere, it tells what came before.
        for (var length = 1; length < good.Length; length++)
        {
            var cut = Read(good[..length]).DrawingCommands;
            Assert.Equal(whole.Take(cut.Count), cut);
            // Commands differ in length, so their number may lag behind the share of bytes that
            // was kept, but by no more than three.
            Assert.True(cut.Count >= whole.Count * length / good.Length - 3);
        }

        var random = new Random(7);
        // The four bytes are extreme in whichever way the header has them read: as two shorts they
        // are 32767 and -32767, as one int 2147450881.
        byte[] Far(byte header) =>
            [.. good, .. Enumerable.Repeat<byte[]>([header, 0x7F, 0xFF, 0x80, 0x01], 3000).SelectMany(b => b)];
        // The query is lazy and draws from random as the loop below goes along. It may be run
        // through once only, as a second pass would give other bytes. Even numbers are pure noise,
        // odd ones a good track twice over with five bit flips.
        var tracks = Enumerable.Range(0, 60).Select(i =>
        {
            var bytes = i % 2 == 0 ? new byte[random.Next(1, 3000)] : [.. good, .. good];
            if (i % 2 == 0) random.NextBytes(bytes);
            else
                for (var flips = 0; flips < 5; flips++) bytes[random.Next(bytes.Length)] ^= (byte)(1 << random.Next(8));
            return bytes;
        }).Append(Far(0x83)).Append(Far(0x23)).Append(Far(0x13)).Append(
            [.. good, .. Enumerable.Repeat((byte)0x43, 5000)]);
        // All tracks are played on this one canvas, so whatever a broken one leaves behind meets
        // the next.
        var canvas = drawing.Replay(new(1));
        // The first replay has its code compiled, for which no track is to blame.
        canvas.Playback.StartPlayback(Read(good));
        while (canvas.Playback.Enabled) drawing.Host.Step();
        foreach (var track in tracks)
        {
            canvas.Playback.StartPlayback(Read(track));
            canvas.Playback.EnableFastPlay = true;
            // Processor time is measured instead of the clock, so that waiting for other programs
            // does not count. Ten frames may use 100 + 10 * 30 = 400 ms.
            var began = Environment.CpuUsage.TotalTime;
            var frames = 0;
            for (; canvas.Playback.Enabled; frames++) drawing.Host.Step();
            var spent = (Environment.CpuUsage.TotalTime - began).TotalMilliseconds;
            Assert.True(spent < 100 + frames * 30,
                $"{spent} ms for {frames} frames: {Convert.ToHexString(track[..Math.Min(200, track.Length)])}");

            var guess = new GuessParser();
            guess.SetData(track);
            guess.ReadCommands();
            // A command takes at least one byte, so more commands than bytes would mean that the
            // reader does not move on.
            Assert.True(guess.GuessCommands.Count <= track.Length);
        }
        Engine.MessageLogged -= Note;
        Assert.Empty(errors);
    }

    static DrawingParser Read(byte[] track)
    {
        var buffer = new ByteArray(0);
        buffer.SetData(track);
        return TrackTests.Read(buffer);
    }
}
