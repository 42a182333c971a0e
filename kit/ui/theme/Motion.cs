namespace Corvane.Ui;

/// <summary>The length of a motion in seconds and how it is spread over that time.</summary>
public readonly record struct Motion(float Seconds, Ease Ease = Ease.Out, float Overshoot = 1.7f)
{
    public static readonly Motion Press = new(0.060f);
    public static readonly Motion Release = new(0.140f, Ease.BackOut);
    public static readonly Motion Highlight = new(0.080f, Ease.Linear);
    public static readonly Motion Scrim = new(0.180f, Ease.Linear);
    public static readonly Motion PopupIn = new(0.260f, Ease.BackOut, 1.3f);
    public static readonly Motion PopupOut = new(0.140f, Ease.In);
    public static readonly Motion Mascot = new(0.300f, Ease.BackOut);
    public static readonly Motion Sheet = new(0.260f);
    public static readonly Motion Panel = new(0.160f);
    public static readonly Motion Tile = new(0.180f, Ease.InOut);
    public static readonly Motion Shuffle = new(0.260f, Ease.InOut);
    public static readonly Motion NewWords = new(0.200f);
    public static readonly Motion Arrival = new(0.120f);
    public static readonly Motion Cover = new(0.240f);
    public static readonly Motion Tab = new(0.200f, Ease.BackOut, 0.7f);

    /// <summary>One round of the pointer's bobbing.</summary>
    public static readonly Motion Pointer = new(0.700f, Ease.InOut);

    /// <summary>One round of the three hopping shapes.</summary>
    public static readonly Motion Spinner = new(0.900f);

    /// <summary>Hands the function numbers from one to the other, once a frame. Ends with the owner.</summary>
    public Tween Play(INode owner, Action<float> step, float from = 0, float to = 1) =>
        Tween.Float(from, to, Seconds, step, owner.Object).With(Ease, Overshoot);
}
