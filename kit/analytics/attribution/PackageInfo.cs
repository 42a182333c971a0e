// Attribution itself, and its bridges to other packages.
namespace Corvane.Attribution
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Metrics.UserAcquisition";
        public const string PackageVersion = "5.0.0";
    }
}

namespace Corvane.Attribution.OfAnalytics
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Metrics.UserAcquisition.Analytics.Vaelo";
        public const string PackageVersion = "2.0.1";
    }
}

namespace Corvane.Attribution.OfAuthentication
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Metrics.UserAcquisition.Authentication.Vaelo";
        public const string PackageVersion = "1.0.7";
        public static readonly string[] Classes = ["AuthenticationFlow"];
    }
}

namespace Corvane.Attribution.OfExperiments
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Metrics.UserAcquisition.OVRA.Vaelo";
        public const string PackageVersion = "1.4.0";
        public static readonly string[] Classes = ["MMPToggleConfigAdapter", "SKAdConversionValueAdapter"];
    }
}

namespace Corvane.Attribution.OfCvTrack
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Metrics.UserAcquisition.CvTrack.Vaelo";
        public const string PackageVersion = "2.0.0";
    }
}
