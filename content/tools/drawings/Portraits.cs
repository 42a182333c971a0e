using System.Text.RegularExpressions;
using Vaelo;

namespace Pictaro.Content.Drawings;

/// <summary>The pictures of the computer players: the game's animals, on another ground where two share one.</summary>
static partial class Portraits
{
    const int Size = 256;

    [GeneratedRegex("(?<=fill=\")#[0-9A-F]{6}")]
    private static partial Regex Fill();

    public static void Paint(string content)
    {
        var folder = Directory.CreateDirectory(Path.Combine(content, "files/Bots/BotPics")).FullName;
        foreach (var line in File.ReadLines(Path.Combine(content, "drawings/portraits.csv")).Skip(1))
        {
            if (line.Split(',') is not [var bot, var avatar, var ground]) throw new InvalidDataException(line);
            var source = File.ReadAllText(Path.Combine(content, $"sprites/avatar-{avatar}.svg"));
            // The ground is painted first.
            using var sprite = Sprite.FromSvg(ground == "" ? source : Fill().Replace(source, ground, 1))!;
            using var picture = sprite.Image(Size, Size)!.Encode();
            File.WriteAllBytes(Path.Combine(folder, bot + ".png"), picture.ToArray());
        }
    }
}
