/*
 * Celebrates a new level: the old number beside a badge with the new one, and the rewards below
 * them. Build lays out the numbers and leaves the texts, the rewards and the button to Complete of
 * the base class. Show works out both levels from the player's XP, reports the rewards and lets
 * the base fill the menu. OnShowing animates the items of that menu, so it relies on Show having
 * filled it.
 */
namespace Pictaro.Economy;

/// <summary>The player has reached a level. What it brings is revealed a moment later.</summary>
public sealed class LevelUpRewardPopup : RewardPopup
{
    public new const string Id = "levelUpReward";

    /// <summary>
    /// In seconds. The reward at place 0 starts after 1, the one at place 2 after 1 + 2 * 0.12 =
    /// 1.24.
    /// </summary>
    const float RewardsDelay = 1, Stagger = 0.12f;

    TextGraphic oldLevel = null!, newLevel = null!;
    Block badge = null!;

    public static new SceneObject Build(SceneObject parent)
    {
        var popup = parent.Popup("LevelUpRewardPopup", Tone.Sun, T("LevelUp_Reward_Title"), "cheer");
        var step = popup.Row("Levels", 36).Sized(null, 260);
        var oldLevel = step.Panel("Old", Theme.Field, Theme.CardRadius).Sized(150, 150)
            .Text("Number", "", TextSize.Display, Theme.Soft);
        step.Icon("Arrow", "icon-next", 56, Theme.Soft);
        var badge = step.Block("New", Tone.Sun, 0, 64).Sized(216, 216);
        (badge.Shadow, badge.HasLight) = (false, false);
        var view = Complete<LevelUpRewardPopup>(popup);
        view.oldLevel = oldLevel;
        view.badge = badge;
        view.newLevel = badge.Text("Number", "", TextSize.Letter);
        return popup.Object;
    }

    public static new Task Open(
        IReadOnlyDictionary<string, int> rewards, IReadOnlyDictionary<string, string> texts) =>
        PopupManager.Instance.ShowAndWait(Id, rewards, texts);

    public override bool Show(object?[]? inData = null, PopupClosed? callback = null)
    {
        // The level is not passed in but read from the XP, which must therefore include the gain
        // before the popup is shown.
        var level = WordLevelManager.Instance.GetLevelForXP(PlayerManager.Instance.PlayerXP).ID;
        // At level 1 the old number is 1 as well, not 0.
        oldLevel.Text = ConvertInvariant.ToString(Math.Max(1, level - 1));
        newLevel.Text = ConvertInvariant.ToString(level);
        // Each entry ends with its own semicolon, as in "Coins:10;,Bombs:2;". Without rewards the
        // text is empty and no view is logged.
        var summary = string.Join(',', RewardsIn(inData).Select(reward => $"{reward.Key}:{reward.Value};"));
        if (summary != "")
            CvTrackManager.Instance.LogCounter("dialog_box", 1, "level_up_dialog", "view", newLevel.Text, summary);
        return base.Show(inData, callback);
    }

    protected override void OnShowing(object?[]? inData)
    {
        base.OnShowing(inData);
        PopUp(badge.Box, Motion.PopupIn.Seconds);
        // The fields keep their room meanwhile, or the button would move away under the pointer.
        foreach (var (place, item) in rewardsMenu.Items.Index())
            foreach (var part in item.Object.Children) PopUp(part.Box, RewardsDelay + place * Stagger);
    }

    /// <summary>
    /// The size is zero at once, not only when the delay is over. Otherwise the box would be seen
    /// at full size until its animation begins.
    /// </summary>
    static void PopUp(Box box, float delay)
    {
        box.Scale = Vector2.Zero;
        Motion.Mascot.Play(box.Owner, size => box.Scale = new(size)).After(delay);
    }
}
