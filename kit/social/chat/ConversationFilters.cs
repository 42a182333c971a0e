/*
 * Lists the choices that a request can name and, in Wire, turns them and other values into the
 * form in which a request takes them. Flags become either a list of camel-case names or a list of
 * bit numbers, both by way of Each. Member names and numbers thus reach the service, so renaming
 * or renumbering one can change what is sent.
 */
namespace Corvane.Social.Conversations;

/// <summary>
/// Public is 0, so it is what parameters hold when nobody sets an access type.
/// </summary>
public enum AccessType { Public, Private, Moderated }

[Flags]
public enum Permission { Read = 1, Write = 2, Delete = 4, Grant = 8, Revoke = 16 }

/// <summary>What an answer is to tell of a conversation.</summary>
[Flags]
public enum ConversationFilter
{
    Subscribers = 1,
    Likes = 2,
    Readers = 4,
    BlockedUsers = 8,
    HiddenUsers = 16,
    Messages = 32,
    Unread = 64,
    Meta = 128,
    Creator = 256,
    Translations = 512,
}

[Flags]
public enum JoinFilter { Subscribers = 1, Likes = 2, Readers = 4, Messages = 8, Unread = 16, Meta = 32, Creator = 64 }

[Flags]
public enum SubscribersFilter { Subscribers = 1, LastMessage = 2, Unread = 4, Meta = 8 }

[Flags]
public enum ReportCategoryCode
{
    Other = 1,
    Nudity = 2,
    Violence = 4,
    Impersonation = 8,
    Threatening = 16,
    Spam = 32,
    SexuallyExplicit = 64,
    PhotoDNAReject = 128,
}

[Flags]
public enum IgnoreInternalChecks { PermissionChecks = 1, SuspendedChecks = 2 }

/// <summary>How values are written into a request. Whatever gives null here is left out there.</summary>
static class Wire
{
    /// <summary>
    /// Meant for one member at a time, since ToString joins combined flags with commas.
    /// </summary>
    public static string Name(Enum value) => System.Text.Json.JsonNamingPolicy.CamelCase.ConvertName(value.ToString());

    public static List<object?>? Names<T>(T flags) where T : struct, Enum => Each(flags, flag => Name(flag));

    /// <summary>
    /// Sends the position of the bit and not its value: Spam is 32 and goes out as 5.
    /// </summary>
    public static List<object?>? Bits<T>(T flags) where T : struct, Enum =>
        Each(flags, flag => int.Log2(Convert.ToInt32(flag)));

    public static List<object?>? Ids(IEnumerable<Pid>? players) =>
        OrNull(players?.Select(player => (object?)player.ToString()).ToList());

    public static string? Text(string? text) => string.IsNullOrEmpty(text) ? null : text;

    public static JsonObject? Object(params IEnumerable<(string Key, object? Value)> members) => OrNull(
        members.Where(member => member.Value is not null).ToDictionary(member => member.Key, member => member.Value));

    /// <summary>
    /// Goes through the declared flags in rising order, so bits without a name are dropped and a
    /// value of 0 ends as null.
    /// </summary>
    static List<object?>? Each<T>(T flags, Func<T, object?> write) where T : struct, Enum =>
        OrNull(Enum.GetValues<T>().Where(flag => flags.HasFlag(flag)).Select(write).ToList());

    static T? OrNull<T>(T? items) where T : class, System.Collections.ICollection =>
        items is { Count: > 0 } ? items : null;
}
