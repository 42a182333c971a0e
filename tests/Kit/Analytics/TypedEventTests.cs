/*
 * Compares the exact text that typed events and metrics turn into, and checks when the package's
 * modules accept calls. The broad check is driven by events.txt: each row names a type, the
 * members to set and the record expected, and reflection builds the object. The other tests cover
 * what such a row does not show, such as events that yield no record, key order in metrics and
 * empty texts. The package test follows one life from before the start until after the shutdown
 * and reads the result from RecordedTracking.
 */
using System.Runtime.CompilerServices;
using System.Text.Json;
using System.Text.Json.Nodes;
using Corvane.Core;
using Corvane.CvTrack;
using Corvane.RemoteLog;
using Corvane.Services;
using Corvane.Tracking;
using Kit.Tests.Services;

namespace Kit.Tests.Analytics;

/// <summary>What typed events and metrics put on the wire, and when the modules let them through.</summary>
public sealed class TypedEventTests : ServiceTest
{
    [Fact]
    public void Every_event_makes_the_record_that_the_table_shows()
    {
        // Empty rows and rows starting with # are skipped. The split stops at three columns, so
        // the JSON in the second must be written without spaces, while the expected record in the
        // third may contain them.
        foreach (var line in File.ReadLines(Table()).Where(line => line is not ("" or ['#', ..])))
        {
            var columns = line.Split(' ', 3);
            // Many of them are spare.
            var name = "Corvane." + columns[0];
            // The name is looked up in the assembly of Cvk first and then in that of
            // CvTrackGuildsRoleRank. The second lookup throws, so a misspelt row fails instead of
            // being passed over.
            var type = typeof(Cvk).Assembly.GetType(name)
                ?? typeof(CvTrackGuildsRoleRank).Assembly.GetType(name, throwOnError: true)!;
            var constructor = type.GetConstructors().Single();
            // The single constructor gets the declared default of each parameter, and the row sets
            // the rest through properties. The variable is dynamic so that ToTrackEvent is found
            // at run time, without a type common to all rows.
            dynamic made =
                constructor.Invoke([.. constructor.GetParameters().Select(parameter => parameter.DefaultValue)]);
            foreach (var (member, value) in JsonNode.Parse(columns[1])!.AsObject())
                type.GetProperty(member)!.SetValue((object)made, Read(value!, type.GetProperty(member)!.PropertyType));

            TrackEventBase record = made.ToTrackEvent();
            var members = JsonNode.Parse($"{{{record}}}")!.AsObject();
            // A row that does not set the time cannot predict it, so the member is taken out
            // before comparing. Remove must return true, which proves that the time was filled in
            // by itself.
            if (!columns[1].Contains("ClientDeviceTs")) Assert.True(members.Remove("clientDeviceTs"), line);
            Assert.Equal(columns[2], $"{record.EventName}.{record.EventVersion} {members.ToJsonString()}");
        }

        // The compiler fills in the path of this source file, so the table is read from beside the
        // source and not from the output folder. The sources must therefore still be at that path
        // when the tests run.
        static string Table([CallerFilePath] string here = "") =>
            Path.Combine(Path.GetDirectoryName(here)!, "events.txt");

        // Enums are read by name and Pid values from plain numbers, since the table writes them
        // that way; other types go through the JSON deserializer.
        static object? Read(JsonNode value, Type type) =>
            type.IsEnum ? Enum.Parse(type, value.ToString())
            : type == typeof(Pid) ? new Pid((long)value)
            : type == typeof(List<Pid>) ? value.AsArray().Select(id => new Pid((long)id!)).ToList()
            : value.Deserialize(type);
    }

    [Fact]
    public void Texts_that_no_table_of_members_shows()
    {
        Assert.Null(new Corvane.Tracking.CvTrackSocial("social.any", "1.0.0").ToTrackEvent());
        Assert.Contains("\"realm\":\"x\"", new CvTrackWarmAppLoadId(true) { Action = "x" }.ToTrackEvent()!.ToString());
        Assert.Equal("MEMBER:3", new CvTrackGuildsRoleRank(CvTrackGuildsRoleRank.GuildRole.Member, 3));
        // A role outside the enum is written as SYSTEM.
        Assert.Equal("SYSTEM:0", new CvTrackGuildsRoleRank((CvTrackGuildsRoleRank.GuildRole)9, 0));
        Assert.Equal(CvTrackGuildEnvironment.Stage, CvTrackGuildEnumsHelper.ParseGuildEnvironment("stage"));
        // Parsing respects case: "stage" is recognised, while "Stage" falls back to Dev.
        Assert.Equal(CvTrackGuildEnvironment.Dev, CvTrackGuildEnumsHelper.ParseGuildEnvironment("Stage"));
    }

