namespace Corvane.Ui;

/// <summary>
/// An event of a control: calls that a layout wires to members by name, and listeners that code adds.
/// </summary>
public abstract class QuickEventBase
{
    QuickPersistentCallGroup persistentCalls = new();

    /// <summary>
    /// The wired calls. Setting them finds their members, so that raising the event looks nothing up.
    /// </summary>
    public QuickPersistentCallGroup PersistentCalls
    {
        get => persistentCalls;
        set
        {
            persistentCalls = value ?? new();
            Bind();
        }
    }

    /// <summary>The room that a layout tool gives the list of calls.</summary>
    public float InspectorListHeight { get; set; } = 40;

    List<QuickPersistentCall> Calls => persistentCalls.Calls;

    public int GetPersistentEventCount() => Calls.Count;

    /// <summary>The member name of a call, or of the nearest one there is.</summary>
    public string? GetPersistentMemberName(int index) => At(index)?.MemberName;

    public object? GetPersistentTarget(int index) => At(index)?.Target;

    public void SetPersistentListenerState(int index, bool enabled)
    {
        if (At(index) is not { } call) return;
        call.IsCallEnabled = enabled;
        if (enabled) Bind();
    }

    /// <summary>The callable for one kind of argument.</summary>
    public static Type GetActionType(QuickSupportedTypes kind) =>
        QuickArgumentCache.TypeOf(kind) is { } type ? typeof(QuickAction<>).MakeGenericType(type) : typeof(QuickAction);

    protected virtual void Bind()
    {
        foreach (var call in Calls) call.BindConstant();
    }

    protected void InvokePersistent()
    {
        for (var i = 0; i < Calls.Count; i++) Calls[i].Invoke();
    }

    protected void InvokePersistent(object? argument)
    {
        for (var i = 0; i < Calls.Count; i++)
        {
            Calls[i].SetDynamicArgument(argument);
            Calls[i].Invoke();
        }
    }

    QuickPersistentCall? At(int index) => Calls.Count == 0 ? null : Calls[Math.Clamp(index, 0, Calls.Count - 1)];
}

/// <summary>An event with listeners of one signature. They are called in the order in which they were added.</summary>
public abstract class QuickEventOf<TAction> : QuickEventBase where TAction : Delegate
{
    protected TAction? DynamicMethodCalls { get; private set; }

    public void AddListener(TAction listener) =>
        DynamicMethodCalls = (TAction?)Delegate.Combine(DynamicMethodCalls, listener);

    public void RemoveListener(TAction listener) =>
        DynamicMethodCalls = (TAction?)Delegate.Remove(DynamicMethodCalls, listener);

    public void RemoveAllListeners() => DynamicMethodCalls = null;
}

/// <summary>An event with arguments: wired calls can take them too.</summary>
public abstract class QuickArgumentEvent<TAction> : QuickEventOf<TAction> where TAction : Delegate
{
    protected TAction? PersistentDynamicMethodCalls { get; private set; }

    public void AddPersistentListener(TAction listener) =>
        PersistentDynamicMethodCalls = (TAction?)Delegate.Combine(PersistentDynamicMethodCalls, listener);

    public void RemovePersistentListener(TAction listener) =>
        PersistentDynamicMethodCalls = (TAction?)Delegate.Remove(PersistentDynamicMethodCalls, listener);

    public void RemoveAllPersistentListeners() => PersistentDynamicMethodCalls = null;

    protected override void Bind()
    {
        RemoveAllPersistentListeners();
        base.Bind();
    }
}

public class QuickEvent : QuickEventOf<QuickAction>
{
    public void Invoke()
    {
        DynamicMethodCalls?.Invoke();
        InvokePersistent();
    }
}

public class QuickEvent<T> : QuickArgumentEvent<QuickAction<T>>
{
    public static Type GetActionType() => typeof(QuickAction<T>);

    /// <summary>
    /// Calls the listeners of code, then the wired calls that take the argument, then the others in their order.
    /// </summary>
    public void Invoke(T argument)
    {
        DynamicMethodCalls?.Invoke(argument);
        PersistentDynamicMethodCalls?.Invoke(argument);
        InvokePersistent(argument);
    }

    protected override void Bind()
    {
        base.Bind();
        foreach (var call in PersistentCalls.Calls)
            if (call.CanBind && call.IsDynamic && call.Resolve(typeof(T), GetActionType()) is QuickAction<T> bound)
                AddPersistentListener(bound);
    }
}

/// <summary>With more than one argument, wired calls pass constants only.</summary>
public class QuickEvent<T, U> : QuickArgumentEvent<QuickAction<T, U>>
{
    public void Invoke(T first, U second)
    {
        DynamicMethodCalls?.Invoke(first, second);
        PersistentDynamicMethodCalls?.Invoke(first, second);
        InvokePersistent();
    }
}

public class QuickEvent<T, U, V> : QuickArgumentEvent<QuickAction<T, U, V>>
{
    public void Invoke(T first, U second, V third)
    {
        DynamicMethodCalls?.Invoke(first, second, third);
        PersistentDynamicMethodCalls?.Invoke(first, second, third);
        InvokePersistent();
    }
}

public class QuickEvent<T, U, V, W> : QuickArgumentEvent<QuickAction<T, U, V, W>>
{
    public void Invoke(T first, U second, V third, W fourth)
    {
        DynamicMethodCalls?.Invoke(first, second, third, fourth);
        PersistentDynamicMethodCalls?.Invoke(first, second, third, fourth);
        InvokePersistent();
    }
}

public class QuickStringEvent : QuickEvent<string>;

public class QuickIntEvent : QuickEvent<int>;

public class QuickFloatEvent : QuickEvent<float>;

public class QuickBoolEvent : QuickEvent<bool>;

public class QuickColorEvent : QuickEvent<Color>;

public class QuickVector2Event : QuickEvent<Vector2>;

public class QuickVector3Event : QuickEvent<Vector3>;

public class QuickObjectEvent : QuickEvent<object>;

public class QuickGameObjectEvent : QuickEvent<SceneObject>;

public class QuickTransformEvent : QuickEvent<Box>;
