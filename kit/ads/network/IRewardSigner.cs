namespace Corvane.Ads;

/// <summary>A text, and the proof that the server has written it.</summary>
public sealed record SignedText(string Text, string Signature);

/// <summary>
/// Whoever pays for rewarded ads. He is told when one begins, and vouches for it when it has had its time.
/// </summary>
public interface IRewardSigner
{
    /// <summary>An ad on any other surface is a test, whose credit is worth nothing.</summary>
    bool Pays(string surfaceName);

    /// <summary>Nothing when this ad would not be paid.</summary>
    Task<SignedText?> Begin(string impressionId, string surfaceName);

    /// <summary>
    /// The claim, or the code of a <see cref="Credit"/> that says why there is none; empty when nobody knows.
    /// </summary>
    Task<(SignedText? Claim, string ErrorCode)> Claim(SignedText begun);
}
