using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using Pictaro.App;
using Pictaro.Turns;
using Vaelo;

namespace Pictaro.Content.Drawings;

/// <summary>
/// Draws finished strokes as somebody would, with the recorder running: quickly in broad scribbles, slower along
/// outlines, with a halt at corners, between strokes and when another colour is needed.
/// </summary>
sealed partial class Hand(float haste)
{
    /// <summary>Units a second.</summary>
    const float Outline = 900, Scribble = 1800, InTheAir = 2400;

    const float Lift = 0.12f, OtherTool = 0.55f;

    /// <summary>Seconds. What would take longer is drawn in more haste. The track counts up to two more.</summary>
    const float Patience = 28;
    const int BroadPen = 60;
    const int CoinReward = 1;

    /// <summary>A turn by more than this is a corner; the pen rests on it for a moment.</summary>
    static readonly float corner = MathF.Cos(50 * MathF.PI / 180);

    static readonly float tick = DrawingProcessor.SAMPLE_RATE / 1000f;

    readonly DrawingRecorder recorder = new();
    Vector2 pen;
    int size;
    float time;

    [GeneratedRegex(@"^(pen \d+ #[0-9A-F]{6}|eraser \d+|\d+,\d+( \d+,\d+)*)?$")]
    private static partial Regex Line();

    /// <summary>Why nobody could draw or guess this, and in which line.</summary>
    public static (int Line, string Fault)? FindFault(string[] lines) =>
        Array.FindIndex(lines, line => !Line().IsMatch(line)) is >= 0 and var wrong
            ? (wrong + 1, "this is neither a tool nor a stroke.")
        : !lines.Any(line => line.Contains(',')) ? (1, "nothing is drawn.")
        : null;

    public static byte[] Draw(IEnumerable<string> lines, string word, int difficulty, float haste = 1)
    {
        var hand = new Hand(haste);
        hand.recorder.RecordCurrentDrawingData("GEN", word, difficulty, CoinReward);
        hand.recorder.RecordCommand(new() { Type = DrawingCommandType.SetDrawingSize, DrawingSize = new(1080, 960) });
        foreach (var line in lines)
        {
            var parts = line.Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (parts is ["pen" or "eraser", var size, ..])
                hand.Take(int.Parse(size, CultureInfo.InvariantCulture),
                    parts is [_, _, var color] ? Color.Parse(color) : Color.White);
            else if (parts.Length > 0) hand.Stroke([.. parts.Select(Point)]);
        }
        if (hand.time > Patience && haste < 2) return Draw(lines, word, difficulty, haste * 1.2f);
        // By a second lift the game tells a whole track from one that ends after some stroke.
        hand.recorder.RecordCommand(new() { Type = DrawingCommandType.PenUp });
        return hand.recorder.DrawingBuffer.Contents.ToArray();
    }

    void Take(int size, Color color)
    {
        this.size = size;
        recorder.RecordCommand(new() { Type = DrawingCommandType.SetPenSize, PenSize = size });
        recorder.RecordCommand(new() { Type = DrawingCommandType.SetPenColor, ColorValue = Utils.ColorValue(color) });
        Wait(OtherTool / haste);
    }

    void Stroke(Vector2[] points)
    {
        Wait((Lift + Vector2.Distance(pen, points[0]) / InTheAir) / haste);
        Touch(DrawingCommandType.PenDown, points[0]);
        var step = (size < BroadPen ? Outline : Scribble) * haste * tick;
        // The way that the pen can still go before the next tick.
        var left = step;
        for (var i = 1; i < points.Length; i++)
        {
            for (var way = points[i] - pen; way.Length() >= left; way = points[i] - pen)
            {
                Move(pen + Vector2.Normalize(way) * left);
                left = step;
            }
            var isLast = i == points.Length - 1;
            if (isLast || IsCorner(points[i - 1], points[i], points[i + 1]))
            {
                Move(points[i]);
                if (!isLast) Move(points[i]);
                left = step;
            }
            else
            {
                left -= Vector2.Distance(pen, points[i]);
                pen = points[i];
            }
        }
        Wait(tick);
        recorder.RecordCommand(new() { Type = DrawingCommandType.PenUp });
    }

    void Move(Vector2 to)
    {
        Wait(tick);
        Touch(DrawingCommandType.MovePen, to);
    }

    void Touch(DrawingCommandType type, Vector2 at) =>
        recorder.RecordCommand(new() { Type = type, PenPosition = pen = at });

    void Wait(float seconds)
    {
        time += seconds;
        recorder.UpdateTime(seconds);
    }

    static bool IsCorner(Vector2 before, Vector2 at, Vector2 after) =>
        before == at || at == after
            || Vector2.Dot(Vector2.Normalize(at - before), Vector2.Normalize(after - at)) < corner;

    static Vector2 Point(string text)
    {
        var comma = text.IndexOf(',');
        return new(float.Parse(text[..comma], CultureInfo.InvariantCulture),
            float.Parse(text[(comma + 1)..], CultureInfo.InvariantCulture));
    }
}
