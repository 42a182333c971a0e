namespace Pictaro.Records;

public sealed partial class LambdaService
{
    /// <summary>
    /// Has the server change the secure record by its own rules. The record here gets the new version, but keeps its
    /// content: the caller loads it anew. However often it is sent under one id, it counts once.
    /// </summary>
    public Task<ActionResult> SaveActionParams(
        SecurePlayerBlob secure, string actionId, string action, params IReadOnlyCollection<string> parameters) =>
        Act(secure, actionId, action, parameters, settings: null);

    /// <summary>
    /// The same for an action that is paid. The server takes no other price than this one, and nothing at all when the
    /// player has used his wallet elsewhere before it hears of this.
    /// </summary>
    public Task<ActionResult> Buy(
        SecurePlayerBlob secure, string actionId, int price, string action, IReadOnlyCollection<string> parameters) =>
        Act(secure, actionId, action, parameters, settings: null, price);

    /// <summary>The same at the maker's internal service.</summary>
    public Task<ActionResult> SaveActionParamsForDebug(
        SecurePlayerBlob secure, string actionId, string action, params IReadOnlyCollection<string> parameters)
    {
        var settings = new ServicesSettings.Builder(serviceClient.Settings) { CorvaneServiceUrl = CorvaneInternalUrl };
        return Act(secure, actionId, action, parameters, settings.Build());
    }

    /// <summary>The usual back end, unless the settings name another.</summary>
    public static string CorvaneInternalUrl =>
        AppSettings.Get("internalUrl") is { Length: > 0 } url ? url : AppSettings.BackEnd.AbsoluteUri;

    async Task<ActionResult> Act(
        SecurePlayerBlob secure, string actionId, string action, IReadOnlyCollection<string> parameters,
        ServicesSettings? settings, int? price = null)
    {
        var body = parameters.Count == 0
            ? []
            : Wrap(new() { ["value"] = RecordText.Encode(string.Join(',', parameters)) });
        var headers = new Dictionary<string, string>
        {
            ["Ovra-Environment"] = OvraManager.Environment,
            ["Client-Id"] = ConvertInvariant.ToString((int)Game.Cvk.DeviceInfoBase.GetClientId()),
            ["Action-Id"] = actionId,
        };
        if (price is { } seen)
        {
            headers["Price"] = ConvertInvariant.ToString(seen);
            headers["Wallet"] = Version(secure);
        }
        var answer = await NetworkManager.Instance.AskUntilAnswered(
            () => Ask(WebMethod.Put, action, null, body, headers, settings), answer => answer.IsReadable);
        if (answer.IsDuplicate)
        {
            Log<LambdaService>.Info("{0}: {1}", answer.Failure, action);
            return new(SecureBlobUpdateType.DUPLICATE, new(), null);
        }
        if (answer.NewPrice is { } asked)
            return new(SecureBlobUpdateType.OTHER_PRICE, new(), null) { NewPrice = asked };
        var outcome = Read(secure, answer, entry => secure.Cas = StorageAnswer.ReadCas(entry), SaveFailure);
        if (!answer.IsReadable) outcome = new(null, answer.Status);
        return new(answer.IsInvalid ? SecureBlobUpdateType.INVALID : SecureBlobUpdateType.SUCCESS, outcome,
            answer.Rewards);
    }
}
