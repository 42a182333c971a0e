/*
 * Lays out the event's milestones as a grid and draws each as won, next or still to come. Refresh
 * empties the grid and adds an item for each milestone in the order of the event data; AddMenuItem
 * derives the place of an item from the children already there, and the item's Init fills it from
 * the player's stars. The grid does not follow a change of stars by itself, so its owner calls
 * Refresh when it is about to be shown.
 */
namespace Pictaro.Solo;

/// <summary>The prizes of the solo mode, four in a row: won, next, or still to come.</summary>
public sealed class SoloMilestoneRewardsMenu : Component
{
    const int PerRow = 4;
    const float Gap = Theme.ColumnGap;

    float itemHeight;

    /// <summary>Two rows fill it.</summary>
    public static SoloMilestoneRewardsMenu Build(INode parent, float width, float itemHeight)
    {
        var menu = new SceneObject("Milestones", parent.Inside).Sized(width, 2 * itemHeight + Gap)
            .Add<SoloMilestoneRewardsMenu>();
        menu.itemHeight = itemHeight;
        return menu;
    }

    public void Refresh()
    {
        ClearMenu();
        foreach (var milestone in SoloEventManager.SoloEventData.Milestones) AddMenuItem(milestone);
    }

    public void ClearMenu()
    {
        // The copy lets the loop run on while children leave the list. They must be gone at once,
        // because AddMenuItem counts the children and leftovers would push the new items into
        // later rows.
        foreach (var item in Object.Children.ToArray()) item.DestroyNow();
    }

    public SoloMilestoneRewardMenuItem AddMenuItem(SoloMilestone milestone)
    {
        // More than two rows' worth move closer together.
        var perRow = Math.Max(PerRow, (SoloEventManager.SoloEventData.Milestones.Count + 1) / 2);
        // Ten milestones give max(4, 11 / 2) = 5 per row, so an item added after seven others
        // lands in row 1, column 2. Adding 1 before halving keeps odd counts within two rows: nine
        // also give 5.
        var (row, column) = Math.DivRem(Object.Children.Count, perRow);
        // A row of n items has n - 1 gaps, so one gap is added before the division and one is
        // taken off each item.
        var width = (Box.Width + Gap) / perRow - Gap;
        var item = Object.Group("Milestone" + milestone.Number)
            .At(column * (width + Gap), row * (itemHeight + Gap), width, itemHeight);
        var view = item.Add<SoloMilestoneRewardMenuItem>();
        view.Init(milestone);
        return view;
    }
}

/// <summary>The stars that a prize takes, and below them the prize, or a tick once it is won.</summary>
public sealed class SoloMilestoneRewardMenuItem : Component
{
    const float Rim = 12, Head = 76;

    public void Init(SoloMilestone milestone)
    {
        // Zero or less means won.
        var needed = milestone.Target - PlayerManager.Instance.SoloStars;
        var isNext = milestone == SoloEventManager.Instance.GetNextMilestone();
        Object.Panel("Ground", isNext ? Tone.Sun.Face : Theme.Field);
        if (isNext) Object.Panel("Inside", Theme.White, Theme.BlockRadius - Rim).Fill(Rim, Rim, Rim, Rim);
        Object.Amount("Target", "star", ConvertInvariant.ToString(milestone.Target), TextSize.Head)
            .Pin(Alignment.UpperCenter, 0, 24);

        var prize = Object.Group("Prize").Fill(0, Head, 0, Rim);
        // An item 280 high leaves 192 for the prize and reaches the limit of 144; one 220 high
        // leaves 132, which makes the side 116.
        var side = Math.Min(144, prize.Box.Height - 16);
        if (needed <= 0)
        {
            prize.Panel("Won", Tone.Jade.Face, Theme.InnerRadius).Sized(0.8f * side, 0.8f * side)
                .Pin(Alignment.MiddleCenter)
                .Icon("Tick", "icon-check", 0.45f * side, Theme.White);
            return;
        }

        var (coins, bombs) = (milestone.AmountOf(CurrencyType.Coins), milestone.AmountOf(CurrencyType.Bombs));
        // The milestone that unlocks the free mode shows a portrait frame in place of its coins
        // and bombs, though its tooltip still gets both amounts.
        if (milestone.Target == SoloEventManager.SoloEventData.FreeModeUnlock)
        {
            prize.Portrait("Frame", side, "avatar-robot", SoloEventManager.SoloEventData.FrameIcon ?? "")
                .Pin(Alignment.MiddleCenter);
        }
        else
        {
            prize.Amount("Coins", "coin", ConvertInvariant.ToString(coins))
                .Pin(Alignment.MiddleCenter, 0, -0.22f * side);
            prize.Amount("Bombs", "bomb", ConvertInvariant.ToString(bombs))
                .Pin(Alignment.MiddleCenter, 0, 0.22f * side);
        }
        Object.Add<ToolTipBinder>().Init<SoloMilestoneRewardTooltip>(tip => tip.Init(
        [
            coins, bombs, T("VQM001_MilestoneStarsTooltip", needed, Counted("solostars", needed)),
            T("VQM001_MilestoneTooltip", milestone.Number), $"milestone{milestone.Number}_tooltip",
        ]));
    }
}
