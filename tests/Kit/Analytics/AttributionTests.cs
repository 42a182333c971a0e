/*
 * Checks when UATracker hands events to the attribution service: it holds them until both
 * StartTrackingSession and Enable were called, and then sends them ahead of its own. The trackers
 * of a test share preferences, mock service and recording, so a second tracker plays a later start
 * of the same app. The remote switch and the conversion value are experiments, answered by what a
 * test puts into Reply. The static Tracker outlives a test, which is why Dispose tears it down.
 */
using Corvane.Attribution;
using Corvane.Attribution.ExternalFacades;
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;
using Kit.Tests.Services;
using static Corvane.Attribution.SKAdConversionValueAdapterBase;

namespace Kit.Tests.Analytics;

/// <summary>When attribution starts, what it keeps until then, and who may switch it off.</summary>
public sealed class AttributionTests : ServiceTest
{
    /// <summary>
    /// Version 17.2 has to arrive in the conversion request as "17.00", that is, without its minor
    /// part.
    /// </summary>
    sealed class Phone : DeviceInfoBase
    {
        public override string OperatingSystem => "iOS 17.2";
    }

    readonly InMemoryPreferences preferences = new();
    readonly RecordedTracking track = new();
    readonly MockAppsFlyerWrapper service = new();
    readonly OVRAService experiments;
    readonly List<double> waits = [];

    public AttributionTests()
    {
        experiments = new(Client, new DeviceInfoDefault());
        Client.SetSession(MakeSession());
    }

    static SessionStartSettings Session(string version = "1.0") =>
        new("20000000001", "5000", TrackerEnvironment.Production, version);

    /// <summary>
    /// The space between the last braces is needed: two closing braces in a row would be read as
    /// the end of an interpolated value.
    /// </summary>
    static string Assigned(string experiment, string variable, string value) =>
        $$"""{"data":[{"experiment":"{{experiment}}","variant":"v","variables":{"{{variable}}":"{{value}}"} }]}""";

    AppsFlyerTrackerStrategy MakeStrategy() =>
        new(new TrackService(track), new DeviceInfoDefault(), new("key", "", false, 3, true), service);

    /// <summary>
    /// Without an adapter the tracker starts unasked; with one it first asks the experiments for
    /// the switch.
    /// </summary>
    UATracker MakeTracker(bool asks = false) =>
        new(preferences, MakeStrategy())
        {
            MMPToggleConfigAdapter = asks ? new MMPToggleConfigAdapter(experiments, OVRAEnvironment.Production) : null,
            Delay = time =>
            {
                // Notes the wait and returns at once, so that retries take no real time and their
                // lengths can be compared.
                waits.Add(time.TotalSeconds);
                return Task.CompletedTask;
            },
        };

    [Fact]
    public void Events_wait_for_both_leave_and_session_and_then_go_first()
    {
        var tracker = MakeTracker();
        tracker.StartTrackingSession(Session());
        // These are accepted although leave is still missing, and held back. TrackLogin, in
        // contrast, returns false at this point.
        Assert.True(tracker.OnLeveledUp("2") && tracker.TrackCustomEvent("login")
            && tracker.OnRegistration(Snid.Facebook));
        Assert.False(tracker.TrackLogin());
        Assert.False(service.TestAppsFlyerAwake);
        tracker.Enable();
        // The second call must change nothing; if it started the tracker again, the list below
        // would hold its events twice.
        tracker.Enable();
        Assert.Equal("af_level_achieved login af_complete_registration af_dau appsflyer_device_tracking af_app_open",
            string.Join(' ', service.AppsFlyerEvents));
        Assert.Equal("cvid app_load_id game_id ua_sdk client_id dedup_id environment",
            string.Join(' ', service.AppsFlyerCustomData!.Keys));
        Assert.Matches("^associate.appsflyer_device_tracking .*family:duid.*value4:appsFlyerId,variety:1.0$",
            Assert.Single(track.Take()));

        // Takes the two steps in the other order. The preferences still hold version 1.0 from the
        // first tracker, so 1.1 counts as an update.
        var updated = MakeTracker();
        updated.Enable();
        updated.StartTrackingSession(Session("1.1"));
        Assert.Equal(["af_app_open", "af_update"], service.AppsFlyerEvents[^2..]);
    }

    /// <summary>
    /// The rows stand around the limits: 49999999999 passes and 69999999999 does not, and
    /// 99999999999999 is accepted while the next number is refused.
    /// </summary>
    [Theory]
    [InlineData("19999999999", false)]
    [InlineData("49999999999", true)]
    [InlineData("69999999999", false)]
    [InlineData("99999999999999", true)]
    [InlineData("100000000000000", false)]
    [InlineData("mia", false)]
    public void Only_real_users_have_a_session(string cvid, bool isValid) =>
        Assert.Equal(isValid, SessionStartSettings.IsValidCVID(cvid));

