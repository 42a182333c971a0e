namespace Corvane.Analytics;

/// <summary>The packages that only work together, by the names under which they ask for each other.</summary>
static class Declarations
{
    public const string Analytics = "Corvane.Metrics.Analytics.CvkDependencyMetricsAnalytics";
    public const string AnalyticsGraph =
        "Corvane.Metrics.Analytics.Services.Graph.CvkDependencyMetricsAnalyticsServicesGraph";
    public const string AnalyticsLog =
        "Corvane.Metrics.Analytics.Services.Log.CvkDependencyMetricsAnalyticsServicesLog";
    public const string Authentication = "Corvane.Authentication.CvkDependencyAuthentication";
    public const string CvTrack = "Corvane.Metrics.CvTrack.CvkDependencyMetricsCvTrack";
    public const string Graph = "Corvane.Cvk.Services.Graph.CvkDependencyServicesGraph";
    public const string Log = "Corvane.Cvk.Services.Log.CvkDependencyServicesLog";
    public const string Ovra = "Corvane.Cvk.Services.OVRA.CvkDependencyServicesOvra";

    public const string Attribution =
        "Corvane.Metrics.UserAcquisition.Vaelo.CvkDependencyMetricsUserAcquisitionVaelo";
    public const string AttributionAnalytics =
        "Corvane.Metrics.UserAcquisition.Analytics.Vaelo.CvkDependencyMetricsUserAcquisitionAnalyticsVaelo";
    public const string AttributionAuthentication =
        "Corvane.Metrics.UserAcquisition.Authentication.Vaelo.CvkDependencyMetricsUserAcquisitionAuthenticationVaelo";
    public const string AttributionCvTrack =
        "Corvane.Metrics.UserAcquisition.CvTrack.Vaelo.CvkDependencyMetricsUserAcquisitionCvTrackVaelo";
    public const string AttributionOvra =
        "Corvane.Metrics.UserAcquisition.OVRA.Vaelo.CvkDependencyMetricsUserAcquisitionOvraVaelo";
}

static class Wiring
{
    /// <summary>Acts at the first sign-in of the container, unless the service has been disposed before.</summary>
    public static void OnFirstReady<TService>(this Cvk.Initializer init, Action<ServiceSession> action)
    {
        var client = init.Get<ServiceClientBase>();
        client.Ready += Handle;
        init.OnDispose<TService>(() => client.Ready -= Handle);

        void Handle(object? sender, EventArgs e)
        {
            client.Ready -= Handle;
            // The event is raised in the middle of the sign-in, which must not fail because of a report.
            EventsUtil.SafeInvoke(action, Log<TService>.Instance, client.Session!);
        }
    }
}
