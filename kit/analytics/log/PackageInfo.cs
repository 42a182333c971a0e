namespace Corvane.RemoteLog;

public static class PackageInfo
{
    public const string PackageName = "Corvane.Cvk.Services.Log";
    public const string PackageVersion = "3.2.2";
    public const string ReleaseVersion = "CVK-1-R1-CS";
}
