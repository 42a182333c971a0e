/*
 * Calls services, packages and clients with null arguments or after disposal, and checks the error
 * in the result they return. ServiceTest supplies the client, Wait to finish a call, and TakeOne
 * and TakeAll to see which requests went out. Two further tests cover code that the services rely
 * on: a decorator that sends with its own settings, and the parsers for lists and maps.
 */
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;

namespace Kit.Tests.Services;

/// <summary>What is missing, or has ended, fails a call and throws nothing.</summary>
public sealed class GuardTests : ServiceTest
{
    /// <summary>
    /// With a session in place, a missing session cannot be the cause of the failures below.
    /// </summary>
    public GuardTests() => Client.SetSession(MakeSession());

    [Fact]
    public void Calls_without_their_arguments_send_nothing()
    {
        var storage = new StorageService(Client);
        var experiments = new OVRAService(Client, new DeviceInfoDefault());
        var messaging = new MessagingService(Client, new DeviceInfoDefault());
        var filter = new ProfanityFilterService(Client);
        Expect(storage.IncrementBlobs(null!, "a"), "InternalError", "Pids parameter can not be null");
        Expect(storage.GetIncrementBlobs(null!, "a"), "InternalError", "Pids parameter can not be null");
        Expect(storage.AppendToBlobs("a", null!, "text"), "InternalError", "pids");
        Expect(storage.AppendToBlobs("a", [new Pid(7)], (string)null!), "InternalError", "blobData");
        Expect(experiments.Assignments(null!), "InternalError", "experiments");
        Expect(experiments.LogEvents(null!), "InternalError", "events");
        Expect(messaging.SendEmail(new Pid(7), null!), "PreconditionFailure", "parameters");
        Expect(messaging.SendBatchA2U(null!, new(1)), "PreconditionFailure", "recipients");
        Expect(messaging.SendBatchPushNotification(null!), "PreconditionFailure", "batchParameters");
        // The second entry has no text, and that alone fails the whole list.
        Expect(filter.FilterOut([new("a", "en"), new(null!, "en")]), "PreconditionFailure", "text cannot be null");
        Expect(filter.FilterProfaneIds(null!), "PreconditionFailure", "dataList");
        Expect(new CsReportService(Client).Create(null!), "PreconditionFailure", "parameters");
        // All the calls above must have been refused before a request was made.
        Assert.Empty(TakeAll());
    }

    /// <summary>
    /// The services have different error types, so the error is compared by its text; the message
    /// needs just to contain the given part.
    /// </summary>
    void Expect<TResult>(Task<TResult> call, string error, string message) where TResult : Result
    {
        var info = Wait(call).ErrorInfo!;
        Assert.Equal(error, info.Error?.ToString());
        Assert.Contains(message, info.Message);
    }

    [Fact]
    public void Packages_keep_nothing_past_their_end()
    {
        var builder = new Cvk.Builder(new("5000", "1.0"));
        using var container = builder.Register<CvkDependencyCoreUtilVaelo>()
            .Register<CvkDependencyCoreNet>().Build(true);
        var net = container.Get<NetPackageBase>();
        var common = new ServicesCommonPackage(net, Client.Settings, new DeviceInfoDefault());
        // Taken now because common.Client is null after disposal, and the client is called once
        // more below.
        var client = common.Client!;
        var storage = new StoragePackage(common);
        Assert.NotNull(storage.Service);
        // Disposed in reverse order of creation, since the storage package is built on the common
        // one.
        storage.Dispose();
        common.Dispose();
        Assert.Equal((null, null), (storage.Service, common.Client));
        // A caller may still hold the client after its package has ended; it then gets a failed
        // result and no exception.
        Expect(client.RequestJsonWithString("a", WebMethod.Get, null), TransportError.PreconditionFailed);
        Assert.Null(new MessagingPackage(null!).Service);

        // Hides the class's Expect within this test, because a ServiceClientResult carries its
        // error type in ErrorValue.
        void Expect<T>(Task<ServiceClientResult<T>> call, TransportError error) =>
            Assert.Equal(error, Wait(call).ErrorValue!.ErrorType);
    }

    [Fact]
    public void Decorator_sends_with_its_own_settings()
    {
        // Differs from the wrapped client in app id and base address, so the request shows whose
        // settings were used.
        using var decorator = new ServiceClientDecorator(Client,
            new("77", Client.Settings.CorvaneServiceUrl + "other/", 0, null, default));
        var request = Wait(decorator.RequestJson("a", WebMethod.Post, new() { ["b"] = 1 })).Request!;
        Assert.Equal(("/other/a", "77"), (TakeOne().Path, request.Headers["app-id"]));
        // Settings passed with the call win over the decorator's own: the path is "/a" and not
        // "/other/a".
        Wait(decorator.SimpleRequestString("a", WebMethod.Get, settings: Client.Settings));
        Assert.Equal("/a", TakeOne().Path);

        var line = new CurlCall(request, "{}", includeCurlRuntime: true).ToString();
        Assert.StartsWith("curl -i -X POST -H ", line);
        Assert.DoesNotContain("secret", line);
    }

    [Fact]
    public void Lists_and_maps_are_read_by_their_parser()
    {
        // The outer parser hands each member to the function given, which here reads a list of
        // numbers. An empty list stays an empty collection, whereas a null member stays null.
        var read = ServiceUtils.ParseReadOnlyDictionary(new("""{"a":[1,2],"b":[],"c":null}"""),
            member => ServiceUtils.ParseReadOnlyCollection(member, element => element.ReadInt()))!;
        Assert.Equal([1, 2], read["a"]!);
        Assert.Equal((0, null), (read["b"]!.Count, read["c"]));
    }
}
