using System.Reflection;
using System.Runtime.CompilerServices;

namespace Vaelo;

/// <summary>
/// Code is compiled when it first runs, which is most of the time that a screen takes to be shown for the first time.
/// This compiles it beforehand, on another core.
/// </summary>
public static class WarmUp
{
    const BindingFlags Own = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.Static
        | BindingFlags.DeclaredOnly;

    public static Task Compile(IEnumerable<Type> types) => Task.Factory.StartNew(() =>
    {
        foreach (var type in types.Where(type => !type.ContainsGenericParameters && !type.IsSubclassOf(typeof(Delegate))))
            foreach (var method in type.GetMethods(Own).Concat<MethodBase>(type.GetConstructors(Own)))
                if (method is { IsAbstract: false, ContainsGenericParameters: false } && method.GetMethodBody() != null)
                    RuntimeHelpers.PrepareMethod(method.MethodHandle);
    }, TaskCreationOptions.LongRunning);
}
