namespace Corvane.Runtime;

/// <summary>Is told of every transfer. It is switched off and keeps nothing, so that none of them costs more.</summary>
public static class NetworkProfiler
{
    public static bool IsEnabled => false;
    public static bool TryActivate() => false;
    public static void RegisterNetworkOutgoingTransfer(string url, ulong dataSize) { }
    public static void RegisterNetworkIncomingTransfer(string url, ulong dataSize) { }
    public static object? GetNetworkProfilingResult() => null;
    public static object? SaveState() => null;
    public static void SetState(object? state) { }
    public static void Reset() { }
    public static void Dispose() { }
}
