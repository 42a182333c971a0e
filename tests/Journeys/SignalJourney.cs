/*
 * Runs several players' service containers in one process against a server started on a local
 * port, and checks conversations, live signals and tracked counts from both ends. Each test signs
 * accounts up over HTTP, hands them to Start, which returns once the player's connection is
 * authenticated, and then makes calls through the container's services. The shared host has to be
 * advanced for those calls to finish, so results are awaited through Wait or host.WaitUntil.
 * Server, port and data folder belong to the fixture, which lets a test stop the server and start
 * it again with the same data at the same address.
 */
using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Bench;
using Corvane.Social;
using Corvane.Social.Conversations;
using Corvane.Tracking;
using Pictaro.Backend;

namespace Journeys.Tests;

/// <summary>What players tell each other and the back end, while the back end comes and goes.</summary>
public sealed class SignalJourney : IAsyncLifetime
{
    /// <summary>
    /// Holds the server's data and the players' stored tracking calls alike. It outlives a single
    /// server, so one that is started again finds the conversations of the one before.
    /// </summary>
    readonly string folder = Directory.CreateTempSubdirectory("pictaro-journey-").FullName;
    readonly HeadlessHost host = new();
    readonly List<Cvk> containers = [];
    /// <summary>
    /// Chosen once and kept, because the containers hold on to the address they were given. A
    /// restarted server on another port would not be found by them.
    /// </summary>
    readonly int port = ServerProcess.FreePort();
    Server server = null!;

    public async ValueTask InitializeAsync()
    {
        server = await StartServer();
        AppSettings.BackEnd = server.Address;
    }

    public async ValueTask DisposeAsync()
    {
        // Containers go first, while the host and the server they use still exist. The folder goes
        // last, since the server and the trackers keep files in it. The addresses and the
        // reachability source are static and would otherwise leak into the next test.
        foreach (var container in containers) container.Dispose();
        ServicesSettings.CorvaneServicesUrls.Clear();
        host.Dispose();
        Engine.ReachabilitySource = null;
        await server.DisposeAsync();
        Directory.Delete(folder, recursive: true);
    }

    Task<Server> StartServer() =>
        Server.StartAsync(
            new ServerSettings { Port = port, DataFolder = folder, ContentFolder = Engine.ContentFolder });

    /// <summary>
    /// Builds one player's container and returns it only when it is logged in for live messages, so
    /// callers can send at once. Called twice with the same account, it makes two copies of one
    /// player.
    /// </summary>
    Cvk Start(JsonNode account)
    {
        ServicesSettings.CorvaneServicesUrls[CorvaneServicesEnvironment.Production] = server.Address.AbsoluteUri;
        var builder = new Cvk.Builder(new(GameConstants.AppId, "1.0"));
        builder.Register<CvkDependencyCoreUtilVaelo>().Register<CvkDependencyCoreNetVaelo>()
            .Register<CvkDependencyServicesTrack>().Register<CvkDependencyServicesConversationPalvin>();
        // Takes the state of the network from Engine.Internet, the same value the outage test
        // waits on.
        builder.SetFactory<NetStatusBase>(
            c => new ReachabilityNetStatus(() => Engine.Internet, c.Get<NetSettings>(), c.Get<ThreadDispatcherBase>()));
        // The live connection uses the port after the HTTP one. The short intervals let a lost
        // connection come back well within the waits of the tests.
        builder.SetFactory(_ => new PalvinSettings
        {
            Port = port + 1,
            ReconnectionInterval = TimeSpan.FromSeconds(0.2),
            ReconnectionIntervalMax = TimeSpan.FromSeconds(0.5),
        }.Build()!);
        // The count is read when the factory runs, not when it is registered. During Build the new
        // container is not in the list yet, so the first player's would be "player0".
        builder.SetFactory(_ => new TrackSettings
        {
            StoragePath = Path.Combine(folder, "player" + containers.Count),
            BatchedTrackSettings = new()
            {
                NormalPrioritySettings = new(1000, 1, 100, 0.1f, 5),
                HighPrioritySettings = new(1000, 1, 100, 0.1f, 5),
            },
        });
        var container = builder.Build(true);
        containers.Add(container);
        container.Get<NetStatusBase>().StartPeriodicCheck();
        // One id from the account serves as account id, network user id and player id, so events
        // can be compared with Session.PlayerId.
        var player = account["game_account"]!["player_id"]!.GetValue<string>();
        var session = new ServiceSession(null, new Cvid(player), Snid.CvisGameAccount, new Snuid(player), null);
        session.SetPlayerId(new Pid(player));
        session.SetToken(account["cvis_token"]!["token"]!.GetValue<string>(), DateTime.MaxValue);
        container.Get<ServiceClientBase>().SetSession(session);
        Assert.True(host.WaitUntil(() => container.Get<PalvinClient>().IsAuthenticated));
        return container;
    }

