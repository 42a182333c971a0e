namespace Corvane.Services;

/// <summary>What a player is reported for. Sent as numbers.</summary>
public enum CategoryCode
{
    Other,
    NudityOrPornography,
    HateSpeechOrViolence,
    Impersonation,
    ThreateningOrIllegal,
    Spam,
    SexuallyExplicity,
    PhotoDnaReject,
}

public enum CreateError { Unknown, InternalError, PreconditionFailure }

/// <summary>A report about a player. The service names what part of the game it is about.</summary>
public sealed record CreateParameters(Cvid CvidToReport, IReadOnlyList<CategoryCode> CategoryCodes, string Service)
{
    public const string ImageService = "image";

    /// <summary>A report about a picture.</summary>
    public CreateParameters(Cvid cvidToReport, IReadOnlyList<CategoryCode> categoryCodes, Uri imageUrl) : this(cvidToReport, categoryCodes, ImageService) =>
        OtherInfo = new() { ["image"] = imageUrl.AbsoluteUri };

    public string? Reason { get; init; }
    public JsonObject? OtherInfo { get; init; }

    public JsonObject ToDictionary(Cvid reporterCvid)
    {
        var body = new JsonObject
        {
            ["reporterCvid"] = reporterCvid.ToString(),
            ["reportedCvid"] = CvidToReport.ToString(),
            ["categoryCodes"] = CategoryCodes.Select(code => (int)code).ToList(),
            ["service"] = Service,
        };
        if (Reason is not null) body["reason"] = Reason;
        if (OtherInfo is not null) body["otherInfo"] = OtherInfo;
        return body;
    }
}

/// <summary>Reports players to whoever looks after the game.</summary>
public sealed class CsReportService(ServiceClientBase serviceClient)
{
    /// <summary>The id of the report.</summary>
    public Task<Result<string, CreateError>> Create(CreateParameters parameters)
    {
        var checks = new MultiPreconditions();
        checks.True(parameters.Service != CreateParameters.ImageService || parameters.OtherInfo?.ContainsKey("image") == true,
            "image reports must contain image data in OtherInfo");
        checks.CheckForFailure(ServicesPreconditions.HasUserAuth(serviceClient));
        if (!checks.IsSuccessful) return Task.FromResult(Result<string, CreateError>.Error(CreateError.PreconditionFailure, checks.ErrorMessage));
        return serviceClient.RequestJson("csreport/create", WebMethod.Post, parameters.ToDictionary(serviceClient.Session!.Cvid))
            .ExtractResponse(CreateError.Unknown, CreateError.InternalError, answer => answer.Count == 1
                ? answer.Keys.First()
                : throw new FormatException("Invalid response json, must have only one key"));
    }
}

public sealed class CvkDependencyServicesCsReport : Cvk.Dependency<CvkDependencyServicesCommon>
{
    public override void Init(Cvk.Builder builder) => builder.SetFactory(init => new CsReportService(init.Get<ServiceClientBase>()));
}
