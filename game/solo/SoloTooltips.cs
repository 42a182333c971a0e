namespace Pictaro.Solo;

/// <summary>How long a help still rests. Takes "hint" or "reveal", and the text.</summary>
public sealed class SoloHintCooldownTooltip : ToolTipGeneric
{
    public override void Init(object?[] inData)
    {
        if (inData is not [var help, var text, ..]) return;
        var solo = SoloEventManager.Instance;
        title = EventManager.Countdown(help is "hint" ? solo.NextHintAvailableIn : solo.NextRevealAvailableIn);
        body = ConvertInvariant.ToString(text);
    }
}

/// <summary>A prize that is still to be won. Takes coins, bombs, what is missing, the title, and its name in the reports.</summary>
public sealed class SoloMilestoneRewardTooltip : ToolTipGeneric
{
    string coinAmountText = "", bombAmountText = "";

    public override void Init(object?[] inData)
    {
        if (Array.ConvertAll(inData, ConvertInvariant.ToString) is not [var coins, var bombs, var starsNeeded, var name, var realm, ..]) return;
        (coinAmountText, bombAmountText) = (coins, bombs);
        Init(starsNeeded, name);
        CvTrackManager.Instance.LogCounter("vqm_mainui", 1, realm, clazz: "view");
    }

    public override Tooltip Build(SceneObject parent)
    {
        var tooltip = base.Build(parent);
        var amounts = tooltip.Row("Amounts", 24, Alignment.MiddleLeft);
        amounts.Amount("Coins", "coin", coinAmountText, color: Theme.White);
        amounts.Amount("Bombs", "bomb", bombAmountText, color: Theme.White);
        return tooltip.Sized(Math.Max(tooltip.Box.Width, 300), null);
    }
}

public sealed class SoloMilestoneSoloStarTooltip : ToolTipGeneric
{
    public override void Init(string body, string title)
    {
        base.Init(body, title);
        CvTrackManager.Instance.LogCounter("vqm_resource_bar", 1, "star", clazz: "click");
    }
}
