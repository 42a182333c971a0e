/*
 * Checks the JSON that OVRAService sends for assignments and event logging, and how it reads the
 * answers. ServiceTest supplies the client and the canned Reply: a test sets Reply, waits for the
 * call and then takes the sent request to compare its body. An error inside one entry of "data"
 * belongs to that entry, while an error of the answer as a whole fails the call.
 */
using Corvane.Runtime;
using Corvane.Services;

namespace Kit.Tests.Services;

public sealed class ExperimentTests : ServiceTest
{
    readonly OVRAService service;

    public ExperimentTests()
    {
        service = new(Client, new DeviceInfoDefault());
        Client.SetSession(MakeSession());
    }

    [Fact]
    public void Assignments_are_read_one_by_one()
    {
        // Entry b has a known error code, c an unknown one and d a number; e lacks a payload and f
        // has an empty one.
        Reply = """
            {"data":[
                {"experiment":"a","variant":"variant1","variables":{"count":5,"on":true,"gone":null,"text":"x"},"eventPayload":"p"},
                {"experiment":"b","error":{"code":"EXPERIMENT_DOES_NOT_EXIST","message":"no"}},
                {"experiment":"c","error":{"code":"NEWS","message":"no"}},
                {"experiment":"d","error":{"code":"-7","message":"no"}},
                {"experiment":"e","variant":"control"},
                {"experiment":"f","variant":"control","eventPayload":""}]}
            """;
        using var log = new LogCapture();
        var result =
            Wait(service.Assignments(["a", "", "b"], new Dictionary<string, string> { ["level"] = "3" })).Assignments;
        // The empty name among the three requested is left out, so two experiments are sent.
        Assert.Equal("""{"appId":"5000","clientId":3,"debug":false,"cvid":"42","assignments":[{"experiment":"a"},{"experiment":"b"}]"""
            + ""","environment":"production","includeGamewideExperiments":false,"attributes":{"level":"3"}}""", TakeOne().Body);
        Assert.Equal(2, log.Take().Count());

        Assert.Equal(("variant1", "p"), (result["a"].Variant, result["a"].Payload));
        // Values become text, so true reads "True"; the null variable is dropped.
        Assert.Equal(new() { ["count"] = "5", ["on"] = "True", ["text"] = "x" }, result["a"].Variables);
        // An unknown name such as "NEWS" gives Unknown, while "-7" is taken as the number of an
        // error.
        Assert.Equal([AssignmentError.ExperimentDoesNotExist, AssignmentError.Unknown, AssignmentError.RequiredAttributesUnavailable],
            [result["b"].ErrorValue, result["c"].ErrorValue, result["d"].ErrorValue]);
        Assert.Equal(("control", ""), (result["e"].Variant, result["f"].Variant));
    }

    /// <summary>
    /// A call can fail with status 200, through an error object or through an entry without an
    /// experiment name. With status 400 the ERROR-CATEGORY header names the error.
    /// </summary>
    [Theory]
    [InlineData(200, """{"error":{"code":"CVID_NOT_FOUND","message":"m"}}""", "", OVRAServiceError.CvidNotFound)]
    [InlineData(200, """{"data":[{"variant":"v"}]}""", "", OVRAServiceError.Unknown)]
    [InlineData(400, "{}", "LOOKUP_ERROR_CLIENTID_GROUPS", OVRAServiceError.LookupErrorClientidGroups)]
    [InlineData(500, "{}", "", OVRAServiceError.ImplementationError)]
    public void Whole_calls_fail_too(int status, string body, string category, OVRAServiceError error)
    {
        Reply = new(status, body, ("ERROR-CATEGORY", category));
        Assert.Equal(error, Wait(service.Assignments(["a"])).ErrorValue);
    }

    [Fact]
    public void Players_ask_only_about_themselves()
    {
        // The session belongs to 42, as the cvid in the request body above shows, so asking for 7
        // is refused before anything is sent.
        Assert.Equal(OVRAServiceError.InternalError, Wait(service.Assignments(["a"], user: new Cvid(7))).ErrorValue);
        Assert.Empty(TakeAll());
    }

    [Fact]
    public void Events_are_logged_one_by_one()
    {
        Reply = """{"data":[{"experiment":"a","success":true},{"experiment":"b","success":false,"error":"INVALID_TRACKING_ID"}]}""";
        // The null event is skipped in the request. Results are keyed by the names in the answer,
        // so "b" is found although no such event was sent.
        var logged = Wait(service.LogEvents([new("a", OVRAEventType.View, "p"), null!],
            environment: OVRAEnvironment.Staging)).LoggedEvents;
        Assert.Equal((true, LogEventError.InvalidTrackingId), (logged["a"].IsSuccessful, logged["b"].ErrorValue));
        Assert.EndsWith(""","environment":"staging","events":[{"experiment":"a","type":"view","eventPayload":"p","attributes":null}]}""", TakeOne().Body);
    }
}
