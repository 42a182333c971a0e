using System.Net;
using System.Runtime.CompilerServices;

static class OwnMachine
{
    /// <summary>Tests talk to this machine alone, whatever stands between it and the network.</summary>
    [ModuleInitializer]
    internal static void ForgetProxies() => HttpClient.DefaultProxy = new WebProxy();
}
