/*
 * Passes the user's identities and targeting values to the current UserContext, and turns an
 * available credit into a success or failure event. Once Listen has attached CreditAvailable, each
 * credit starts a validation with two callbacks, Succeeded and Failed. They decide which event is
 * raised and whether NotifyGranted is called on the credit.
 */
namespace Corvane.Ads;

// Who the user is, and what he has earned.
public sealed partial class CVADEManager
{
    const string VALIDATION_ERROR_STRING = "Validation Error";

    public event Action<CreditSuccessEventArgs>? OnCreditValidationSuccess;

    /// <summary>The reason stands in the log alone.</summary>
    public event Action<CreditFailureEventArgs>? OnCreditValidationFailure;

    /// <summary>
    /// Read anew at each use, because a start can replace cvadeContext. Values set on the earlier
    /// context are not copied to the new one.
    /// </summary>
    UserContext User => cvadeContext.UserContext;

    public void SetUserAuthInfo(string? snId, string? snCvid, string? snAuthToken) =>
        User.UserAuthInfo(snId, snCvid, snAuthToken);

    public void SetUserPlayerId(string? playerId) => User.PlayerId = playerId;
    public void SetUserFacebook(string? id, string? token) => (User.FacebookId, User.FacebookToken) = (id, token);
    public void SetUserCvLive(string? id, string? token) => (User.CvLiveId, User.CvLiveToken) = (id, token);
    public void SetUserTollo(string? id, string? token) => (User.TolloId, User.TolloToken) = (id, token);
    public void AddCustomTargetingParameter(string? key, string? value) =>
        User.AddCustomTargetingParameter(new(key, value));
    public void RemoveCustomTargetingParameter(string? key) => User.RemoveCustomTargetingParameter(key);

    void CreditAvailable(Credit credit)
    {
        // Captured by the local functions, so that the log and both events carry the same id.
        var id = credit.ImpressionId;
        credit.Validate(Succeeded, Failed);

        void Succeeded(Reward? reward)
        {
            if (reward == null)
            {
                Credit.Note($"ValidationSuccess impressionId={id} Reward is null");
                // A validation without a reward counts as a failure, and NotifyGranted is not
                // called for it.
                TellFailure();
                return;
            }
            Credit.Note($"ValidationSuccess impressionId={id} type={reward.type} value={reward.value} "
                + $"validity={reward.validity} surface={credit.SurfaceName}");
            // Comes before the event, so a listener that throws cannot keep it from being called.
            credit.NotifyGranted();
            Credit.Note($"Invoke OnCreditValidationSuccess impressionId={id}");
            OnCreditValidationSuccess?.Invoke(new(
                credit.SlotName, credit.SurfaceName,
                reward.type, reward.value, reward.validity, reward.validitySignature) { ImpressionId = id });
        }

        void Failed(string? errorCode, string? errorMessage)
        {
            Credit.Note($"ValidationFailure impressionId={id} errorCode={errorCode}");
            // Asking again would not change these answers.
            if (errorCode is Credit.E_W2E_EXCEEDED_LIMIT_FOR_TIME_PERIOD or Credit.E_W2E_INVALID_SIGNATURE
                or Credit.E_W2E_EXPIRED_CLAIM or Credit.E_W2E_REWARD_CLAIMED) credit.NotifyGranted();
            // Listeners are told whatever the error code is; the code decides only about
            // NotifyGranted.
            TellFailure();
        }

        void TellFailure()
        {
            Credit.Note($"Invoke OnCreditValidationFailure impressionId={id}");
            OnCreditValidationFailure?.Invoke(
                new(credit.SlotName, credit.SurfaceName, "", VALIDATION_ERROR_STRING) { ImpressionId = id });
        }
    }
}
