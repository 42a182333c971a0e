using System.Text.Json;
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Tracking;
using Kit.Tests.Services;

namespace Kit.Tests.Tracking;

/// <summary>How runs of the program are told apart.</summary>
public sealed class AppLoadTests : ServiceTest
{
    readonly InMemoryPreferences preferences = new();

    TrackServiceJson Start()
    {
        var hooks = new TrackHooks();
        var device = new DeviceInfoDefault();
        return new(Client, new(preferences, Client, hooks, device, new() { AppVersion = "1.2" }), hooks, device,
            StandardPropsStrategy.Vovad5);
    }

    /// <summary>
    /// Everything sent up to a record of this kind: the values by their counters, with the texts that tell what has
    /// happened.
    /// </summary>
    Dictionary<string, string> TakeReports(string last)
    {
        var asked = new List<Asked>();
        WaitUntil(() =>
        {
            asked.AddRange(TakeAll());
            return asked.Exists(one => one.Body.Contains(last));
        });
        // Each has a request of its own, and they overtake each other. Time stands still until all are answered.
        var seen = Vaelo.Engine.Time;
        WaitUntil(() => Vaelo.Engine.Time > seen + 0.05f);
        asked.AddRange(TakeAll());
        return asked.SelectMany(one => JsonDocument.Parse(one.Body).RootElement.GetProperty("batches")[0].GetProperty("records").EnumerateArray())
            .Where(record => record.TryGetProperty("counter", out _))
            .ToDictionary(record => record.GetProperty("counter").GetString()!, record => string.Join(' ', new[]
            {
                "value",
                "realm",
                "sector",
            }
                .Select(key => record.TryGetProperty(key, out var value) ? value.ToString() : "")).Trim());
    }

    [Fact]
    public void Every_run_knows_the_one_before()
    {
        Reply = """{"batches":1}""";
        Client.SetSession(MakeSession());
        var first = Start().InitializeAppLoadId("OnAppStarted", true)!.Value;
        var reports = TakeReports("player_demographics");
        Assert.Equal(($"{first} OnAppStarted", $"{first - 1}", "1", "0"),
            (reports["cold_app_load_id"], reports["server_load_id"], reports["cold_app_load_counter"],
                reports["device_memory_capacity_bytes"]));
        Assert.Equal(1, first & 1);

        var service = Start();
        var second = service.CurrentAppLoadId!.Value;
        reports = TakeReports("player_demographics");
        Assert.Equal(($"{first}  CurrentAppLoadId", "2", false),
            (reports["cold_app_load_id"], reports["cold_app_load_counter"],
                reports.ContainsKey("device_memory_capacity_bytes")));

        // A refresh that nobody has heard of is told again with the next one.
        Reply = new Answer(503, "");
        service.RefreshAppLoadId("OnAppPaused", true);
        Assert.Equal(("1", $"{second} OnAppPaused"), Refreshed());
        Reply = """{"batches":1}""";
        Wait(service.LogEvents([]));
        TakeAll();
        var third = service.RefreshAppLoadId("OnAppResumed", true)!.Value;
        Wait(service.LogEvents([]));
        Assert.Equal(
            2, TakeAll().Count(one => one.Body.Contains($"\"value\":{second}") && one.Body.Contains("OnAppResumed")));
        Assert.Equal((second, third), (service.AppLoadId, service.CurrentAppLoadId));

        (string, string) Refreshed()
        {
            var reports = TakeReports("warm_app_load_counter");
            return (reports["warm_app_load_counter"], reports["warm_app_load_id"]);
        }
    }
}
