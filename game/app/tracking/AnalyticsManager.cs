using Corvane.Analytics;

namespace Pictaro.App;

/// <summary>Knows how far the start has come, and how long it took until the player could act.</summary>
public sealed class AnalyticsManager : IDisposable
{
    readonly AnalyticsHooks hooks;

    public AnalyticsManager(AnalyticsContainerPackage analytics)
    {
        hooks = analytics.AnalyticsHooks;
        // The start is told before the managers are made.
        AppStarted = analytics.AnalyticsService.SessionId is not null;
        hooks.AppStarted += OnAppStarted;
        hooks.StartInteractive += OnStartInteractive;
        hooks.UserAuthenticated += OnUserAuthenticated;
    }

    public static AnalyticsManager Instance => Game.Get<AnalyticsManager>();

    /// <summary>Since the program was started.</summary>
    public TimeSpan LoadTime { get; set; }
    public bool AppStarted { get; set; }
    public bool StartInteractive { get; set; }
    public bool UserAuthenticated { get; set; }

    public void Dispose()
    {
        hooks.AppStarted -= OnAppStarted;
        hooks.StartInteractive -= OnStartInteractive;
        hooks.UserAuthenticated -= OnUserAuthenticated;
    }

    void OnAppStarted(object? sender, AppStartedEventArgs e)
    {
        hooks.AppStarted -= OnAppStarted;
        AppStarted = true;
    }

    void OnUserAuthenticated(object? sender, UserAuthenticatedEventArgs e)
    {
        hooks.UserAuthenticated -= OnUserAuthenticated;
        UserAuthenticated = true;
    }

    void OnStartInteractive(object? sender, StartInteractiveEventArgs e)
    {
        hooks.StartInteractive -= OnStartInteractive;
        LoadTime = TimeSpan.FromSeconds(Engine.RealTime);
        StartInteractive = true;
    }
}
