namespace Pictaro.Solo;

/// <summary>How long a help still rests. Takes the help, and the text.</summary>
public sealed class SoloHintCooldownTooltip : ToolTipGeneric
{
    public override void Init(object?[] inData)
    {
        if (inData is not [SoloHelp help, var text, ..]) return;
        title = EventManager.Countdown(SoloEventManager.Instance.NextAvailableIn(help));
        body = ConvertInvariant.ToString(text);
    }
}

/// <summary>
/// A prize that is still to be won. Takes coins, bombs, what is missing, the title, and its name in the reports.
/// </summary>
public sealed class SoloMilestoneRewardTooltip : ToolTipGeneric
{
    string coinAmountText = "", bombAmountText = "";

    public override void Init(object?[] inData)
    {
        var texts = Array.ConvertAll(inData, ConvertInvariant.ToString);
        if (texts is not [var coins, var bombs, var starsNeeded, var name, var realm, ..]) return;
        (coinAmountText, bombAmountText) = (coins, bombs);
        Init(starsNeeded, name);
        CvTrackManager.Instance.LogCounter("vqm_mainui", 1, realm, clazz: "view");
    }

    public override Tooltip Build(SceneObject parent)
    {
        var tooltip = base.Build(parent);
        // On the dark ground itself the bomb could not be seen.
        var amounts = tooltip.Row("Amounts", align: Alignment.MiddleLeft);
        amounts.Chip("Coins", "coin", coinAmountText);
        amounts.Chip("Bombs", "bomb", bombAmountText);
        return tooltip.Sized(Math.Max(tooltip.Box.Width, 390), null);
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