    /// <summary>
    /// Advances the host until the task is done, and only then reads Result, which therefore does
    /// not block. A task that failed throws here, wrapped in an AggregateException.
    /// </summary>
    T Wait<T>(Task<T> task)
    {
        Assert.True(host.WaitUntil(() => task.IsCompleted));
        return task.Result;
    }

    /// <summary>
    /// Returns the "data" part of the answer, where Start finds the player id and the token.
    /// </summary>
    async Task<JsonNode> SignUp()
    {
        using var http = new HttpClient();
        using var answer = await http.PostAsJsonAsync(
            server.Address + $"cvis/v2/app/{GameConstants.AppId}/account/create", new { });
        return (await answer.Content.ReadFromJsonAsync<JsonNode>())!["data"]!;
    }

    /// <summary>
    /// Asks the server, not the client, what has arrived, and keeps the values of the one counter
    /// as text.
    /// </summary>
    async Task<string[]> GetReports(Cvk player, string counter)
    {
        var records = await AnalyticsJourney.Reported(server.Address, player.Get<ServiceClientBase>().Session!.Token!);
        return [.. AnalyticsJourney.Of(records, "count " + counter).Select(record => record["value"]!.ToString())];
    }

    [Fact]
    public async Task Signals_and_reports_survive_an_outage()
    {
        var (ann, ben) = (Start(await SignUp()), Start(await SignUp()));
        var heard = new List<string>();
        // Sender, conversation and type are put in one line, so that a single comparison at the
        // end covers all three.
        ben.Get<ConversationPackage>().Notifier.ChatMessageReceived += (_, e) =>
            heard.Add($"{e.Message.Pid} {e.ConversationId} {e.Message.Meta!["MessageType"]}");
        var annsId = ann.Get<ServiceClientBase>().Session!.PlayerId;
        Pid[] both = [annsId, ben.Get<ServiceClientBase>().Session!.PlayerId];
        // Ann subscribes Ben along with herself; Ben makes no call of his own and still hears what
        // follows.
        Assert.True(Wait(ann.Get<ConversationService>().Join(new("game_1") { Subscribers = both })).IsSuccessful);
        Tell("GameUpdate");
        // The first signal must be through before the server stops, or the count of two later on
        // would not tell which one was lost.
        Assert.True(host.WaitUntil(() => heard.Count == 1));

        await server.DisposeAsync();
        // Both the live connection and the reachability check must have noticed, so that the
        // counts below are really logged offline.
        Assert.True(
            host.WaitUntil(() => !ann.Get<PalvinClient>().IsConnected && Engine.Internet == Reachability.None, 30));
        var sent = 0;
        // Sums the calls over all batches, since the five may leave in one batch or in several.
        ann.Get<BatchedTrackServiceBase>().OnAfterSent += (_, batch) => sent += batch.TrackCalls.Count;
        for (var i = 0; i < 5; i++) _ = ann.Get<TrackServiceBase>().LogCount("drawn", i);
        host.Advance(1);
        server = await StartServer();
        // Ben has to be logged in again before the next signal, or nobody would be there to hear
        // it. Nobody joins again: the subscription comes from the server's stored data.
        Assert.True(
            host.WaitUntil(() => ben.Get<PalvinClient>().IsAuthenticated && ann.Get<NetStatusBase>().IsOnline, 30));
        Tell("BlockedMe");
        Assert.True(host.WaitUntil(() => heard.Count == 2));
        // The whole list is compared, so a signal delivered twice would fail as much as a lost
        // one.
        Assert.Equal([$"{annsId} game_1 GameUpdate", $"{annsId} game_1 BlockedMe"], heard);

        Assert.True(host.WaitUntil(() => sent == 5));
        // Sorted, because the order of arrival is not promised. A count reported twice would show
        // up as a sixth value.
        Assert.Equal(["0", "1", "2", "3", "4"], (await GetReports(ann, "drawn")).Order());

        // The result is not looked at; whether the signal went through shows in what Ben hears.
        void Tell(string kind) =>
            ann.Get<ConversationService>()
                .Message(new("game_1", "", null) { MetaData = new() { ["MessageType"] = kind } });
    }

