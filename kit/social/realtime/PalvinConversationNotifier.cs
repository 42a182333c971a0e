using Corvane.Social.Conversations;

namespace Corvane.Social;

/// <summary>
/// Hears over the realtime line what happens in the player's conversations. Raises on the main thread.
/// </summary>
public sealed class PalvinConversationNotifier : ConversationNotifierBase
{
    public const string ConversationPalvinServiceName = "conversation";

    readonly PalvinClient palvinClient;

    public PalvinConversationNotifier(PalvinClient palvinClient)
    {
        this.palvinClient = palvinClient;
        palvinClient.SetHandler(ConversationPalvinServiceName, OnMessageReceived);
    }

    void OnMessageReceived(string msg)
    {
        if (Json.Deserialize(msg) is JsonObject notification) ProcessConversationCommand(notification);
        else
            Log<PalvinConversationNotifier>.Error("Ignoring conversation message received that could not be parsed. "
                + "The JSON could be malformed. Found JSON: {0}", msg);
    }

    public override void Dispose()
    {
        palvinClient.RemoveHandler(ConversationPalvinServiceName);
        base.Dispose();
    }
}

/// <summary>
/// What is said in conversations arrives at once: this notifier takes the place of the one that hears nothing.
/// </summary>
public sealed class CvkDependencyServicesConversationPalvin
    : Cvk.Dependency<CvkDependencyServicesPalvin, CvkDependencyServicesConversation>
{
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory<ConversationNotifierBase>(init => new PalvinConversationNotifier(init.Get<PalvinClient>()));
}
