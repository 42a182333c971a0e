// Release facts of the service packages, which share one namespace.
namespace Corvane.Services.Storage
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Cvk.Services.Storage";
        public const string PackageVersion = "1.2.2";
        public static readonly string[] Classes = ["Storage", "Blob"];
    }
}

namespace Corvane.Services.Finder
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Cvk.Services.Finder";
        public const string PackageVersion = "1.1.2";
        public static readonly string[] Classes = ["Finder"];
    }
}

namespace Corvane.Services.Compliance
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Cvk.Services.Compliance";
        public const string PackageVersion = "0.2.2";
        public static readonly string[] Classes = ["Compliance"];
    }
}

namespace Corvane.Services.ProfanityFilter
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Cvk.Services.ProfanityFilter";
        public const string PackageVersion = "1.3.6";
        public static readonly string[] Classes = ["ProfanityFilter"];
    }
}

namespace Corvane.Services.CsReport
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Cvk.Services.CsReport";
        public const string PackageVersion = "1.2.7";
        public static readonly string[] Classes = ["CsReport"];
    }
}

namespace Corvane.Services.Notifications
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Messaging.Notifications";
        public const string PackageVersion = "2.1.3";
        public static readonly string[] Classes = ["Notification", "PushNotification"];
    }
}
