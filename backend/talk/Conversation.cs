namespace Pictaro.Backend.Talk;

sealed record Invitation(long Sender, long At);

/// <summary>Who takes part in a conversation, and with which rights. It is stored as its JSON.</summary>
sealed class Conversation
{
    public required string Id { get; init; }
    public required long Creator { get; init; }
    public required long Created { get; init; }
    public required string Access { get; init; }
    public string? Audience { get; init; }
    public long Modified { get; set; }
    public long Lifetime { get; set; }
    public long LastMessage { get; set; }
    public JsonNode? Meta { get; set; }

    /// <summary>With the time at which each has joined.</summary>
    public Dictionary<long, long> Subscribers { get; init; } = [];
    public Dictionary<long, long> LastRead { get; init; } = [];
    public Dictionary<long, Invitation> Invitations { get; init; } = [];
    public Dictionary<long, string[]> Rights { get; init; } = [];
    public HashSet<long> Blocked { get; init; } = [];

    /// <summary>For each reader those whom he does not want to see.</summary>
    public Dictionary<long, HashSet<long>> Hidden { get; init; } = [];

    public bool Allows(long player, string right)
    {
        if (player == Creator)
            return true;
        if (Blocked.Contains(player))
            return false;
        var isSubscriber = Subscribers.ContainsKey(player);
        return Rights.GetValueOrDefault(player, []).Contains(right) || right switch
        {
            "read" => isSubscriber || Access != "private",
            "write" => isSubscriber && Access != "moderated",
            "grant" => isSubscriber && Access == "public",
            _ => false,
        };
    }

    public bool Remove(long player)
    {
        LastRead.Remove(player);
        Invitations.Remove(player);
        Rights.Remove(player);
        return Subscribers.Remove(player);
    }
}

/// <summary>What holds for a player in all his conversations. The ignored come with the time since when.</summary>
sealed class ChatSettings
{
    public Dictionary<long, long> Ignored { get; init; } = [];
    public string Language { get; set; } = "en";
    public bool IsTranslated { get; set; }
    public long Modified { get; set; }
}

sealed record ChatMessage(long Number, long Sender, long At, string? Text, string Meta);
