/*
 * Checks how a player's profile document takes partial changes from outside. Each case parses the
 * same complete document, applies one change with Update and looks at what GetParams would send. A
 * second test covers input that makes no document at all.
 */
using Pictaro.Social;

namespace Game.Tests.Social;

public sealed class DocumentTests
{
    /// <summary>Whatever a stranger's document holds, the rest of it stays readable.</summary>
    [Theory]
    [InlineData("""{"level":7}""", "level", "7")]
    [InlineData("""{"level":"7"}""", "level", "7")]
    [InlineData("""{"level":1.7e3}""", "level", "1700")]
    [InlineData("""{"level":null}""", "level", "5")]
    [InlineData("""{"level":"many"}""", "level", "5")]
    [InlineData("""{"Level":7}""", "level", "5")]
    [InlineData("""{"randomMatchAcceptanceRate":"12.5"}""", "randomMatchAcceptanceRate", "12.5")]
    [InlineData("""{"randomMatchAcceptanceRate":{}}""", "randomMatchAcceptanceRate", "0")]
    [InlineData("""{"displayName":null}""", "displayName", "\"\"")]
    [InlineData("""{"quickMatchGameID":null}""", "quickMatchGameID", "\"game_1\"")]
    [InlineData("""{"quickMatchGameID":""}""", "quickMatchGameID", "\"\"")]
    [InlineData("""{"playerName":null}""", "playerName", "null")]
    [InlineData("""{"badgeSelected":{"badgeType":"ART_BOOK","badgeIcon":"sun"}}""", "badgeSelected",
        """{"badgeType":"ART_BOOK","badgeIcon":"sun"}""")]
    [InlineData("""{"badgeSelected":{"badgeType":null,"badgeIcon":null}}""", "badgeSelected", "")]
    [InlineData("""{"badgeIconTypes":[]}""", "badgeIconTypes", "")]
    [InlineData("""{"_version":9}""", "_version", "")]
    public void Members_are_taken_as_far_as_they_make_sense(string change, string member, string expected)
    {
        // The starting values differ from the defaults, so a member that was kept, such as level
        // 5, can be told from one that was reset to 0, "" or null.
        var document = PlayerProfileDocument.Parse(Json.Deserialize("""{"playerID":3,"playerName":"Ann","level":5,"quickMatchGameID":"game_1","frameSelected":{"frameType":"ART_BOOK","frameIcon":"oak"},"_version":4}"""))!;
        document.Update((Dictionary<string, object?>)Json.Deserialize(change)!);
        var sent = document.GetParams();
        // An empty expectation means that the member is not sent at all. An empty text would
        // appear as two quotes.
        Assert.Equal(expected, sent.TryGetValue(member, out var value) ? Json.Serialize(value) : "");
        // The rest must be untouched by each change. The version stays at 4 even when the change
        // says 9.
        Assert.Equal((3L, 4, "oak"), (sent["playerID"], document.Version, document.FrameSelected!.Icon));
    }

    /// <summary>
    /// An object without playerID and a list both give null and no exception.
    /// </summary>
    [Theory]
    [InlineData("""{"level":7}""")]
    [InlineData("[3]")]
    public void What_names_no_player_is_no_document(string text) =>
        Assert.Null(PlayerProfileDocument.Parse(Json.Deserialize(text)));
}