    [Fact]
    public void The_switch_is_remembered_for_a_start_at_which_it_cannot_be_had()
    {
        Reply = Assigned("all_games_mmp_config", "appsflyer_enabled", "FALSE");
        Begin(MakeTracker(asks: true));
        WaitUntil(() => preferences.HasKey("UASDK_BundleVersion"));
        // The version is written at the end of a start, here even of one that was switched off.
        // Without deleting it the second WaitUntil would be satisfied at once.
        preferences.DeleteKey("UASDK_BundleVersion");

        Reply = new Answer(500, "");
        Begin(MakeTracker(asks: true));
        WaitUntil(() => preferences.HasKey("UASDK_BundleVersion"));
        // The failing question is repeated after 1, 2 and 4 seconds. Then the remembered FALSE
        // decides, and the service stays asleep.
        Assert.Equal([1, 2, 4], waits);
        Assert.False(service.TestAppsFlyerAwake);
    }

    /// <summary>
    /// The answer "0" does not hold the trackers back. With both alive af_dau is sent twice; if the
    /// first is disposed while its question is open, only the second sends it.
    /// </summary>
    [Theory]
    [InlineData(false, 2)]
    [InlineData(true, 1)]
    public void A_tracker_that_finds_the_question_asked_starts_all_the_same(bool isFirstGone, int starts)
    {
        Reply = Assigned("all_games_mmp_config", "appsflyer_enabled", "0");
        var first = Begin(MakeTracker(asks: true));
        Begin(MakeTracker(asks: true));
        if (isFirstGone) first.Dispose();
        WaitUntil(() => service.AppsFlyerEvents.Count(name => name == "af_dau") == starts);
    }

    /// <summary>
    /// Only a number gives Success. Text that is no number is NotAvailable, and a code is turned
    /// into an error, with -1 as the value in each of these cases.
    /// </summary>
    [Theory]
    [InlineData("conversion_value", "12", ConversionRequestResult.Success, 12)]
    [InlineData("conversion_value", "many", ConversionRequestResult.NotAvailable, -1)]
    [InlineData("code", "INTERNAL_ERROR", ConversionRequestResult.InternalError, -1)]
    [InlineData("code", "other", ConversionRequestResult.OtherError, -1)]
    public void Conversion_values_come_from_an_experiment(string variable, string text, ConversionRequestResult status,
        int value)
    {
        Reply = Assigned("all_games_ios_cv_poll", variable, text);
        Assert.Equal(new(status, value),
            Wait(new SKAdConversionValueAdapter(experiments, new Phone()).GetConversionValueAsync()));
        Assert.Contains("\"request.client.os_major_version\":\"17.00\"", TakeOne().Body);
    }

    [Fact]
    public void The_static_tracker_keeps_its_first_until_it_is_torn_down()
    {
        using var errors = new LogCapture();
        // As the first call returns false, the second is made too, and both complain.
        Assert.False(Tracker.OnApplicationPaused() || Tracker.TearDown());
        Assert.All(errors.Take(), error => Assert.StartsWith("Tracker not initialized.", error));

        Assert.True(Tracker.Initialize(Options(), MakeStrategy()));
        Assert.False(Tracker.Initialize(Options()));
        Assert.StartsWith("Tracker is already initialized.", Assert.Single(errors.Take()));
        Assert.True(Tracker.OnLeveledUp(2));
        Assert.Empty(service.AppsFlyerEvents);
        Tracker.Enable();
        Assert.Equal("af_level_achieved", service.AppsFlyerEvents[0]);
        Assert.True(Tracker.TearDown());

        // Without a strategy nobody hears of the new version, so it is not noted as told.
        Assert.True(Tracker.Initialize(Options() with { GameBundleVersion = "1.1" }));
        Tracker.Enable();
        Assert.Equal("1.0", preferences.GetString("UASDK_BundleVersion"));
    }

    /// <summary>
    /// A number is refused although an enum could be parsed from it. A refusal leaves three lines
    /// in this order: one for each failed conversion, then the one that names the consequence.
    /// </summary>
    [Theory]
    [InlineData("Facebook", true, "")]
    [InlineData("1", false, "1 is an invalid registration method.")]
    [InlineData("", false, "SnId is null or empty.")]
    public void The_static_tracker_registers_by_name_only(string name, bool isTaken, string complaint)
    {
        Tracker.Initialize(Options(), MakeStrategy());
        Tracker.Enable();
        // Opened only now, so that it holds just what the registration logs.
        using var errors = new LogCapture();
        Assert.Equal(isTaken, Tracker.OnRegistration(name));
        Assert.Equal(isTaken, service.AppsFlyerEvents.Contains("af_complete_registration"));
        string[] complaints =
        [
            "Conversion to Snid failed: " + complaint, "Conversion to RegistrationMethod failed: " + complaint,
            name + " is not a valid social network ID. Registration will not be tracked.",
        ];
        Assert.Equal(isTaken ? [] : complaints, errors.Take());
    }

    public override void Dispose()
    {
        // Asks first, because TearDown without a tracker logs an error and returns false.
        if (Tracker.IsInitialized) Tracker.TearDown();
        base.Dispose();
    }

    InitializationOptions Options() => new("20000000001", "5000", TrackerEnvironment.Production, "1.0", preferences);

    static UATracker Begin(UATracker tracker)
    {
        tracker.StartTrackingSession(Session());
        tracker.Enable();
        return tracker;
    }
}
