using System.Reflection;

namespace Corvane.Tracking;

/// <summary>An event of the catalogue, which knows how to write itself.</summary>
public abstract class CvTrackEvent
{
    /// <summary>Nothing when there is nothing to tell.</summary>
    public abstract TrackEventBase? ToTrackEvent();
}

/// <summary>The members that all events of one family share. What they mean is each event's own affair.</summary>
public abstract class CvTrackCarrier : CvTrackEvent
{
    readonly Dictionary<string, object?> members = [];

    private protected CvTrackCarrier(string eventName, string eventVersion, bool hasDeviceTime = true)
    {
        EventName = eventName;
        EventVersion = eventVersion;
        if (hasDeviceTime) Put("clientDeviceTs", TimeUtil.DeviceTimestamp());
    }

    public string EventName { get; }
    public string EventVersion { get; }

    public long? AppLoadId { set => Put("appLoadId", value); }
    public long? ClientId { set => Put("clientId", value); }
    public string? OverrideAppId { set => PutUnlessEmpty("overrideAppId", value); }
    public string? OverrideSnid { set => PutUnlessEmpty("overrideSnid", value); }

    public override TrackEventBase? ToTrackEvent()
    {
        var builder = new TrackEventBuilder(EventName, EventVersion);
        foreach (var (key, value) in members) builder.Datum(key, value);
        return builder.Build();
    }

    private protected void Put(string key, object? value) => members[key] = value;
    private protected void PutUnlessEmpty(string key, string? value) => Put(key, value is "" ? null : value);
}

/// <summary>One schema of the service: it gives the members of its carrier their names and types.</summary>
public abstract class CvTrackEvent<TCarrier>(TCarrier carrier) : CvTrackEvent where TCarrier : CvTrackCarrier
{
    public string EventName => carrier.EventName;
    public string EventVersion => carrier.EventVersion;

    private protected TCarrier Carrier => carrier;

    public override TrackEventBase? ToTrackEvent() => carrier.ToTrackEvent();

    private protected static string? AsText(long? number) =>
        number is { } known ? ConvertInvariant.ToString(known) : null;
}

/// <summary>A count about one run of the program. Unless told otherwise, the counter is named as the schema.</summary>
public abstract class CvTrackRunCount(string schema, string version = "1.0.0", string? counter = null)
    : CvTrackEvent<CvTrackCount>(new("count." + schema, version) { Counter = counter ?? schema })
{
    public long? AppLoadId { set => Carrier.AppLoadId = value; }
}

/// <summary>The text by which the service knows a member of an enumeration.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class WireAttribute(string text) : Attribute
{
    public string Text => text;
}

static class WireTexts
{
    /// <summary>What is no member is sent as the first one.</summary>
    public static string ToWire(this Enum member)
    {
        var type = member.GetType();
        var name = Enum.GetName(type, member) ?? Enum.GetName(type, 0)!;
        return type.GetField(name)!.GetCustomAttribute<WireAttribute>()!.Text;
    }

    /// <summary>An unknown text is read as the first member.</summary>
    public static T Parse<T>(string? text) where T : struct, Enum =>
        Array.Find(Enum.GetValues<T>(), member => member.ToWire() == text);
}
