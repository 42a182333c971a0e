using System.Diagnostics.CodeAnalysis;
using System.Reflection;

namespace Corvane.Core;

/// <summary>
/// Finds optional classes by their full names. What was not found once counts as missing for the whole run.
/// </summary>
public static class ReflectionHelper
{
    static readonly AutoCache<string, Type?> types = new(
        name => name == ""
            ? null
            : AppDomain.CurrentDomain.GetAssemblies()
                .Select(assembly => assembly.GetType(name)).FirstOrDefault(type => type != null),
        int.MaxValue);

    public static bool TryResolveType(string qualifiedTypeName, [NotNullWhen(true)] out Type? type) =>
        (type = types[qualifiedTypeName]) != null;

    /// <summary>Reads a public static property; one of another type gives the default.</summary>
    public static bool TryGetProperty<T>(string qualifiedTypeName, string propertyName, out T? value)
    {
        value = default;
        if (!TryResolveType(qualifiedTypeName, out var type)
            || type.GetProperty(propertyName, BindingFlags.Public | BindingFlags.Static) is not { } property)
            return false;
        if (property.GetValue(null) is T found) value = found;
        return true;
    }

    /// <summary>Finds a public static method by its name alone.</summary>
    public static bool TryResolveStaticMethod(string qualifiedTypeName, string methodName,
        [NotNullWhen(true)] out MethodInfo? method)
    {
        method = TryResolveType(qualifiedTypeName, out var type)
            ? type.GetMethods(BindingFlags.Public | BindingFlags.Static).FirstOrDefault(each => each.Name == methodName)
            : null;
        return method != null;
    }

    /// <summary>Makes an instance; false also when its constructor fails.</summary>
    public static bool TryResolve<T>(string qualifiedTypeName, [MaybeNullWhen(false)] out T result,
        params object?[] args)
    {
        result = default;
        try
        {
            if (!TryResolveType(qualifiedTypeName, out var type) || Activator.CreateInstance(type, args) is not T made)
                return false;
            result = made;
            return true;
        }
        catch (Exception)
        {
            return false;
        }
    }
}

public static class ReflectionExtensions
{
    public static Type? GetBaseType(this Type type) => type.BaseType;
    public static bool IsEnum(this Type type) => type.IsEnum;
    public static bool IsGenericType(this Type type) => type.IsGenericType;
    public static MemberTypes GetMemberType(this MemberInfo member) => member.MemberType;
    public static Assembly GetAssembly(this Type type) => type.Assembly;
}
