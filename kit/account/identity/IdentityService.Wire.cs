using System.Runtime.CompilerServices;
using Category = Corvane.Account.IdentityServiceErrorCategory;

namespace Corvane.Account;

// What all calls share: their checks, their bodies, and the envelope of their answers.
public sealed partial class IdentityService
{
    string AppPath => $"{basePath}/v2/app/{serviceClient.Settings.CorvaneAppId}";
    string AuthCodePath => $"{basePath}/v3/app/{serviceClient.Settings.CorvaneAppId}/auth_code/request";

    Task<ServiceClientResult<string>> SendPublic(WebMethod method, string path, JsonObject body) =>
        serviceClient.SimpleRequestString(AppPath + path, method, body);

    Task<ServiceClientResult<string>> SendSigned(WebMethod method, string path, JsonObject body) =>
        serviceClient.RequestString(AppPath + path, method, body);

    PreconditionsResult HasUser() => ServicesPreconditions.HasUserAuth(serviceClient);

    static PreconditionsResult Has(object? argument, [CallerArgumentExpression(nameof(argument))] string name = "") =>
        Preconditions.NotNull(argument, name);

    static JsonObject RequestJson(
        LoginCredentials? login = null, SecurityLoginCredentials? securityLogin = null, string? locale = null,
        bool? marketingOptIn = null, IReadOnlyDictionary<AdvertisementIdentifier, string>? advertisementIds = null,
        InstallCredentials? install = null, AuthContext? context = null, string? ssoToken = null,
        IReadOnlyDictionary<string, string>? attributes = null) => new JsonObject()
        .With("login", login?.ToJson())
        .With("security_challenge_login", securityLogin?.ToJson())
        .With("locale", locale)
        .With("marketing_opt_in", marketingOptIn)
        .With("adv_metadata", advertisementIds?.Select(id => Typed(id.Key.ToServiceString(), "id", id.Value)).ToList())
        .With("install_credentials", install?.ToJson())
        .With("context", context?.AuthContextToString())
        .With("sso_token", ssoToken)
        .With("custom_attributes", Attributes(attributes));

    static JsonObject Typed(string type, string key, string? value) => new() { ["type"] = type, [key] = value };

    static JsonObject? Attributes(IReadOnlyDictionary<string, string>? attributes) =>
        attributes?.ToDictionary(pair => pair.Key, pair => (object?)pair.Value);

    static VerificationMethod ReadMethod(JsonReader reader) =>
        reader.ReadRecord()?.Text("method") is { } method
            ? IdentityServiceUtils.StringToVerificationMethod(method)
            : VerificationMethod.Code;

    static Unit ReadNothing(JsonReader reader)
    {
        reader.ReadNull();
        return default;
    }

    static Func<JsonReader, T> Read<T>(Func<JsonObject, T?> parse) => reader =>
        reader.ReadRecord() is { } json && parse(json) is { } record
            ? record
            : throw new FormatException("The answer is not whole.");

    async Task<Result<T, IdentityServiceError>> Ask<T>(
        PreconditionsResult[] guards, Func<Task<ServiceClientResult<string>>> send, Func<JsonReader, T> read)
    {
        var checks = new MultiPreconditions();
        checks.True(hasClient, "serviceClient");
        foreach (var guard in guards) checks.CheckForFailure(guard);
        if (!checks.IsSuccessful) return Fail<T>(1, Category.PreconditionFailure, checks.ErrorMessage);

        ServiceClientResult<string> result;
        try
        {
            if (send() is not { } request)
                return Fail<T>(1, Category.PreconditionFailure, "Preconditions failure, Response null");
            result = await request;
        }
        catch (OperationCanceledException)
        {
            return Fail<T>(0, Category.Unknown, "Task was canceled.");
        }
        catch (Exception e)
        {
            return Fail<T>(0, Category.Unknown, "Task was faulted.", e);
        }
        result.DiscardErrors();
        // A call that ran out of time has an answer of the client's own making, without text.
        return string.IsNullOrEmpty(result.Response?.Text)
            ? Fail<T>(0, Category.NoConnection, "No Internet connection.")
            : ParseIdentityServiceResponse(result, read);
    }

    static Result<T, IdentityServiceError> ParseIdentityServiceResponse<T>(
        ServiceClientResult<string> result, Func<JsonReader, T> read)
    {
        try
        {
            var envelope = result.ParseCvsr(
                data => read(data!), error => IdentityServiceError.Parse(error!.ReadDictionary()));
            return envelope!.Result.Match(
                Result<T, IdentityServiceError>.Success,
                error => Result<T, IdentityServiceError>.Error(error!, error!.Message));
        }
        catch (Exception e)
        {
            return Fail<T>(0, Category.Unknown, "Failed to parse result.", e);
        }
    }

    static Result<T, IdentityServiceError> Fail<T>(int code, Category category, string message,
        Exception? cause = null) =>
        Result<T, IdentityServiceError>.Error(new(code, category, message), message, exception: cause);
}
