namespace Corvane.Core;

public sealed record PackageVersionIdentifier(Version Version, string Id);

/// <summary>Which packages of the kit a program holds, as short texts for statistics.</summary>
public sealed class ReleaseInfo(Version cvkVersion)
{
    readonly List<PackageVersionIdentifier> packages = [];

    public Version CvkVersion { get; set; } = cvkVersion;
    public IReadOnlyList<PackageVersionIdentifier> Packages => packages;
    public string VersionStatString => $"{CvkVersion.Major}-{CvkVersion.Minor}-{CvkVersion.Build}";
    public string PackageStatString => string.Join(';', packages.OrderBy(package => package.Id, StringComparer.Ordinal).Select(package => $"{package.Id}-{package.Version}"));

    public void AddPackage(PackageVersionIdentifier package) => packages.Add(package);
}

/// <summary>Gathers the classes named PackageInfo, one in the namespace of each package.</summary>
public static class CvkReleaseInfo
{
    /// <summary>For programs whose packages name no release.</summary>
    public static readonly Version CurrentCvkVersion = new("1.1");

    // The place in this list makes the id ("AA", "AB"...), so new packages go to its end. Not every program holds them all.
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

    public static ReleaseInfo GetInfo()
    {
        var info = new ReleaseInfo(KitPackage.All.Max(package => Read(package.ReleaseVersion)) ?? CurrentCvkVersion);
        foreach (var package in KitPackage.All)
        {
            var place = Array.IndexOf(knownPackages, package.Name);
            if (place >= 0 && Read(package.Version) is { } version)
                info.AddPackage(new(version, $"{(char)('A' + place / 26)}{(char)('A' + place % 26)}"));
        }
        return info;
    }

    static Version? Read(string? text) => Version.TryParse(text, out var version) ? version : null;
}
