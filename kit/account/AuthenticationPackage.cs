/*
 * Gathers the account store, token store, tracking and flows of signing in, either from parts it
 * is handed or by building them itself. Each constructor passes its parts through Take, which
 * stores all of them or none, and a refused set raises no exception here but leaves the properties
 * null. The constructor also settles who disposes the parts, and Dispose acts on that.
 */
using Corvane.Tracking;

namespace Corvane.Account;

/// <summary>The parts of signing in. It has none of them when it was not given all that it needs.</summary>
public sealed class AuthenticationPackage : IDisposable
{
    /// <summary>
    /// True only after Take has succeeded in a constructor whose parts belong to the package. It
    /// stays false for parts of a container, so Dispose leaves those alone.
    /// </summary>
    bool ownsParts;

    /// <summary>Of parts that a container has made, and will dispose.</summary>
    public AuthenticationPackage(
        AuthenticationFlowSettings settings, AccountStorePreferences accountStore, SingularSsoTokenStore ssoTokenStore,
        AuthenticationFlowTracking tracking, AuthenticationFlowBase authenticationFlow, MigrationFlow migrationFlow)
    {
        // The migration flow is checked before Take runs, so that without it the other parts are
        // not stored either.
        if (Given.All((settings, "settings"), (migrationFlow, "migrationFlow"))
            && Take(settings, accountStore, ssoTokenStore, tracking, authenticationFlow)) MigrationFlow = migrationFlow;
    }

    /// <summary>Of parts that belong to the package from now on. There is no migration then.</summary>
    public AuthenticationPackage(
        AccountStorePreferences accountStore, SingularSsoTokenStore ssoTokenStore, AuthenticationFlowTracking tracking,
        AuthenticationFlowBase authenticationFlow, AuthenticationFlowSettings? settings = null) =>
        ownsParts = Take(settings, accountStore, ssoTokenStore, tracking, authenticationFlow);

    /// <summary>Without a container: makes all the parts itself.</summary>
    public AuthenticationPackage(
        AuthenticationFlowSettings settings, IdentityPackage identityPackage, MessagingService messagingService,
        TrackServiceBase trackService, ServiceClientBase serviceClient, PreferencesBase preferences,
        IEnumerable<LoginChannelBase> loginChannels)
    {
        // Must come before the next lines, which read members of these arguments. After this
        // return ownsParts is still false, and Dispose does nothing.
        if (!Given.All((settings, "settings"), (identityPackage, "identityPackage"),
            (messagingService, "messagingPackage"), (trackService, "trackPackage"), (serviceClient, "servicesCommon"),
            (preferences, "preferences"), (loginChannels, "loginChannels"))) return;
        var appId = serviceClient.Settings.CorvaneAppId;
        var accounts = new AccountStorePreferences(preferences, appId);
        var tokens = new SingularSsoTokenStore(
            SsoTokenStoreFactory.Desktop.CreateTokenStore(preferences, appId, settings.DisableSso));
        var tracking = new AuthenticationFlowTracking(trackService);
        var flow = new AuthenticationFlow(
            settings, accounts, tokens, tracking, identityPackage.Service, messagingService, serviceClient,
            loginChannels);
        ownsParts = Take(settings, accounts, tokens, tracking, flow);
        // Built on the same flow that Take has just stored, so the two share one lifetime.
        MigrationFlow = new(settings, identityPackage.Service, flow, flow);
    }

    /// <summary>
    /// Null after a refused construction, although the type does not say so; the same holds for the
    /// parts below.
    /// </summary>
    public AccountStorePreferences AccountStore { get; private set; } = null!;
    public SingularSsoTokenStore SsoTokenStore { get; private set; } = null!;
    public AuthenticationFlowTracking Tracking { get; private set; } = null!;
    public AuthenticationFlowBase Flow { get; private set; } = null!;
    public MigrationFlow? MigrationFlow { get; }
    public AuthenticationFlowSettings Settings { get; private set; } = null!;

    public void Dispose()
    {
        if (!ownsParts) return;
        ownsParts = false;
        // Users go before what they were built on: the migration flow before the flow, and the
        // flow before both stores.
        MigrationFlow?.Dispose();
        Flow.Dispose();
        SsoTokenStore.Dispose();
        AccountStore.Dispose();
    }

    bool Take(
        AuthenticationFlowSettings? settings, AccountStorePreferences accountStore, SingularSsoTokenStore ssoTokenStore,
        AuthenticationFlowTracking tracking, AuthenticationFlowBase authenticationFlow)
    {
        // Settings are not checked here, because one constructor may go without them; the property
        // is then null though Take succeeds.
        if (!Given.All((accountStore, "accountStore"), (ssoTokenStore, "ssoTokenStore"), (tracking, "tracking"),
            (authenticationFlow, "authenticationFlow"))) return false;
        Settings = settings!;
        AccountStore = accountStore;
        SsoTokenStore = ssoTokenStore;
        Tracking = tracking;
        Flow = authenticationFlow;
        return true;
    }
}
