/*
 * Bundles web client, settings, status and transport factory, and registers them for the
 * container. NetContainerPackage receives all four ready-made, while NetPackage builds what it is
 * not given. The two Cvk classes register the factories; the engine's one adds only its own web
 * client.
 */
namespace Corvane.Runtime;

/// <summary>The network services in one object.</summary>
public abstract class NetPackageBase : IDisposable
{
    public abstract WebClientBase WebClient { get; }
    public abstract NetSettings Settings { get; }
    public abstract NetStatusBase NetStatus { get; }
    public abstract TransportFactoryBase TransportFactory { get; }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Empty, so a package that owns nothing, such as NetContainerPackage, can be disposed without
    /// ending services that others still use.
    /// </summary>
    protected virtual void Dispose(bool disposing) { }
}

/// <summary>The services of the container, which owns them. When one is missing it holds none.</summary>
public sealed class NetContainerPackage : NetPackageBase
{
    public NetContainerPackage(
        WebClientBase webClient, NetSettings settings, NetStatusBase netStatus, TransportFactoryBase transportFactory)
    {
        // Collects the four checks before the result is asked for, so one missing service does not
        // keep the others from being checked.
        var checks = new MultiPreconditions();
        checks.NotNull(webClient, "webClient");
        checks.NotNull(settings, "settings");
        checks.NotNull(netStatus, "netStatus");
        checks.NotNull(transportFactory, "transportFactory");
        if (!checks.IsSuccessful)
            return;
        WebClient = webClient;
        Settings = settings;
        NetStatus = netStatus;
        TransportFactory = transportFactory;
    }

    /// <summary>
    /// The constructor may return before it assigns these, so they can be null in spite of their
    /// types; null! only quiets the compiler.
    /// </summary>
    public override WebClientBase WebClient { get; } = null!;
    public override NetSettings Settings { get; } = null!;
    public override NetStatusBase NetStatus { get; } = null!;
    public override TransportFactoryBase TransportFactory { get; } = null!;
}

/// <summary>The services for a program without a container. The status ends with it.</summary>
public sealed class NetPackage(
    WebClientBase webClient, ThreadDispatcherBase threadDispatcher, NetSettings settings,
    NetStatusBase? netStatus = null)
    : NetPackageBase
{
    bool disposed;

    public override WebClientBase WebClient { get; } = webClient;
    public override NetSettings Settings { get; } = settings;
    /// <summary>
    /// The dispatcher is needed only for a status made here. A status passed in belongs to this
    /// package from then on, as Dispose ends it too.
    /// </summary>
    public override NetStatusBase NetStatus { get; } =
        netStatus ?? new NetStatus(webClient, threadDispatcher, settings);
    public override TransportFactoryBase TransportFactory { get; } = new TcpTransportFactory();

    protected override void Dispose(bool disposing)
    {
        // A second call does nothing, so the status is disposed only once. Web client and
        // transport factory are left alone.
        if (disposed)
            return;
        disposed = true;
        NetStatus.Dispose();
    }
}

/// <summary>The network services as they are without the engine: every web request fails.</summary>
public sealed class CvkDependencyCoreNet : Cvk.Dependency<CvkDependencyCoreUtil>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory<WebClientBase>(_ => new WebClientNoOp());
        builder.Set(new NetSettings());
        // Asks for services that are registered further down; that works because the lambda runs
        // only when a package is requested.
        builder.SetFactory<NetPackageBase>(init => new NetContainerPackage(
            init.Get<WebClientBase>(), init.Get<NetSettings>(), init.Get<NetStatusBase>(),
            init.Get<TransportFactoryBase>()));
        builder.SetFactory<NetStatusBase>(init => new NetStatus(
            init.Get<WebClientBase>(), init.Get<ThreadDispatcherBase>(), init.Get<NetSettings>()));
        builder.SetFactory<TransportFactoryBase>(_ => new TcpTransportFactory());
    }
}

/// <summary>The same services with the engine's web client.</summary>
public sealed class CvkDependencyCoreNetVaelo : Cvk.Dependency<CvkDependencyCoreUtil, CvkDependencyCoreNet>
{
    /// <summary>
    /// Status and package ask for WebClientBase by type, so they need no registration of their own
    /// here to get the engine's client.
    /// </summary>
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory<WebClientBase>(init => new VaeloWebClient(init.Get<NetSettings>()));
}
