/*
 * Carries a credit from its announcement by the network to the notice that it was granted. An
 * announcement is parsed from JSON and raised through the static CreditAvailable event. Validate
 * then files the credit in ProcessingCredits and asks the network, whose answer names only the
 * impression id; Succeed or Fail uses that id to find the same object and the handlers waiting on
 * it. NotifyGranted reports the grant and depends on none of this state.
 */
using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Corvane.Ads;

/// <summary>
/// What a rewarded ad leaves behind when it was watched to its end: signed texts for the game's server.
/// </summary>
public sealed class Credit
{
    public enum NativeMessageType { CreditAvailable, ValidationSuccess, ValidationFailure }

    /// <summary>
    /// Kept as texts because RewardErrorMsg carries its code as text, which reaches the failure
    /// handler unchanged.
    /// </summary>
    public const string E_W2E_EXCEEDED_LIMIT_FOR_TIME_PERIOD = "40961";
    public const string E_W2E_INVALID_SIGNATURE = "40962";
    public const string E_W2E_EXPIRED_CLAIM = "40963";
    public const string E_W2E_REWARD_CLAIMED = "40964";

    /// <summary>
    /// Credits handed to Validate, by impression id. The map holds them strongly, so a credit can
    /// be found when its answer comes even if the game has dropped it. Another credit with the same
    /// id replaces the earlier one.
    /// </summary>
    static readonly ConcurrentDictionary<string, Credit> ProcessingCredits = [];

    public static event Action<Credit>? CreditAvailable;

    Action<Reward?>? ValidationSuccess;
    Action<string?, string?>? ValidationFailure;

    /// <summary>
    /// The attributes fix the JSON keys for reading and writing alike, so what ToJSON writes
    /// CreateFromJSON can read back, though without the handlers. A key that is missing leaves its
    /// property null.
    /// </summary>
    [JsonPropertyName("impressionId")] public string? ImpressionId { get; init; }
    [JsonPropertyName("providerPayload")] public string? ProviderPayload { get; init; }
    [JsonPropertyName("providerPayloadSignature")] public string? ProviderPayloadSignature { get; init; }
    [JsonPropertyName("rewardClaim")] public string? RewardClaim { get; init; }
    [JsonPropertyName("rewardClaimSignature")] public string? RewardClaimSignature { get; init; }
    [JsonPropertyName("slotName")] public string? SlotName { get; init; }
    [JsonPropertyName("surfaceName")] public string? SurfaceName { get; init; }

    public static Credit? CreateFromJSON(string? json) => Utils.FromJson<Credit>(json);

    public string ToJSON() => Utils.ToJson(this);

    /// <summary>
    /// Knows only credits that went through Validate; one that was merely announced gives null.
    /// </summary>
    public static Credit? RetrieveCredit(string impressionId) => ProcessingCredits.GetValueOrDefault(impressionId);

    /// <summary>One of the two hears the answer in a later frame; a failure comes with its code and message.</summary>
    public void Validate(Action<Reward?> success, Action<string?, string?> failure)
    {
        // Without an id no answer could be matched to this credit, so the network is not asked and
        // neither handler is called.
        if (string.IsNullOrEmpty(ImpressionId))
        {
            Note("impressionId is null or empty");
            return;
        }
        // The credit is filed and its handlers attached before the network is asked, so that an
        // answer finds both in place.
        ProcessingCredits[ImpressionId] = this;
        ValidationSuccess += success;
        ValidationFailure += failure;
        NativeInterface.Network.ValidateCredit(ImpressionId);
    }

    public void NotifyGranted()
    {
        Note($"impressionId={ImpressionId}");
        NativeInterface.Network.NotifyCreditGranted(ImpressionId);
    }

    public static void RaiseEventForNativeMessage(string? message, NativeMessageType type)
    {
        const string method = "CVADE: method=" + nameof(RaiseEventForNativeMessage);
        if (type != NativeMessageType.CreditAvailable)
        {
            Logger.Info($"{method} message=Unknown Type");
            return;
        }
        // The try spans the event call too, so an exception from a subscriber also ends in the log
        // instead of reaching the receiver.
        try
        {
            if (CreateFromJSON(message) is not { } credit)
            {
                Note("Credit Not Found");
                return;
            }
            var unheard = CreditAvailable == null ? " Credit.CreditAvailable is null" : "";
            Logger.Info($"{method}, msg=msgType={type} impressionId={credit.ImpressionId}{unheard}");
            CreditAvailable?.Invoke(credit);
        }
        catch (Exception e)
        {
            Note($"Failed to parse credit, ex={e}");
        }
    }

    public static void RaiseEventWithParameterForNativeMessage(string? message, NativeMessageType type)
    {
        if (type == NativeMessageType.ValidationSuccess)
            Succeed(Read(RewardMsg.CreateFromJSON, message));
        else if (type == NativeMessageType.ValidationFailure)
            Fail(Read(RewardErrorMsg.CreateFromJSON, message), message);
        else
            Note($"payload={message} type=Unknown");
    }

    /// <summary>
    /// The compiler fills in the caller's name, so a call from Validate logs "method=Validate".
    /// Succeed passes a name itself, to log under the public method through which the message came
    /// in.
    /// </summary>
    internal static void Note(string text, [CallerMemberName] string method = "") =>
        Logger.Info($"CVADE: method={method} msg={text}");

    static void Succeed(RewardMsg? answer)
    {
        const string method = nameof(RaiseEventWithParameterForNativeMessage);
        // Catches both an answer that could not be parsed and one that lacks its id.
        if (answer?.impressionId is not { } id)
        {
            Note("impressionId is null", method);
            return;
        }
        if (RetrieveCredit(id) is not { ValidationSuccess: { } handlers } credit)
        {
            Note($"Credit or Credit.ValidationSuccess is null with ImpressionId={id}", method);
            return;
        }
        Note($"Invoking credit.ValidationSuccess with impressionId({id})", method);
        // Cleared before the call, so a repeated success for the same id fails the pattern above
        // and is only noted.
        credit.ValidationSuccess = null;
        handlers(answer.reward);
    }

    static void Fail(RewardErrorMsg? answer, string? message)
    {
        // One pattern turns away an unparsed answer, a missing id and an empty one; the log text
        // then tells the first from the other two.
        if (answer is not { impressionId: { Length: > 0 } id })
        {
            Error(answer == null
                ? $"Failed to parse RewardError({message})"
                : $"RewardError.impressionId is empty, RewardError=({message})");
            return;
        }
        Error(
            $"credit validation fails, impressionId={id}, errorCode={answer.errorCode} errorMessage={answer.errorMsg}");
        // Looks up and removes in one step, so a second failure for the same id finds no credit
        // and calls nobody. The code and message are already logged by then.
        if (!ProcessingCredits.TryRemove(id, out var credit))
        {
            Error($"CreditValidationFailure: credit is null, impressionId={id}");
            return;
        }
        var handlers = credit.ValidationFailure;
        credit.ValidationFailure = null;
        handlers?.Invoke(answer.errorCode, answer.errorMsg);

        static void Error(string text) =>
            Logger.Error($"CVADE: method={nameof(RaiseEventWithParameterForNativeMessage)} msg={text}");
    }

    /// <summary>
    /// Turns malformed JSON into null, so that Succeed and Fail treat it like an empty message.
    /// Other exceptions pass through.
    /// </summary>
    static T? Read<T>(Func<string?, T?> read, string? message) where T : class
    {
        try
        {
            return read(message);
        }
        catch (JsonException)
        {
            return null;
        }
    }
}
