using System.Reflection;

namespace Corvane.Core;

/// <summary>
/// A package as its class PackageInfo describes it. It holds the classes of that namespace. Where packages share their
/// folder's namespace, each lists in "Classes" how the names of its own begin.
/// </summary>
public sealed class KitPackage
{
    // Named one by one: a search would load every class of the kit, which takes longer than a frame.
    static readonly Type[] infos =
    [
        typeof(Analytics.PackageInfo),
        typeof(Analytics.Adapters.PackageInfo),
        typeof(Attribution.PackageInfo),
        typeof(Attribution.OfAnalytics.PackageInfo),
        typeof(Attribution.OfAuthentication.PackageInfo),
        typeof(Attribution.OfCvTrack.PackageInfo),
        typeof(Attribution.OfExperiments.PackageInfo),
        typeof(CvTrack.PackageInfo),
        typeof(Localisation.PackageInfo),
        typeof(Localisation.EngineSide.PackageInfo),
        typeof(RemoteLog.PackageInfo),
        typeof(Runtime.PackageInfo),
        typeof(Runtime.DeviceFacts.PackageInfo),
        typeof(Runtime.DeviceFacts.EngineSide.PackageInfo),
        typeof(Runtime.EngineSide.PackageInfo),
        typeof(Runtime.WebSockets.PackageInfo),
        typeof(Runtime.WebSockets.EngineSide.PackageInfo),
        typeof(Services.Compliance.PackageInfo),
        typeof(Services.CsReport.PackageInfo),
        typeof(Services.Finder.PackageInfo),
        typeof(Services.Notifications.PackageInfo),
        typeof(Services.ProfanityFilter.PackageInfo),
        typeof(Services.Storage.PackageInfo),
        typeof(Social.PackageInfo),
        typeof(Social.Conversations.PackageInfo),
        typeof(Tracking.PackageInfo),
    ];

    readonly string[] beginnings;

    KitPackage(Type info)
    {
        ClassName = info.FullName!;
        Name = (string)Read("PackageName")!;
        Version = (string)Read("PackageVersion")!;
        var folder = string.Join('.', info.Namespace!.Split('.').Take(2));
        beginnings = Read("Classes") is string[] classes
            ? [.. classes.Select(name => $"{folder}.{name}")]
            : [info.Namespace + "."];

        object? Read(string field) => info.GetField(field, BindingFlags.Public | BindingFlags.Static)?.GetValue(null);
    }

    public static IReadOnlyList<KitPackage> All { get; } = Array.ConvertAll(infos, info => new KitPackage(info));

    public string Name { get; }
    public string Version { get; }

    /// <summary>The full name of its class PackageInfo.</summary>
    public string ClassName { get; }

    /// <summary>The package that names most of the class's full name, if any does.</summary>
    public static KitPackage? Of(string className) =>
        All.Where(package => package.Fit(className) > 0).MaxBy(package => package.Fit(className));

    int Fit(string className) =>
        beginnings.Max(beginning => className.StartsWith(beginning, StringComparison.Ordinal) ? beginning.Length : 0);
}
