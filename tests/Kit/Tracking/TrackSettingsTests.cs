/*
 * Checks how tracking settings are validated, how stored call lines are read and what survives in
 * preferences from one run to the next. Bad input gives null, and the reason is looked up in a
 * LogCapture. xUnit makes a new instance for each test case, so a case sees only its own
 * complaints.
 */
using Corvane.Core;
using Corvane.Tracking;

namespace Kit.Tests.Tracking;

/// <summary>What the tracking is set up with, and what it reads from earlier runs.</summary>
public sealed class TrackSettingsTests : IDisposable
{
    readonly LogCapture log = new();

    public void Dispose() => log.Dispose();

    [Fact]
    public void Settings_are_checked_and_tell_of_changes()
    {
        // All six names must turn up after one Build, so checking has to go on past the first
        // complaint.
        Assert.Null(new BatchedTrackSettings.Builder(null, null, -1, -1, -1, TimeSpan.FromSeconds(-1)).Build());
        var complaints = string.Concat(log.Take());
        Assert.All(["NormalPriority", "HighPriority", "BatchesSent", "CallsSent", "CallsQueued", "FloodTime"],
            check => Assert.Contains(check, complaints));
        Assert.Null(new TrackHeartbeatSettings.Builder { Interval = TimeSpan.Zero }.Build());
        Assert.Null(new TrackSettings.Builder().Build());

        var settings = new TrackSettings.Builder(new()).Build()!.BatchedTrackSettings;
        var changes = 0;
        settings.SettingsChanged += (_, _) => changes++;
        settings.MaxCallsQueuedBeforeFlood = 50000;
        settings.FloodTimeInMilliseconds = 1500;
        // Two properties are set but one event is counted, so one assignment has to stay silent.
        Assert.Equal((1, 1.5), (changes, settings.FloodTime.TotalSeconds));
    }

    /// <summary>
    /// The text after the last bar names the version. "a|b|v1" counts as 3 parts, v3 is refused,
    /// and v1 and v2 get as far as the data, where an array fails.
    /// </summary>
    [Theory]
    [InlineData("{}", "|v3", "v3")]
    [InlineData("{}", "a|b|v1", "expected = 1 or 2, actual = 3")]
    [InlineData("[]", "count|v1", "Json.Deserialize(v1/data)")]
    [InlineData("{}", "count", "serializedData is valid")]
    [InlineData("[]", "|v2", "Json.Deserialize(v2/data)")]
    public void Unreadable_lines_are_logged(string data, string additional, string complaint)
    {
        Assert.Null(new TrackJobSerializer(new JsonTrackCallFactory()).Deserialize(data, additional));
        Assert.Contains(complaint, Assert.Single(log.Take()));
    }

    [Fact]
    public void Preferences_keep_records_and_the_first_start()
    {
        var prefs = new InMemoryPreferences();
        var calls = new JsonTrackCallFactory();
        TrackEventBase[] stored = [new TrackEvent("a", "1", """{"b":1}""", true),
            new TrackEvent(calls.CreateLevelTrack(3))];
        List<TrackEventBase?> loaded = [];
        for (var run = 0; run < 2; run++)
        {
            // The first run finds nothing and stores two records, the second loads them. The
            // handler is attached before Init so that nothing loaded there is missed.
            using var storage = new PreferencesTrackStorage(prefs, calls, "my", new(10, 1, 10, 5, 5));
            storage.OnTrackEventsLoaded += (_, args) => loaded.Add(args.TrackEvent);
            storage.Init();
            foreach (var record in stored) storage.Store(record);
        }
        Assert.Equal(stored, loaded);
        Assert.Equal(stored[1].TrackCall, loaded[1]!.TrackCall);

        const string firstStart = "Corvane_CVK_Services_Track_install_app_load_timestamp_seconds";
        var noted = new TrackAppTransparencyProvider(prefs, false).FirstColdStartInstallTimestampInSecondsSinceEpoch;
        Assert.Equal(noted, prefs.GetLong(firstStart));
        // A provider that finds a time must return it and not note a new one.
        prefs.SetLong(firstStart, 7);
        Assert.Equal(
            7, new TrackAppTransparencyProvider(prefs, false).FirstColdStartInstallTimestampInSecondsSinceEpoch);
    }
}
