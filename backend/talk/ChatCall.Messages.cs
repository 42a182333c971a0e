/*
 * Posts, edits, removes, reports and reads the messages of a conversation. FindMessage gets the
 * one that the request names, and Filtered a range of them for Show. Post and EditMessage end in
 * Announce, which sends the news to the subscribers who may see the sender and answers the caller.
 * WhyUnseen decides this both for the news and for the visibility shown to a reader.
 */
namespace Pictaro.Backend.Talk;

sealed partial class ChatCall
{
    /// <summary>
    /// Kept as raw JSON. The empty object stands in for a missing meta, since the column must not
    /// be null and the text is parsed again when shown.
    /// </summary>
    string MessageMeta => json.Member("meta")?.GetRawText() ?? "{}";

    JsonObject Post()
    {
        var conversation = Open("write");
        // The conversation keeps the count, and removing a message does not lower it: if 5 is
        // posted and removed, the next is still 6. The conversation is stored before the message,
        // whose row refers to it.
        var message = new ChatMessage(++conversation.LastMessage, caller, now, json.Text("text"), MessageMeta);
        Tables.Store(conversation);
        Tables.Store(conversation.Id, message);
        return Announce(conversation, "message", message);
    }

    JsonObject EditMessage()
    {
        var conversation = Open("write");
        // The copy differs in meta alone; text, time and number stay as they were. Even the right
        // to delete does not let one edit another's message.
        var message = FindMessage(conversation) with { Meta = MessageMeta };
        if (message.Sender != caller)
            throw Denied("write");
        Tables.Store(conversation.Id, message);
        return Announce(conversation, "editMessage", message);
    }

    JsonObject RemoveMessage()
    {
        var conversation = Open("read");
        var message = FindMessage(conversation);
        // One's own message can be removed with the right to read; another's needs the right to
        // delete.
        if (message.Sender != caller && !May(conversation, "delete"))
            throw Denied("write");
        Tables.Delete(conversation.Id, message);
        // Everybody may have seen it before its sender was blocked or hidden, and nobody is to get it once more.
        Tell(conversation, "deleteMessage", new() { ["messageID"] = message.Number });
        return Answer(conversation, message);
    }

    JsonObject ReportMessage()
    {
        var conversation = Open("read");
        var message = FindMessage(conversation);
        Report(new() { ["reportedCvid"] = $"{message.Sender}", ["text"] = message.Text });
        return Answer(conversation, message);
    }

    JsonObject MarkRead()
    {
        var conversation = Open("read");
        // The mark goes neither past the last message nor back. With 5 messages, 9 is taken as 5,
        // and a later 3 leaves it at 5. Without a messageID it stays where it was.
        var read = Math.Min(json.Number("messageID") ?? 0, conversation.LastMessage);
        conversation.LastRead[caller] = Math.Max(read, conversation.LastRead.GetValueOrDefault(caller));
        Tables.Store(conversation);
        return Show(conversation);
    }

    /// <summary>
    /// Asks for the range from the number to itself, which holds one message or none. A request
    /// without a number ends in the same refusal.
    /// </summary>
    ChatMessage FindMessage(Conversation conversation) =>
        json.Number("messageID") is { } number && Tables.Messages(conversation.Id, number, number) is [var message]
            ? message
            : throw NotThere("Message");

    /// <summary>The latest of the range, and of the senders, that the request names.</summary>
    IEnumerable<ChatMessage> Filtered(Conversation conversation)
    {
        var range = Filters.Member("range") ?? default;
        var senders = Filters.Items("cvids").Select(sender => sender.AsNumber()).ToList();
        // Senders are sifted before the limit counts, so a limit of 3 gives the last three of the
        // chosen senders. Clamping keeps the cast to int from overflowing, and a negative limit
        // gives none.
        return Tables.Messages(conversation.Id, range.Number("begin") ?? 0, range.Number("end") ?? long.MaxValue)
            .Where(message => senders.Count == 0 || senders.Contains(message.Sender))
            .TakeLast((int)Math.Clamp(range.Number("limit") ?? int.MaxValue, 0, int.MaxValue));
    }

    JsonObject Announce(Conversation conversation, string type, ChatMessage message)
    {
        var news = new JsonObject
        {
            ["messageID"] = message.Number,
            ["text"] = message.Text,
            ["meta"] = JsonNode.Parse(message.Meta),
        };
        Tell(conversation, type, news,
            conversation.Subscribers.Keys.Where(reader => WhyUnseen(conversation, reader, message.Sender) is null));
        return Answer(conversation, message);
    }

    JsonObject Answer(Conversation conversation, ChatMessage message) =>
        new() { ["messages"] = new JsonObject { [$"{message.Number}"] = Show(conversation, message) } };

    JsonObject Show(Conversation conversation, ChatMessage message) => new()
    {
        ["messageID"] = message.Number,
        ["cvid"] = $"{message.Sender}",
        ["creationTime"] = message.At,
        ["text"] = message.Text,
        ["meta"] = JsonNode.Parse(message.Meta),
        ["visibility"] = WhyUnseen(conversation, caller, message.Sender),
    };

    /// <summary>
    /// Gives null if the reader may see the sender's messages, otherwise the first reason that
    /// fits. A block holds for the whole conversation, hiding for one reader in it, and ignoring
    /// for one reader in general.
    /// </summary>
    string? WhyUnseen(Conversation conversation, long reader, long sender)
    {
        if (conversation.Blocked.Contains(sender))
            return "UserBlocked";
        if (conversation.Hidden.GetValueOrDefault(reader, []).Contains(sender))
            return "UserHidden";
        return Tables.Ignores(reader, sender) ? "UserIgnored" : null;
    }
}
