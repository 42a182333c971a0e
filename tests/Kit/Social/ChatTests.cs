/*
 * Checks conversations in both directions: what the service sends for each call, and what is read
 * from its answers and notifications. Sends and Refuses carry the request tests, one comparing the
 * single request made, the other demanding an error and no request. Which calls are allowed
 * depends on whether the client was given a player's session or internal auth, so each is set
 * before the service is made. Expected JSON is written with apostrophes for legibility and
 * converted in the helpers.
 */
using Corvane.Runtime;
using Corvane.Services;
using Corvane.Social.Conversations;
using Kit.Tests.Services;
using Result = Corvane.Core.Result;

namespace Kit.Tests.Social;

public sealed class ChatTests : ServiceTest
{
    sealed class Notifier : ConversationNotifierBase
    {
        /// <summary>
        /// Lets a test hand in a parsed notification directly, with no realtime connection behind
        /// it.
        /// </summary>
        public void Hear(string text) => ProcessConversationCommand(Parse(text));
    }

    static readonly Pid seven = new(7), nine = new(9);

    /// <summary>
    /// Each apostrophe becomes a quotation mark, so test texts cannot contain one of their own. The
    /// cast demands a JSON object at the top.
    /// </summary>
    static Dictionary<string, object?> Parse(string text) =>
        (Dictionary<string, object?>)Json.Deserialize(text.Replace('\'', '"'))!;