    [Fact]
    public async Task Three_players_chat()
    {
        Cvk[] players = [Start(await SignUp()), Start(await SignUp()), Start(await SignUp())];
        var chats = Array.ConvertAll(players, player => player.Get<ConversationService>());
        var ids = Array.ConvertAll(players, player => player.Get<ServiceClientBase>().Session!.PlayerId);
        var (ann, ben, cy) = (chats[0], chats[1], chats[2]);
        var heard = new List<string>();
        var bens = players[1].Get<ConversationPackage>().Notifier;
        // Only Ben's events are recorded. Players appear as their index in ids, so 0 is Ann, 1 is
        // Ben and 2 is Cy.
        bens.InvitationReceived += (_, e) => heard.Add($"invited by {Array.IndexOf(ids, e.Invitation.Sender)}");
        bens.ChatMessageReceived += (_, e) => heard.Add(e.Message.Text!);
        bens.MessageEdited += (_, e) => heard.Add($"edited {e.Message.MessageId}");
        bens.ConversationEdited += (_, e) => heard.Add($"topic {e.Meta!["topic"]}");
        bens.PlayerSubscribed += (_, e) => heard.Add($"joined {Array.IndexOf(ids, e.Pid)}");
        bens.PlayersKicked += (_, e) => heard.Add($"kicked {Array.IndexOf(ids, e.KickedPlayers.Single())}");
        bens.CurrentPlayerKicked += (_, _) => heard.Add("out");

        var id = Value(ann.Create(new() { AccessType = AccessType.Private }))!.ConversationId!;
        // Until he is invited, Ben is turned away from the private conversation, with a different
        // error for each way in.
        Assert.Equal(CreateConversationError.ConversationAlreadyExists,
            Wait(ben.Create(new() { ConversationId = id })).ErrorValue);
        Assert.Equal(JoinConversationError.ReadAccessDenied, Wait(ben.Join(new(id))).ErrorValue);
        Assert.Equal(ConversationMessageError.WriteAccessDenied, Wait(ben.Message(new(id, "no", null))).ErrorValue);
        Assert.Equal(RespondToInviteError.NoInvite, Wait(ben.AcceptInvite(id)).ErrorValue);

        // Four ids go in: Ann is subscribed already, Ben and Cy get an invitation, and 5 belongs
        // to no player here and fails. Hence 2 sent, 1 subscribed, 1 failed.
        var invited = Value(ann.Invite(id, [.. ids, new(5)]));
        Assert.Equal((2, ids[0], 5),
            (invited.InviteSentPids.Count, invited.AlreadySubscribedPids.Single(),
                invited.InviteFailedPids.Single().Value));
        Assert.Equal(ids[0], Value(ben.GetIncomingPendingInvites()).Single().Sender);
        Done(ben.AcceptInvite(id));
        // Ben's invitation is used up by now, which leaves Cy's alone. Cancelling and declining it
        // in turn shows that neither keeps Cy from being invited again.
        Assert.Equal(ids[2], Value(ann.GetOutgoingPendingInvites()).Single().Receiver);
        Assert.Equal([ids[2]], Value(ann.CancelInvite(id, [ids[2]])).CancelledInvitePids);
        Done(ann.Invite(id, [ids[2]]));
        Done(cy.DeclineInvite(id));
        Done(ann.Invite(id, [ids[2]]));
        Done(cy.AcceptInvite(id));

        var first = Value(ann.Message(new(id, "hello", "en")))!;
        // Must come before Cy writes: the message then raises no event for Ben, and his own
        // reading of it is marked UserHidden.
        Done(ben.HideUsers(id, [ids[2]]));
        Done(cy.Message(new(id, "hidden", "en")));
        Done(ann.EditMessage(id, first.MessageId, new() { ["pinned"] = true }));
        Assert.Equal(ConversationMessageError.WriteAccessDenied,
            Wait(cy.EditMessage(id, first.MessageId, [])).ErrorValue);
        Assert.Equal(ConversationMessageError.MessageDoesNotExist, Wait(cy.EditMessage(id, 9, [])).ErrorValue);
        // Reads up to "hello", so that one of the two messages, the hidden one, stays unread.
        Done(ben.MarkRead(id, first.MessageId));
        var seen = Value(ben.Get(
            new GetParameters(id) { FilterAttributes = ConversationFilter.Messages | ConversationFilter.Unread }))!;
        Assert.Equal([("hello", null), ("hidden", MessageVisibility.UserHidden)],
            seen.Messages.Select(message => (message.Text, message.Visibility)));
        Assert.Equal((1, 3), (seen.UnreadMessages, seen.Subscribers.Count));
        Done(ben.ShowUsers(id, [ids[2]]));
        Assert.Null(
            Value(ben.Get([id], ConversationFilter.Messages, filterRange: new(1)))[id]!.Messages.Single().Visibility);
        Assert.Equal("hidden", Value(ben.GetSubscribedConversations(new()))[id].LastMessage.Text);
        Done(ben.ReportMessage(new(id, 2) { CategoryCodes = ReportCategoryCode.Spam }));
        Done(ben.ReportUsers(new(id) { OffensivePids = [ids[2]] }));
        Done(ann.EditMeta(new(id) { MetaData = new() { ["topic"] = "cats" } }));
        Assert.Equal(ConversationReadError.ReadAccessDenied, Wait(ben.RemoveUsers(id, [ids[2]])).ErrorValue);
        // Cy is removed while Ben still listens, which gives "kicked 2". Ben's own removal arrives
        // as "out" instead.
        Assert.Equal([ids[2]], Value(ann.RemoveUsers(id, [ids[2]])).RemovedPids);
        Done(ann.RemoveUsers(id, [ids[1]]));
        Assert.True(host.WaitUntil(() => heard.Contains("out")));
        // Neither "hidden" nor Ben's own joining is in the list, and the order is that of the
        // calls above.
        Assert.Equal(["invited by 0", "joined 2", "hello", "edited 1", "topic cats", "kicked 2", "out"], heard);
        // The conversation outlives its last subscriber, and Ann may come back to it.
        Assert.Empty(Value(ann.Unsubscribe(id))!.Subscribers);
        Assert.Single(Value(ann.Subscribe(id))!.Subscribers);

        Done(ben.IgnoreUsers([ids[0], ids[2]]));
        Done(ben.AcknowledgeUsers([ids[0]]));
        Assert.Equal([ids[2]], Value(ben.GetIgnoredUsers()));
        // Cy is still ignored by Ben, so naming him as a subscriber makes the whole join fail.
        Assert.Equal(JoinConversationError.UserIgnored,
            Wait(cy.Join(new("other") { Subscribers = [ids[1]] })).ErrorValue);
        Assert.Contains("de", Value(ben.GetSupportedLanguages()));
        Assert.Equal(UserLanguageError.BadInput, Wait(ben.SetUserLanguage("xx")).ErrorValue);
        Done(ben.SetUserLanguage("de"));
        Done(ben.SetUserTranslationStatus(true));
        Assert.Equal(("de", true), (Value(ben.GetUserLanguage()), Value(ben.GetUserTranslationStatus())));

        T Value<T, TError>(Task<Corvane.Core.Result<T, TError>> call) => Done(call).SuccessValue!;

        // Fails with the result's own text, so the error can be read from the test report. Value
        // builds on it and unwraps the success value.
        T Done<T>(Task<T> call) where T : Corvane.Core.Result
        {
            Assert.True(Wait(call).IsSuccessful, call.Result.ToString());
            return call.Result;
        }
    }

    [Fact]
    public async Task Second_copy_of_a_player_takes_over_and_the_first_is_told()
    {
        var account = await SignUp();
        var first = Start(account).Get<PalvinClient>();
        var errors = new List<ErrorCode>();
        first.ErrorReceived += (_, error) => errors.Add(error.Code);
        var second = Start(account).Get<PalvinClient>();
        Assert.True(host.WaitUntil(() => errors.Count > 0));
        // Longer than the greatest reconnection interval of half a second, so a first copy that
        // tried to come back would be seen here, as a second error or as connected.
        host.Advance(2);
        Assert.Equal((ErrorCode.SessionConflictClosePriorSessions, false, true),
            (Assert.Single(errors), first.IsConnected, second.IsAuthenticated));
    }
}
