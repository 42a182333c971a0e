/*
 * Wraps player and user ids in two types that the compiler keeps apart, though both hold a plain
 * long. Each constructor goes through IdNumber, which lets positive numbers through and turns the
 * rest into 0, so Value is never negative. A default struct skips the constructors and holds 0 as
 * well, which makes it equal to a refused id.
 */
namespace Corvane.Services;

/// <summary>The id of a player in the game. 0 stands for none, and for whatever is no id.</summary>
public readonly record struct Pid : IComparable<Pid>
{
    public Pid(long pid) => Value = IdNumber.Check(pid, "pid > 0");
    public Pid(string? pid) => Value = IdNumber.Parse(pid, "pid > 0");

    public long Value { get; }

    public Cvid ToCvid() => new(Value);
    /// <summary>
    /// The constructor checks again, so a Cvid of 0 fails the rule "pid &gt; 0" here and comes out
    /// as Pid 0.
    /// </summary>
    public static Pid FromCvid(Cvid cvid) => new(cvid.Value);

    public int CompareTo(Pid other) => Value.CompareTo(other.Value);
    public static bool operator <(Pid left, Pid right) => left.Value < right.Value;
    public static bool operator >(Pid left, Pid right) => left.Value > right.Value;
    public static bool operator <=(Pid left, Pid right) => left.Value <= right.Value;
    public static bool operator >=(Pid left, Pid right) => left.Value >= right.Value;

    public override string ToString() => StringUtil.ToStringInvariant(Value);
}

/// <summary>The id of a user across all games, with the same rules.</summary>
public readonly record struct Cvid : IComparable<Cvid>
{
    public Cvid(long cvid) => Value = IdNumber.Check(cvid, "cvid > 0");
    public Cvid(string? cvid) => Value = IdNumber.Parse(cvid, "cvid > 0");

    public long Value { get; }

    public int CompareTo(Cvid other) => Value.CompareTo(other.Value);
    public static bool operator <(Cvid left, Cvid right) => left.Value < right.Value;
    public static bool operator >(Cvid left, Cvid right) => left.Value > right.Value;
    public static bool operator <=(Cvid left, Cvid right) => left.Value <= right.Value;
    public static bool operator >=(Cvid left, Cvid right) => left.Value >= right.Value;

    public override string ToString() => StringUtil.ToStringInvariant(Value);
}

static class IdNumber
{
    public static long Check(long id, string rule) => Preconditions.True(id > 0, rule) ? id : 0;

    /// <summary>
    /// Two rules in turn: "abc" fails the first and never reaches Check, while "0" parses and fails
    /// the second; both give 0.
    /// </summary>
    public static long Parse(string? text, string rule)
    {
        var isNumber = StringUtil.TryParseInvariant(text, out long id);
        return Preconditions.True(isNumber, "unable to parse '{0}' as long", text) ? Check(id, rule) : 0;
    }
}
