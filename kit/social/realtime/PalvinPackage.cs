/*
 * Joins the publishing service and the listening client of the realtime line, and wires them into
 * the container. PalvinPackage either takes both ready-made or builds them itself, and only in the
 * second case does disposing it dispose the client. CvkDependencyServicesPalvin registers the
 * factories and decorates the client, so that a Ready from the service client opens a line, tokens
 * are renewed through that same service client, and pauses of the application reach the client
 * until it is disposed.
 */
namespace Corvane.Social;

/// <summary>Publishing and listening. It has neither when it was not given all that it needs.</summary>
public sealed class PalvinPackage : IDisposable
{
    readonly PalvinService? service;
    readonly PalvinClient? client;
    /// <summary>
    /// Set last in the constructor that builds the client, so true also means that client is not
    /// null. It stays false for parts from a container and after a failed check, and Dispose then
    /// does nothing.
    /// </summary>
    readonly bool ownsClient;
    bool isDisposed;

    /// <summary>Of parts that a container has made, and will dispose.</summary>
    public PalvinPackage(PalvinService service, PalvinClient client)
    {
        if (!Given.To(nameof(PalvinPackage), (service, "service"), (client, "client"))) return;
        this.service = service;
        this.client = client;
    }

    /// <summary>Without a container, over a plain connection.</summary>
    public PalvinPackage(
        ServiceClientBase serviceClient, ThreadDispatcherBase threadDispatcher, PalvinSettings palvinSettings,
        DeviceInfoBase? deviceInfo = null)
        : this(serviceClient, new TransportTcp(new TcpTransportFactory(), threadDispatcher, palvinSettings),
            threadDispatcher, palvinSettings, deviceInfo) { }

    public PalvinPackage(
        ServiceClientBase serviceClient, TransportCommon transport, ThreadDispatcherBase threadDispatcher,
        PalvinSettings palvinSettings, DeviceInfoBase? deviceInfo = null)
    {
        if (!Given.To(nameof(PalvinPackage), (serviceClient, "servicesCommon"), (transport, "transport"),
            (threadDispatcher, "threadDispatcher"), (palvinSettings, "palvinSettings"))) return;
        service = new(serviceClient);
        client = new(transport, threadDispatcher, palvinSettings, deviceInfo);
        ownsClient = true;
    }

    /// <summary>
    /// Null has two causes: a constructor that stopped at its check, or a disposed package, and
    /// only the second is logged here. A package that does not own its client never counts as
    /// disposed.
    /// </summary>
    public PalvinService? Service => this.IsAlive(isDisposed, "Property") ? service : null;
    public PalvinClient? Client => this.IsAlive(isDisposed, "Property") ? client : null;

    public void Dispose()
    {
        if (!ownsClient) return;
        isDisposed = true;
        client!.Dispose();
    }
}

/// <summary>The line to the realtime service, open for as long as somebody is signed in.</summary>
[Cvk.DependencyUnionExpected("Corvane.Cvk.Services.Conversation.CvkDependencyServicesConversation",
    "Corvane.Cvk.Services.Conversation.Palvin.CvkDependencyServicesConversationPalvin", required: false)]
[Cvk.DependencyUnionExpected("Corvane.Cvk.Services.Graph.CvkDependencyServicesGraph",
    "Corvane.Cvk.Services.Graph.Palvin.CvkDependencyServicesGraphPalvin", required: true)]
public sealed class CvkDependencyServicesPalvin
    : Cvk.Dependency<CvkDependencyCorePlatform, CvkDependencyCoreUtil, CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(_ => new PalvinSettings());
        builder.SetFactory(init => new PalvinPackage(init.Get<PalvinService>(), init.Get<PalvinClient>()));
        builder.SetFactory<TransportCommon>(init => new TransportTcp(
            init.Get<TransportFactoryBase>(), init.Get<ThreadDispatcherBase>(), init.Get<PalvinSettings>()));
        builder.SetFactory(init => new PalvinClient(init.Get<TransportCommon>(), init.Get<ThreadDispatcherBase>(),
            init.Get<PalvinSettings>(), init.Get<DeviceInfoBase>()));
        builder.SetFactory(init => new PalvinService(init.Get<ServiceClientBase>()));
        builder.AddDecorator<PalvinClient>((init, client) =>
        {
            var serviceClient = init.Get<ServiceClientBase>();
            var lifecycle = init.Get<IApplicationLifecycleConsumer>();
            serviceClient.Ready += Open;
            client.RenewToken = serviceClient.RenewSession;
            lifecycle.Paused += client.OnApplicationPause;
            // Both handlers lead to the client, Open by capturing it. Left subscribed, they would
            // keep it reachable, and a later Ready would try to open a line on a disposed client.
            init.OnDispose<PalvinClient>(() =>
            {
                serviceClient.Ready -= Open;
                lifecycle.Paused -= client.OnApplicationPause;
            });
            return client;

            // A line belongs to the token it was opened with, so a new one needs another line.
            void Open(object? sender, EventArgs e)
            {
                client.Disconnect();
                // The session is read when Ready is raised, not when the client is made, so the
                // line gets the token held at that moment.
                client.EstablishSession(
                    serviceClient.Session!.Token!, serviceClient.Session.Snid, serviceClient.Settings.CorvaneAppId);
            }
        });
    }
}
