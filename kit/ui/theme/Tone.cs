namespace Corvane.Ui;

/// <summary>
/// A colour of the toy box: a face, the thick edge below it, the strength of its line of light, and what is written on
/// it.
/// </summary>
public sealed record Tone(string Name, Color Face, Color Edge, float Light, Color Text)
{
    public static readonly Tone Cobalt = Of("cobalt", "#2A4BD0", "#182F92", 0.20f, "#FFFFFF");
    public static readonly Tone Tomato = Of("tomato", "#D9381E", "#9C2210", 0.20f, "#FFFFFF");
    public static readonly Tone Jade = Of("jade", "#0B8457", "#065638", 0.20f, "#FFFFFF");
    public static readonly Tone Sun = Of("sun", "#FFC12E", "#D98A00", 0.45f, "#1C2750");
    public static readonly Tone Birch = Of("birch", "#FFE3B0", "#D9A15A", 0.60f, "#1C2750");
    public static readonly Tone Ink = Of("ink", "#1C2750", "#0E1533", 0.20f, "#FFFFFF");
    public static readonly Tone White = Of("white", "#FFFFFF", "#B3C9D1", 0, "#1C2750");

    /// <summary>Blocks that lie on white, as in popups.</summary>
    public static readonly Tone Pale = Of("pale", "#F2F8F9", "#B3C9D1", 0, "#1C2750");

    public static readonly Tone Disabled = Of("disabled", "#D3E1E5", "#C0D2D8", 0, "#4A587F");

    public static readonly IReadOnlyList<Tone> All = [Cobalt, Tomato, Jade, Sun, Birch, Ink, White, Pale];

    /// <summary>
    /// A second line of text or a label on the face: soft on the light tones only, because elsewhere it could not be
    /// read.
    /// </summary>
    public Color SoftText => this == White || this == Pale ? Theme.Soft : Text;

    static Tone Of(string name, string face, string edge, float light, string text) =>
        new(name, Color.Parse(face), Color.Parse(edge), light, Color.Parse(text));
}
