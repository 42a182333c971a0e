namespace Corvane.Ui;

/// <summary>The flat colours and the measures that everything shares, in canvas units.</summary>
public static class Theme
{
    public static readonly Color White = Color.Parse("#FFFFFF");
    public static readonly Color Ink = Color.Parse("#1C2750");

    /// <summary>Second lines of text.</summary>
    public static readonly Color Soft = Color.Parse("#52618A");

    /// <summary>Behind everything.</summary>
    public static readonly Color Ground = Color.Parse("#E2EDEF");

    /// <summary>Sunken things, and their upper edge.</summary>
    public static readonly Color Well = Color.Parse("#CADCE1"), WellEdge = Color.Parse("#B3C9D1");

    /// <summary>Flat groups on white or on the ground.</summary>
    public static readonly Color Field = Color.Parse("#EDF4F5");

    /// <summary>The place of a tile that was taken; the tool panel while it is closed.</summary>
    public static readonly Color Empty = Color.Parse("#D3E2E6");

    public static readonly Color WaitingCard = Color.Parse("#EEF5F6");
    public static readonly Color Scrim = Color.Parse("#1C2750B8");
    /// <summary>Under what stands on a floor, and under what hops on sun.</summary>
    public static readonly Color FloorShadow = Color.Parse("#00000033"), SunShadow = Color.Parse("#D48A00");

    public static readonly Color LidShadow = Color.Parse("#D5E3E7");
    public static readonly Color FieldLine = Color.Parse("#6E8793");
    public static readonly Color Dot = Color.Parse("#A9C0C9");

    /// <summary>A group inside a popup that stands out without being a block.</summary>
    public static readonly Color SunField = Color.Parse("#FFF3D5");

    /// <summary>Letter and inner line of a tile, by the place of the tile in the pool.</summary>
    public static readonly IReadOnlyList<Color> Letters = [Color.Parse("#C32D16"), Color.Parse("#2A4BD0"),
        Color.Parse("#0A7048")];

    /// <summary>The colours to draw with, in the order of the panel.</summary>
    public static readonly IReadOnlyList<Color> Pencil =
    [
        .. "#000000 #FFFFFF #8C97AD #9A5B32 #D9381E #F47B3B #FFC12E #FFE3B0 #0B8457 #7CC96B #2A4BD0 #8FC7F2 #7A4BC2 #F0718A #FFB9C0 #2CA6A4"
            .Split(' ').Select(Color.Parse),
    ];

    /// <summary>What falls when something was won: the brighter ones of the pencil colours.</summary>
    public static readonly IReadOnlyList<Color> Confetti =
        [.. new[] { 1, 4, 6, 7, 9, 11, 13, 14 }.Select(i => Pencil[i])];

    public const float Margin = 36, Column = 156, ColumnGap = 14;
    public const float CardRadius = 44, BlockRadius = 32, InnerRadius = 28, SmallRadius = 20;
    public const float LargeEdge = 16, MediumEdge = 12, SmallEdge = 8, PressedEdge = 4, DisabledEdge = 6, BarEdge = 14;
    public const float LightLine = 5, Line = 6, NarrowLine = 4;
    public const float Touch = 88;
    public const float ShadowDrop = 8, ShadowSigma = 6, ShadowStrength = 0.13f;
    public const float DragShadowDrop = 22, DragShadowSigma = 10, DragShadowStrength = 0.30f;

    /// <summary>The left edge of a column of the six that tiles, tools and actions sit on.</summary>
    public static float ColumnX(int column) => Margin + column * (Column + ColumnGap);

    /// <summary>Big shapes behind covers, the loading and the login page.</summary>
    public static Color Backdrop(Tone tone) => tone.Name switch
    {
        "cobalt" => Color.Parse("#2341BC"),
        "tomato" => Color.Parse("#C52F17"),
        "sun" => Color.Parse("#FFB40F"),
        _ => tone.Edge,
    };

    /// <summary>What the mascot stands on before such a backdrop.</summary>
    public static Color Floor(Tone tone) => tone == Tone.Sun ? Color.Parse("#F5A800") : tone.Edge;

    /// <summary>The sunken cells of the answer row.</summary>
    public static Color Cell(Tone tone) => tone == Tone.Jade ? Color.Parse("#08704A") : Color.Parse("#2039AE");
}

/// <summary>The sizes of text.</summary>
public static class TextSize
{
    public const float Letter = 96, Display = 72, Title = 56, Head = 44, Text = 36, Label = 30, LastResort = 26;

    /// <summary>What a single line may use when the wished size is too wide, the largest first.</summary>
    public static readonly IReadOnlyList<float> Steps = [Letter, Display, Title, Head, Text, Label, LastResort];
}
