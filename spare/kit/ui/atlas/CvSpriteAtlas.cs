namespace Corvane.Ui;

public enum PackingMethod { MaxRects, Vaelo }

/// <summary>Describes a texture that holds many sprites, and the changes that wait for its next packing.</summary>
public sealed class CvSpriteAtlas
{
    public Texture? Texture { get; set; }
    public int Padding { get; set; } = 2;
    public int MaxSize { get; set; } = 4096;
    public PackingMethod PackingMethod { get; set; }

    /// <summary>Without one, the custom pivot counts.</summary>
    public Alignment? DefaultPivot { get; set; } = Alignment.MiddleCenter;
    public Vector2 DefaultCustomPivot { get; set; } = new(0.5f);

    /// <summary>The same sprites for use in texts.</summary>
    public CvSpriteAsset? TextSpriteAsset { get; set; }

    public List<CvSpriteInfo> Sprites { get; } = [];
    public List<CvSpriteInfo> CopyOfSprites => [.. Sprites];
    public List<CvSpriteAction> PendingActions { get; } = [];

    public void ChangeSpriteSource(CvSpriteInfo member, object? source)
    {
        if (source is null or Vaelo.Texture or Sprite) member.Source = source;
    }

    public void QueueAction_AddSprite(object? resource)
    {
        if (resource is Vaelo.Texture or Sprite) Queue(new(CvSpriteAction.Kind.Sprite_Add, Resource: resource));
    }

    public void QueueAction_AddSprites(IEnumerable<object?> resources)
    {
        foreach (var resource in resources) QueueAction_AddSprite(resource);
    }

    public void QueueAction_RemoveSprite(CvSpriteInfo? member)
    {
        if (member != null && Sprites.Contains(member))
            Queue(new(CvSpriteAction.Kind.Sprite_Remove, SpriteInfo: member));
    }

    public void UnqueueAction(CvSpriteAction action) => PendingActions.Remove(action);

    public List<CvSpriteAction> GetAddSpriteActions() => Pending(CvSpriteAction.Kind.Sprite_Add);
    public List<CvSpriteAction> GetRemoveSpriteActions() => Pending(CvSpriteAction.Kind.Sprite_Remove);

    public void ClearSprites() => Sprites.Clear();
    public void ClearActions() => PendingActions.Clear();

    public void AddSprite(CvSpriteInfo? member)
    {
        if (member != null) Sprites.Add(member);
    }

    /// <summary>The members as they will be; the atlas stays as it is.</summary>
    public List<CvSpriteInfo> GetSpriteListWithAppliedActions() =>
    [
        .. Sprites.Where(member => !PendingActions.Exists(action => action.SpriteInfo == member)),
        .. GetAddSpriteActions().Select(action => new CvSpriteInfo { Source = action.Resource }),
    ];

    List<CvSpriteAction> Pending(CvSpriteAction.Kind kind) =>
        PendingActions.FindAll(action => action.ActionType == kind);

    void Queue(CvSpriteAction action)
    {
        if (!PendingActions.Contains(action)) PendingActions.Add(action);
    }
}

/// <summary>A texture or sprite to add, or a member to remove.</summary>
public sealed record CvSpriteAction(CvSpriteAction.Kind ActionType, object? Resource = null,
    CvSpriteInfo? SpriteInfo = null)
{
    public enum Kind { Sprite_Add, Sprite_Remove }
}

/// <summary>
/// A member of an atlas: the texture or sprite that it comes from, and the sprite that was cut for it.
/// </summary>
public sealed class CvSpriteInfo : IComparable<CvSpriteInfo>
{
    public object? Source { get; set; }
    public Sprite? TargetSprite { get; set; }

    public string Name => TargetSprite?.Name ?? (Source as Sprite)?.Name ?? (Source as Texture)?.Name ?? "";

    public Vector2 SizeForComparison => (Source ?? TargetSprite) switch
    {
        Texture texture => new(texture.Width, texture.Height),
        Sprite sprite => new(sprite.Width, sprite.Height),
        _ => default,
    };

    public int CompareTo(CvSpriteInfo? other) => string.Compare(Name, other?.Name, StringComparison.CurrentCulture);
}