    [Theory]
    [InlineData(typeof(PerformanceMetricLoginFunnelFailure), "login_funnel_failure",
        "category loginType context funnelStep errorMessage confirmationMethod")]
    [InlineData(typeof(PerformanceMetricDeviceInfo), "device_info", Device + " osVersion")]
    [InlineData(typeof(PerformanceMetricLobby), "lobby", Device + " loadTierId loadDataType loadTimeMS skillLevel")]
    [InlineData(typeof(PerformanceMetricLast60Seconds), "last_60_seconds",
        Device + " avgFrameTimeMS loadTier maxFrameTimeMS memUsageMB")]
    public void Metrics_send_every_key_in_its_place_also_when_it_is_not_set(Type type, string name, string keys)
    {
        // Nothing is set on the new metric, so each key must appear with null. The JSON is
        // compared as text, which makes the order of the keys part of the check.
        var metric = (IPerformanceMetric)Activator.CreateInstance(type)!;
        var expected = "{" + string.Join(',', keys.Split(' ').Select(key => $"\"{key}\":null")) + "}";
        Assert.Equal((name, expected), (metric.Metric, Corvane.Runtime.Json.Serialize(metric.ToJson())));
    }

    /// <summary>
    /// These keys open the list of three metrics, so a change here alters the expected order of all
    /// three.
    /// </summary>
    const string Device = "buildId deviceManufacturer deviceMemoryMB deviceModel deviceSKU deviceType networkCarrier "
        + "errorCount warningCount sessionId";

    [Fact]
    public void The_install_counts_as_told_only_when_it_was_and_modules_work_between_start_and_shutdown()
    {
        var track = new RecordedTracking();
        using var package = new CvTrackPackage(new("5000", "1.0"), track, new InMemoryPreferences(), Client);
        Client.SetSession(MakeSession());
        package.Core.OnUserAuthenticated();
        // A sign-in before the start sends nothing and does not use up the install either: of the
        // two sign-ins that follow, exactly one reports it.
        Assert.Empty(track.Take());

        package.Core.OnAppStarted();
        package.Core.OnUserAuthenticated();
        package.Core.OnUserAuthenticated();
        package.Core.OnStartInteractive();
        package.Core.OnAppResumed();
        // Without SurfaceLocation the event is refused. With it the channel is put together from
        // the package's own id, the surface and the source, giving 5000_menu_internal; SourceAppId
        // does not appear in it.
        Assert.False(package.Demographics.LogEvent(new() { SourceAppId = "other", SourceLocation = "internal" }));
        package.Demographics.LogEvent(
            new() { SourceAppId = "other", SurfaceLocation = "menu", SourceLocation = "internal" });
        package.Core.OnAppShutdown();
        Assert.False(package.Visit.LogEvent(new()));
        Assert.Equal(
        [
            "visit.player_active SNUid:CvisGameAccount,isActive:false",
            $"install.player_auth channel:CvisGameAccount,clientId:{(int)Corvane.Runtime.DeviceInfo.Instance.ClientId}",
            "visit.player_active SNUid:CvisGameAccount,isActive:true",
            "demographic.player_demographics age:0,channel:5000_menu_internal,firstName:,gender:,lastName:",
        ], track.Take());
        // The sign-ins are missing here because they do not ask for a load id.
        Assert.Equal("CvTrackCore.OnAppStarted CvTrackCore.OnStartInteractive CvTrackCore.OnAppResumed CvTrackCore.OnAppShutdown",
            string.Join(' ', track.LoadIdActions));
    }

    [Fact]
    public void Some_members_are_sent_when_empty_and_others_are_not()
    {
        // Both DeviceModel and Adid are empty, yet only one empty text is sent. ClientDeviceTs is
        // set to 5 to keep the output fixed.
        Assert.Equal(
            """{"attribute":"adjust_device_tracking","class":"","clientDeviceTs":5,"family":"gpsadid"}""",
            Members(new CvTrackAdjustDeviceTracking
            {
                ClientDeviceTs = 5, DeviceIdType = CvTrackDeviceTracking.EDeviceIdType.Gpsadid,
                DeviceModel = "", Adid = "",
            }));
        // AgeMax and MaxAge are separate members with keys of their own, and an empty City is sent
        // where an empty Zip is left out.
        Assert.Equal("""{"ageMax":9,"city":"","clientDeviceTs":5,"max_age":8}""",
            Members(new CvTrackDemographic("d", "1")
            {
                ClientDeviceTs = 5, AgeMax = 9, MaxAge = 8, City = "", Zip = "",
            }));

        // SerializeData gives the members without the braces around them, so they are added here.
        static string Members(Corvane.Tracking.CvTrackEvent model) =>
            "{" + model.ToTrackEvent()!.SerializeData() + "}";
    }
}
