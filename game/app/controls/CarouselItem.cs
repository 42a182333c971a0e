namespace Pictaro.App;

public enum CarouselCardType { RECOMMENDED, INVITEFRIENDS, MATCHME, EVENTS, FACEBOOK }

/// <summary>Where the home page offers something.</summary>
public enum SurfacingPoints { CAROUSEL, TURNSLIST }

/// <summary>What is on a card of the carousel. It may move while its card is in front.</summary>
public abstract class CarouselItemUtility : UIComponentBase
{
    public virtual void PlayFocusAnimation(bool isFocused) => Engine.Log(LogKind.Info, "PlayFocusAnimation");

    public virtual void StopFocusAnimation() => Engine.Log(LogKind.Info, "StopFocusAnimation");
}

/// <summary>How large a card is in front and beside it, and how far it leans and sinks there.</summary>
public sealed record CarouselPoses(float FocusedSize = 1.07f, float UnfocusedSize = 0.6f, float Lean = 8,
    float Drop = 13)
{
    public static readonly CarouselPoses Flat = new(1, 1, 0, 0);
}

/// <summary>
/// A card of the carousel, large and upright in front, and small, lower and leaning over beside it. Used again for
/// other contents.
/// </summary>
public sealed class CarouselItem : UIComponentBase
{
    const float Seconds = 0.2f;
    const int NameLength = 12, LastPageOnTheRight = 5;

    SceneObject? card;
    Action? clicked;

    public CarouselPoses Poses { get; set; } = new();
    public CarouselCardType Type { get; private set; }
    public int pageIndex { get; private set; }
    public bool isFocused { get; private set; }

    /// <summary>Zero on a card that is not about a player.</summary>
    public long playerID { get; private set; }
    public string playerName { get; private set; } = "";

    public override SceneObject Inside => card ?? Object;

    /// <summary>A player to start a game with. The card is empty then, for its contents to be put in.</summary>
    public void Init(CarouselCardType type, int page, long player, string name, Action<long, string>? callback)
    {
        SetUp(type, page, player, Utils.formatPlayerName(name, NameLength));
        clicked = () => callback?.Invoke(playerID, playerName);
    }

    /// <summary>Anything else.</summary>
    public void Init(CarouselCardType type, int page, Action<SurfacingPoints>? callbackCard)
    {
        SetUp(type, page, 0, "");
        clicked = () => callbackCard?.Invoke(SurfacingPoints.CAROUSEL);
    }

    public void AdjustTabletUI() => Poses = Poses with { FocusedSize = 0.8f, UnfocusedSize = 0.4f };

    public void onClick() => clicked?.Invoke();

    /// <summary>The direction is the one in which the carousel has moved.</summary>
    public void setFocused(bool focused, int direction)
    {
        var (scale, lean, y) = Pose(focused, direction > 0);
        Tween.Scale(Inside, scale, Seconds);
        Tween.Rotate(Inside, lean, Seconds);
        Tween.Move(Inside, new(0, y), Seconds);
        if (focused == isFocused) return;
        isFocused = focused;
        var contents = Inside.GetBelow<CarouselItemUtility>();
        if (!focused) contents?.StopFocusAnimation();
        else if (!FTUEManager.Instance.IsFTUEActive()) contents?.PlayFocusAnimation(true);
    }

    void SetUp(CarouselCardType type, int page, long player, string name)
    {
        (Type, pageIndex, playerID, playerName, isFocused) = (type, page, player, name, false);
        card?.Destroy();
        card = Object.Group("Card");
        var (scale, lean, y) = Pose(page == 0, page is < 0 or > LastPageOnTheRight);
        (card.Box.Scale, card.Box.Rotation, card.Box.Position) = (scale, lean, new(0, y));
    }

    (Vector2 Scale, float Lean, float Y) Pose(bool isInFront, bool isOnTheLeft) =>
        isInFront
            ? (new(Poses.FocusedSize), 0, 0)
            : (new(Poses.UnfocusedSize), isOnTheLeft ? Poses.Lean : -Poses.Lean, -Poses.Drop);
}
