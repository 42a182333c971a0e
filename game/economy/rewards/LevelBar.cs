namespace Pictaro.Economy;

/// <summary>
/// The player's level and how much of it is done. Experience that was just won flies into it as stars.
/// </summary>
public sealed class LevelBar : Component
{
    public const string StarTemplate = "Prefabs/XPStar";

    /// <summary>For a bar that fills from one end to the other.</summary>
    const float FillSeconds = 1.6f;

    Block badge = null!;
    TextGraphic playerLevel = null!;
    ProgressBar levelProgress = null!;
    Tween? waiting;
    int xpRewardAdded;
    bool hasSliderToProgress;

    static int Experience => PlayerManager.Instance.PlayerXP;

    internal static LevelBar Build(INode parent, string name)
    {
        const float side = 92, left = side + 24;
        var bar = new SceneObject(name, parent.Inside).Sized(840, side).Add<LevelBar>();
        bar.badge = bar.Block("Badge", Tone.Sun, Theme.SmallEdge, Theme.InnerRadius).At(0, 0, side, side);
        bar.badge.Shadow = false;
        bar.playerLevel = bar.badge.Text("Number", "", TextSize.Head);
        bar.Text("Label", T("Level"), TextSize.Label, align: Alignment.MiddleLeft).At(left, 4, 400, 40);
        bar.levelProgress = bar.ProgressBar("Progress", 0).At(left, 50, 840 - left);
        return bar;
    }

    internal static SceneObject BuildStar(SceneObject parent) => parent.Image("XPstar", "star", 48, 48).Object;

    /// <summary>As it was before this experience, which the player has already.</summary>
    public void Show(int xpAdded)
    {
        waiting?.Kill();
        xpRewardAdded = xpAdded;
        hasSliderToProgress = false;
        ShowLevel(Experience - xpAdded);
        levelProgress.Value = WordLevelManager.Instance.GetCurrentLevelProgress(Experience - xpAdded);
    }

    /// <summary>
    /// After a wait a star for each point flies into the bar, and the first one to arrive lets it grow.
    /// </summary>
    public void FlyStars(Amount source, float wait, float seconds)
    {
        if (xpRewardAdded <= 0) return;
        hasSliderToProgress = true;
        waiting = Tween.Float(0, 1, wait, _ => { }, Object).Then(() =>
        {
            if (!Object.ActiveInTree) return;
            var bar = levelProgress.Box;
            var tip = bar.WorldPosition + new Vector2((levelProgress.Value - 0.5f) * bar.Width, 0);
            VFXManager.Instance.FlyerSprite("XPstar", xpRewardAdded, source.Icon.Box.WorldPosition, tip, seconds,
                OnStarArrived, templateToSpawn: StarTemplate, number: source.Number);
        });
    }

    void OnStarArrived()
    {
        if (!Object.ActiveInTree) return;
        VFXManager.Instance.Land(levelProgress);
        if (!hasSliderToProgress) return;
        hasSliderToProgress = false;
        var levels = WordLevelManager.Instance;
        var progress = levels.GetCurrentLevelProgress(Experience);
        if (levels.GetLevelForXP(Experience) == levels.GetLevelForXP(Experience - xpRewardAdded)) Fill(progress);
        else Fill(1).Then(() => BeginNextLevel(progress));
    }

    void BeginNextLevel(float progress)
    {
        ShowLevel(Experience);
        Motion.Mascot.Play(badge, size => badge.Box.Scale = new(size), 1.5f, 1);
        levelProgress.Value = 0;
        Fill(progress);
    }

    Tween Fill(float to) => levelProgress.FillTo(to, FillSeconds * MathF.Abs(to - levelProgress.Value));

    void ShowLevel(int experience) =>
        playerLevel.Text = ConvertInvariant.ToString(WordLevelManager.Instance.GetLevelForXP(experience).ID);
}

public static class RewardBlocks
{
    /// <summary>As wide as the content of a popup.</summary>
    public static LevelBar LevelBar(this INode parent, string name) => Economy.LevelBar.Build(parent, name);

    public static RewardsMenu RewardsMenu(this INode parent, string name, float height = 230) =>
        Economy.RewardsMenu.Build(parent, name, height);
}
