namespace Corvane.Core;

/// <summary>The type with a single value, for slots that need a type but no information.</summary>
public readonly record struct Unit : IComparable, IComparable<Unit>
{
    public int CompareTo(Unit other) => 0;
    public int CompareTo(object? other) => other switch
    {
        null => 1,
        Unit => 0,
        _ => throw new ArgumentException("Argument other must be a Unit", nameof(other)),
    };

    public static bool operator <(Unit left, Unit right) => false;
    public static bool operator >(Unit left, Unit right) => false;
    public static bool operator <=(Unit left, Unit right) => true;
    public static bool operator >=(Unit left, Unit right) => true;

    public override string ToString() => "()";
}
