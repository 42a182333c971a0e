/*
 * Renders the bots' drawings into one PNG, a grid of small pictures. Draw collects the names of
 * the drawings, then uses a single canvas for them in turn: Show plays one onto it, and a snapshot
 * of that is scaled into its cell. Show stops at the given part of the drawing's time, so the same
 * sheet can be made for half-done or finished drawings.
 */
using Corvane.Ui;
using Pictaro.App;
using Pictaro.Opponents;
using Pictaro.Turns;
using SkiaSharp;
using Vaelo;

namespace Gallery;

/// <summary>All drawings of the bots for the words of the language, by the alphabet.</summary>
static class DrawingSheet
{
    /// <summary>
    /// A cell has the proportions of the canvas: 144 to 128 is 1080 to 960.
    /// </summary>
    const int Across = 24, Width = 144, Height = 128;

    static readonly string folder = "files/" + BotManager.BotDrawPlaybackBucketPath + "/";

    /// <summary>As the game shows them after this part of their time.</summary>
    public static byte[] Draw(double part)
    {
        // The stroke files carry keys, the pools carry translated words, so the keys are
        // translated before comparing. Several files for a word fall together in the set.
        var words = Directory.GetFiles(Path.Combine(Engine.ContentFolder, "drawings"), "*.strokes")
            .Select(file => Texts.Translator.T("words", "wordlist_" + WordOf(file)))
            .ToHashSet();
        // A pool of 3 gives word/1.bytes to word/3.bytes. The order is that of the options file.
        var drawings = BotManager
            .ParseDrawPlaybackOptionsFile(Assets.Bytes(folder + BotManager.BotEasyDrawPlaybackOptionsFile)!)
            .Where(pool => words.Contains(pool.Word))
            .SelectMany(pool => Enumerable.Range(1, pool.PoolSize).Select(number => $"{pool.Word}/{number}.bytes"))
            .ToList();
        // Rounds up: 24 drawings need one row, 25 need two.
        var rows = (drawings.Count + Across - 1) / Across;
        using var sheet = SKSurface.Create(new SKImageInfo(Across * Width, rows * Height));
        var canvas = DrawingHandler.Build(CanvasRoot.Root.Group("Canvas").Sized(1080, 960));
        foreach (var (i, name) in drawings.Index())
        {
            Show(canvas, name, part);
            using var picture = canvas.drawingSurface.Target!.Snapshot();
            // Number 25 goes to column 1, row 1, at 144, 128. The 2 taken off leave a gap between
            // pictures.
            var place = SKRect.Create(i % Across * Width, i / Across * Height, Width - 2, Height - 2);
            sheet.Canvas.DrawImage(picture, place, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
        }
        using var whole = sheet.Snapshot();
        return whole.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    }

    /// <summary>It may have several drawings, numbered after a dash.</summary>
    static string WordOf(string file) => Path.GetFileNameWithoutExtension(file).Split('-')[0];

    static void Show(DrawingHandler canvas, string name, double part)
    {
        var drawing = new DrawingParser();
        drawing.SetData(Assets.Bytes(folder + name));
        drawing.ReadCommands();
        canvas.Init(DrawingMode.Remote);
        // Time still to be spent. With steps of 100, 300 and 600 and a part of 0.5 it starts at
        // 500, falls to 400 and 100, and the third step would make it -500, so two are drawn.
        var left = part * drawing.DrawingCommands.Sum(command => command.DTime);
        foreach (var command in drawing.DrawingCommands)
        {
            left -= command.DTime;
            if (left < 0) break;
            canvas.Playback.ProcessCommand(command);
        }
        // The time may run out in the middle of a stroke, which has to be ended before the
        // snapshot.
        if (canvas.IsPenDown) canvas.PenUp();
        if (part == 1) Console.WriteLine($"{drawing.DrawingTimeInMs / 1000:0} s  {name}");
    }
}
