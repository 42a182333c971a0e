/*
 * Checks which notices are reported, when, and what is left of them after a restart. Time is the
 * overridden clock, and due notices are looked for when a test pumps the heartbeat. Open builds a
 * new center and handler over the same preferences, so opening again after disposal acts as the
 * next start of the game. What the handler reports is collected as text in one list that spans
 * these starts, so its order can be compared.
 */
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;
using JsonObject = System.Collections.Generic.Dictionary<string, object?>;

namespace Kit.Tests.Services;

public sealed class NotificationTests : IDisposable
{
    readonly InMemoryPreferences preferences = new();
    readonly ManualHeartBeat heartBeat = new();
    readonly DateTime start = new(2030, 1, 1, 0, 0, 0, DateTimeKind.Utc);
    readonly List<string> events = [];

    public NotificationTests() => TimeUtil.OverrideDateTimeUtc = start;

    /// <summary>
    /// The override is static and would otherwise reach tests that run later.
    /// </summary>
    public void Dispose() => TimeUtil.OverrideDateTimeUtc = null;

    NotificationCenter Open()
    {
        var center = new NotificationCenter(preferences, heartBeat);
        center.Initialize(willHandleReceivedNotifications: true);
        var handler = new NotificationHandler(center, key => events.Add("key " + key), new(() => "en", "product"));
        handler.NotificationsReceived += (_, due) =>
            events.AddRange(due.ReceivedNotifications.Select(notice => Describe(notice)));
        handler.NotificationClicked += (_, click) => events.Add("clicked " + Describe(click.ClickedNotification));
        return center;

        // Puts the title before the user data keys, so "late" with the key "game" gives "late
        // game". The sendkey is missing from the expected text because the handler reports it
        // separately, as "key k1".
        static string Describe(NotificationData notice) => string.Join(' ', notice.UserData.Keys.Prepend(notice.Title));
    }

    [Fact]
    public void Notices_outlive_the_game_until_they_have_been_seen()
    {
        int late, canceled;
        using (var center = Open())
        {
            var data = new Dictionary<string, string> { ["sendkey"] = "k1", ["game"] = "5" };
            late = center.Schedule(new("late", "") { UserData = data }, start.AddHours(2));
            canceled = center.Schedule(new("canceled", ""), start.AddHours(1));
            center.Schedule(new("early", ""), start.AddHours(1));
        }

        TimeUtil.OverrideDateTimeUtc = start.AddHours(1);
        using (var center = Open())
        {
            // This notice is already due, but is canceled before the first pump and so is not
            // reported. The click on the late one has no effect either, as its time comes an hour
            // later.
            center.Cancel(canceled);
            center.Click(late);
            heartBeat.Pump();
            // A second pump in the same run must not report the early notice again.
            heartBeat.Pump();
            Assert.Equal(["early"], events);
        }

        TimeUtil.OverrideDateTimeUtc = start.AddDays(1);
        using (var center = Open())
        {
            heartBeat.Pump();
            center.Click(late);
            center.Click(late);
            // The early notice is reported anew in this run because it was never clicked. The late
            // one is reported once, and its second click adds nothing.
            Assert.Equal(["early", "early", "late game", "key k1", "clicked late game"], events);
            Assert.Equal("early", Assert.Single(center.Due).Title);
            // Ids go on rising across restarts, so a new notice cannot be mistaken for an old one.
            Assert.True(center.Schedule(new("next", ""), start) > late);
        }
    }

    [Fact]
    public void A_push_does_not_wait_for_a_clock_that_has_been_set_back()
    {
        using var center = Open();
        center.Schedule(new("pushed", "") { NotificationProfile = NotificationCenter.PushProfile }, start);
        center.Schedule(new("reminder", ""), start.AddHours(1));
        // Both times now lie ahead, the push by two hours and the reminder by three, yet the push
        // is reported at once.
        TimeUtil.OverrideDateTimeUtc = start.AddHours(-2);
        heartBeat.Pump();
        Assert.Equal(["pushed"], events);
    }

    [Fact]
    public void A_server_that_pushes_without_end_neither_stops_the_game_nor_fills_the_disk()
    {
        using var center = Open();
        center.Schedule(new("reminder", ""), start);
        for (var answer = 0; answer < 3; answer++)
            center.Receive(Enumerable.Range(0, 100_000).Select(number => new JsonObject
            {
                ["title"] = $"{answer} {number}",
                ["text"] = number == 99_999 ? new string('x', 1_000_000) : "",
                ["profile"] = "reminder",
            }));
        // Of 300,001 notices 11 stay due. The last is number 99,998 of the third answer, because
        // 99,999 with its text of a million characters is not kept.
        Assert.Equal(11, center.Due.Count());
        Assert.Equal("2 99998", center.Due.Last().Title);
        Assert.InRange(preferences.GetString("ScheduledNotifications")!.Length, 1, 2000);
    }

    [Fact]
    public void A_profile_keeps_its_registration()
    {
        for (var run = 0; run < 2; run++)
        {
            using var center = Open();
            center.RegistrationIdReceived += (_, id) => events.Add(id);
            center.EnablePushNotifications();
            heartBeat.Pump();
            heartBeat.Pump();
        }
        // Each run reports its id once despite two pumps, and the second run gets the same id as
        // the first.
        Assert.Equal([events[0], events[0]], events);
    }
}
