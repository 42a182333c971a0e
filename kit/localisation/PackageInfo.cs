/*
 * Names packages and their versions as constants, which the compiler copies into code that uses
 * them, while the Classes array is read at run time.
 */
namespace Corvane.Localisation
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Content.CvLocalization";
        public const string PackageVersion = "2.1.0";
    }
}

namespace Corvane.Localisation.EngineSide
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Content.CvLocalization.Vaelo";
        public const string PackageVersion = "1.1.12";
        public static readonly string[] Classes = ["Vaelo"];
    }
}
