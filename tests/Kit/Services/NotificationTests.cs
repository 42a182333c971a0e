using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;

namespace Kit.Tests.Services;

public sealed class NotificationTests : IDisposable
{
    readonly InMemoryPreferences preferences = new();
    readonly ManualHeartBeat heartBeat = new();
    readonly DateTime start = new(2030, 1, 1, 0, 0, 0, DateTimeKind.Utc);
    readonly List<string> events = [];

    public NotificationTests() => TimeUtil.OverrideDateTimeUtc = start;

    public void Dispose() => TimeUtil.OverrideDateTimeUtc = null;

    NotificationCenter Open()
    {
        var center = new NotificationCenter(preferences, heartBeat);
        center.NotificationsReceived += (_, notices) => events.AddRange(notices.Select(notice => notice.Title));
        center.SendKeyClicked += (_, key) => events.Add("key " + key);
        center.NotificationClicked += (_, notice) => events.Add("clicked " + string.Join(',', notice.UserData.Keys));
        return center;
    }

    [Fact]
    public void NoticesOutliveTheGameAndComeOnce()
    {
        int late, canceled;
        using (var center = Open())
        {
            late = center.Schedule(new("late", "") { UserData = new() { ["sendkey"] = "k1", ["game"] = "5" } }, start.AddHours(2));
            canceled = center.Schedule(new("canceled", ""), start.AddHours(1));
            center.Schedule(new("early", ""), start.AddHours(1));
        }

        TimeUtil.OverrideDateTimeUtc = start.AddHours(1);
        using (var center = Open())
        {
            center.Cancel(canceled);
            heartBeat.Pump();
            heartBeat.Pump();
            Assert.Equal(["early"], events);
        }

        TimeUtil.OverrideDateTimeUtc = start.AddDays(1);
        using (var center = Open())
        {
            heartBeat.Pump();
            center.Click(late);
            center.Click(late);
            Assert.Equal(["early", "late", "key k1", "clicked game"], events);
            Assert.True(center.Schedule(new("next", ""), start) > late);
        }
    }
}
