/*
 * Exercises the service clients for storage, experiments, messaging, profanity, reports and
 * compliance against a running server, without the rest of the game. SignIn builds a container,
 * signs up a fresh player and puts that player's session into the container's client. Tests then
 * make their calls through Wait, which steps the host until the answer has arrived and checks that
 * it came on the main thread. Containers are kept in a list and disposed of with the host at the
 * end.
 */
using Backend.Tests;


using Vaelo;

namespace Journeys.Tests;

/// <summary>The service clients of the game, built as the game builds them, against the back end itself.</summary>
public sealed class ServicesJourney(RunningServer server) : IClassFixture<RunningServer>, IDisposable
{
    readonly HeadlessHost host = new();
    /// <summary>
    /// Every container built by SignIn is entered here, since a test may sign in more than one
    /// player.
    /// </summary>
    readonly List<Cvk> containers = [];

    public void Dispose()
    {
        foreach (var container in containers) container.Dispose();
        // The addresses are static and would otherwise outlive this test.
        ServicesSettings.CorvaneServicesUrls.Clear();
        host.Dispose();
    }

    async Task<Cvk> SignIn()
    {
        // Set before the container is built. Assigning by key lets a second sign-in overwrite the
        // entry where Add would throw.
        ServicesSettings.CorvaneServicesUrls[CorvaneServicesEnvironment.Production] = server.Server.Address.AbsoluteUri;
        var builder = new Cvk.Builder(new("5002714", "1.0"));
        builder.Register<CvkDependencyCoreUtilVaelo>().Register<CvkDependencyCoreNetVaelo>()
            .Register<CvkDependencyServicesStorage>()
            .Register<CvkDependencyServicesOvra>().Register<CvkDependencyMessagingNotificationsVaelo>()
            .Register<CvkDependencyServicesCompliance>()
            .Register<CvkDependencyServicesProfanityFilter>().Register<CvkDependencyServicesCsReport>();
        builder.Set(new NotificationsSettings(() => "en", "pictaro"));
        var container = builder.Build(true);
        containers.Add(container);

        var player = await server.SignUp();
        // The session is put together by hand instead of by a login, and one id serves for the
        // account, the social network user and the player.
        var session = new ServiceSession(null, new Cvid(player.Id), Snid.CvisGameAccount,
            new Snuid(player.Id.ToString()), null);
        session.SetPlayerId(new Pid(player.Id));
        // With the latest possible expiry the token does not run out by date during the test.
        session.SetToken(player.Token, DateTime.MaxValue);
        container.Get<ServiceClientBase>().SetSession(session);
        return container;
    }

    /// <summary>What follows an answer touches the game, so every answer has to come on the main thread.</summary>
    T Wait<T>(Task<T> task)
    {
        // Null means that no answer has come yet; true or false then tells which thread it came
        // on.
        bool? onMainThread = null;
        task.Callback(_ => onMainThread = Engine.IsMainThread);
        // The host has to be stepped for the callback to run. Result is read only after that, so
        // it does not block the thread that does the stepping.
        Assert.True(host.WaitUntil(() => onMainThread != null));
        Assert.True(onMainThread);
        return task.Result;
    }

    [Fact]
    public async Task Records_keep_their_versions_and_their_owners()
    {
        var mine = await SignIn();
        var others = await SignIn();
        var storage = mine.Get<StorageService>();
        var id = new BlobId(mine.Get<ServiceClientBase>().Session!.PlayerId, "blockList");
        // Holds a letter beyond ASCII, a quotation mark, a backslash and some length, so faulty
        // escaping or encoding would change it on the way.
        var text = "Zoë \"\\ " + new string('x', 2000);

        Assert.Equal(StorageError.DoesNotExist, Wait(storage.GetBlob(id, BlobType.Private)).ErrorValue);
        // No version is given because nothing is stored yet. The one returned is needed for every
        // later change.
        var first = Wait(storage.SaveBlob(id, text, null, true)).Cas;
        Assert.Equal(text, Wait(storage.GetBlob(id, BlobType.Private)).Blob.Blob);
        // Whoever names the version he already has learns only that nothing has changed.
        Assert.False(Wait(storage.GetBlob(id, BlobType.Private, first)).Blob.IsBlobChanged);

        var second = Wait(storage.SaveBlob(id, "new", first, true)).Cas;
        Assert.NotEqual(first, second);
        // The first version is out of date after the second save, so neither saving nor deleting
        // with it may succeed. The read that follows still finds the text of the second save.
        Assert.Equal(StorageError.CasMismatch, Wait(storage.SaveBlob(id, "stale", first, true)).ErrorValue);
        Assert.Equal(StorageError.CasMismatch, Wait(storage.DeleteBlob(id, BlobType.Private, first)).ErrorValue);
        // An id without a record is asked for along with the other and must not spoil the answer
        // for it.
        Assert.Equal("new", Wait(storage.GetBlobs([id, new(id.UserId, "absent")], false)).Blobs[id].Blob.Blob);

        // The version given is the current one, so the refusal can only be due to the owner.
        Assert.False(Wait(others.Get<StorageService>().SaveBlob(id, "theirs", second, true)).IsSuccessful);
        Assert.True(Wait(storage.DeleteBlob(id, BlobType.Private, second)).IsSuccessful);
        // After the deletion, asking for the version alone also has to report that nothing is
        // there.
        Assert.Equal(StorageError.DoesNotExist, Wait(storage.GetBlobCas(id, BlobType.Private)).ErrorValue);
    }

