using System.Text.RegularExpressions;
using Vaelo;

namespace Pictaro.Content.Drawings;

/// <summary>
/// The pictures of the computer players: the game's animals, on another ground where two share one. And the
/// same animals for the identities of the social network.
/// </summary>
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
            Save(ground == "" ? source : Fill().Replace(source, ground, 1), Path.Combine(folder, bot + ".png"));
        }
        var social = Directory.CreateDirectory(Path.Combine(content, "files/Social")).FullName;
        foreach (var file in Directory.GetFiles(Path.Combine(content, "sprites"), "avatar-*.svg"))
            Save(File.ReadAllText(file),
                Path.Combine(social, Path.GetFileNameWithoutExtension(file)["avatar-".Length..] + ".png"));
    }

    static void Save(string source, string file)
    {
        using var sprite = Sprite.FromSvg(source)!;
        using var picture = sprite.Image(Size, Size)!.Encode();
        File.WriteAllBytes(file, picture.ToArray());
    }
}
