using Corvane.Tracking;

namespace Pictaro.App;

/// <summary>The kit's packages in the order in which they are registered. Those still to come stand in their places.</summary>
static class Packages
{
    public static void RegisterAll(Cvk.Builder builder)
    {
        builder.Register<CvkDependencyCoreUtil>();
        builder.Register<CvkDependencyCoreUtilVaelo>();
        builder.Register<CvkDependencyCorePlatform>();
        builder.Register<CvkDependencyCoreNetVaelo>();
        builder.Register<CvkDependencyServicesCommon>();
        builder.Register<CvkDependencyServicesPalvin>();
        // CvkDependencyServicesLog
        builder.Register<CvkDependencyServicesTrack>();
        // CvkDependencyMetricsCvTrack
        // CvkDependencyMetricsAnalytics
        builder.Register<CvkDependencyServicesOvra>();
        // CvkDependencyMetricsUserAcquisitionVaelo
        // CvkDependencyMetricsUserAcquisitionAnalyticsVaelo
        // CvkDependencyMetricsUserAcquisitionOvraVaelo
        // CvkDependencyMetricsUserAcquisitionCvTrackVaelo
        builder.Register<CvkDependencyServicesIdentity>();
        builder.Register<CvkDependencyServicesMessaging>();
        builder.Register<CvkDependencyAuthentication>();
        // CvkDependencyAuthenticationFacebook
        // CvkDependencyAuthenticationFacebookVaelo
        // CvkDependencyAuthenticationSignInWithApple
        // CvkDependencyAuthenticationSignInWithAppleVaelo
        // CvkDependencyMetricsUserAcquisitionAuthenticationVaelo
        builder.Register<CvkDependencyServicesStorage>();
        builder.Register<CvkDependencyServicesConversationPalvin>();
        builder.Register<CvkDependencyMessagingNotificationsVaelo>();
        // CvkDependencyServicesFinder
        // CvkDependencyServicesCompliance
        // CvkDependencyMetricsAnalyticsServicesLog
        builder.Register<CvkDependencyContentLocalization>();
        builder.Register<CvkDependencyServicesProfanityFilter>();
        // CvkDependencyServicesCsReport
    }
}
