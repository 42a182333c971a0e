using System.Globalization;
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;

namespace Pictaro.Backend;

/// <summary>The networks that this computer is in.</summary>
public static class Surroundings
{
    /// <summary>False while there are only those within the computer, such as that of a virtual machine.</summary>
    public static bool LeadAnywhere => Networks.Any(network => DistanceToAnywhere(network) < int.MaxValue);

    static IEnumerable<NetworkInterface> Networks => NetworkInterface.GetAllNetworkInterfaces()
        .Where(network => network.OperationalStatus == OperationalStatus.Up);

    /// <summary>Where others in the same network find this computer. None when it is in no network.</summary>
    public static IPAddress? OwnAddress()
    {
        var wayOut = FindWayOut();
        return Networks
            // The tunnel of a VPN has no hardware. It may take all that leaves, and yet nobody nearby comes in by it.
            .OrderByDescending(network => network.GetPhysicalAddress().GetAddressBytes().Length > 0)
            .ThenBy(DistanceToAnywhere)
            // Those for players of other games pass for hardware, with a gateway that leads nowhere.
            .ThenByDescending(network => AddressesOf(network).Contains(wayOut))
            .SelectMany(AddressesOf)
            .FirstOrDefault(own => own.AddressFamily == AddressFamily.InterNetwork && !IPAddress.IsLoopback(own));
    }

    static IEnumerable<IPAddress> AddressesOf(NetworkInterface network) =>
        network.GetIPProperties().UnicastAddresses.Select(own => own.Address);

    /// <summary>Where this computer would begin to send to somewhere far away. Nothing is sent.</summary>
    static IPAddress? FindWayOut()
    {
        try
        {
            using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
            socket.Connect(IPAddress.Parse("198.51.100.1"), 9);
            return (socket.LocalEndPoint as IPEndPoint)?.Address;
        }
        catch (SocketException)
        {
            return null;
        }
    }

    /// <summary>The metric of the default route by this network.</summary>
    static int DistanceToAnywhere(NetworkInterface network)
    {
        if (!OperatingSystem.IsLinux())
            return network.GetIPProperties().GatewayAddresses.Count > 0 ? 0 : int.MaxValue;
        // Linux names the gateways of all routes, of which a VPN brings several. The default ones lead to 0.0.0.0/0.
        const string zero = "00000000";
        return File.ReadLines("/proc/net/route")
            .Select(line => line.Split('\t'))
            .Where(route => route is [var name, zero, _, _, _, _, _, zero, ..] && name == network.Name)
            .Select(route => int.Parse(route[6], CultureInfo.InvariantCulture))
            .DefaultIfEmpty(int.MaxValue)
            .Min();
    }
}
