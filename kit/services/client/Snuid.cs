namespace Corvane.Services;

/// <summary>The id of a user on a social network.</summary>
public readonly record struct Snuid : IComparable<Snuid>
{
    readonly string? value;

    public Snuid(string? snuid)
    {
        var checks = new MultiPreconditions();
        checks.NotNullOrEmpty(snuid);
        // Broken sign-ins have left these two behind.
        checks.True(snuid != "0", "'0' is invalid Snuid");
        checks.True(snuid != "1", "'1' is invalid Snuid");
        value = checks.IsSuccessful ? snuid : null;
    }

    public int CompareTo(Snuid other) => string.CompareOrdinal(value, other.value);
    public static bool operator <(Snuid left, Snuid right) => left.CompareTo(right) < 0;
    public static bool operator >(Snuid left, Snuid right) => left.CompareTo(right) > 0;
    public static bool operator <=(Snuid left, Snuid right) => left.CompareTo(right) <= 0;
    public static bool operator >=(Snuid left, Snuid right) => left.CompareTo(right) >= 0;

    public override string ToString() => value ?? "not set";
}

/// <summary>A player with the network that the id belongs to.</summary>
public readonly record struct PidInfo(Snid Snid, Pid PlayerId)
{
    public override string ToString() => $"snid = {Snid}, pid = {PlayerId}";
}

/// <summary>A user with the network that the id belongs to.</summary>
public readonly record struct CvidInfo(Snid Snid, Cvid Cvid)
{
    public override string ToString() => $"snid = {Snid}, cvid = {Cvid}";
}
