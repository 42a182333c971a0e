/*
 * Holds the vocabulary and the base classes of the guild events. The bases form a chain, from any
 * guild matter to one guild to one player in that guild, and each level adds its slots to the same
 * Carrier. The enums turn into their Wire texts on the way in, and the helper offers the same
 * conversion, and its reverse, to other callers.
 */
namespace Corvane.Tracking;

public enum CvTrackGuildSource { [Wire("guilds_service")] GuildsService, [Wire("nakama")] Nakama }
public enum CvTrackGuildEnvironment { [Wire("dev")] Dev, [Wire("stage")] Stage, [Wire("prod2")] Prod2 }

public static class CvTrackGuildEnumsHelper
{
    public static string ConvertGuildSource(CvTrackGuildSource source) => source.ToWire();
    public static string ConvertGuildEnvironment(CvTrackGuildEnvironment environment) => environment.ToWire();
    public static CvTrackGuildSource ParseGuildSource(string? text) => WireTexts.Parse<CvTrackGuildSource>(text);
    public static CvTrackGuildEnvironment ParseGuildEnvironment(string? text) =>
        WireTexts.Parse<CvTrackGuildEnvironment>(text);
}

/// <summary>The standing of whoever acts, as in "MEMBER:3".</summary>
public sealed class CvTrackGuildsRoleRank(CvTrackGuildsRoleRank.GuildRole role, int rank)
{
    public enum GuildRole { Leader, Member, User, System }

    /// <summary>
    /// Lets a role and rank be assigned straight to the string property RoleRank of an event.
    /// </summary>
    public static implicit operator string(CvTrackGuildsRoleRank roleRank) => roleRank.ToString();

    public override string ToString()
    {
        // A number outside the enum falls back to System, so role 9 with rank 3 gives "SYSTEM:3"
        // and not "9:3". The rank itself isn't checked.
        var word = (Enum.IsDefined(role) ? role : GuildRole.System).ToString().ToUpperInvariant();
        return $"{word}:{ConvertInvariant.ToString(rank)}";
    }
}

/// <summary>Something that happens among guilds.</summary>
public abstract class CvTrackGuildsEvent(string realm)
    : CvTrackEvent<CvTrackCount>(new("count.guilds_" + realm, "1.0.0") { Realm = realm })
{
    public CvTrackGuildEnvironment Environment { set => Carrier.Attribute = value.ToWire(); }
    // Goes into Counter, so that slot names the service behind the guild and not what is counted.
    public CvTrackGuildSource GuildSource { set => Carrier.Counter = value.ToWire(); }
    public string? RoleRank { set => Carrier.Sector = value; }
    public long? PlayerId { set => Carrier.PlayerId = value; }
    public long? ClientDeviceTs { set => Carrier.ClientDeviceTs = value; }
}

/// <summary>Something that happens in one guild.</summary>
public abstract class CvTrackGuildsGuildEvent(string realm) : CvTrackGuildsEvent(realm)
{
    /// <summary>
    /// The guild id travels as a number in Value, unlike the target player, which becomes text in
    /// Family.
    /// </summary>
    public long? GuildId { set => Carrier.Value = value; }
}

/// <summary>Something that is done to another player in one guild.</summary>
public abstract class CvTrackGuildsTargetEvent(string realm) : CvTrackGuildsGuildEvent(realm)
{
    public long? TargetPlayer { set => Carrier.Family = AsText(value); }
}
