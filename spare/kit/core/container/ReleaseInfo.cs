using System.Reflection;

namespace Corvane.Core;

public sealed record PackageVersionIdentifier(Version Version, string Id);

/// <summary>Which packages of the kit a program holds, as short texts for statistics.</summary>
public sealed class ReleaseInfo(Version cvkVersion)
{
    readonly List<PackageVersionIdentifier> packages = [];

    public Version CvkVersion { get; set; } = cvkVersion;
    public IReadOnlyList<PackageVersionIdentifier> Packages => packages;
    public string VersionStatString => $"{CvkVersion.Major}-{CvkVersion.Minor}-{CvkVersion.Build}";
    public string PackageStatString =>
        string.Join(';',
            packages.OrderBy(package => package.Id, StringComparer.Ordinal)
                .Select(package => $"{package.Id}-{package.Version}"));

    public void AddPackage(PackageVersionIdentifier package) => packages.Add(package);
}

/// <summary>Gathers the classes named PackageInfo, one in the namespace of each package.</summary>
public static class CvkReleaseInfo
{
    /// <summary>For programs whose packages name no release.</summary>
    public static readonly Version CurrentCvkVersion = new("1.1");

    public static ReleaseInfo GetInfo() => GetInfo(AppDomain.CurrentDomain.GetAssemblies());

    public static ReleaseInfo GetInfo(IEnumerable<Assembly> modules)
    {
        var classes = FindClasses(modules);
        var info = new ReleaseInfo(classes.Max(type => Read(type, "ReleaseVersion")) ?? CurrentCvkVersion);
        foreach (var type in classes)
            if (PackageDataManager.GetPackageId(type.FullName!) is { } id
                && Read(type, "PackageVersion") is { } version)
                info.AddPackage(new(version, id));
        return info;
    }

    /// <summary>
    /// A module of the kit holds its own class. Those that are still missing then may be in any other.
    /// </summary>
    static List<Type> FindClasses(IEnumerable<Assembly> modules)
    {
        const string prefix = PackageDataManager.Prefix, suffix = ".Source";
        List<Type> found = [];
        List<Assembly> others = [];
        foreach (var module in modules)
        {
            var name = module.GetName().Name ?? "";
            if (PackageDataManager.AssemblyPrefixFilter.Any(start => name.StartsWith(start, StringComparison.Ordinal)))
                continue;
            var key = name.StartsWith(prefix, StringComparison.Ordinal) ? name[prefix.Length..] : "";
            if (!key.EndsWith(suffix, StringComparison.Ordinal)) others.Add(module);
            else if (FindOwnClass(module, key[..^suffix.Length]) is { } own) found.Add(own);
        }
        foreach (var (_, className) in PackageDataManager.GetPackageNamesAndIds())
            if (!found.Exists(type => type.FullName == className))
                found.AddRange(others.Select(module => module.GetType(className)).OfType<Type>().Take(1));
        return found;
    }

    static Type? FindOwnClass(Assembly module, string key) =>
        module.GetType($"{PackageDataManager.Prefix}{key}.PackageInfo")
        ?? (PackageDataManager.GetClassNameForAssemblyKey(key) is { } className ? module.GetType(className) : null);

    static Version? Read(Type type, string field) =>
        Version.TryParse(type.GetField(field)?.GetValue(null) as string, out var version) ? version : null;
}
