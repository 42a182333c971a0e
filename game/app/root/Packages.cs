/*
 * Registers the kit's packages on the builder that the constructor of PackageProviderCvk passes
 * in, before that constructor adds the game's own factories and decorators. Each call only names a
 * type, and the container itself is made later by Build. A new package belongs after those that it
 * builds on.
 */
using Corvane.Analytics;
using Corvane.Attribution;
using Corvane.CvTrack;
using Corvane.RemoteLog;

namespace Pictaro.App;

/// <summary>The kit's packages in the order in which they are registered.</summary>
static class Packages
{
    public static void RegisterAll(Cvk.Builder builder)
    {
        // The core comes first: utilities, platform and net, ahead of the services.
        builder.Register<CvkDependencyCoreUtil>();
        builder.Register<CvkDependencyCoreUtilVaelo>();
        builder.Register<CvkDependencyCorePlatform>();
        builder.Register<CvkDependencyCoreNetVaelo>();
        builder.Register<CvkDependencyServicesCommon>();
        builder.Register<CvkDependencyServicesPalvin>();
        builder.Register<CvkDependencyServicesLog>();
        builder.Register<CvkDependencyServicesTrack>();
        builder.Register<CvkDependencyMetricsCvTrack>();
        builder.Register<CvkDependencyMetricsAnalytics>();
        builder.Register<CvkDependencyServicesOvra>();
        builder.Register<CvkDependencyMetricsUserAcquisitionVaelo>();
        // This and the next two tie user acquisition to analytics, Ovra and CvTrack, and stand
        // after both sides of each tie.
        builder.Register<CvkDependencyMetricsUserAcquisitionAnalyticsVaelo>();
        builder.Register<CvkDependencyMetricsUserAcquisitionOvraVaelo>();
        builder.Register<CvkDependencyMetricsUserAcquisitionCvTrackVaelo>();
        builder.Register<CvkDependencyServicesIdentity>();
        builder.Register<CvkDependencyServicesMessaging>();
        builder.Register<CvkDependencyAuthentication>();
        builder.Register<CvkDependencyAuthenticationFacebook>();
        builder.Register<CvkDependencyAuthenticationFacebookVaelo>();
        builder.Register<CvkDependencyAuthenticationSignInWithApple>();
        builder.Register<CvkDependencyAuthenticationSignInWithAppleVaelo>();
        // Joins user acquisition with authentication, so it has to wait until here and cannot
        // stand with its kin above.
        builder.Register<CvkDependencyMetricsUserAcquisitionAuthenticationVaelo>();
        builder.Register<CvkDependencyServicesStorage>();
        builder.Register<CvkDependencyServicesConversationPalvin>();
        builder.Register<CvkDependencyMessagingNotificationsVaelo>();
        builder.Register<CvkDependencyServicesFinder>();
        builder.Register<CvkDependencyServicesCompliance>();
        // Stands after both the analytics and the log that it connects.
        builder.Register<CvkDependencyMetricsAnalyticsServicesLog>();
        builder.Register<CvkDependencyContentLocalization>();
        builder.Register<CvkDependencyServicesProfanityFilter>();
        builder.Register<CvkDependencyServicesCsReport>();
    }
}
