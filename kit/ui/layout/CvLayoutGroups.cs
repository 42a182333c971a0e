/*
 * Measures and places the children of a layout group in one row or column. Measuring an axis
 * stores its totals; placing along the row reads them back, so that axis has to be measured first.
 * Along the row sizes are summed, while across it the largest one counts and each child is fitted
 * by itself. The two classes at the end only choose the direction.
 */
namespace Corvane.Ui;

/// <summary>Arranges children in one row or column and gives each its size on both axes.</summary>
public abstract class CvHorizontalOrVerticalLayoutGroup : LayoutGroup
{
    float spacing;

    /// <summary>The gap between neighbours.</summary>
    public float Spacing { get => spacing; set => SetProperty(ref spacing, value); }

    /// <summary>Lets every child grow into free space.</summary>
    public bool ChildForceExpandWidth { get; set => SetProperty(ref field, value); } = true;
    public bool ChildForceExpandHeight { get; set => SetProperty(ref field, value); } = true;

    protected abstract bool IsVertical { get; }

    public override void MeasureHorizontal()
    {
        base.MeasureHorizontal();
        CalcAlongAxis(0, IsVertical);
    }

    public override void MeasureVertical() => CalcAlongAxis(1, IsVertical);

    public override void SetHorizontal() => SetChildrenAlongAxis(0, IsVertical);

    public override void SetVertical() => SetChildrenAlongAxis(1, IsVertical);

    /// <summary>What a child wants along an axis.</summary>
    protected virtual (float Min, float Preferred, float Flexible) SizesOf(Box child, int axis) =>
        (Layout.Min(child, axis), Layout.Preferred(child, axis), Layout.Flexible(child, axis));

    protected void CalcAlongAxis(int axis, bool vertical)
    {
        var padding = Padding.Along(axis);
        var (min, preferred, flexible) = (padding, padding, 0f);
        foreach (var child in Items)
        {
            var wants = Wants(child, axis);
            if (IsAcross(axis, vertical))
            {
                min = MathF.Max(min, wants.Min + padding);
                preferred = MathF.Max(preferred, wants.Preferred + padding);
                flexible = MathF.Max(flexible, wants.Flexible);
            }
            else
            {
                min += wants.Min + spacing;
                preferred += wants.Preferred + spacing;
                flexible += wants.Flexible;
            }
        }
        if (!IsAcross(axis, vertical) && Items.Count > 0)
        {
            // The loop adds a gap after each child, which is one too many: three children of 10
            // with a spacing of 5 come to 45, but need 40.
            min -= spacing;
            preferred -= spacing;
        }
        SetTotals(axis, min, MathF.Max(min, preferred), flexible);
    }

    protected void SetChildrenAlongAxis(int axis, bool vertical)
    {
        var size = OwnSize(axis);
        var padding = Padding.Along(axis);
        if (IsAcross(axis, vertical))
        {
            foreach (var child in Items)
            {
                var wants = Wants(child, axis);
                var most = wants.Flexible > 0 ? size : wants.Preferred;
                // The room inside the padding limits a child, but its minimum wins. In 100 with a
                // padding of 20, a child of minimum 30 and preferred 50 gets 50, or 80 if it is
                // flexible.
                var taken = MathF.Max(wants.Min, MathF.Min(size - padding, most));
                Place(child, axis, StartOffset(axis, taken), taken);
            }
            return;
        }
        var (min, preferred, flexible) = Totals(axis);
        // The row is aligned as a block only when no child can grow; otherwise the share below
        // uses up the free space.
        var leavesRoom = flexible == 0 && preferred < size;
        var position = leavesRoom ? StartOffset(axis, preferred - padding) : Padding.Before(axis);
        // Equal totals are caught first, as they would make the divisor zero. With a minimum of
        // 100, a preferred size of 200 and a size of 150, each child lies halfway between its own
        // two sizes.
        var towardsPreferred = min == preferred ? 0 : Math.Clamp((size - min) / (preferred - min), 0, 1);
        var share = size > preferred && flexible > 0 ? (size - preferred) / flexible : 0;
        foreach (var child in Items)
        {
            var wants = Wants(child, axis);
            var taken = float.Lerp(wants.Min, wants.Preferred, towardsPreferred) + wants.Flexible * share;
            Place(child, axis, position, taken);
            position += taken + spacing;
        }
    }

    /// <summary>
    /// Axis 0 is x and axis 1 is y, so axis 0 crosses a column and axis 1 a row.
    /// </summary>
    static bool IsAcross(int axis, bool vertical) => vertical != (axis == 1);

    (float Min, float Preferred, float Flexible) Wants(Box child, int axis)
    {
        var wants = SizesOf(child, axis);
        var expands = axis == 0 ? ChildForceExpandWidth : ChildForceExpandHeight;
        return expands ? wants with { Flexible = MathF.Max(wants.Flexible, 1) } : wants;
    }
}

public class CvHorizontalLayoutGroup : CvHorizontalOrVerticalLayoutGroup
{
    protected override bool IsVertical => false;
}

public class CvVerticalLayoutGroup : CvHorizontalOrVerticalLayoutGroup
{
    protected override bool IsVertical => true;
}
