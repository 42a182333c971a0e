namespace Corvane.Analytics;

/// <summary>
/// The running session. A program that is killed cannot report its end, so the latest moment that it is known to have
/// reached stays in the preferences, and the next start goes on with the session or closes it.
/// </summary>
sealed class AnalyticsSession(SharedState shared)
{
    readonly PreferencesBase prefs = shared.Preferences;
    readonly string startKey = shared.PrefsKey("previous_start_utc_timestamp");
    readonly string activeKey = shared.PrefsKey("previous_active_utc_timestamp");
    readonly string endKey = shared.PrefsKey("previous_end_utc_timestamp");
    readonly string idKey = shared.PrefsKey("previous_session_id");

    public DateTime Start { get; private set; } = Stamps.ZeroUtcValue;

    /// <summary>When the player could first act.</summary>
    public DateTime Active { get; set; } = Stamps.ZeroUtcValue;

    public void Begin(DateTime now, bool isColdStart)
    {
        Start = now;
        shared.SessionId = Guid.NewGuid().ToString();
        shared.Count("session", 1, new("started", isColdStart ? "cold_start" : "warm_start"));
    }

    public void End(DateTime end, bool isNormalClose)
    {
        if (shared.SessionId is null) return;
        ForgetFuture(end);
        Report(shared.SessionId, Start, Active, end, isNormalClose);
    }

    /// <summary>A stored session that cannot go on is closed.</summary>
    public bool TryTakeOver(DateTime now)
    {
        var (start, active, end) = (Read(startKey), Read(activeKey), Read(endKey));
        if (end == Stamps.ZeroUtcValue) return false;
        var id = prefs.GetString(idKey);
        ForgetEnd();
        if (id == "") return false;
        if (start == Stamps.ZeroUtcValue || start >= end
            || end + shared.Settings.NewSessionAfterInactivityTimeSpan <= now)
        {
            Report(id, start, active, end, isNormalClose: false);
            return false;
        }
        shared.SessionId = id;
        Start = start;
        Active = active;
        return true;
    }

    /// <summary>A program that dies from here on is known to have lived until about now.</summary>
    public void KeepEndFresh(DateTime now)
    {
        // Also when the clock was set back behind it.
        if ((now - Read(endKey)).Duration() >= shared.Settings.AutoSaveEndSessionAfterTimeSpan) RecordEnd(now);
    }

    public void RecordEnd(DateTime end)
    {
        ForgetFuture(end);
        prefs.SetInt(startKey, Stamps.Of(Start));
        prefs.SetInt(activeKey, Stamps.Of(Active));
        prefs.SetInt(endKey, Stamps.Of(end));
        prefs.SetString(idKey, shared.SessionId ?? "");
        prefs.Save();
    }

    public void ForgetEnd()
    {
        foreach (var key in new[] { startKey, activeKey, endKey, idKey }) prefs.DeleteKey(key);
        prefs.Save();
    }

    /// <summary>When the clock was set back, the session goes on from there, or it could never be reported.</summary>
    void ForgetFuture(DateTime now)
    {
        if (Start > now) Start = now;
        if (Active > now) Active = now;
    }

    DateTime Read(string key) => Stamps.ToTime(prefs.GetInt(key));

    void Report(string? id, DateTime start, DateTime active, DateTime end, bool isNormalClose)
    {
        var checks = new MultiPreconditions();
        checks.True(start != Stamps.ZeroUtcValue, "startSessionUtc != ZeroUtcValue");
        checks.True(end != Stamps.ZeroUtcValue, "endSessionUtc != ZeroUtcValue");
        checks.True(start <= end, "startSessionUtc <= endSessionUtc");
        checks.True(active <= end, "activeSessionUtc <= endSessionUtc");
        if (!checks.IsSuccessful) return;

        var track = shared.TrackService;
        var how = isNormalClose ? "cold_close" : "background";
        track.LogCount("session", (int)(end - start).TotalSeconds, new("ended", how), id, overrideFromTime: end)
            .Watch("LogCount", "session");
        DateTime? activeTime = active == Stamps.ZeroUtcValue ? null : active;
        track.LogSession(start, end, activeTime, new(shared.IsOffline ? "offline" : "online"), id).Watch("LogSession");
    }
}