    [Fact]
    public async Task Small_services_answer()
    {
        var container = await SignIn();
        // An unknown experiment gets an error of its own within the answer, while the known one
        // beside it is still assigned.
        var assignments = Wait(container.Get<OVRAService>().Assignments(["new_px_turns_list", "nothing"])).Assignments;
        Assert.True(int.Parse(assignments["new_px_turns_list"].Variables["maxActiveGamesCap"]) > 0);
        Assert.Equal(AssignmentError.ExperimentDoesNotExist, assignments["nothing"].ErrorValue);

        // The event carries the payload that came with the assignment, so the assignment has to be
        // fetched first.
        var viewed = new OVRAEvent("new_px_turns_list", OVRAEventType.View, assignments["new_px_turns_list"].Payload!);
        Assert.True(
            Wait(container.Get<OVRAService>().LogEvents([viewed])).LoggedEvents["new_px_turns_list"].IsSuccessful);

        var me = container.Get<ServiceClientBase>().Session!.PlayerId;
        // The player is new and has no such record, so counting starts at zero and adding 2 gives
        // 2.
        Assert.Equal(
            2, Wait(container.Get<StorageService>().IncrementBlob(new(me, "wins"), 2, returnNewValue: true)).NewValue);

        var messaging = container.Get<MessagingService>();
        Assert.Equal(MessagingError.ResourceNotFound, Wait(messaging.SendEmail(me, new(1))).ErrorValue);
        Assert.True(Wait(messaging.SendBatchA2U([me], new(1))).SuccessValue![0].IsSuccessful);
        // The order matters: the prompt is due for an address not yet known, and no longer after
        // consent has been saved for it.
        Assert.True(Wait(messaging.ShouldShowConsentPrompt("a@b.c")).SuccessValue!.ShowConsent);
        Assert.True(Wait(messaging.SaveEmailContact("a@b.c", "en", true)).IsSuccessful);
        Assert.True(Wait(messaging.GetOptInStatus()).SuccessValue!.OptIn);
        Assert.False(Wait(messaging.ShouldShowConsentPrompt("a@b.c")).SuccessValue!.ShowConsent);
        Assert.True(Wait(container.Get<MessagingService>()
            .SavePushNotificationContact(PushNotificationPlatform.Gcm, "pictaro", "id", "en")).IsSuccessful);

        var filter = container.Get<ProfanityFilterService>();
        // A harmless word comes back unchanged, while an offensive one comes back with a tag
        // around it.
        Assert.Equal("Flower", Wait(filter.TagOut("Flower", "de,en")).SuccessValue);
        Assert.Contains("<profanity>", Wait(filter.TagOut("shit", "de,en")).SuccessValue);

        Assert.NotEmpty(Wait(container.Get<CsReportService>().Create(new(new Cvid(20000000001), [CategoryCode.Other], new ReportService("profile")))).SuccessValue.Id);
        var pins = container.Get<CompliancePinCache>();
        // Two requests in a row must give the same pin, so the second may not replace the first.
        Assert.Equal(Wait(pins.Get()).SuccessValue, Wait(pins.Get()).SuccessValue);
    }

    [Fact]
    public async Task Refused_token_ends_the_session()
    {
        var container = await SignIn();
        var client = container.Get<ServiceClientBase>();
        var expired = 0;
        // Counts how often the event is raised, not how many requests are refused.
        client.SessionExpired += (_, _) => expired++;
        // The token is swapped while the expiry stays far off, so only the server's refusal can
        // tell the client that it is invalid.
        client.Session!.SetToken("made up", DateTime.MaxValue);
        var id = new BlobId(client.Session.PlayerId, "blockList");
        // Both requests fail, but the end of the session may be announced only once.
        for (var i = 0; i < 2; i++)
            Assert.False(Wait(container.Get<StorageService>().GetBlob(id, BlobType.Private)).IsSuccessful);
        Assert.Equal(1, expired);
    }
}
