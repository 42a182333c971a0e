namespace Vaelo;

/// <summary>A node of the scene tree: a name, a rectangle, components and children.</summary>
public sealed class SceneObject : INode
{
    // Replaced as a whole on every change, so that a loop over the children may move or destroy them.
    SceneObject[] children = [];
    Component[] components = [];
    bool active = true;
    bool kept;

    /// <summary>
    /// Without a parent the object is a root of the current scene. Under a destroyed parent it is born destroyed.
    /// </summary>
    public SceneObject(string name, SceneObject? parent = null)
    {
        Name = name;
        Box = new Box(this);
        IsAlive = parent is not { IsAlive: false };
        if (!IsAlive) return;
        Attach(parent);
        ActiveInTree = parent?.ActiveInTree ?? true;
    }

    public string Name { get; set; }
    public object? Tag { get; set; }
    public Box Box { get; }
    public bool IsAlive { get; private set; }
    public SceneObject? Parent { get; private set; }
    public IReadOnlyList<SceneObject> Children => children;
    public IReadOnlyList<Component> Components => components;

    /// <summary>Whether this object and all objects above it are switched on.</summary>
    public bool ActiveInTree { get; private set; }

    /// <summary>The object's own switch.</summary>
    public bool Active
    {
        get => active;
        set
        {
            if (active == value) return;
            active = value;
            RefreshActive();
        }
    }

    /// <summary>Place among the siblings; the last one is drawn on top and hit first.</summary>
    public int SiblingIndex
    {
        get => Array.IndexOf(Siblings, this);
        set
        {
            if (!IsAlive) return;
            var order = Siblings.Where(o => o != this).ToList();
            order.Insert(Math.Clamp(value, 0, order.Count), this);
            Siblings = [.. order];
        }
    }

    SceneObject INode.Object => this;
    SceneObject INode.Inside => this;

    internal SceneObject[] ChildArray => children;
    internal Component[] ComponentArray => components;
    internal bool IsKept => Parent?.IsKept ?? kept;

    SceneObject[] Siblings
    {
        get => Parent is null ? Scene.Current.RootArray : Parent.children;
        set
        {
            if (Parent is null) Scene.Current.RootArray = value;
            else Parent.children = value;
            Parent?.Box.ChildrenChanged();
            Redraw(Parent);
        }
    }

    public void MoveToFront() => SiblingIndex = int.MaxValue;

    public void MoveToBack() => SiblingIndex = 0;

    /// <summary>
    /// Moves the object below another one, as its last child. Its placement relative to the parent stays as it is
    /// unless the world position is kept.
    /// </summary>
    public void SetParent(SceneObject? parent, bool keepWorldPosition = false)
    {
        if (!IsAlive || parent == Parent) return;
        if (parent is { IsAlive: false })
        {
            Destroy();
            return;
        }
        for (var above = parent; above != null; above = above.Parent)
            if (above == this)
                throw new ArgumentException($"{Name} cannot become a child of {parent!.Name}, which lies below it.");
        var position = keepWorldPosition ? Box.WorldPosition : default;
        Detach();
        Attach(parent);
        Box.ParentChanged();
        if (keepWorldPosition) Box.WorldPosition = position;
        RefreshActive();
        CanvasGroup.TellWatchers(this);
    }

    /// <summary>
    /// Adds a component and runs its creation step, unless a scene or template is being built: then that waits until
    /// all of it exists.
    /// </summary>
    public T Add<T>() where T : Component, new()
    {
        var component = new T();
        component.Attach(this);
        if (!IsAlive) return component;
        components = [.. components, component];
        Scene.Create(component);
        Redraw(this);
        return component;
    }

    public T? Get<T>() where T : class
    {
        foreach (var component in components)
            if (component is T found)
                return found;
        return null;
    }

    public IEnumerable<T> GetAll<T>() where T : class => components.OfType<T>();

