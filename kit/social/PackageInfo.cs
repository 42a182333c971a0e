// Log entries name the package of the class that wrote them, found by its namespace.
namespace Corvane.Social
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Cvk.Services.Palvin";
        public const string PackageVersion = "4.2.3";
        public const string ReleaseVersion = "CVK-1-R1-CS";
    }
}

namespace Corvane.Social.Conversations
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Cvk.Services.Conversation";
        public const string PackageVersion = "4.0.2";
    }
}
