/*
 * Sends reports about players to the back end. The caller describes the report in
 * CreateParameters; CsReportService.Create checks it and the sign-in, adds the reporter from the
 * session, posts the JSON body and takes the new report's id from the answer. Failures come back
 * in the result as a CreateError, with PreconditionFailure for those found before a request is
 * made.
 */
namespace Corvane.Services;

/// <summary>What a player is reported for. Sent as numbers.</summary>
public enum CategoryCode
{
    /// <summary>
    /// The order sets the numbers that are sent: Other is 0, Spam is 5, PhotoDnaReject is 7. A
    /// member put in between would shift those after it.
    /// </summary>
    Other,
    NudityOrPornography,
    HateSpeechOrViolence,
    Impersonation,
    ThreateningOrIllegal,
    Spam,
    SexuallyExplicit,
    PhotoDnaReject,
}

public enum CreateError { Unknown, InternalError, PreconditionFailure }

/// <summary>What part of the game a report is about.</summary>
public readonly record struct ReportService(string Name)
{
    public static readonly ReportService Image = new("image");

    public static implicit operator string(ReportService service) => service.Name;
    public override string ToString() => Name;
}

public readonly record struct ReportId(string Id)
{
    public override string ToString() => Id;
}

/// <summary>A report about a player.</summary>
public sealed record CreateParameters(
    Cvid CvidToReport, IReadOnlyList<CategoryCode> CategoryCodes, ReportService Service)
{
    /// <summary>A report about a picture.</summary>
    public CreateParameters(Cvid cvidToReport, IReadOnlyList<CategoryCode> categoryCodes, Uri imageUrl)
        : this(cvidToReport, categoryCodes, ReportService.Image) =>
        OtherInfo = new() { ["image"] = imageUrl.AbsoluteUri };

    public string? Reason { get; init; }
    /// <summary>
    /// Image reports need an "image" entry here or Create refuses them. The constructor for
    /// pictures adds it, but an initializer that sets OtherInfo replaces the whole object, so it
    /// must bring the entry along.
    /// </summary>
    public JsonObject? OtherInfo { get; init; }

    /// <summary>
    /// The reporter is not part of the record: Create passes in the Cvid of the signed-in player.
    /// </summary>
    public JsonObject ToDictionary(Cvid reporterCvid)
    {
        var body = new JsonObject
        {
            ["reporterCvid"] = reporterCvid.ToString(),
            ["reportedCvid"] = CvidToReport.ToString(),
            ["categoryCodes"] = CategoryCodes.Select(code => (int)code).ToList(),
            ["service"] = Service.Name,
        };
        // Optional fields that are null are left out of the body, not sent as null.
        if (Reason is not null) body["reason"] = Reason;
        if (OtherInfo is not null) body["otherInfo"] = OtherInfo;
        return body;
    }
}

/// <summary>Reports players to whoever looks after the game.</summary>
public sealed class CsReportService(ServiceClientBase serviceClient)
{
    public Task<Result<ReportId, CreateError>> Create(CreateParameters parameters)
    {
        var checks = new MultiPreconditions();
        // NotNull stands first so that null parameters are not dereferenced. The sign-in check
        // below runs either way.
        if (checks.NotNull(parameters, "parameters") && parameters.Service == ReportService.Image)
            checks.True(parameters.OtherInfo?.ContainsKey("image") == true,
                "image reports must contain image data in OtherInfo");
        checks.HasUserAuth(serviceClient);
        if (!checks.IsSuccessful)
            return Task.FromResult(
                Result<ReportId, CreateError>.Error(CreateError.PreconditionFailure, checks.ErrorMessage));
        // Both parameters and session have been checked by now. The id is the answer's only key:
        // an object with the single key "r1" gives the ReportId "r1", while no key or two throw a
        // FormatException.
        return serviceClient
            .RequestJson("csreport/create", WebMethod.Post, parameters.ToDictionary(serviceClient.Session!.Cvid))
            .CallbackDisposeRequestOnSuccess()
            .ExtractResponse(CreateError.Unknown, CreateError.InternalError, answer => answer.Count == 1
                ? new ReportId(answer.Keys.First())
                : throw new FormatException("Invalid response json, must have only one key"));
    }
}

public sealed class CvkDependencyServicesCsReport : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder) =>
        builder.SetFactory(init => new CsReportService(init.Get<ServiceClientBase>()));
}
