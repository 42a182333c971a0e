namespace Corvane.Services;

/// <summary>
/// The service client, through which all services send. A game may register a client of its own in its place.
/// </summary>
public sealed class CvkDependencyServicesCommon
    : Cvk.Dependency<CvkDependencyCoreNet, CvkDependencyCorePlatform, CvkDependencyCoreUtil>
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
        builder.SetFactory<ServicesCommonPackageBase>(init =>
            new ServicesCommonContainerPackage(init.Get<ServiceClientBase>()));
        builder.SetFactory<ServiceClientBase>(
            init => new ServiceClient(init.Get<WebClientBase>(), init.Get<ServicesSettings>(),
                init.Get<DeviceInfoBase>()));
    }
}
