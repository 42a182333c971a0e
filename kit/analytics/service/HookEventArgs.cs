/*
 * Defines the messages that tell listeners what happened in analytics, as immutable records under
 * one common base. Most stand alone, but discarded events and missing flows derive from the
 * records for ordinary ones. A listener that matches on the base type therefore gets both kinds,
 * and must tell them apart by Discarded or State.
 */
namespace Corvane.Analytics;

/// <summary>
/// Callers end a flow with Success or Failure. Missing is given by the telemetry's sweep to a flow
/// nobody ended in time.
/// </summary>
public enum CodeFlowState { Success, Failure, Missing }

/// <summary>The kind of currency that is moved.</summary>
public enum GameEconomy { Free, Paid, MixedSpend }

public abstract record HooksBaseEventArgs;

public sealed record AppStartedEventArgs : HooksBaseEventArgs;
public sealed record AppShutdownEventArgs : HooksBaseEventArgs;
public sealed record AppPausedEventArgs : HooksBaseEventArgs;
public sealed record AppResumedEventArgs : HooksBaseEventArgs;
public sealed record UserAuthenticatedEventArgs(Snid Snid) : HooksBaseEventArgs;
public sealed record SetGameLanguageEventArgs(string InGameLanguage) : HooksBaseEventArgs;
public sealed record StartInteractiveEventArgs(string UserData) : HooksBaseEventArgs;
public sealed record StopInteractiveEventArgs : HooksBaseEventArgs;
public sealed record HeartBeatEventArgs : HooksBaseEventArgs;
public sealed record TrackFrameTimeEventArgs(GamePhase GamePhase, string UserData, double FrameTimeInMs)
    : HooksBaseEventArgs;
public sealed record RenewSessionEventArgs(bool IsOffline) : HooksBaseEventArgs;
public sealed record CrashEventArgs(string CrashInfo) : HooksBaseEventArgs;
public sealed record LevelUpEventArgs(string Level) : HooksBaseEventArgs;
public sealed record FtueCompletedEventArgs : HooksBaseEventArgs;
public sealed record TutorialCompletedEventArgs(string? TutorialName) : HooksBaseEventArgs;
public sealed record UserRegisteredEventArgs(Snid Snid) : HooksBaseEventArgs;
/// <summary>
/// Records compare a sequence by its own equality, which for arrays and lists is by reference. Two
/// messages with equal contents in Parameters can therefore be unequal.
/// </summary>
public sealed record CountEventArgs(string Counter, int Value, IEnumerable<string?> Parameters) : HooksBaseEventArgs;
public sealed record GameActionEventArgs(string GameAction, int Value, IEnumerable<string?> Parameters)
    : HooksBaseEventArgs;
public sealed record LocalNotificationScheduledEventArgs(
    string TemplateName, string NotificationId, DateTime UtcDeliveryTime) : HooksBaseEventArgs;
public sealed record LocalNotificationCanceledEventArgs(string TemplateName, string NotificationId)
    : HooksBaseEventArgs;
public sealed record LocalNotificationClickedEventArgs(string TemplateName, string NotificationId)
    : HooksBaseEventArgs;
public sealed record PushNotificationClickedEventArgs(string SendKey) : HooksBaseEventArgs;
public sealed record GameEconomyActionEventArgs(
    string Currency, string CategoryAndFeaturePath, GameEconomy GameEconomy, double Amount,
    double BalanceAfter, double? PaidAmountIfMixedSpend) : HooksBaseEventArgs;
/// <summary>
/// Check Discarded before adding up Duration. EventUserData can be null when the caller reported a
/// duration it had measured itself.
/// </summary>
public record RecordedEventArgs(
    GamePhase GamePhase, string UserData, string EventName, string? EventUserData, TimeSpan Duration,
    bool Discarded = false) : HooksBaseEventArgs;
/// <summary>
/// The zero only fills the place of a duration. It was not measured, and would pull down an
/// average.
/// </summary>
public sealed record DiscardedRecordedEventArgs(
    GamePhase GamePhase, string UserData, string EventName, string? EventUserData)
    : RecordedEventArgs(GamePhase, UserData, EventName, EventUserData, TimeSpan.Zero, Discarded: true);
/// <summary>
/// CodeFlowUserData is never null here because the telemetry's key turns null into an empty text.
/// CodeFlowInfo holds the text given at the end: optional for a success, required for a failure.
/// </summary>
public record CodeFlowEventArgs(
    GamePhase GamePhase, string UserData, string CodeFlowName, string CodeFlowUserData,
    CodeFlowState State, string? CodeFlowInfo) : HooksBaseEventArgs;
/// <summary>
/// Nobody ended the flow, so there is no text to pass on and CodeFlowInfo is null.
/// </summary>
public sealed record MissingCodeFlowEventArgs(
    GamePhase GamePhase, string UserData, string CodeFlowName, string CodeFlowUserData)
    : CodeFlowEventArgs(GamePhase, UserData, CodeFlowName, CodeFlowUserData, CodeFlowState.Missing, null);
