/*
 * Checks the services for profanity, reports, compliance and documents by comparing each request
 * with literal text and each reply with its parsed result. The constructor signs in player 42,
 * whose id the services put into paths and bodies on their own. A test sets Reply, waits for the
 * call and then lets ExpectCall take the recorded request. The tests of the compliance types need
 * no request at all, and the one for the PIN cache counts requests instead of reading them.
 */
using Corvane.Core;
using Corvane.Services;

namespace Kit.Tests.Services;

/// <summary>The filter for bad words, reports, PINs and the search index.</summary>
public sealed class PlayerServiceTests : ServiceTest
{
    public PlayerServiceTests() => Client.SetSession(MakeSession());

    void ExpectCall(string call, string body)
    {
        var asked = TakeOne();
        Assert.Equal((call, body), ($"{asked.Method} {asked.Path}", asked.Body));
    }

    [Fact]
    public void Bad_words_are_found()
    {
        var filter = new ProfanityFilterService(Client);
        Reply = """{"data":["<profanity>text"]}""";
        Assert.Equal("<profanity>text", Wait(filter.TagOut("text", "de,en")).SuccessValue);
        ExpectCall("POST /profanityfilter/v2/app/5000/filter",
            """{"features":null,"operation":"tag","data":[{"text":"text","lang":"de,en"}]}""");
        // Only the request matters here, so the reply is left from the call before. Filtering
        // sends "wildcard" and the names of the features, where tagging sent "tag" and null.
        Wait(filter.FilterOut([new("a", "en"), new("b", "en")], ProfanityFilterService.AllFeatures));
        ExpectCall("POST /profanityfilter/v2/app/5000/filter",
            """{"features":["leet_speak","confusables","txt_speak"],"operation":"wildcard","data":[{"text":"a","lang":"en"},{"text":"b","lang":"en"}]}""");

        Reply = """{"data":[{"profane":true,"filtered":"**","profaneTokens":["x"]},{"profane":false}]}""";
        Assert.Equal([true, false],
            Wait(filter.FilterProfaneIds([new("a", "en"), new("b", "en")])).SuccessValue!.Select(
                verdict => verdict.Profane));
        // The reply still holds two verdicts, the first of them profane, and the answer for the
        // single text is true.
        Assert.True(Wait(filter.ContainsProfanity("a", "en")).SuccessValue);
        Reply = """{"data":[["two","words"]]}""";
        Assert.Equal(["two", "words"], Wait(filter.BreakToWords("two words", "en")).SuccessValue!);

        // One text was sent, so an empty list leaves no result for it and gives Unknown, while a
        // failed status gives InternalError.
        Reply = """{"data":[]}""";
        Assert.Equal(ProfanityFilterError.Unknown, Wait(filter.TagOut("text", "en")).ErrorValue);
        Reply = new(500, "{}");
        Assert.Equal(ProfanityFilterError.InternalError, Wait(filter.TagOut("text", "en")).ErrorValue);
    }

    [Fact]
    public void Reports_name_both_players()
    {
        var service = new CsReportService(Client);
        var profile = new ReportService("profile");
        Reply = """{"r-17":true}""";
        // The id of the new report is the name of the property in the reply, not its value.
        Assert.Equal("r-17",
            Wait(service.Create(new(new Cvid(7), [CategoryCode.Other], profile) { Reason = "why" })).SuccessValue.Id);
        ExpectCall("POST /csreport/create",
            """{"reporterCvid":"42","reportedCvid":"7","categoryCodes":[0],"service":"profile","reason":"why"}""");
        // Giving an address instead of a service makes this an image report: the service is filled
        // in as "image" and the address goes to otherInfo, with its space escaped as %20.
        Wait(service.Create(new(new Cvid(7), [CategoryCode.Spam], new Uri("http://host/a b"))));
        ExpectCall("POST /csreport/create", """{"reporterCvid":"42","reportedCvid":"7","categoryCodes":[5],"service":"image","otherInfo":{"image":"http://host/a%20b"}}""");

        // Refused because an image report needs its image. The empty list of categories is not the
        // reason, as the next report has one too and gets as far as the server.
        Assert.Equal(CreateError.PreconditionFailure,
            Wait(service.Create(new(new Cvid(7), [], ReportService.Image))).ErrorValue);
        Reply = "{}";
        // An empty object names no report, so there is no id to return.
        Assert.Equal(CreateError.Unknown, Wait(service.Create(new(new Cvid(7), [], profile))).ErrorValue);
    }

