using System.Text.Json;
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
        using var bots = JsonDocument.Parse(File.ReadAllText(Path.Combine(content, "data/bots.json")));
        foreach (var bot in bots.RootElement.EnumerateArray())
        {
            var source = File.ReadAllText(Path.Combine(content, $"sprites/avatar-{bot.GetProperty("animal")}.svg"));
            // The ground is painted first.
            if (bot.TryGetProperty("ground", out var ground)) source = Fill().Replace(source, ground.GetString()!, 1);
            Save(source, Path.Combine(folder, bot.GetProperty("id") + ".png"));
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
