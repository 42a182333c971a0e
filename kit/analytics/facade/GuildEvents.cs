using Corvane.Tracking;

namespace Corvane.CvTrack;

/// <summary>Something that happens in a guild.</summary>
public abstract class CvTrackGuildEvent(string name, string? realm) : CvTrackEvent("count.guilds_" + name)
{
    public const string RoleLeader = "LEADER", RoleMember = "MEMBER", RoleSystem = "SYSTEM";
    public const string EnvironmentDev = "dev", EnvironmentStaging = "staging", EnvironmentProduction = "production";

    public long Id { get; set; }
    public string? Role { get; set; }
    public long Rank { get; set; }
    public string? Environment { get; set; }

    protected override TrackEventBuilder Write(TrackEventBuilder data) => data
        .Datum("counter", "game_client")
        .Datum("value", Id)
        .Datum("realm", realm)
        .Datum("sector", Standing(Role, Rank))
        .Datum("attribute", Environment);

    protected static string Standing(string? role, long? rank) =>
        $"{role}:{StringUtil.ToStringInvariant(rank)}";
}
