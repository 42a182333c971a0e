using Corvane.Ui;

namespace Corvane.Ads;

/// <summary>One advertisement of our own: the key of a tip, the name of a drawing, and a colour.</summary>
public sealed record HouseAd(string Tip, string Drawing, Tone Tone)
{
    public delegate string Translation(string key, params object?[] values);

    /// <summary>Above everything that the game lifts over its screens.</summary>
    internal const int DrawOrder = 1000;

    const int Tips = 7;

    static readonly Tone[] Tones = [Tone.Cobalt, Tone.Tomato, Tone.Sun];
    static readonly string[] Drawings =
        ["igloo", "rocket", "owl", "whale", "castle", "robot", "octopus", "windmill", "penguin", "volcano", "snail"];

    static int shown = Random.Shared.Next(1000);

    /// <summary>From a key and its values to the text in the player's language.</summary>
    public static Translation Translate { get; set; } = (key, _) => key;

    public static string OfferImageUrl =>
        new Uri(Path.Combine(Engine.ContentFolder, "sprites", "token-gift.svg")).AbsoluteUri;

    public string Text => Translate(Tip);

    /// <summary>The three lists have no common divisor, so every combination comes before one is repeated.</summary>
    public static HouseAd Next()
    {
        shown++;
        return new($"HouseAd_Tip_{shown % Tips + 1}", Drawings[shown % Drawings.Length], Tones[shown % Tones.Length]);
    }

    /// <summary>A strip with the mascot and the tip, to be placed.</summary>
    internal SceneObject Banner(QuickAction clicked)
    {
        var strip = new SceneObject("BannerAd");
        strip.Add<DrawOrder>().Order = DrawOrder - 1;
        strip.Panel("Ground", Tone.Face, Theme.SmallRadius).Fill(0, 6, 0, 6);
        strip.Image("Mascot", "mascot-wave", 84, 84).Pin(Alignment.MiddleLeft, 10);
        strip.Paragraph("Tip", Text, TextSize.LastResort, Tone.Text).Fill(100, 0, 16, 0);
        strip.Add<CvButton>().OnPointerUpEvent.AddListener(clicked);
        return strip;
    }
}
