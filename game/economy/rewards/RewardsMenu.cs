/*
 * Lists rewards as a row of fields, each with a picture, an amount and a name. AddRewardMenuItem
 * builds an item inside the menu, has Init fill it and keeps it in a list, which others read
 * through Items, as the level popup does for its animation. ClearMenu removes the fields and the
 * list entries together and belongs before each new filling.
 */
namespace Pictaro.Economy;

public enum RewardType { NORMAL, ART_BOOK }

/// <summary>What was won, side by side on fields of equal width.</summary>
public sealed class RewardsMenu : Component
{
    readonly List<RewardMenuItem> items = [];

    public IReadOnlyList<RewardMenuItem> Items => items;

    internal static RewardsMenu Build(INode parent, string name, float height) =>
        parent.Shares(name, height, 24).Object.Add<RewardsMenu>();

    public void ClearMenu()
    {
        // Destroyed at once, since new items may be added right after this and would otherwise
        // share the width with the old ones. The list is emptied too, or Items would still offer
        // destroyed objects.
        foreach (var item in items) item.Object.DestroyNow();
        items.Clear();
    }

    public void RebuildMenu() => Layout.RebuildNow(Box);

    public void AddRewardMenuItem(
        string rewardKey, int value, RewardType type = RewardType.NORMAL, bool hasNameToShow = true)
    {
        // The type decides only which class is built. Both are filled through the same virtual
        // Init.
        var item = type == RewardType.ART_BOOK
            ? RewardMenuItem.Build<ArtBookRewardMenuItem>(this)
            : RewardMenuItem.Build<RewardMenuItem>(this);
        // Build leaves the texts empty and the picture unset, so an item is not ready before this.
        item.Init(rewardKey, value, hasNameToShow);
        items.Add(item);
    }
}

/// <summary>One reward: its picture, its amount and its name.</summary>
public class RewardMenuItem : Component
{
    const float PictureSize = 96, DummySize = 76;

    public TextGraphic rewardTitle { get; private set; } = null!;
    public TextGraphic rewardText { get; private set; } = null!;
    public CvImage rewardImage { get; private set; } = null!;

    /// <summary>Somebody in the frame that was won.</summary>
    public SceneObject profileDummy { get; private set; } = null!;

    /// <summary>The currency, without the name of a pack.</summary>
    public string RewardKey { get; private set; } = "";
    public int RewardAmount { get; private set; }

    internal static TItem Build<TItem>(INode parent) where TItem : RewardMenuItem, new()
    {
        var field = parent.Panel("Reward", Theme.Field);
        var item = field.Object.Add<TItem>();
        var row = field.Row("Amount", 18).Fill(12, 0, 12, 44);
        var picture = new SceneObject("Picture", row.Object).Sized(PictureSize, PictureSize);
        // Smaller than the reward's picture, 76 against 96, so that a frame has room around it.
        // Init hides it for other rewards.
        item.profileDummy = picture.Image("ProfileDummy", "avatar-someone", DummySize, DummySize).Object;
        item.rewardImage = picture.Image("Icon", null, PictureSize, PictureSize);
        item.rewardText = row.Text("Number", "", TextSize.Display);
        item.rewardTitle = field.Label("Title", "").Sized(180, 40).Pin(Alignment.LowerCenter, 0, -28);
        return item;
    }

    /// <summary>
    /// Fills the item from a key such as "Colors:" and a pack. Only the part before the colon,
    /// "Colors", chooses the picture and the name, and a key without a colon is used whole.
    /// </summary>
    public virtual void Init(string rewardKey, int value, bool hasNameToShow)
    {
        RewardKey = rewardKey.Split(':')[0];
        RewardAmount = value;
        rewardText.Text = T("Reward_Text", value);
        rewardImage.Sprite = UIManager.Instance.GetSprite(RewardManager.GetValidSpriteKey(RewardKey));
        // The whole key is searched, whatever its case, since the word may stand behind the colon
        // that RewardKey has lost. The name is then "Frames" in place of the key.
        profileDummy.Active = rewardKey.Contains("frame", StringComparison.OrdinalIgnoreCase);
        var name = profileDummy.Active ? "Frames" : RewardKey;
        // The same name is the key of the text and the noun that is counted, so the title fits the
        // amount.
        rewardTitle.Text = T(name, Counted(name, value));
    }
}