    /// <summary>
    /// The outcome of the call is not looked at. Only the method, path and body of its one request
    /// are compared, so key order matters too.
    /// </summary>
    void Sends<T>(Task<T> call, string expected)
    {
        Wait(call);
        var asked = TakeOne();
        Assert.Equal("POST /conversation/" + expected, $"{asked.Method} {asked.Path} {asked.Body.Replace('"', '\'')}");
    }

    void Refuses<T>(Task<T> call, string reason) where T : Result
    {
        // Result is read without advancing the host: a refusal has to be complete when the call
        // returns, and one that waited for frames would hang here.
        Assert.Equal("PreconditionFailure", call.Result.ErrorValue!.ToString());
        Assert.Contains(reason, call.Result.ErrorInfo!.Message);
        Assert.Empty(TakeAll());
    }

    [Fact]
    public void Requests_of_a_player()
    {
        Client.SetSession(MakeSession());
        var chat = new ConversationService(Client);
        Sends(chat.Create(new()), "create {'accessType':'public','ttl':2592000}");
        // Permissions are flags that become named booleans. Player nine has none, and so is absent
        // from the body instead of being listed with an empty entry.
        Sends(chat.Create(new()
        {
            Audience = Audience.OneToMany,
            Subscribers = [seven],
            Permissions = new Dictionary<Pid, Permission> { [seven] = Permission.Read | Permission.Write, [nine] = 0 },
        }), "create {'accessType':'public','ttl':2592000,'audience':'1:Many','subscribers':['7'],'permissions':{'7':{'read':true,'write':true}}}");
        // The attributes go out in a fixed order, messages before meta, however the flags were
        // combined.
        Sends(
            chat.Join(new("c")
            {
                JoinAttributes = JoinFilter.Meta | JoinFilter.Messages,
                FilterRange = new(20),
                RetentionPolicy = "r",
            }),
            "join {'id':'c','accessType':'public','ttl':2592000,'filters':{'attrs':['messages','meta'],'range':{'limit':20}},'retentionPolicy':'r'}");
        // A range of 0 sends no limit, where the 20 above became one.
        Sends(chat.Get(["a", "b"], ConversationFilter.BlockedUsers, [nine], new(0)),
            "get {'ids':['a','b'],'filters':{'cvids':['9'],'range':{},'attrs':['blockedUsers']}}");
        // Only the page number is given; the page size of 10 and the size of 50 are defaults.
        Sends(chat.GetSubscribedConversations(new() { PageNumber = 2 }),
            "getSubscribedConversations {'filters':{'pageNumber':2,'pageSize':10,'size':50}}");
        Sends(chat.Message(new("c", "", "en_us")), "message {'filters':{'attrs':['messages']},'id':'c','text':''}");
        // A null text is left out of the body. The locale "zh-cht" is shortened to zh, whereas
        // "en_us" above added no locale filter.
        Sends(chat.Message(new("c", null, "zh-cht")),
            "message {'filters':{'attrs':['messages']},'id':'c','profanityFilterLocales':'zh'}");
        // Combined flags become a list with one number for each, in ascending order.
        Sends(
            chat.ReportMessage(
                new("c", 3) { CategoryCodes = ReportCategoryCode.Other | ReportCategoryCode.PhotoDNAReject }),
            "reportMessage {'id':'c','messageID':3,'categoryCodes':[0,7]}");
        Sends(chat.MarkRead("c", 3), "markRead {'filters':{'attrs':[]},'id':'c','messageID':3}");
        // A null meta is sent as an explicit null, unlike the null text of a message, which is
        // omitted.
        Sends(chat.EditMeta(new("c")), "editConversationMeta {'id':'c','meta':null}");
        // There is no request of its own for this: it goes out as acknowledgeUsers with the player
        // '0'.
        Sends(chat.GetIgnoredUsers(), "acknowledgeUsers {'offensiveCVIDs':'0'}");

        Refuses(chat.Subscribe(""), "conversationId");
        Refuses(chat.Subscribe("c", seven), "");
        Refuses(chat.Join(null!), "");
        Refuses(chat.HideUsers("c", []), "Must provide at least one user.");
        Refuses(chat.ReportMessage(new("c", 0)), "CategoryCodes must be set.");
        Refuses(chat.SuspendUsers(seven, nine), "");
    }

    [Fact]
    public void Requests_of_the_application()
    {
        Client.SetInternalAuth();
        var chat = new ConversationService(Client);
        Sends(chat.SuspendUsers(seven, nine, 60),
            "suspendUsers {'offensiveCVIDs':'7','cvid':'9','durationSeconds':60}");
        Sends(chat.BlockUsers("c", [seven], nine, true),
            "blockUsers {'id':'c','offensiveCVIDs':['7'],'cvid':'9','ignorePermissionChecks':true}");
        Sends(chat.RemoveMessage("c", 3, nine, IgnoreInternalChecks.SuspendedChecks),
            "removeMessage {'id':'c','messageID':3,'cvid':'9','ignoreSuspendedChecks':true}");
        // With internal auth a subscription must name its player, so this is refused while the one
        // for nine below goes through. For a player's session it was the other way round.
        Refuses(chat.Subscribe("c"), "");
        Assert.Equal(new Pid(157776), ConversationService.GenerateServerCvid("abc"));

        Reply = """{"9":{"language":"de","bans":{"c":{"beginTime":0,"endTime":5},"d":1}}}""";
        Assert.Equal("de", Wait(chat.GetUserLanguage(nine)).SuccessValue);
        var preferences = Wait(chat.GetUserPreferences(nine)).SuccessValue!["9"];
        // Single also proves that the malformed ban "d" was skipped. A beginTime of 0 becomes an
        // open start, and an endTime of 5 is five seconds after the Unix epoch.
        Assert.Equal((new TimeRange(null, DateTime.UnixEpoch.AddSeconds(5)), null),
            (preferences.Bans!.Values.Single(), preferences.IgnoredBy));

        Reply = """{"messages":{"1":"no object"}}""";
        // One message that is not an object spoils the whole answer, instead of being skipped as
        // the malformed ban was.
        Assert.Equal(ConversationReadError.Unknown, Wait(chat.Subscribe("c", nine)).ErrorValue);
    }

    [Theory]
    [InlineData("{}", 0, 0)]
    [InlineData("{'messages':{'7':{},'x':{},'9':{}},'unread':{'42':2}}", 2, 9)]
    [InlineData("{'unread':{'42':'3','1':8,'2':5,'3':9.5}}", 3, 8)]
    public void Unread_messages_are_counted(string answer, long own, long others)
    {
        var conversation = ConversationReaders.CreateConversationFromJson(Parse(answer), new(42))!;
        // In the second case nobody but 42 has a count, and the others get 9, the highest numeric
        // message key; 'x' is passed over. In the third, '3' is accepted as text, and the others
        // get 8, the larger of 8 and 5, because 9.5 is not a whole number.
        Assert.Equal((own, others), (conversation.UnreadMessages, conversation.MaxUnreadMessagesOtherSubscribers));
        // Two separate readings must be equal by content, not by reference.
        Assert.Equal(conversation, ConversationReaders.CreateConversationFromJson(Parse(answer), new(42)));
    }

    [Theory]
    [InlineData("{'type':'message','conversationID':'c','actor':'42','cvid':'1','messageID':7,'text':'hi'}",
        "c 42 7 hi")]
    [InlineData("{'msg':{'type':'message','conversationID':'c','cvid':42,'text':5}}", "c 42 -1 ")]
    [InlineData("{'type':'Message','conversationID':'c','actor':1,'msg':{'type':'message'}}", "")]
    [InlineData("{'type':'removedPlayersFromChat','conversationID':'c','actor':1,'cvid':['5',6,null]}", "5,6")]
    [InlineData("{'type':'accept','conversationID':'c','actor':9}", "9")]
    public void Notifications_become_events(string notification, string expected)
    {
        var heard = "";
        using var notifier = new Notifier();
        notifier.ChatMessageReceived += (_, e) =>
            heard += $"{e.ConversationId} {e.Message.Pid} {e.Message.MessageId} {e.Message.Text}";
        notifier.PlayersKicked += (_, e) => heard += string.Join(',', e.KickedPlayers);
        notifier.InvitationAccepted += (_, e) => heard += e.Invitation.Receiver;
        // The events are raised before this returns, so the handlers must be attached by now. In
        // the first case actor 42 wins over cvid 1; in the second the cvid serves because no actor
        // is given, and a missing id becomes -1. Kicked players may be text or numbers, and the
        // null among them is dropped.
        notifier.Hear(notification);
        Assert.Equal(expected, heard);
    }
}
