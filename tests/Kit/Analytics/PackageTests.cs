/*
 * Builds analytics by hand from its parts, without a container, and follows it from start to
 * disposal. The lifecycle is the only link to the application: its pauses reach the hooks of the
 * package until the package is disposed.
 */
using Corvane.Analytics;
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;
using Corvane.Tracking;
using Kit.Tests.Services;

namespace Kit.Tests.Analytics;

/// <summary>Analytics in a program that has no container.</summary>
public sealed class PackageTests : ServiceTest
{
    /// <summary>
    /// The active check completes at once, so the tests need no connection.
    /// </summary>
    sealed class Network(ThreadDispatcherBase dispatcher) : NetStatusBase(new(), dispatcher)
    {
        protected override Task ActiveCheck() => Task.CompletedTask;
    }

    [Fact]
    public void The_package_follows_the_application_until_it_is_disposed()
    {
        var (mainThread, preferences) = (new ManualThreadDispatcher(false), new InMemoryPreferences());
        using var network = new Network(mainThread);
#pragma warning disable CS0618 // The only tracking that needs no container.
        using var tracking = new TrackPackage(new(), Client, network, preferences, new DeviceInfoDefault(),
            new ManualHeartBeat(), mainThread);
#pragma warning restore CS0618
        var (common, lifecycle) = (new ServicesCommonContainerPackage(Client), new ApplicationLifecycle());
        var package = new AnalyticsPackage(new("5000", "1.2"), tracking, preferences, common, lifecycle);
        var pauses = 0;
        package.AnalyticsHooks!.AppPaused += (_, _) => pauses++;
        lifecycle.Start();
        lifecycle.Pause(true);
        lifecycle.Pause(false);

        // Opened just before the disposal, so that Assert.Single sees only what comes from then
        // on.
        using var errors = new LogCapture();
        package.Dispose();
        lifecycle.Pause(true);
        // The pause after disposal is not heard, so the count stays at one.
        Assert.Equal(1, pauses);
        Assert.Null(package.AnalyticsSampler);
        Assert.Contains("AnalyticsPackage was already disposed when getting AnalyticsSampler",
            Assert.Single(errors.Take()));
        // Without settings the constructor does not throw, but there is no service to be had.
        Assert.Null(new AnalyticsPackage(null!, tracking, preferences, common, lifecycle).AnalyticsService);
    }
}
