/*
 * Names two packages and their versions; KitPackage reads these constants by reflection, so their
 * names must stay as they are.
 */
namespace Corvane.Analytics
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Metrics.Analytics";
        public const string PackageVersion = "4.0.0";
    }
}

namespace Corvane.Analytics.Adapters
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Metrics.Analytics.Services.Log";
        public const string PackageVersion = "2.0.0";
    }
}
