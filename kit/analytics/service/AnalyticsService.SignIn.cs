/*
 * Sends what is known of the player and the device after a sign-in. OnUserAuthenticated accepts
 * one sign-in for the life of the service object, because nothing clears authenticatedSnid;
 * renewing a session depends on that field, and logging a visit prefers it. Install, language,
 * demographic and notification reports leave a mark in the preferences once they succeed, so they
 * are not repeated at each start; the sku and device reports go out with each accepted sign-in.
 */
using Corvane.Tracking;

namespace Corvane.Analytics;

// What is told of the player and his device when he has signed in.
public sealed partial class AnalyticsService
{
    const string ClientVersion = PackageInfo.PackageVersion;

    Snid? authenticatedSnid;

    string InstalledKey => shared.PrefsKey("installed");
    string InstallTimeKey => shared.PrefsKey("installed_utc_timestamp");

    public bool OnUserAuthenticated(Snid snid)
    {
        var isFirst = Preconditions.NullStruct(authenticatedSnid, "OnUserAuthenticated() has been called twice.");
        return Run(isFirst, () =>
        {
            // Comes first, since LogVisit reads it. A sign-in refused before the start leaves it
            // null, so the game can tell it again later.
            authenticatedSnid = snid;
            LogInstall(snid.ToName());
            LogVisit();
            WhenDue("language_utc_timestamp", Settings.BetweenLanguageLogTimeSpan, LogDeviceLanguage);
            WhenDue("demographic", Settings.BetweenDemographicLogTimeSpan, LogDemographic);
            shared.Count("sku", 1, new(Settings.AppVersion, Device.OperatingSystem,
                shared.CachedDeviceModel, shared.CachedCarrierName, Device.ConnectionType));
            WhenDue("notification", Settings.BetweenNotificationLogTimeSpan, LogNotificationSettings);
            LogDevice();
            hooks.RaiseUserAuthenticated(snid);
        });
    }

    void MarkInstalled() => shared.Preferences.SetInt(InstalledKey, 1);

    void LogInstall(string network)
    {
        if (shared.Preferences.GetInt(InstalledKey) != 0) return;
        var stamp = shared.Preferences.GetInt(InstallTimeKey);
        // Start stored the time of the first run, which is used even if the sign-in comes days
        // later; 0 means none and passes null. MarkInstalled runs on success, so a failed report
        // is tried again at a later sign-in.
        shared.TrackService.LogInstall(network, overrideFromTime: stamp == 0 ? null : Stamps.ToTime(stamp))
            .Watch("LogInstall", network, MarkInstalled);
    }

    /// <summary>The report is given what to do once it was taken; until then it stays due.</summary>
    void WhenDue(string subKey, TimeSpan gap, Action<Action> report)
    {
        var key = shared.PrefsKey(subKey);
        var now = shared.UtcNow;
        // The stamp is the moment of asking, not of success. With a gap of one day, a report asked
        // at 10:00 and taken at 10:05 counts from 10:00.
        if (Stamps.IsOver(Stamps.ToTime(shared.Preferences.GetInt(key)), gap, now))
            report(() => shared.Preferences.SetInt(key, Stamps.Of(now)));
    }

    void LogDeviceLanguage(Action onSuccess) => shared.TrackService
        .LogLanguage(Device.LocaleCode, taxonomy: new("os_locale"), isChanged: false)
        .Watch("LogLanguage", Device.LocaleCode, onSuccess);

    void LogDemographic(Action onSuccess)
    {
        var who = Settings.Demographic;
        shared.TrackService.LogDemographic(
            who.Age, who.FirstName, who.LastName, who.UserName, TrackEnums.StringToGender(who.Gender), who.Email,
            who.Locale, who.Timezone, who.AgeMax, who.AgeMin, who.Birthdate, who.City, who.State, who.Country,
            who.Zipcode, who.Ip, who.IpCountry, who.Phone, who.PictureURL, who.EmailStatus, who.Education)
            .Watch("Demographic", onSuccess: onSuccess);
    }

    void LogNotificationSettings(Action onSuccess)
    {
        var enabled = Word(Device.AreRemoteNotificationsEnabled, no: "disabled", yes: "enabled");
        var displayed = Word(Device.AreNotificationsDisplayed, no: "hidden", yes: "displayed");
        shared.Count("notification", 1, new("game", "push_notif", "all", enabled, displayed), onSuccess);
    }

    void LogDevice()
    {
        // The word answers whether tracking is limited, so it is turned round: enabled gives
        // false, disabled gives true, and anything else unknown.
        var isLimited = Word(Device.IsAdTrackingEnabled, no: "true", yes: "false");
        var ofIds = new Taxonomy(isLimited, ClientVersion, Settings.Environment.ToString(), Variety: "Client");
        Associate("unique_device_identifier", DeviceInfo.Instance.AndroidId, ofIds with { Family = "Android_id" });
        Associate("unique_device_identifier", DeviceInfo.Instance.GoogleAdvertisingId,
            ofIds with { Family = "Google_aid" });
        // A screen of 1080 by 1920 at 420.6 dpi gives 1080*1920 and 420: the cast cuts the
        // fraction.
        Associate("screen_details", "",
            new(Class: $"{Device.ScreenWidth}*{Device.ScreenHeight}", Family: $"{(int)Device.ScreenDpi}"));
        shared.Count("device_name", 1, new(Variety: Device.DeviceName));

        void Associate(string attribute, string value, Taxonomy taxonomy) =>
            shared.TrackService.LogAssociate(attribute, value, taxonomy).Watch("LogAssociate", attribute);
    }

    static string Word(TriState fact, string no, string yes) =>
        fact switch { TriState.False => no, TriState.True => yes, _ => "unknown" };
}
