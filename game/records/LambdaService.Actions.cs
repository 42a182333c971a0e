namespace Pictaro.Records;

public sealed partial class LambdaService
{
    /// <summary>
    /// Has the server change the secure record by its own rules. The record here gets the new version, but keeps its content: the
    /// caller loads it anew, or does the same sums.
    /// </summary>
    public Task<ActionResult> SaveActionParams(SecurePlayerBlob secure, string action, params IReadOnlyCollection<string> parameters) =>
        TaskUtil.RunExclusively(async () =>
        {
            var body = parameters.Count == 0 ? [] : Wrap(new() { ["value"] = RecordText.Encode(string.Join(',', parameters)) });
            var headers = new Dictionary<string, string> { ["Ovra-Environment"] = OvraManager.Environment };
            var answer = await Ask(WebMethod.Put, action, null, body, headers);
            // Accepted before, and only the answer was lost on its way: the record here is still of the version before.
            if (answer.First is { } first && ReadCas(first, secure) != secure.Cas) answer = first;
            if (answer.IsDuplicate)
            {
                Log<LambdaService>.Error("{0}: {1}", answer.Failure, action);
                secure.ClearErrors();
                return new(secure, SecureBlobUpdateType.DUPLICATE, null);
            }
            Read(secure, answer, entry => secure.Cas = StorageAnswer.ReadCas(entry));
            return new ActionResult(secure, answer.IsInvalid ? SecureBlobUpdateType.INVALID : SecureBlobUpdateType.SUCCESS, answer.Rewards);
        }, secure.ExclusiveTaskId);

    static Cas? ReadCas(LambdaAnswer answer, BaseBlob blob) =>
        StorageAnswer.Read<Cas?>(answer.Json, blob.BlobId, StorageError.Unknown, entry => StorageAnswer.ReadCas(entry), _ => blob.Cas);
}
