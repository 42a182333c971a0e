/*
 * Bundles the service that sends requests with the notifier that raises events, and registers both
 * with the container. Who made the notifier decides who disposes it: ownsNotifier is set only by
 * the constructor that takes a service client. In the container's way the package is built from a
 * service and a notifier that have factories of their own.
 */
namespace Corvane.Social.Conversations;

/// <summary>Speaking and hearing. It has neither when it was not given both.</summary>
public sealed class ConversationPackage : IDisposable
{
    bool ownsNotifier;

    /// <summary>Of parts that a container has made, and will dispose.</summary>
    public ConversationPackage(ConversationService service, ConversationNotifierBase notifier)
    {
        // On a failed check the constructor returns early, and both properties stay null although
        // their types do not say so.
        if (!Given.All((service, "service"), (notifier, "notifier"))) return;
        Service = service;
        Notifier = notifier;
    }

    /// <summary>Without a container. The notifier then belongs to the package.</summary>
    public ConversationPackage(ServiceClientBase serviceClient, ConversationNotifierBase notifier)
    {
        if (!Given.All((serviceClient, "servicesCommon"), (notifier, "notifier"))) return;
        Service = new(serviceClient);
        Notifier = notifier;
        // Set last, after the check, so that Dispose never reaches for a notifier that was not
        // stored.
        ownsNotifier = true;
    }

    public ConversationService Service { get; } = null!;
    public ConversationNotifierBase Notifier { get; } = null!;

    public void Dispose()
    {
        if (ownsNotifier) Notifier.Dispose();
        // Makes a second Dispose do nothing.
        ownsNotifier = false;
    }
}

[Cvk.DependencyUnionExpected("Corvane.Cvk.Services.Palvin.CvkDependencyServicesPalvin",
    "Corvane.Cvk.Services.Conversation.Palvin.CvkDependencyServicesConversationPalvin", required: false)]
public sealed class CvkDependencyServicesConversation : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder)
    {
        builder.SetFactory(init =>
            new ConversationPackage(init.Get<ConversationService>(), init.Get<ConversationNotifierBase>()));
        builder.SetFactory(init => new ConversationService(init.Get<ServiceClientBase>()));
        builder.SetFactory<ConversationNotifierBase>(_ => new ConversationNotifierNoOp());
    }
}
