/*
 * Follows a publication through each way it can end: refused before sending, accepted, rejected by
 * HTTP status, rejected inside the answer, or unanswered. Failures are compared as a pair of code
 * and category. The steps share one client and must stay in order, since internal auth is set
 * midway and the server is replaced at the end.
 */
using Corvane.Core;
using Corvane.Services;
using Corvane.Social;
using Kit.Tests.Services;

namespace Kit.Tests.Social;

public sealed class PublishingTests : ServiceTest
{
    [Fact]
    public void Publications_say_why_they_failed()
    {
        var service = new PalvinService(Client);
        var players = new HashSet<Pid> { new(7), new(8) };
        Assert.Equal((1, "client.precondition"), Reason(service.PublishToPlayerIds(players, "hello", "text")));
        Client.SetInternalAuth();
        // Internal auth is in place now, so it is the empty set of players that is refused.
        Assert.Equal((1, "client.precondition"),
            Reason(service.PublishToPlayerIds(new HashSet<Pid>(), "hello", "text")));
        Assert.Empty(TakeAll());

        Assert.True(Wait(() => service.PublishToPlayerIds(players, "hello", "te\"xt")).IsSuccessful);
        var asked = TakeOne();
        Assert.Equal(
            ("POST /palvin/sendTindraMessage", """{"toCvids":["7","8"],"serviceName":"hello","msg":"te\"xt"}"""),
            ($"{asked.Method} {asked.Path}", asked.Body));
        Reply = new(403, "{}");
        // The body names no error, so the HTTP status itself becomes the code.
        Assert.Equal((403, "unknown"), Reason(service.PublishToPlayerIds(players, "hello", "text")));

        Reply = """{"http_code":200,"data":true}""";
        Assert.True(Wait(() => service.PublishToApp("", "")).IsSuccessful);
        Reply = """{"http_code":200,"data":false}""";
        // An HTTP success is not enough: data has to be true as well.
        Assert.Equal((0, "client.failed"), Reason(service.PublishToApp("hello", "text")));
        Reply = """{"http_code":400,"error_data":{"code":12,"category":"no.such.app"}}""";
        // The error inside the answer supplies both values, and its 12 takes precedence over the
        // http_code of 400.
        Assert.Equal((12, "no.such.app"), Reason(service.PublishToApp("hello", "text")));

        Restart(_ => Reply); // elsewhere, so that nobody answers
        Assert.Equal((0, "service.failed"), Reason(service.PublishToPlayerIds(players, "hello", "text")));

        (int, string?) Reason(Task<Result<PalvinServiceError>> publication)
        {
            var error = Wait(publication).ErrorValue!;
            return (error.Code, error.Category);
        }
    }
}
