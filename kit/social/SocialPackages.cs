/*
 * Tells the builder how to make the realtime line and the services around it.
 * CvkDependencyServicesPalvin supplies settings, transport and client, and its decorator ties the
 * client to sign-in: Ready runs Open, which closes the old line and has EstablishSession open a
 * new one with the present token. The conversation classes add ConversationService and a
 * ConversationNotifier that is given the client.
 */
namespace Corvane.Social;

/// <summary>The line to the realtime service, open for as long as somebody is signed in.</summary>
[Cvk.DependencyUnionExpected("Corvane.Cvk.Services.Conversation.CvkDependencyServicesConversation",
    "Corvane.Cvk.Services.Conversation.Palvin.CvkDependencyServicesConversationPalvin", required: false)]
[Cvk.DependencyUnionExpected("Corvane.Cvk.Services.Graph.CvkDependencyServicesGraph",
    "Corvane.Cvk.Services.Graph.Palvin.CvkDependencyServicesGraphPalvin", required: true)]
public sealed class CvkDependencyServicesPalvin : Cvk.Dependency<CvkDependencyCorePlatform, CvkDependencyCoreUtil, CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(_ => new PalvinSettings());
        // Registered as TransportCommon, the type PalvinClient asks for, so the choice of plain
        // TCP lies in this line.
        builder.SetFactory<TransportCommon>(init => new TransportTcp(init.Get<TransportFactoryBase>(), init.Get<ThreadDispatcherBase>(), init.Get<PalvinSettings>()));
        builder.SetFactory(init => new PalvinClient(init.Get<TransportCommon>(), init.Get<IHeartBeat>(), init.Get<PalvinSettings>(), init.Get<DeviceInfoBase>()));
        builder.SetFactory(init => new PalvinService(init.Get<ServiceClientBase>()));
        builder.AddDecorator<PalvinClient>((init, client) =>
        {
            var serviceClient = init.Get<ServiceClientBase>();
            var lifecycle = init.Get<IApplicationLifecycleConsumer>();
            serviceClient.Ready += Open;
            lifecycle.Paused += client.OnApplicationPause;
            // Otherwise the service client and the lifecycle would hold the client and go on
            // calling it after its end.
            init.OnDispose<PalvinClient>(() =>
            {
                serviceClient.Ready -= Open;
                lifecycle.Paused -= client.OnApplicationPause;
            });
            return client;

            // A line belongs to the token it was opened with, so a new one needs another line.
            void Open(object? sender, EventArgs e)
            {
                // Must come first: with the transport still Connected, EstablishSession would send
                // the new session over the old line. Disconnect also marks the closing as wanted,
                // so no reconnection is scheduled; Connect clears that mark.
                client.Disconnect();
                // Counts on Session being set when Ready comes. With an empty token or app id,
                // EstablishSession returns false and opens nothing.
                client.EstablishSession(serviceClient.Session!.Token!, serviceClient.Session.Snid, serviceClient.Settings.CorvaneAppId);
            }
        });
    }
}

[Cvk.DependencyUnionExpected("Corvane.Cvk.Services.Palvin.CvkDependencyServicesPalvin",
    "Corvane.Cvk.Services.Conversation.Palvin.CvkDependencyServicesConversationPalvin", required: false)]
public sealed class CvkDependencyServicesConversation : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory(init => new ConversationService(init.Get<ServiceClientBase>()));
}

/// <summary>What is said in conversations arrives at once.</summary>
public sealed class CvkDependencyServicesConversationPalvin
    : Cvk.Dependency<CvkDependencyServicesPalvin, CvkDependencyServicesConversation>
{
    /// <summary>
    /// The PalvinClient is the one registered by CvkDependencyServicesPalvin, named among the type
    /// arguments above.
    /// </summary>
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory(init => new ConversationNotifier(init.Get<PalvinClient>()));
}
