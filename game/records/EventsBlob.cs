namespace Pictaro.Records;

/// <summary>How far the player has come in the live events.</summary>
public sealed class EventsBlob(Pid owner, bool create) : OwnBlob<EventsData>(owner, "eventsList", create, new())
{
    internal override string Function => "eventListBlob";
}

/// <summary>Three maps by the names of the events. What is in them is the events' own business.</summary>
public sealed class EventsData : BaseBlobData
{
    string others = "";

    public JsonObject eventsBlobSave { get; set; } = [];
    public JsonObject eventsStats { get; set; } = [];
    public JsonObject eventsColorPacks { get; set; } = [];

    public override string ToStringData() => RecordText.Write(Members.Write(List, others));

    public override void MergeFrom(string text)
    {
        if (RecordText.ReadObject(text) is { } json) others = Members.Read(json, List);
    }

    void List(Members m)
    {
        eventsBlobSave = m.Part("eventsBlobSave", eventsBlobSave);
        eventsStats = m.Part("eventsStats", eventsStats);
        eventsColorPacks = m.Part("eventsColorPacks", eventsColorPacks);
    }
}
