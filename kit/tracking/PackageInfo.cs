/*
 * Names the package and its version as constants, which other assemblies copy in when they are
 * compiled.
 */
namespace Corvane.Tracking;

public static class PackageInfo
{
    public const string PackageName = "Corvane.Cvk.Services.Track";
    public const string PackageVersion = "8.0.0";
}
