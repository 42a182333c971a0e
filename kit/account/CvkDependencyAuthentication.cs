/*
 * Registers with the builder how the parts of the sign-in are made, from settings and stores up to
 * AuthenticationFlow and the AuthenticationPackage that gathers them. Each factory is a lambda
 * that gets what it needs by type, so the parts are linked by type and not by the order of these
 * lines. Login channels are not named here: a dependency such as
 * CvkDependencyAuthenticationFacebook adds its own to LoginChannels through a decorator.
 */
using Corvane.Tracking;

namespace Corvane.Account;

/// <summary>Signing in. Its settings are the game's to register.</summary>
[Cvk.DependencyUnionExpected("Corvane.Messaging.Braze.Vaelo.CvkDependencyMessagingBrazeVaelo",
    "Corvane.Messaging.Braze.Authentication.Vaelo.CvkDependencyMessagingBrazeAuthenticationVaelo", required: true)]
[Cvk.DependencyUnionExpected("Corvane.Metrics.UserAcquisition.CvkDependencyMetricsUserAcquisitionVaelo",
    "Corvane.Metrics.UserAcquisition.Authentication.Vaelo.CvkDependencyMetricsUserAcquisitionAuthenticationVaelo",
    required: true)]
public sealed class CvkDependencyAuthentication
    : Cvk.Dependency<CvkDependencyCorePlatform, CvkDependencyCoreUtil, CvkDependencyServicesCommon,
        CvkDependencyServicesIdentity, CvkDependencyServicesMessaging, CvkDependencyServicesTrack>
{
    public override void Init(Cvk.Builder builder)
    {
        // These settings carry the no-op callbacks, so a game that wants its own prompts shown has
        // to register settings with its own callbacks.
        builder.SetFactory(_ => new AuthenticationFlowSettings(new AuthenticationFlowCallbacksNoOp()));
        builder.SetFactory(init => new AuthenticationPackage(
            init.Get<AuthenticationFlowSettings>(), init.Get<AccountStorePreferences>(),
            init.Get<SingularSsoTokenStore>(),
            init.Get<AuthenticationFlowTracking>(), init.Get<AuthenticationFlowBase>(), init.Get<MigrationFlow>()));
        builder.SetFactory(
            init => new AccountStorePreferences(init.Get<PreferencesBase>(), init.Get<CvkSettings>().AppId));
        builder.SetFactory(init => new SingularSsoTokenStore(init.Get<SsoTokenStoreBase>()));
        builder.SetFactory(_ => SsoTokenStoreFactory.Desktop);
        // DisableSso is read as the store is made. AuthenticationFlow.FindSignOnToken reads it
        // again at each search, before it asks the store.
        builder.SetFactory(init => init.Get<SsoTokenStoreFactory>().CreateTokenStore(
            init.Get<PreferencesBase>(), init.Get<CvkSettings>().AppId,
            init.Get<AuthenticationFlowSettings>().DisableSso));
        builder.SetFactory(init => new AuthenticationFlowTracking(init.Get<TrackServiceBase>()));
        builder.SetFactory(_ => new LoginChannels());
        builder.SetFactory(init => new AuthenticationFlow(
            init.Get<AuthenticationFlowSettings>(), init.Get<AccountStorePreferences>(),
            init.Get<SingularSsoTokenStore>(),
            init.Get<AuthenticationFlowTracking>(), init.Get<IdentityService>(), init.Get<MessagingService>(),
            init.Get<ServiceClientBase>(), init.Get<LoginChannels>()));
        // Forwards to the registration of the concrete type, so both types lead to one factory and
        // the arguments are listed once.
        builder.SetFactory<AuthenticationFlowBase>(init => init.Get<AuthenticationFlow>());
        builder.SetFactory(init => new MigrationFlow(
            init.Get<AuthenticationFlowSettings>(), init.Get<IdentityService>(),
            init.Get<AuthenticationFlow>(), init.Get<AuthenticationFlow>()));
    }
}
