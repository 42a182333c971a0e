/*
 * Gives callers one way to reach the service client and its settings, whoever owns the client. One
 * package borrows a client and leaves it alone on Dispose; the other makes a client and disposes
 * it. In both, Settings is read through Client, so it is null whenever Client is.
 */
namespace Corvane.Services;

/// <summary>What all service packages share.</summary>
public abstract class ServicesCommonPackageBase : IDisposable
{
    public abstract ServicesSettings? Settings { get; }
    public abstract ServiceClientBase? Client { get; }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing) { }
}

/// <summary>Over the container's client, which the container ends.</summary>
public sealed class ServicesCommonContainerPackage(ServiceClientBase client) : ServicesCommonPackageBase
{
    public override ServiceClientBase? Client { get; } = Given.All((client, "client")) ? client : null;
    public override ServicesSettings? Settings => Client?.Settings;
}

/// <summary>For a program without a container. Its client ends with it.</summary>
public sealed class ServicesCommonPackage : ServicesCommonPackageBase
{
    readonly ServiceClient? client;
    bool disposed;

    public ServicesCommonPackage(NetPackageBase net, ServicesSettings settings)
        : this(net, settings, DeviceInfo.Instance) { }

    public ServicesCommonPackage(NetPackageBase net, ServicesSettings settings, DeviceInfoBase deviceInfo)
    {
        // With an argument missing no client is made, and Client stays null for the life of the
        // package.
        if (Given.All((net, "net"), (settings, "settings"), (deviceInfo, "deviceInfo")))
            client = new(net.WebClient, settings, deviceInfo);
    }

    public override ServiceClientBase? Client => Preconditions.False(disposed, "disposed") ? client : null;
    public override ServicesSettings? Settings => Client?.Settings;

    protected override void Dispose(bool disposing)
    {
        if (disposed || !disposing) return;
        // Set before the client is disposed, so code that runs during its disposal already gets
        // null from Client, and a second Dispose returns above.
        disposed = true;
        client?.Dispose();
    }
}
