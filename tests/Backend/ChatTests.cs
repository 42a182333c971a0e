/*
 * Checks the moderation of conversations by short scripts, in which a step names a player, an
 * operation and the rest of the body. Begin signs up the four players and sets up the
 * conversation, Take turns a step into a request, and Fill puts real ids in place of names such as
 * $ben. One test looks at the answer to the last step, the other at what a reader hears on an open
 * line. Both write JSON with single quotes, which Take changes to double ones.
 */
using System.Text.Json.Nodes;

namespace Backend.Tests;

/// <summary>
/// Ann has opened a public conversation with Ben and Cleo, in which Ben has written message 1 and Cleo message 2.
/// Dan takes no part.
/// </summary>
public class ChatTests(RunningServer server) : IClassFixture<RunningServer>
{
    const string Messages = "'ids':'$id','filters':{'attrs':['messages']}";
    const string BlockBen = "ann blockUsers 'offensiveCVIDs':['$ben']";

    /// <summary>
    /// The test framework makes a new instance for each case, so players and conversation are not
    /// shared between cases, although the server is.
    /// </summary>
    readonly Dictionary<string, Player> players = [];
    readonly string id = Guid.NewGuid().ToString("N");

    /// <summary>The last step's answer has this text in it; after "!" it has not.</summary>
    [Theory]
    [InlineData("objectDoesNotExist|The Conversation", "ann remove", "ben message")]
    [InlineData("'messages':{}", "ann remove", "dan create", "dan get " + Messages)]
    [InlineData("accessDenied", "ben remove")]
    [InlineData("accessDenied", "ben remove 'cvid':'$ann','ignorePermissionChecks':true")]
    [InlineData("'messages':{'1':{'messageID':1,'cvid':'$ben'", "ben removeMessage 'messageID':1")]
    [InlineData("'messages':{'2':", "ann removeMessage 'messageID':1", "cleo get " + Messages)]
    [InlineData("does not have the 'write' permission.", "cleo removeMessage 'messageID':1")]
    [InlineData("objectDoesNotExist|The Message", "ben removeMessage 'messageID':1", "ben removeMessage 'messageID':1")]
    [InlineData("'messageID':3", "cleo removeMessage 'messageID':2", "cleo message")]
    [InlineData("!$ben", BlockBen)]
    [InlineData("does not have the 'write' permission.", BlockBen, "ben message")]
    [InlineData("accessDenied", BlockBen, "ben join")]
    [InlineData("!$ben", BlockBen, "cleo join 'subscribers':['$ben']")]
    [InlineData("'blockedUsers':['$ben']", BlockBen, "ann invite 'cvids':['$ben']")]
    [InlineData("'visibility':'UserBlocked'", BlockBen, "cleo get " + Messages)]
    [InlineData("no pending invite",
        "ann invite 'cvids':['$dan']", "ann blockUsers 'offensiveCVIDs':['$dan']", "dan accept")]
    [InlineData("accessDenied", "cleo blockUsers 'offensiveCVIDs':['$ben']")]
    [InlineData("'$ben':", BlockBen, "ann unblockUsers 'offensiveCVIDs':['$ben']", "ben join")]
    [InlineData("accessDenied", BlockBen, "ben unblockUsers 'offensiveCVIDs':['$ben']")]
    [InlineData("{'$ann':{'ignoredUsers':{'$ben':{'beginTime':1",
        "ann ignoreUsers 'offensiveCVIDs':['$ben']", "ann getUserPreferences")]
    [InlineData("!$ann", "ann ignoreUsers 'offensiveCVIDs':['$ben']", "ben getUserPreferences")]
    [InlineData("'ignoredUsers':{},'modifiedTime':0",
        "ann acknowledgeUsers 'offensiveCVIDs':'0'", "ann getUserPreferences")]
    [InlineData("accessDenied", "ben getUserPreferences 'cvid':'$ann'")]
    public async Task Moderation_is_answered(string expected, params string[] steps)
    {
        await Begin();
        foreach (var step in steps[..^1]) Assert.Equal(200, (await Take(step)).Status);
        var answer = await Take(steps[^1]);
        // An answer with 200 is compared by its body, any other by "category|message" from the
        // headers. So "objectDoesNotExist|The Message" checks the end of the one and the start of
        // the other.
        var said = answer.Status == 200
            ? answer.Text.Replace('"', '\'')
            : $"{answer.Headers["ERROR-CATEGORY"]}|{answer.Headers["ERROR-MESSAGE"]}";
        // The absence of a text counts only in an answer with 200, as a refusal would lack it too.
        if (expected is ['!', .. var absent])
            Assert.True(answer.Status == 200 && !said.Contains(Fill(absent)), said);
        else
            Assert.Contains(Fill(expected), said);
    }

    [Fact]
    public async Task Readers_hear_that_a_blocked_player_s_message_is_gone_but_not_what_it_said()
    {
        await Begin();
        // The line is opened after Begin and before the first step, so that the news begins with
        // the blocking.
        using var line = await SignalTests.Line.Open(server, players["cleo"]);
        string[] steps =
            [BlockBen, BlockBen, "ann removeMessage 'messageID':1", "ann unblockUsers 'offensiveCVIDs':['$ben']", "ann remove"];
        foreach (var step in steps) await Take(step);
        // Five steps but four pieces of news: blocking Ben again must tell nothing, or the second
        // thing heard would be "blockUsers" once more.
        foreach (var type in new[] { "blockUsers", "deleteMessage", "unblockUsers", "delete" })
        {
            var news = JsonNode.Parse((await line.Hear())!.Split("msg:", 2)[1])!;
            Assert.Equal((type, id), ((string?)news["type"], (string?)news["conversationID"]));
            Assert.Null(news["text"]);
        }
    }

    async Task Begin()
    {
        // All four need their ids before the first Take, since Fill knows only the players in the
        // dictionary.
        foreach (var name in new[] { "ann", "ben", "cleo", "dan" }) players[name] = await server.SignUp();
        await Take("ann create 'accessType':'public','subscribers':['$ben','$cleo']");
        await Take("ben message 'text':'rude'");
        await Take("cleo message 'text':'kind'");
    }

    /// <summary>Who asks, for which operation, and what the body holds beside the conversation's id.</summary>
    Task<Answer> Take(string step)
    {
        // At most three parts, so the body may contain spaces itself. A step of two words leaves
        // it with the conversation's id alone.
        var words = step.Split(' ', 3);
        // "ben removeMessage 'messageID':1" becomes {"id":"...","messageID":1}.
        var body = Fill($"{{{string.Join(',', words[2..].Prepend("'id':'$id'"))}}}").Replace('\'', '"');
        return players[words[0]].Send("POST", "conversation/" + words[1], body);
    }

    /// <summary>
    /// This works by plain replacement, so no name may begin with another one or with "id".
    /// </summary>
    string Fill(string text) => players.Aggregate(
        text.Replace("$id", id), (filled, player) => filled.Replace($"${player.Key}", $"{player.Value.Id}"));
}
