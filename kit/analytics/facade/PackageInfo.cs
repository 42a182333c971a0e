/*
 * Gives the package's name and version as constants, compiled into callers.
 */
namespace Corvane.CvTrack;

public static class PackageInfo
{
    public const string PackageName = "Corvane.Metrics.CvTrack";
    public const string PackageVersion = "3.0.0";
}
