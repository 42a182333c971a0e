/*
 * Builds the flat rows of the milestone list for milestones other than the current one, along with
 * two pieces the current card needs as well: the connector and the prizes. Completed rows have
 * their own layout, while locked and missed rows share Unreached and differ in icon and status
 * line. QuestEventScreen picks the row for each milestone.
 */
namespace Pictaro.Events;

/// <summary>The milestones that are behind the player or ahead of him, as flat rows.</summary>
static class MilestoneRows
{
    const float Width = 1008, TextLeft = 132;

    public static Panel CompletedMilestone(this INode list, MilestoneModel model)
    {
        var row = Row(list, model, Theme.White, 124);
        row.Image("Flag", "token-quest", 80, 80).Pin(Alignment.MiddleLeft, 28);
        Title(row, model).Fill(TextLeft, 0, 360, 0);
        row.Tag("Complete", T("Complete"), Tone.Jade, "icon-check").Pin(Alignment.MiddleRight, -28);
        return row;
    }

    /// <summary>
    /// The status names the milestone before this one, so the row of milestone 4 speaks of 3.
    /// </summary>
    public static Panel LockedMilestone(this INode list, MilestoneModel model) =>
        Unreached(list, model, "icon-lock", T("QE001_TaskCard_Detailed_TaskLocked", model.Number - 1));

    public static Panel MissedMilestone(this INode list, MilestoneModel model) =>
        Unreached(list, model, "icon-clock", T("quest_event_end_title"));

    /// <summary>The line that leads down to the next milestone.</summary>
    public static void AddConnector(this INode card)
    {
        // As long as the gap between the cards and pushed down by the same amount, so it hangs
        // below the card and fills the gap. It is left out of the layout because the current card
        // is a column, which would otherwise place the line among its rows.
        var line = card.Object.Panel("Connector", Theme.White, 0).Sized(20, QuestEventTaskCard.Gap);
        line.Pin(Alignment.LowerLeft, 56, QuestEventTaskCard.Gap).Object.Add<LayoutElement>().IsLeftOut = true;
    }

    /// <summary>
    /// Small and side by side, at the right end of a row. Of a frame or a pack its picture says enough.
    /// </summary>
    public static void Prizes(this INode parent, IEnumerable<(string Key, int Amount)> rewards)
    {
        var prizes = parent.Row("Prizes", 24).Hug(width: true).Sized(null, 64).Pin(Alignment.MiddleRight, -28);
        foreach (var (key, amount) in rewards)
        {
            // Coins and bombs get their amount written beside the picture, other rewards the
            // picture alone. Both branches yield an image, whose sprite is then set from the
            // reward key, so bombs don't keep the coin they are built with.
            var picture = key is nameof(TaskCurrencyType.Coins) or nameof(TaskCurrencyType.Bombs)
                ? prizes.Amount(key, "coin", ConvertInvariant.ToString(amount), TextSize.Head, Theme.Ink).Icon
                : prizes.Image(key, null, 64, 64);
            picture.Sprite = UIManager.Instance.GetSprite(RewardManager.GetValidSpriteKey(key));
        }
    }

    static Panel Unreached(INode list, MilestoneModel model, string icon, string status)
    {
        var row = Row(list, model, Theme.Field, 148);
        row.Icon("Icon", icon, 52, Theme.Soft).Pin(Alignment.MiddleLeft, 40);
        Title(row, model).At(TextLeft, 24, 420, 56);
        row.Label("Status", status, align: Alignment.MiddleLeft).At(TextLeft, 84, 420, 40);
        row.Prizes(MilestoneManager.Instance.GetKeyValueRewards(model));
        return row;
    }

    static Panel Row(INode list, MilestoneModel model, Color color, float height) =>
        list.Panel("Milestone" + model.Number, color, Theme.CardRadius).Sized(Width, height);

    static TextGraphic Title(INode row, MilestoneModel model) =>
        row.Text("Title", T("QuestIndicator_Title", model.Number), TextSize.Head, align: Alignment.MiddleLeft);
}
