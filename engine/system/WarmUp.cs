using System.Reflection;
using System.Reflection.Emit;
using System.Runtime.CompilerServices;

namespace Vaelo;

/// <summary>
/// Code is compiled when it first runs, which is most of the time that a screen takes to be shown for the first time.
/// This compiles it beforehand, on another core.
/// </summary>
public static class WarmUp
{
    /// <summary>
    /// Generic code is followed through this many calls; further down lie only roads that are rarely taken.
    /// </summary>
    const int Depth = 4;

    const BindingFlags Own = BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Instance | BindingFlags.Static
        | BindingFlags.DeclaredOnly;

    static readonly Dictionary<short, OperandType> operands = typeof(OpCodes).GetFields()
        .Select(field => (OpCode)field.GetValue(null)!).ToDictionary(code => code.Value, code => code.OperandType);

    public static Task Compile(IEnumerable<Type> types) => Task.Factory.StartNew(() =>
    {
        HashSet<MethodBase> known = [];
        var methods = types.Where(type => !type.IsSubclassOf(typeof(Delegate)))
            .SelectMany(type => type.GetMethods(Own).Concat<MethodBase>(type.GetConstructors(Own)));
        for (var depth = 0; depth <= Depth; depth++)
        {
            var found = methods.Where(method => HasCode(method) && known.Add(method)).ToList();
            found.ForEach(Prepare);
            // Generic code is compiled for each use of it, and only its callers tell which those are.
            methods = found.SelectMany(Calls).Where(IsNewUse).SelectMany(WithOverrides);
        }
    }, TaskCreationOptions.LongRunning);

    static bool HasCode(MethodBase method) => !method.ContainsGenericParameters && method.GetMethodBody() != null;

    /// <summary>All uses with classes share one code, and the platform brings its own along.</summary>
    static bool IsNewUse(MethodBase called) => TypeArguments(called)
        .Any(type => type.IsValueType || called.DeclaringType!.Namespace?.StartsWith(nameof(System)) != true);

    static IEnumerable<Type> TypeArguments(MethodBase method) =>
        method.DeclaringType!.GenericTypeArguments.Concat(method.IsGenericMethod ? method.GetGenericArguments() : []);

    static void Prepare(MethodBase method) =>
        RuntimeHelpers.PrepareMethod(method.MethodHandle, [.. TypeArguments(method).Select(type => type.TypeHandle)]);

    /// <summary>No call names the methods of a new object that are reached through its interfaces.</summary>
    static IEnumerable<MethodBase> WithOverrides(MethodBase called) => called.IsConstructor
        ? [called, .. called.DeclaringType!.GetMethods(Own).Where(method => method.IsVirtual)]
        : [called];

    static IEnumerable<MethodBase> Calls(MethodBase method)
    {
        var code = method.GetMethodBody()!.GetILAsByteArray()!;
        var ofMethod = method.IsGenericMethod ? method.GetGenericArguments() : null;
        for (var at = 0; at < code.Length;)
        {
            var first = code[at++];
            var operand = operands[first == OpCodes.Prefix1.Value ? (short)(first << 8 | code[at++]) : first];
            if (operand == OperandType.InlineMethod)
            {
                var token = BitConverter.ToInt32(code, at);
                yield return method.Module.ResolveMethod(token, method.DeclaringType!.GenericTypeArguments, ofMethod)!;
            }
            at += operand switch
            {
                OperandType.InlineNone => 0,
                OperandType.ShortInlineBrTarget or OperandType.ShortInlineI or OperandType.ShortInlineVar => 1,
                OperandType.InlineVar => 2,
                OperandType.InlineI8 or OperandType.InlineR => 8,
                OperandType.InlineSwitch => 4 + 4 * BitConverter.ToInt32(code, at),
                _ => 4,
            };
        }
    }
}
