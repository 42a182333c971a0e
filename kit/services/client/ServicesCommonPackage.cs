namespace Corvane.Services;

/// <summary>What every service package builds on: the one client, and its settings.</summary>
public sealed class ServicesCommonPackage(ServiceClientBase client)
{
    public ServiceClientBase Client { get; } = client;
    public ServicesSettings Settings => Client.Settings;
}

/// <summary>The service client. A game that registers a client of its own has all services send through that.</summary>
public sealed class CvkDependencyServicesCommon : Cvk.Dependency<CvkDependencyCoreNet, CvkDependencyCorePlatform, CvkDependencyCoreUtil>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(_ => CorvaneServicesEnvironment.Production);
        builder.SetFactory(init => new ServicesSettings.Builder
        {
            CorvaneAppId = init.Get<CvkSettings>().AppId,
            ThreadDispatcher = init.Get<ThreadDispatcherBase>(),
            CorvaneServicesEnvironment = init.Get<CorvaneServicesEnvironment>(),
        }.Build());
        builder.SetFactory(init => new ServicesCommonPackage(init.Get<ServiceClientBase>()));
        builder.SetFactory<ServiceClientBase>(init => new ServiceClient(init.Get<WebClientBase>(), init.Get<ServicesSettings>(), init.Get<DeviceInfoBase>()));
    }
}