    /// <summary>The first such component on this object or below it.</summary>
    public T? GetBelow<T>(bool includeHidden = true) where T : class
    {
        if (!includeHidden && !ActiveInTree) return null;
        if (Get<T>() is { } own) return own;
        foreach (var child in children)
            if (child.GetBelow<T>(includeHidden) is { } found)
                return found;
        return null;
    }

    /// <summary>All such components on this object and below it, parents first.</summary>
    public IEnumerable<T> GetAllBelow<T>(bool includeHidden = true) where T : class =>
        !includeHidden && !ActiveInTree
            ? []
            : GetAll<T>().Concat(children.SelectMany(c => c.GetAllBelow<T>(includeHidden)));

    /// <summary>The nearest such component on this object or above it.</summary>
    public T? GetAbove<T>() where T : class => Get<T>() ?? Parent?.GetAbove<T>();

    /// <summary>An object below this one by its slash-separated path, which may begin at any depth.</summary>
    public SceneObject? Find(string path) => Find(children, path.Split('/'), true);

    internal static SceneObject? Find(SceneObject[] among, string[] path, bool includeHidden)
    {
        foreach (var start in among)
            if (start.Follow(path, 0, includeHidden) is { } found)
                return found;
        foreach (var start in among)
            if (Find(start.children, path, includeHidden) is { } deeper)
                return deeper;
        return null;
    }

    SceneObject? Follow(string[] path, int index, bool includeHidden)
    {
        if (Name != path[index] || (!includeHidden && !ActiveInTree)) return null;
        if (index == path.Length - 1) return this;
        foreach (var child in children)
            if (child.Follow(path, index + 1, includeHidden) is { } found)
                return found;
        return null;
    }

    /// <summary>Makes the object a root that stays when another scene is loaded.</summary>
    public void KeepAcrossScenes()
    {
        SetParent(null);
        kept = true;
    }

    /// <summary>The object counts as missing from now on; its components are told at the end of the frame.</summary>
    public void Destroy()
    {
        if (!IsAlive) return;
        Detach();
        MarkDestroyed();
        Scene.Bury(this);
    }

    public void DestroyNow()
    {
        if (!IsAlive) return;
        Detach();
        MarkDestroyed();
        Dismantle();
    }

    /// <summary>
    /// Tells the components of a destroyed tree, first that they are disabled, then that they are gone.
    /// </summary>
    internal void Dismantle()
    {
        foreach (var component in GetAllBelow<Component>().ToArray()) component.RefreshRunning();
        foreach (var component in GetAllBelow<Component>().ToArray()) component.Dismantle();
    }

    /// <summary>Something has changed that is seen on an object or below it.</summary>
    internal static void Redraw(SceneObject? changed)
    {
        for (var at = changed; at != null; at = at.Parent) at.Box.Visuals.Still.Changed();
        Engine.Redraw();
    }

    internal void Forget(Component component) => components = [.. components.Where(c => c != component)];

    public override string ToString() => Parent is null ? Name : $"{Parent}/{Name}";

    void MarkDestroyed()
    {
        IsAlive = false;
        ActiveInTree = false;
        Box.Visuals.Still.Forget();
        foreach (var component in components) component.MarkDestroyed();
        foreach (var child in children) child.MarkDestroyed();
    }

    void Attach(SceneObject? parent)
    {
        Parent = parent;
        Siblings = [.. Siblings, this];
    }

    void Detach() => Siblings = [.. Siblings.Where(o => o != this)];

    void RefreshActive()
    {
        var now = IsAlive && active && (Parent?.ActiveInTree ?? true);
        if (now == ActiveInTree) return;
        ActiveInTree = now;
        if (!now) Box.Visuals.Forget();
        Parent?.Box.ChildrenChanged();
        Redraw(Parent);
        foreach (var component in components)
        {
            if (!now) component.StopAll();
            component.RefreshRunning();
        }
        foreach (var child in children) child.RefreshActive();
    }
}
