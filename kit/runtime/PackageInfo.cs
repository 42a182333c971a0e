// Log entries name the package of the class that wrote them, found by its namespace or by how its name begins.
namespace Corvane.Runtime
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Core.Net";
        public const string PackageVersion = "3.4.7";
        public const string ReleaseVersion = "CVK-1-R1-CS";
        public static readonly string[] Classes = ["Net", "Reachability", "QueuedWeb", "Tcp", "Transport", "Web"];
    }
}

namespace Corvane.Runtime.EngineSide
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Core.Net.Vaelo";
        public const string PackageVersion = "2.2.11";
        public const string ReleaseVersion = "CVK-1-R1-CS";
        public static readonly string[] Classes = ["VaeloWeb", "BackEndWatch"];
    }
}

namespace Corvane.Runtime.DeviceFacts
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Core.Platform";
        public const string PackageVersion = "0.14.0";
        public const string ReleaseVersion = "CVK-1-R1-CS";
        public static readonly string[] Classes = ["Device"];
    }
}

namespace Corvane.Runtime.DeviceFacts.EngineSide
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Core.Platform.Vaelo";
        public const string PackageVersion = "0.11.1";
        public const string ReleaseVersion = "CVK-1-R1-CS";
        public static readonly string[] Classes = ["DeviceInfoDesktop", "DeviceInfoVaelo", "PluginCallback"];
    }
}

namespace Corvane.Runtime.WebSockets
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Core.WebSocket";
        public const string PackageVersion = "3.0.4";
        public const string ReleaseVersion = "CVK-1-R1-CS";
        public static readonly string[] Classes = ["WebSocket", "Wsock"];
    }
}

namespace Corvane.Runtime.WebSockets.EngineSide
{
    public static class PackageInfo
    {
        public const string PackageName = "Corvane.Core.WebSocket.Vaelo";
        public const string PackageVersion = "1.1.4";
        public static readonly string[] Classes = ["WebSocketJavascript"];
    }
}
