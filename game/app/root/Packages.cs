namespace Pictaro.App;

/// <summary>The kit's packages in the order in which they are registered.</summary>
static class Packages
{
    public static void RegisterAll(Cvk.Builder builder)
    {
        builder.Register<CvkDependencyCoreUtil>();
        builder.Register<CvkDependencyCoreUtilVaelo>();
        builder.Register<CvkDependencyCorePlatform>();
        builder.Register<CvkDependencyCoreNetVaelo>();
        builder.Register<CvkDependencyServicesCommon>();
        builder.Register<CvkDependencyServicesOvra>();
        builder.Register<CvkDependencyServicesStorage>();
        builder.Register<CvkDependencyContentLocalization>();
    }
}
