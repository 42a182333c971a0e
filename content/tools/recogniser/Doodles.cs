using System.IO.Compression;

namespace Pictaro.Content.Recogniser;

/// <summary>The drawings of one label. A decoy is a plain mark or shape, which no level asks for.</summary>
sealed record Doodles(string Label, bool IsDecoy, Strokes[] Drawings)
{
    /// <summary>The words in alphabetical order, then the decoys: the order of the model's classes.</summary>
    public static Doodles[] Read(string folder) =>
        [.. Read(folder, isDecoy: false), .. Read(Path.Combine(folder, "decoys"), isDecoy: true)];

    public Doodles HeldBack => this with { Drawings = Drawings[..(Drawings.Length / 5)] };
    public Doodles NotHeldBack => this with { Drawings = Drawings[(Drawings.Length / 5)..] };

    static IEnumerable<Doodles> Read(string folder, bool isDecoy) =>
        Directory.GetFiles(folder, "*.txt.gz").Order(StringComparer.Ordinal)
            .Select(file => new Doodles(Path.GetFileName(file).Split('.')[0], isDecoy, [.. Lines(file).Select(Parse)]));

    static string[] Lines(string file)
    {
        using var text = new StreamReader(new GZipStream(File.OpenRead(file), CompressionMode.Decompress));
        return text.ReadToEnd().Split('\n', StringSplitOptions.RemoveEmptyEntries);
    }

    /// <summary>"0,255 120,0 240,255;60,130 180,130" is the letter A.</summary>
    static Strokes Parse(string line) =>
        [.. line.Split(';').Select(stroke => stroke.Split(' ').Select(Point).ToArray())];

    static Vector2 Point(string text)
    {
        var parts = text.Split(',');
        return new(int.Parse(parts[0]), int.Parse(parts[1]));
    }
}
