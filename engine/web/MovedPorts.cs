namespace Vaelo;

/// <summary>
/// A server that comes back may find its ports taken. Whoever knows it by the old ones reaches it all the same.
/// </summary>
public static class MovedPorts
{
    // Read on other threads, so it is only ever replaced as a whole.
    static volatile Dictionary<(string Host, int Port), int> moved = [];

    public static void Set(string host, params ReadOnlySpan<(int Old, int New)> ports)
    {
        var now = new Dictionary<(string, int), int>();
        foreach (var (old, port) in ports) now[(host, old)] = port;
        moved = now;
    }

    public static int Find(string host, int port) => moved.GetValueOrDefault((host, port), port);

    public static Uri Find(Uri address) => Find(address.Host, address.Port) is var port && port != address.Port
        ? new UriBuilder(address) { Port = port }.Uri
        : address;
}
