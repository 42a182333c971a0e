namespace Corvane.Runtime;

/// <summary>The network services of the container in one object, whichever of them won.</summary>
public sealed class NetPackage(WebClientBase webClient, NetSettings settings, NetStatusBase netStatus, TransportFactoryBase transportFactory)
{
    public WebClientBase WebClient { get; } = webClient;
    public NetSettings Settings { get; } = settings;
    public NetStatusBase NetStatus { get; } = netStatus;
    public TransportFactoryBase TransportFactory { get; } = transportFactory;
}

/// <summary>The network services as they are without the engine: every web request fails.</summary>
public sealed class CvkDependencyCoreNet : Cvk.Dependency<CvkDependencyCoreUtil>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory<WebClientBase>(_ => new WebClientNoOp());
        builder.Set(new NetSettings());
        builder.SetFactory(init => new NetPackage(
            init.Get<WebClientBase>(), init.Get<NetSettings>(), init.Get<NetStatusBase>(), init.Get<TransportFactoryBase>()));
        builder.SetFactory<NetStatusBase>(init => new NetStatus(
            init.Get<WebClientBase>(), init.Get<ThreadDispatcherBase>(), init.Get<NetSettings>()));
        builder.SetFactory<TransportFactoryBase>(_ => new TcpTransportFactory());
    }
}

/// <summary>The same services with the engine's web client.</summary>
public sealed class CvkDependencyCoreNetVaelo : Cvk.Dependency<CvkDependencyCoreUtil, CvkDependencyCoreNet>
{
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory<WebClientBase>(init => new VaeloWebClient(init.Get<NetSettings>()));
}
