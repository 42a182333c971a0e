using System.Reflection;

namespace Corvane.Ui;

/// <summary>The constant that a wired call passes on.</summary>
public sealed class QuickArgumentCache
{
    public QuickSupportedTypes SupportedType { get; set; }
    public string? StringArgument { get; set; }
    public int IntArgument { get; set; }
    public float FloatArgument { get; set; }
    public bool BoolArgument { get; set; }
    public Color ColorArgument { get; set; }
    public Vector2 Vector2Argument { get; set; }
    public Vector3 Vector3Argument { get; set; }
    public object? ObjectArgument { get; set; }
    public SceneObject? GameObjectArgument { get; set; }
    public Box? TransformArgument { get; set; }

    public object? GetArgumentValue() => SupportedType switch
    {
        QuickSupportedTypes.String => StringArgument,
        QuickSupportedTypes.Int => IntArgument,
        QuickSupportedTypes.Float => FloatArgument,
        QuickSupportedTypes.Bool => BoolArgument,
        QuickSupportedTypes.Color => ColorArgument,
        QuickSupportedTypes.Vector2 => Vector2Argument,
        QuickSupportedTypes.Vector3 => Vector3Argument,
        QuickSupportedTypes.Object => ObjectArgument,
        QuickSupportedTypes.GameObject => GameObjectArgument,
        QuickSupportedTypes.Transform => TransformArgument,
        _ => null,
    };

    public Type? GetArgumentType() => TypeOf(SupportedType);

    internal static Type? TypeOf(QuickSupportedTypes kind) => kind switch
    {
        QuickSupportedTypes.String => typeof(string),
        QuickSupportedTypes.Int => typeof(int),
        QuickSupportedTypes.Float => typeof(float),
        QuickSupportedTypes.Bool => typeof(bool),
        QuickSupportedTypes.Color => typeof(Color),
        QuickSupportedTypes.Vector2 => typeof(Vector2),
        QuickSupportedTypes.Vector3 => typeof(Vector3),
        QuickSupportedTypes.Object => typeof(object),
        QuickSupportedTypes.GameObject => typeof(SceneObject),
        QuickSupportedTypes.Transform => typeof(Box),
        _ => null,
    };
}

/// <summary>A call that a layout wires to a member of another object by its name.</summary>
public sealed class QuickPersistentCall
{
    /// <summary>Where a layout tool has found the member.</summary>
    public GenericMenuData? GenericMenuData { get; set; }

    public object? Target { get; set; }
    public string? MemberName { get; set; }

    /// <summary>Field, method or property; nothing else can be bound.</summary>
    public MemberTypes MemberType { get; set; }

    public QuickArgumentCache? Argument { get; set; }

    /// <summary>What is passed: the constant, or what the event brought with it.</summary>
    public object? ArgumentValue { get; private set; }

    /// <summary>Passes on the argument of the event in place of the constant.</summary>
    public bool IsDynamic { get; set; }

    public bool IsCallEnabled { get; set; } = true;
    public FieldInfo? FieldInfo { get; private set; }
    public QuickActionGroup ActionGroup { get; private set; } = new();

    internal bool CanBind => IsCallEnabled && Target.Alive() != null && !string.IsNullOrEmpty(MemberName);

    public void SetDynamicArgument(object? value)
    {
        if (IsCallEnabled && IsDynamic) ArgumentValue = value;
    }

    public void Invoke()
    {
        if (!IsCallEnabled || Target.Alive() is not { } target) return;
        if (MemberType == MemberTypes.Field) FieldInfo?.SetValue(target, ArgumentValue);
        else if (!IsDynamic) ActionGroup.Invoke(ArgumentValue, Argument?.SupportedType ?? QuickSupportedTypes.Void);
    }

    internal void BindConstant()
    {
        if (!CanBind || IsDynamic || Argument == null) return;
        ArgumentValue = Argument.GetArgumentValue();
        ActionGroup = new QuickActionGroup();
        if (Resolve(Argument.GetArgumentType(), QuickEventBase.GetActionType(Argument.SupportedType)) is { } bound)
            ActionGroup.SetDelegate(bound, Argument.SupportedType);
    }

    /// <summary>
    /// Finds the member by its name. A field is kept for later; a setter or method comes back as a callable, or null
    /// when its signature does not fit.
    /// </summary>
    internal Delegate? Resolve(Type? argument, Type actionType)
    {
        var type = Target!.GetType();
        if (MemberType == MemberTypes.Field)
        {
            FieldInfo = type.GetField(MemberName!);
            return null;
        }
        var method = MemberType switch
        {
            MemberTypes.Property => type.GetProperty(MemberName!)?.GetSetMethod(),
            MemberTypes.Method => type.GetMethods().FirstOrDefault(each =>
                each.Name == MemberName && Takes(each, argument)),
            _ => null,
        };
        return method == null ? null : Delegate.CreateDelegate(actionType, Target, method, throwOnBindFailure: false);
    }

    /// <summary>Exactly this type: a method that takes any object is not meant for a text.</summary>
    static bool Takes(MethodInfo method, Type? argument) =>
        method.GetParameters().Select(taken => taken.ParameterType).SequenceEqual(argument == null ? [] : [argument]);
}

public sealed class QuickPersistentCallGroup
{
    public List<QuickPersistentCall> Calls { get; init; } = [];
}

/// <summary>What was chosen in a layout tool's menu of components and their members.</summary>
public sealed record GenericMenuData(int SelectedComponent, int SelectedMember, bool IsDynamic);
