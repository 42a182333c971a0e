/*
 * Holds value sets for tracking calls, turns a value into snake-case text and reads a gender back
 * from text.
 */
using System.Text.Json;

namespace Corvane.Tracking;

public enum Gender { Male, Female, Unknown }
public enum NumFriendsMetric { NumNeighbor, NumSnFriends, NumFriendsWithApp, NumNonFriendNeighbors }
public enum AppFriendAction { Add, Remove }
public enum PerfMetric { Api, Fps, Bandwidth, MemUsage, Transition, Request, Load, Error, Timing }
public enum Provider { Android, Att, FbCredits, GameCard, GlobalCollect, Itunes, Offerpal, Paymentech, PaypalEco,
    Sprint, Tmobile }
public enum GoodsType { Consumable, Durable }
public enum GoodsSubtype { Perpetual, Null }

/// <summary>The texts by which the service knows the values above.</summary>
public static class TrackEnums
{
    /// <summary>
    /// The text comes from the member's name, so renaming a member changes it: NumSnFriends gives
    /// "num_sn_friends". A number without a member, such as (PerfMetric)99, fails the check under
    /// the words "perf metric".
    /// </summary>
    public static string StringValue<T>(T value) where T : struct, Enum =>
        Preconditions.True(Enum.IsDefined(value), ToWords(typeof(T).Name).Replace('_', ' ') + " not defined: {0}",
            value.ToString("D"))
            ? ToWords(value.ToString()) : "";

    /// <summary>
    /// Ignores case but does not trim: "MALE" gives Male, while null, "" and " male" give Unknown.
    /// </summary>
    public static Gender StringToGender(string? text) => text?.ToLowerInvariant() switch
    {
        "male" => Gender.Male,
        "female" => Gender.Female,
        _ => Gender.Unknown,
    };

    static string ToWords(string name) => JsonNamingPolicy.SnakeCaseLower.ConvertName(name);
}
