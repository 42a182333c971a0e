using System.Reflection;

namespace Corvane.Core;

/// <summary>
/// A package as its class PackageInfo describes it. It holds the classes of that namespace. Where packages share their
/// folder's namespace, each lists in "Classes" how the names of its own begin.
/// </summary>
public sealed class KitPackage
{
    static readonly Lazy<KitPackage[]> all = new(() =>
        [.. typeof(KitPackage).Assembly.GetTypes().Where(type => type.Name == "PackageInfo")
            .Select(type => new KitPackage(type))]);

    readonly string[] beginnings;

    KitPackage(Type info)
    {
        Name = (string)Read("PackageName")!;
        Version = (string)Read("PackageVersion")!;
        ReleaseVersion = (string?)Read("ReleaseVersion");
        var folder = string.Join('.', info.Namespace!.Split('.').Take(2));
        beginnings = Read("Classes") is string[] classes
            ? [.. classes.Select(name => $"{folder}.{name}")] : [info.Namespace + "."];

        object? Read(string field) => info.GetField(field, BindingFlags.Public | BindingFlags.Static)?.GetValue(null);
    }

    public static IReadOnlyList<KitPackage> All => all.Value;

    public string Name { get; }
    public string Version { get; }
    public string? ReleaseVersion { get; }

    /// <summary>The package that names most of the class's full name, if any does.</summary>
    public static KitPackage? Of(string className) =>
        All.Where(package => package.Fit(className) > 0).MaxBy(package => package.Fit(className));

    int Fit(string className) =>
        beginnings.Max(beginning => className.StartsWith(beginning, StringComparison.Ordinal) ? beginning.Length : 0);
}
