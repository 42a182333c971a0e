namespace Corvane.Ui;

/// <summary>Tells a layout tool which members and arguments may be wired to an event.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class EventFilterAttribute : Attribute
{
    public EventFilterAttribute(TargetFilter targets) => TargetFilters = targets;

    public EventFilterAttribute(TargetTypeFilter types) => TypeFilters = types;

    public EventFilterAttribute(TargetFilter targets, TargetTypeFilter types) =>
        (TargetFilters, TypeFilters) = (targets, types);

    public TargetFilter TargetFilters { get; } = TargetFilter.Static | TargetFilter.Dynamic;
    public TargetTypeFilter TypeFilters { get; } = TargetTypeFilter.Any;
}

/// <summary>Static: calls with a constant. Dynamic: calls that take the event's own argument.</summary>
[Flags]
public enum TargetFilter
{
    StaticField = 1,
    StaticProperty = 2,
    StaticMethod = 4,
    Static = StaticField | StaticProperty | StaticMethod,
    DynamicField = 8,
    DynamicProperty = 16,
    DynamicMethod = 32,
    Dynamic = DynamicField | DynamicProperty | DynamicMethod,
}

[Flags]
public enum TargetTypeFilter
{
    Void = 1,
    String = 2,
    Int = 4,
    Float = 8,
    Bool = 16,
    Color = 32,
    Vector2 = 64,
    Vector3 = 128,
    Object = 256,
    GameObject = 512,
    Transform = 1024,
    Enum = 2048,
    Any = 4095,
}
