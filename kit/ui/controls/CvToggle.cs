/*
 * Turns pointer and submit input into an on/off value, shows it, and keeps the toggles of a group
 * in step. Input ends in Set, which stores the value, lets the group refuse it or switch the
 * others off, then draws it and raises OnValueChanged. OnEnabled puts a toggle into its group's
 * list and OnDisabled takes it out, while the toggle itself remembers the group in between.
 */
namespace Corvane.Ui;

public enum ToggleTransition { None, Fade }

/// <summary>A control that is on or off, alone or as one of a group.</summary>
public class CvToggle : CvSelectable, IPointerSubmit
{
    CvToggleGroup? group;
    Tween? fade;
    bool isOn;

    public ToggleTransition ToggleTransition { get; set; } = ToggleTransition.Fade;

    /// <summary>The check mark, which fades.</summary>
    public Graphic? Graphic { get; set; }

    /// <summary>Shown while off, and while on.</summary>
    public SceneObject? StateOff { get; set; }
    public SceneObject? StateOn { get; set; }

    public QuickEvent<bool> OnValueChanged { get; } = new();

    public CvToggleGroup? Group
    {
        get => group;
        set
        {
            SetToggleGroup(value, true);
            PlayEffect(true);
        }
    }

    public bool IsOn
    {
        get => isOn;
        set => Set(value);
    }

    public void Set(bool value, bool sendCallback = true)
    {
        if (isOn == value) return;
        // Stored before the group is asked, since AnyTogglesOn reads it. With A on, Set(true) on B
        // leads to A.Set(false), which finds B on already, so A may go off. A's listeners run
        // before those of B.
        isOn = value;
        if (group.Alive() != null && IsRunning)
        {
            // The last one of a group stays on.
            if (!isOn && !group!.AnyTogglesOn() && !group.AllowSwitchOff) isOn = true;
            if (isOn) group!.NotifyToggleOn(this);
        }
        PlayEffect(ToggleTransition == ToggleTransition.None);
        // Passes the value that the group has left standing, not the one asked for.
        if (sendCallback) OnValueChanged.Invoke(isOn);
    }

    public void SetToggleGroup(CvToggleGroup? newGroup, bool setMember)
    {
        var old = group;
        old.Alive()?.UnregisterToggle(this);
        // When setMember is false the field keeps its group: OnDisabled passes null just to leave
        // the list, and OnEnabled reads the field to join again.
        if (setMember) group = newGroup;
        // While the toggle is not running, the field alone changes, and OnEnabled registers it
        // later.
        if (newGroup.Alive() == null || !IsRunning) return;
        newGroup!.RegisterToggle(this);
        if (newGroup != old && isOn) newGroup.NotifyToggleOn(this);
    }

    public void OnPointerSubmit(PointerEvent e) => InternalToggle();

    protected override void OnEnabled()
    {
        base.OnEnabled();
        OnPointerUpEvent.AddListener(InternalToggle);
        SetToggleGroup(group, false);
        PlayEffect(true);
    }

    protected override void Started() => PlayEffect(true);

    protected override void OnDisabled()
    {
        OnPointerUpEvent.RemoveListener(InternalToggle);
        SetToggleGroup(null, false);
        base.OnDisabled();
    }

    /// <summary>Shows the value.</summary>
    public virtual void PlayEffect(bool instant)
    {
        if (StateOff != null) StateOff.Active = !isOn;
        if (StateOn != null) StateOn.Active = isOn;
        if (Graphic.Alive() is not { } check) return;
        // A fade still running would write its alpha over the new one, so it ends first, even for
        // an instant change. The next fade starts at the alpha reached: stopped at 0.4, it goes
        // from 0.4 to 0.
        fade?.Kill();
        var to = isOn ? 1f : 0;
        if (instant) Show(to);
        else fade = new Motion(0.1f, Ease.Linear).Play(check, Show, check.RendererTint.A, to);

        void Show(float alpha) => check.RendererTint = check.RendererTint.WithAlpha(alpha);
    }

    void InternalToggle()
    {
        if (IsRunning && IsInteractable()) Set(!isOn);
    }
}

/// <summary>Keeps one of its toggles on at most, and one at least unless switching off is allowed.</summary>
public sealed class CvToggleGroup : Component
{
    readonly List<CvToggle> toggles = [];

    public bool AllowSwitchOff { get; set; }

    public void RegisterToggle(CvToggle toggle)
    {
        if (!toggles.Contains(toggle)) toggles.Add(toggle);
    }

    public void UnregisterToggle(CvToggle toggle) => toggles.Remove(toggle);

    /// <summary>Switches the others off.</summary>
    public void NotifyToggleOn(CvToggle toggle)
    {
        // The caller must be on already, or the last of the others would refuse to go off.
        if (!toggles.Contains(toggle))
            throw new ArgumentException($"Toggle {toggle.Object} is not part of ToggleGroup {Object}");
        // Walks a copy, because Set calls listeners, and these may change the list.
        foreach (var other in toggles.ToArray())
            if (other != toggle)
                other.Set(false);
    }

    public bool AnyTogglesOn() => toggles.Exists(static t => t.IsOn);

    /// <summary>
    /// Evaluated while it is enumerated, so it shows the toggles as they are then.
    /// </summary>
    public IEnumerable<CvToggle> ActiveToggles() => toggles.Where(static t => t.IsOn);

    public void SetAllTogglesOff()
    {
        var allowed = AllowSwitchOff;
        // Without this, Set would turn the last toggle on again.
        AllowSwitchOff = true;
        foreach (var toggle in toggles.ToArray()) toggle.Set(false);
        AllowSwitchOff = allowed;
    }
}
