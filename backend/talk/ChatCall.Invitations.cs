/*
 * Sends, cancels, answers and lists invitations, which a conversation keeps by the invited player
 * with the sender and the time. Invite and CancelInvite sort the named players by outcome, tell
 * those concerned and leave storing and answering to Conclude. AnswerInvitation takes the
 * invitation out and either enters the caller by Enter or stores the refusal.
 */
namespace Pictaro.Backend.Talk;

sealed partial class ChatCall
{
    JsonObject Invite()
    {
        const string sent = "invitedCVIDs";
        var conversation = Open("grant");
        // The first case that fits decides, so TryAdd is reached just by players whom nothing
        // speaks against. ToLookup runs at once, so the invitations are in place before Tell and
        // Conclude. If 7 is new and 8 was invited before, 7 comes under invitedCVIDs and 8 under
        // existingInvites, with his old invitation kept.
        var outcomes = Players("cvids").ToLookup(player => player switch
        {
            _ when !Accounts.Exists(db, player) => "failedInvites",
            _ when conversation.Subscribers.ContainsKey(player) => "subscribedUsers",
            _ when conversation.Blocked.Contains(player) => "blockedUsers",
            _ when Tables.Ignores(player, caller) => "blockedByUsers",
            _ => conversation.Invitations.TryAdd(player, new(caller, now)) ? sent : "existingInvites",
        });
        Tell(conversation, "invite", listeners: outcomes[sent]);
        return Conclude(conversation, outcomes);
    }

    JsonObject CancelInvite()
    {
        const string cancelled = "cancelledInvites";
        var conversation = Open("read");
        // The sender may take back his own invitation; for another's the right to revoke is
        // needed. Here it is merely decided, and the removal follows below.
        var outcomes = Players("cvids").ToLookup(player => conversation.Invitations.GetValueOrDefault(player) switch
        {
            null => "unavailableInvites",
            var invitation when invitation.Sender == caller || May(conversation, "revoke") => cancelled,
            _ => "failedInvites",
        });
        foreach (var player in outcomes[cancelled])
            conversation.Invitations.Remove(player);
        Tell(conversation, "cancelInvite", listeners: outcomes[cancelled]);
        return Conclude(conversation, outcomes);
    }

    /// <summary>
    /// An outcome that befell nobody has no group in the lookup, so its key is missing from the
    /// answer.
    /// </summary>
    JsonObject Conclude(Conversation conversation, ILookup<string, long> outcomes)
    {
        Tables.Store(conversation);
        var answer = Keyed(outcomes, outcome => outcome.Key, Ids);
        answer["conversationID"] = conversation.Id;
        answer["timestamp"] = now;
        return answer;
    }

    JsonObject AnswerInvitation(bool accepts)
    {
        // Found without Open, so the invitation itself is what lets the caller in, not a right to
        // read. A missing conversation and a missing invitation give the same refusal.
        if (Tables.Find(Id) is not { } conversation || !conversation.Invitations.Remove(caller, out var invitation))
            throw BadInput("no pending invite available");
        Tell(conversation, accepts ? "accept" : "decline", listeners: [invitation.Sender]);
        // Enter stores the conversation, and with it the removal; a refusal has to store it
        // itself.
        if (accepts)
            return Enter(conversation);
        Tables.Store(conversation);
        return [];
    }

    /// <summary>
    /// If 5 has invited 7, then 7 finds 5 among the incoming and 5 finds 7 among the outgoing. An
    /// invited player has one invitation in a conversation, so the inner keys do not repeat.
    /// </summary>
    JsonObject ListInvitations(bool areIncoming)
    {
        var pending =
            from conversation in Tables.Naming(caller)
            from invitation in conversation.Invitations
            where caller == (areIncoming ? invitation.Key : invitation.Value.Sender)
            let other = areIncoming ? invitation.Value.Sender : invitation.Key
            group (Other: other, invitation.Value.At) by conversation.Id;
        return new()
        {
            ["pendingInvites"] = Keyed(pending, all => all.Key, all => Keyed(all, one => one.Other, one => one.At)),
        };
    }
}
