using System.Reflection;
using Corvane.Core;
using Corvane.Runtime;
using Vaelo;

namespace Kit.Tests.Runtime;

/// <summary>The game tears its services down and builds them again whenever a session ends.</summary>
public class ReloadTests
{
    [Fact]
    public void Nothing_is_left_of_an_earlier_run()
    {
        using var host = new HeadlessHost();
        using var server = new ScriptedServer([.. Enumerable.Repeat(ScriptedServer.Ok(""), 4)]);
        var left = Enumerable.Range(0, 4).Select(_ =>
        {
            Run(host, server.Url);
            return (Objects: (Scene.Current.Roots.Count, CountSubscriptions()), Timers: Timer.ActiveCount);
        }).ToArray();
        Assert.All(left, each => Assert.Equal(left[0].Objects, each.Objects));
        // The kit has no threads of its own; what keeps one busy from time to time is a timer. The runtime has a few
        // that come and go.
        Assert.True(left[3].Timers < left[0].Timers + 3);
    }

    static void Run(HeadlessHost host, string url)
    {
        var builder = new Cvk.Builder(new("game", "1.0"));
        builder.Register<CvkDependencyCoreUtilVaelo>().Register<CvkDependencyCoreNetVaelo>()
            .Register<CvkDependencyCorePlatform>();
        builder.SetFactory<NetStatusBase>(init => new ReachabilityNetStatus(
            () => Engine.Internet, init.Get<NetSettings>(), init.Get<ThreadDispatcherBase>()));
        using var container = builder.Build(true);
        container.Get<NetStatusBase>().StartPeriodicCheck();
        using var batcher = new Batcher<int>(container.Get<IHeartBeat>(), (_, done) => done(BatchRetryType.None));
        using var request = container.Get<WebClientBase>().CreateRequest(WebMethod.Get, url)!;
        var sending = request.Send();
        Assert.True(host.WaitUntil(() => sending.IsCompleted));
    }

    /// <summary>Everybody who listens to a static event of the engine or the kit.</summary>
    static int CountSubscriptions() => new[] { typeof(Engine).Assembly, typeof(Cvk).Assembly }
        .SelectMany(assembly => assembly.GetTypes())
        .Where(type => !type.ContainsGenericParameters && !type.Name.Contains('<'))
        .SelectMany(type => type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
        .Where(field => field.FieldType.IsAssignableTo(typeof(Delegate)))
        .Sum(field => (field.GetValue(null) as Delegate)?.GetInvocationList().Length ?? 0);
}
