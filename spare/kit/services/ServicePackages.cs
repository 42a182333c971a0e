/*
 * Builds a single service on the client of a common package, for programs that wire things by
 * hand. The base class calls the given factory once, during construction, and each subclass
 * supplies that factory and perhaps a message. With a message, Service is null after Dispose;
 * without one, the service stays available. Dispose only sets a flag and leaves both service and
 * client alone.
 */
namespace Corvane.Services;

/// <summary>
/// One service for a program without a container. Some are not to be had once their package has ended.
/// </summary>
public abstract class ServicePackage<TService>(
    ServicesCommonPackageBase servicesCommon, Func<ServiceClientBase, TService> make, string? disposedMessage = null)
    : IDisposable where TService : class
{
    /// <summary>
    /// Null when the common package or its client is missing; the factory is then not called.
    /// </summary>
    readonly TService? service =
        Given.All((servicesCommon, "servicesCommon")) && servicesCommon.Client is { } client ? make(client) : null;
    bool disposed;

    /// <summary>
    /// After Dispose a StoragePackage gives null here, while a FinderPackage, which has no message,
    /// still gives its service.
    /// </summary>
    public TService? Service =>
        disposedMessage is null || Preconditions.False(disposed, disposedMessage) ? service : null;

    public void Dispose()
    {
        disposed = true;
        GC.SuppressFinalize(this);
    }
}

public sealed class StoragePackage(ServicesCommonPackageBase servicesCommon)
    : ServicePackage<StorageService>(servicesCommon, client => new(client), "disposed");

/// <summary>
/// Without a device info of its own it takes the shared instance, looked up when the service is
/// made.
/// </summary>
public sealed class OVRAPackage(ServicesCommonPackageBase servicesCommon, DeviceInfoBase? deviceInfo = null)
    : ServicePackage<OVRAService>(servicesCommon, client => new(client, deviceInfo ?? DeviceInfo.Instance), "disposed");

public sealed class MessagingPackage(ServicesCommonPackageBase servicesCommon) : ServicePackage<MessagingService>(
    servicesCommon, client => new(client, DeviceInfo.Instance), "Messaging Package is disposed");

public sealed class CsReportPackage(ServicesCommonPackageBase servicesCommon)
    : ServicePackage<CsReportService>(servicesCommon, client => new(client), "CS Report Package is disposed");

public sealed class FinderPackage(ServicesCommonPackageBase servicesCommon)
    : ServicePackage<FinderService>(servicesCommon, client => new(client));

public sealed class ProfanityFilterPackage(ServicesCommonPackageBase servicesCommon)
    : ServicePackage<ProfanityFilterService>(servicesCommon, client => new(client));

public sealed class CompliancePackage : ServicePackage<ComplianceService>
{
    public CompliancePackage(ServicesCommonPackageBase servicesCommon, PreferencesBase preferences)
        : base(servicesCommon, client => new(client))
    {
        // The base constructor has already run, so Service is settled here. That it exists also
        // proves that there was a client, which the last argument relies on.
        if (Given.All((preferences, "preferences")) && Service is { } service)
            PinCache = new(preferences, service, servicesCommon.Client!);
    }

    /// <summary>
    /// Null when the preferences or the service were missing at construction.
    /// </summary>
    public CompliancePinCache? PinCache { get; }
}