    /// <summary>
    /// The second case maps "Compliance.Player.Deleted" to PlayerDeleted and passes over the
    /// unknown field "more". The third has a good status but a body that is not JSON, which gives
    /// code 4999 and Unknown.
    /// </summary>
    [Theory]
    [InlineData(200, """{"status_code":0,"data":{"app_id":5,"player_id":42,"pin":"123456"}}""", "123456")]
    [InlineData(403, """{"status_code":3,"error_data":{"code":77,"category":"Compliance.Player.Deleted","more":{}}}""",
        "77 PlayerDeleted")]
    [InlineData(200, "half {", "4999 Unknown")]
    public void Pin_comes_or_says_why_not(int status, string body, string expected)
    {
        Reply = new(status, body);
        var result = Wait(new ComplianceService(Client).PlayerGeneratePin());
        Assert.Equal(expected,
            result.IsSuccessful ? result.SuccessValue!.Pin : $"{result.ErrorValue!.Code} {result.ErrorValue.Category}");
        ExpectCall("POST /compliance/v1/apps/5000/players/42/pin", "{}");
    }

    [Fact]
    public void Compliance_answers_are_written_as_they_are_read()
    {
        const string pin = """{"app_id":5,"player_id":42,"pin":"123456"}""";
        Assert.Equal(pin, PlayerGeneratePinResponse.Parse(pin)!.ToJson().ToString());
        // ToString leaves the PIN out, so it does not show up where the object is printed, while
        // ToJson has to contain it.
        Assert.DoesNotContain("123456", PlayerGeneratePinResponse.Parse(pin)!.ToString());
        const string error = """{"code":7,"category":"Compliance.Player.Deleted","message":"m","details":"d"}""";
        Assert.Equal(error, ComplianceErrorData.Parse(error)!.ToString());
        // A category that is not known, here "Compliance.Player.New", is left out when the error
        // is written again.
        Assert.DoesNotContain("category", ComplianceErrorData.Parse(error.Replace("Deleted", "New"))!.ToString());
    }

    [Fact]
    public void Pin_is_asked_for_once_a_week()
    {
        Reply = """{"status_code":0,"data":{"app_id":5,"player_id":42,"pin":"1"}}""";
        var preferences = new InMemoryPreferences();
        var now = new DateTime(2030, 1, 1, 0, 0, 0, DateTimeKind.Utc);
        try
        {
            // Each pair is the day and the number of requests expected on it. Day 0 asks, day 6.9
            // uses the stored PIN, and day 7 asks again and stores anew. Day 6 then lies before
            // the time of storing, as after a clock set back, and asks once more.
            foreach (var (days, calls) in new[] { (0, 1), (6.9, 0), (7, 1), (6, 1) })
            {
                TimeUtil.OverrideDateTimeUtc = now.AddDays(days);
                // A new cache each time shows that the PIN and its time come from the preferences
                // and not from memory.
                var startedAgain = new CompliancePinCache(preferences, new(Client), Client);
                Assert.Equal("1", Wait(startedAgain.Get()).SuccessValue);
                Assert.Equal(calls, TakeAll().Length);
            }
        }
        finally
        {
            TimeUtil.OverrideDateTimeUtc = null;
        }
    }

    [Fact]
    public void Documents_are_kept_and_found()
    {
        var finder = new FinderService(Client);
        Reply = """{"data":{"matches":[{"a":1}]}}""";
        Assert.Single(
            Wait(finder.FindDocuments("i", "q", new() { ["k"] = 1 })).Results.GetListOrThrow<object>("matches"));
        ExpectCall("POST /finder/app/5000/index/i/search", """{"queryId":"q","params":{"k":1}}""");
        // The version goes into the query, and the slash in the document id is escaped so that it
        // does not split the path.
        Wait(finder.UpdateDocument("i", "d/1", 7, new() { ["a"] = 2 }));
        ExpectCall("PUT /finder/app/5000/index/i/id/d%2F1?version=7", """{"a":2}""");

        // The error is read from the headers, not from the body: the category gives NotFound and
        // the message is passed on unchanged.
        Reply = new(404, "{}", ("ERROR-CATEGORY", "finder.NotFound"), ("ERROR-MESSAGE", "gone"));
        var missing = Wait(finder.GetDocument("i", "d")).ErrorInfo!;
        Assert.Equal(("gone", FinderServiceError.NotFound), (missing.Message, missing.InnerError!.Error));
    }
}
