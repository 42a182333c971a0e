/*
 * Gets a rewarded ad's claim signed by the back end in two steps: Begin trades an impression and
 * its surface for a signed payload, and Claim later trades that payload for a signed reward claim.
 * StartEngine in AdManager installs it as the signer of HouseNetwork. Begin asks once and gives
 * null on failure, while Claim repeats its request until it has a claim, a refusal or no attempts
 * left.
 */
using Corvane.Ads;

namespace Pictaro.Economy;

/// <summary>
/// Has the back end vouch for rewarded ads. Both calls may be repeated: one ad never makes two claims.
/// </summary>
sealed class AdClaimService(ServiceClientBase serviceClient) : IRewardSigner
{
    const int Attempts = 8;
    const float Pause = 1;

    public bool Pays(string surfaceName) => surfaceName != AdManager.Surface(AdSurfacingPoint.DEBUG_MENU);

    public async Task<SignedText?> Begin(string impressionId, string surfaceName)
    {
        var answer = await Post("ads/begin", new() { ["impressionId"] = impressionId, ["surface"] = surfaceName });
        return Read(answer, "providerPayload");
    }

    /// <summary>The player has done his part by now, so a lost connection is waited for.</summary>
    public async Task<(SignedText? Claim, string ErrorCode)> Claim(SignedText begun)
    {
        // The same proof goes out on each attempt, so a claim whose answer was lost is asked for
        // again unchanged.
        var proof = new JsonObject { ["providerPayload"] = begun.Text, ["providerPayloadSignature"] = begun.Signature };
        for (var failures = 0; failures < Attempts;)
        {
            var answer = await Post("ads/claim", proof);
            // A successful answer without both texts counts as a failure too, and is tried again.
            if (Read(answer, "rewardClaim") is { } claim) return (claim, "");
            if (Refusal(answer.Response?.Status) is { } code) return (null, code);
            // Failures count while the connection is up, so an outage of any length uses up none
            // of the eight attempts.
            if (NetworkManager.Instance.IsInternetAvailable) failures++;
            else await NetworkManager.Instance.WaitForInternet();
            await DelayRoutineManager.Instance.Delay(Pause);
        }
        // No claim and an empty code mean that no definite answer came, as opposed to a refusal.
        return (null, "");
    }

    /// <summary>
    /// A code here is final and ends the loop: 409 stops at once, whereas 500 or no response at all
    /// gives null and is retried.
    /// </summary>
    static string? Refusal(int? status) => status switch
    {
        400 => Credit.E_W2E_INVALID_SIGNATURE,
        409 => Credit.E_W2E_EXCEEDED_LIMIT_FOR_TIME_PERIOD,
        410 => Credit.E_W2E_EXPIRED_CLAIM,
        _ => null,
    };

    /// <summary>
    /// The signature is looked up under the same name with a suffix: "rewardClaim" needs
    /// "rewardClaimSignature" beside it, and null comes back if either is missing or not a string.
    /// </summary>
    static SignedText? Read(ServiceClientResult<JsonObject> answer, string name) =>
        answer.IsSuccessful
        && answer.ResponseValue.GetValueOrDefault(name) is string text
        && answer.ResponseValue.GetValueOrDefault(name + "Signature") is string signature
            ? new(text, signature)
            : null;

    Task<ServiceClientResult<JsonObject>> Post(string path, JsonObject body) =>
        serviceClient.RequestJson(path, WebMethod.Post, body);
}
