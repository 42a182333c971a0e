namespace Vaelo;

/// <summary>
/// The components of an object that matter when it is drawn or touched, gathered once for each change of its
/// components.
/// </summary>
sealed class Visuals(SceneObject owner)
{
    Component[]? seen;
    Graphic[] graphics = [];
    CanvasGroup? group;
    Clip? clip;
    DrawOrder? order;

    /// <summary>The object and what lies below it, when nothing in it changes.</summary>
    public StillTree Still { get; } = new(owner);

    /// <summary>In the order of adding, the last one on top.</summary>
    public Graphic[] Graphics => Gathered().graphics;
    public CanvasGroup? Group => Gathered().group is { Enabled: true, IsAlive: true } found ? found : null;
    public Clip? Clip => Gathered().clip is { Enabled: true } found ? found : null;
    public int Order => Gathered().order is { Enabled: true } found ? found.Order : 0;

    /// <summary>For an object that is put away. A closed popup would keep its pictures for good.</summary>
    public void Forget()
    {
        Still.Forget();
        foreach (var graphic in Graphics) graphic.Forget();
    }

    Visuals Gathered()
    {
        var components = owner.ComponentArray;
        if (components == seen) return this;
        seen = components;
        graphics = [.. components.OfType<Graphic>()];
        group = owner.Get<CanvasGroup>();
        clip = owner.Get<Clip>();
        order = owner.Get<DrawOrder>();
        return this;
    }
}
