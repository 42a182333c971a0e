/*
 * Builds an on/off setting from a ground and a sliding knob, and recolours the ground at once
 * whenever the state's effect is played.
 */
namespace Corvane.Ui;

/// <summary>A setting that is on or off.</summary>
public sealed class Switch : CvToggle
{
    /// <summary>
    /// Left offsets of the knob. It is 68 wide on a ground of 148, so 148 - 68 - 8 = 72 leaves the
    /// same margin of 8 when on.
    /// </summary>
    const float Off = 8, On = 72;

    Tween? sliding;

    public Well Ground { get; internal set; } = null!;
    public Block Knob { get; internal set; } = null!;

    public override void PlayEffect(bool instant)
    {
        base.PlayEffect(instant);
        Ground.Color = IsOn ? Tone.Jade.Face : Theme.Well;
        Ground.EdgeColor = IsOn ? Tone.Jade.Edge : Theme.WellEdge;
        sliding?.Kill();
        // Starts from where the knob stands now, so a change in mid-slide turns round without a
        // jump.
        sliding = Motion.Release.Play(this, x => Knob.At(x, 4), Knob.Box.OffsetMin.X, IsOn ? On : Off);
        if (instant) sliding.Finish();
    }
}

public static partial class Blocks
{
    public static Switch Switch(this INode parent, string name, bool on = false)
    {
        var ground = new SceneObject(name, parent.Inside).Add<Well>().Sized(148, 88);
        var knob = ground.Block("Knob", Tone.White, Theme.SmallEdge, 26).At(8, 4, 68, 76);
        knob.BlocksPointer = false;
        var toggle = ground.Object.Add<Switch>();
        (toggle.Ground, toggle.Knob) = (ground, knob);
        toggle.Set(on, sendCallback: false);
        return toggle;
    }
}
