namespace Corvane.Account;

/// <summary>It has no service when it was given nothing.</summary>
public sealed class IdentityPackage
{
    public IdentityPackage(IdentityService service)
    {
        if (Preconditions.NotNull(service, "service")) Service = service;
    }

    /// <summary>Without a container.</summary>
    public IdentityPackage(ServiceClientBase serviceClient)
    {
        if (Preconditions.NotNull(serviceClient, "servicesCommon"))
            Service = new(serviceClient, ServiceEnvironment.Production);
    }

    public IdentityService Service { get; } = null!;
}

public sealed class CvkDependencyServicesIdentity : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(_ => ServiceEnvironment.Production);
        builder.SetFactory(init => new IdentityPackage(init.Get<IdentityService>()));
        builder.SetFactory(init => new IdentityService(init.Get<ServiceClientBase>(), init.Get<ServiceEnvironment>()));
    }
}
