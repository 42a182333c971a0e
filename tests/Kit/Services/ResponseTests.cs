/*
 * Checks the rules that turn a client result into a value or an error, without any network. Call
 * makes a finished task as the service client would return it, the extension methods under test
 * are applied to it, and Show writes the outcome as "ok" or as the error with its message. Errors
 * are found in three places: in the headers, in the status within the body, and in a task or
 * reader that fails. The last test is about ParseCvsr, which splits an envelope into data or
 * error.
 */
using Corvane.Core;
using Corvane.Runtime;
using Corvane.Services;

using JsonObject = System.Collections.Generic.Dictionary<string, object?>;

namespace Kit.Tests.Services;

public sealed class ResponseTests
{
    /// <summary>
    /// The values are negative because codes from a body are compared negated: a 3 in the body
    /// becomes -3 and so Missing.
    /// </summary>
    public enum Trouble { Unknown = -1, Internal = -2, Missing = -3 }

    /// <summary>
    /// The key need only occur within the category, so "x.doc.notFound.y" is found as Missing too.
    /// </summary>
    static readonly Dictionary<string, Trouble> table = new() { ["doc.notFound"] = Trouble.Missing };

    /// <summary>
    /// Status 200 gives a result with the parsed body, which must therefore be a JSON object; other
    /// statuses give a transport error. Empty arguments leave their header out altogether, and
    /// without an answer the response is null.
    /// </summary>
    static Task<ServiceClientResult<JsonObject>> Call(int status, string category = "", string message = "",
        string body = "{}", bool answered = true)
    {
        var headers = new Dictionary<string, string>();
        if (category != "") headers["Error-Category"] = category;
        if (message != "") headers["Error-Message"] = message;
        var response = answered ? new BasicWebResponse(status, body, null, headers) : null;
        return Task.FromResult(status == 200
            ? new ServiceClientResult<JsonObject>((JsonObject)Json.Deserialize(body)!, null, response)
            : new ServiceClientResult<JsonObject>(TransportError.InternalError, null, response, "Web request error."));
    }

    static async Task<string> Show<TResult>(Task<TResult> ending) where TResult : Result<Trouble>
    {
        var result = await ending;
        return result.IsSuccessful ? "ok" : $"{result.ErrorInfo!.Error}: {result.ErrorInfo.Message}";
    }

    // What each of the rules makes of the same answer: by headers with a table and without one, by headers only, for
    // the caller's own outcome.
    [Theory]
    [InlineData(200, "", "", "ok", "ok", "ok", "ok")]
    [InlineData(200, "doc.notFound", "gone", "ok", "ok", "Missing: gone", "ok")]
    [InlineData(404, "x.doc.notFound.y", "gone", "Missing: gone", "Unknown: Error unrecognized: x.doc.notFound.y|gone",
        "Missing: gone", "Missing: gone")]
    [InlineData(404, "other", "gone", "Unknown: Error unrecognized: other|gone",
        "Unknown: Error unrecognized: other|gone", "Unknown: Error unrecognized: other|gone", "Unknown: gone")]
    [InlineData(500, "", "", "Internal: Error occurred, but no error headers were provided.",
        "Internal: Error occurred, but no error headers were provided.",
        "Internal: Error occurred, but no error headers were provided.", "Internal: Web request error.")]
    [InlineData(0, "", "", "Internal: No response.", "Internal: No response.", "Internal: No response.",
        "Internal: No response.")]
    public async Task Error_headers_name_the_error(int status, string category, string message, string withTable,
        string withoutTable, string checkedOnly, string own)
    {
        // Makes a fresh result for each rule. Status 0 in the rows means that there was no
        // response at all.
        Task<ServiceClientResult<JsonObject>> Made() => Call(status, category, message, answered: status != 0);
        Assert.Equal(withTable, await Show(Made().ExtractResponse(table, Trouble.Unknown, Trouble.Internal, _ => 1)));
        Assert.Equal(withoutTable, await Show(Made().ExtractResponse(null, Trouble.Unknown, Trouble.Internal, _ => 1)));
        // This rule looks at the headers even when the status is 200, so "doc.notFound" is an
        // error here while the extracting rules return their value.
        Assert.Equal(checkedOnly,
            await Show(Made().CheckIfResponseSuccessful(table, Trouble.Unknown, Trouble.Internal)));
        // The caller's own outcome gets the plain message: for the unknown category "other" it is
        // "gone", without the text about an unrecognized error that the other rules put before it.
        Assert.Equal(own, (await Made()).ExtractResponse(table, Trouble.Unknown, Trouble.Internal, _ => "ok",
            error => $"{error.Error}: {error.Message}"));
    }

    /// <summary>
    /// The status may be called status or status_code and may be a string, so "0" is a success. The
    /// error may be in error or error_data. A code of 3 is negated and found as Missing, while -4
    /// is taken as it is and matches no value. A failing status without error details is Internal.
    /// </summary>
    [Theory]
    [InlineData("""{"status":0}""", "ok")]
    [InlineData("""{"status_code":"0"}""", "ok")]
    [InlineData("""{}""", "Internal: Unable to parse status/status_code from response data.")]
    [InlineData("""{"status":3,"error":{"code":3,"message":"m"}}""", "Missing: m")]
    [InlineData("""{"status":3,"error_data":{"code":-4,"message":"m"}}""", "Unknown: [Unknown Error Code: -4] m")]
    [InlineData("""{"status":3}""", "Internal: Unable to parse error info")]
    public async Task Body_tells_the_status(string body, string expected) =>
        Assert.Equal(expected,
            await Show(Call(200, body: body).CheckIfResponseSuccessful(Trouble.Unknown, Trouble.Internal)));

    [Fact]
    public async Task Broken_tasks_and_readers_are_errors()
    {
        // Awaiting this task directly would throw, but the rule has to turn the cancellation into
        // an ordinary error.
        var canceled = Task.FromCanceled<ServiceClientResult<JsonObject>>(new(true));
        Assert.Equal("Internal: ExtractResponse antecedent was canceled.",
            await Show(canceled.ExtractResponse(Trouble.Unknown, Trouble.Internal, _ => 1)));
        // The answer is good, but the reader throws because the key is absent. The exception ends
        // in the result as Unknown and does not reach the caller.
        var read = Call(200)
            .ExtractResponse(table, Trouble.Unknown, Trouble.Internal, body => body.GetIntOrThrow("absent"));
        Assert.Equal("Unknown: An exception occurred while parsing the response.", await Show(read));
    }

    /// <summary>
    /// The http_code chooses the side, wherever it stands among the fields: 200 reads data and 404
    /// reads error_data. Without it the error side is taken with nothing to read, even though data
    /// is present. The text "null" gives no envelope at all.
    /// </summary>
    [Theory]
    [InlineData("""{"http_code":200,"data":{"n":5},"error_data":null,"extra":[1]}""", "data 5")]
    [InlineData("""{"error_data":{"n":6},"http_code":404}""", "error 6")]
    [InlineData("""{"data":{"n":5}}""", "error none")]
    [InlineData("null", null)]
    public void Envelope_holds_data_or_error(string text, string? expected)
    {
        var result = new ServiceClientResult<string>(text, null, new BasicWebResponse(200, text, null, null));
        Assert.Equal(expected,
            result.ParseCvsr(reader => "data " + Read(reader), reader => "error " + Read(reader))?.Result.Match(
                left => left, right => right));

        static string Read(JsonReader? reader) => reader?.ReadDictionary()?["n"]?.ToString() ?? "none";
    }
}
