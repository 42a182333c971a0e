namespace Corvane.Core;

/// <summary>Where the classes named PackageInfo are, and under which ids statistics know their packages.</summary>
public static class PackageDataManager
{
    /// <summary>A module of the kit is called this, its key and ".Source".</summary>
    internal const string Prefix = "Corvane.";

    // The place in this list makes the id ("AA", "AB"...), so new packages go to its end. Not every program holds
    // them all.
    static readonly string[] knownPackages =
    [
        "Corvane.Core.Net", "Corvane.Core.Net.Vaelo", "Corvane.Core.Platform", "Corvane.Core.Platform.Vaelo",
        "Corvane.Core.WebSocket", "Corvane.Core.WebSocket.Vaelo",
        "Corvane.Content.CvLocalization", "Corvane.Content.CvLocalization.Vaelo",
        "Corvane.Cvk.Services.Compliance", "Corvane.Cvk.Services.Conversation", "Corvane.Cvk.Services.CsReport",
        "Corvane.Cvk.Services.Finder", "Corvane.Cvk.Services.Log", "Corvane.Cvk.Services.Palvin",
        "Corvane.Cvk.Services.ProfanityFilter", "Corvane.Cvk.Services.Storage", "Corvane.Cvk.Services.Track",
        "Corvane.Messaging.Notifications",
        "Corvane.Metrics.Analytics", "Corvane.Metrics.Analytics.Services.Log", "Corvane.Metrics.CvTrack",
        "Corvane.Metrics.UserAcquisition", "Corvane.Metrics.UserAcquisition.Analytics.Vaelo",
        "Corvane.Metrics.UserAcquisition.Authentication.Vaelo", "Corvane.Metrics.UserAcquisition.CvTrack.Vaelo",
        "Corvane.Metrics.UserAcquisition.OVRA.Vaelo",
    ];

    /// <summary>How the names of modules begin that are never searched.</summary>
    internal static readonly string[] AssemblyPrefixFilter =
        ["Vaelo", "System", "Microsoft", "Google", "Facebook", "AWS"];

    static readonly Dictionary<string, string> classNameByKey =
        KitPackage.All.ToDictionary(package => package.Name[Prefix.Length..], package => package.ClassName);

    public static string? GetPackageId(string className)
    {
        var place = Array.FindIndex(knownPackages, name =>
            className == name + ".PackageInfo" || className == GetClassNameForAssemblyKey(name[Prefix.Length..]));
        return place < 0 ? null : $"{(char)('A' + place / 26)}{(char)('A' + place % 26)}";
    }

    public static string? GetClassNameForAssemblyKey(string key) => classNameByKey.GetValueOrDefault(key);

    /// <summary>Every module key with the name of its class.</summary>
    public static IEnumerable<KeyValuePair<string, string>> GetPackageNamesAndIds() => classNameByKey;
}
