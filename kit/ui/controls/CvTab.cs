namespace Corvane.Ui;

/// <summary>One of several pages to choose from.</summary>
public class CvTab : CvSelectable, IPointerSubmit
{
    CvTabGroup? group;
    bool isSelected;

    /// <summary>Shown while the tab is selected, and while it is not.</summary>
    public SceneObject? SelectedState { get; set; }
    public SceneObject? DefaultState { get; set; }

    /// <summary>A click on the selected tab takes the selection away.</summary>
    public bool TapToDeselect { get; set; }

    public QuickEvent<bool> OnValueChanged { get; } = new();

    public CvTabGroup? Group
    {
        get => group;
        set => SetTabGroup(value, true);
    }

    public bool IsSelected
    {
        get => isSelected;
        set
        {
            SetState(value);
            Set(value);
        }
    }

    public void Set(bool value, bool sendCallback = true)
    {
        if (isSelected == value) return;
        isSelected = value;
        if (isSelected && group.Alive() != null) group!.DeselectOthers(this);
        if (sendCallback) OnValueChanged.Invoke(isSelected);
    }

    public void SetTabGroup(CvTabGroup? newGroup, bool setMember)
    {
        var old = group;
        old.Alive()?.UnregisterTab(this);
        if (setMember) group = newGroup;
        group.Alive()?.RegisterTab(this);
        if (newGroup.Alive() != null && newGroup != old && isSelected) newGroup!.NotifyTabOn(this);
    }

    public virtual void SetState(bool selected)
    {
        if (SelectedState != null) SelectedState.Active = selected;
        if (DefaultState != null) DefaultState.Active = !selected;
        ShowState(false);
    }

    public void OnPointerSubmit(PointerEvent e) => InternalToggle();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        OnPointerUpEvent.AddListener(InternalToggle);
        SetTabGroup(group, false);
    }

    protected override void OnDisabled()
    {
        OnPointerUpEvent.RemoveListener(InternalToggle);
        base.OnDisabled();
    }

    protected override void Started() => SetState(isSelected);

    // A hidden tab keeps its place in the group, and a destroyed one does not.
    protected override void Destroyed() => group?.UnregisterTab(this);

    void InternalToggle()
    {
        if (!IsInteractable() || (isSelected && !TapToDeselect)) return;
        IsSelected = !isSelected;
    }
}

/// <summary>Keeps one of its tabs selected at most.</summary>
public sealed class CvTabGroup : Component
{
    readonly List<CvTab> tabs = [];

    public void RegisterTab(CvTab tab)
    {
        if (!tabs.Contains(tab)) tabs.Add(tab);
    }

    public void UnregisterTab(CvTab tab) => tabs.Remove(tab);

    /// <summary>Deselects the others.</summary>
    public void NotifyTabOn(CvTab tab)
    {
        if (!tabs.Contains(tab)) throw new ArgumentException($"Tab {tab.Object} is not part of TabGroup {Object}");
        foreach (var other in tabs.ToArray())
            if (other != tab)
                other.IsSelected = false;
    }

    public IEnumerable<CvTab> SelectedTabs() => tabs.Where(static t => t.IsSelected);

    public bool AnyTabsSelected() => tabs.Exists(static t => t.IsSelected);

    /// <summary>The place of the first selected tab, or -1.</summary>
    public int GetActiveTabIndex() => tabs.FindIndex(static t => t.IsSelected);

    internal void DeselectOthers(CvTab tab)
    {
        foreach (var other in SelectedTabs().Where(t => t != tab).ToArray()) other.IsSelected = false;
    }
}
