using System.Runtime.CompilerServices;

namespace Corvane.Analytics;

/// <summary>
/// Tells whoever listens what analytics has recorded, whether or not it was sent. A listener that throws is logged,
/// and those after it hear nothing that time.
/// </summary>
public sealed class AnalyticsHooks : IDisposable
{
    bool disposed;

    public event EventHandler<AppStartedEventArgs>? AppStarted;
    public event EventHandler<AppShutdownEventArgs>? AppShutdown;
    public event EventHandler<AppPausedEventArgs>? AppPaused;
    public event EventHandler<AppResumedEventArgs>? AppResumed;
    public event EventHandler<UserAuthenticatedEventArgs>? UserAuthenticated;
    public event EventHandler<SetGameLanguageEventArgs>? SetGameLanguage;
    public event EventHandler<StartInteractiveEventArgs>? StartInteractive;
    public event EventHandler<StopInteractiveEventArgs>? StopInteractive;
    public event EventHandler<HeartBeatEventArgs>? HeartBeat;
    public event EventHandler<TrackFrameTimeEventArgs>? TrackFrameTime;
    public event EventHandler<RenewSessionEventArgs>? RenewSession;
    public event EventHandler<CrashEventArgs>? Crash;
    public event EventHandler<LevelUpEventArgs>? LevelUp;
    public event EventHandler<FtueCompletedEventArgs>? FtueCompleted;
    public event EventHandler<TutorialCompletedEventArgs>? TutorialCompleted;
    public event EventHandler<UserRegisteredEventArgs>? UserRegistered;
    public event EventHandler<CountEventArgs>? Count;
    public event EventHandler<GameActionEventArgs>? GameAction;
    public event EventHandler<LocalNotificationScheduledEventArgs>? LocalNotificationScheduled;
    public event EventHandler<LocalNotificationCanceledEventArgs>? LocalNotificationCanceled;
    public event EventHandler<LocalNotificationClickedEventArgs>? LocalNotificationClicked;
    public event EventHandler<PushNotificationClickedEventArgs>? PushNotificationClicked;
    public event EventHandler<GameEconomyActionEventArgs>? GameEconomyAction;
    public event EventHandler<RecordedEventArgs>? RecordedEvent;
    public event EventHandler<DiscardedRecordedEventArgs>? DiscardedRecordedEvent;
    public event EventHandler<CodeFlowEventArgs>? CodeFlow;
    public event EventHandler<MissingCodeFlowEventArgs>? MissingCodeFlow;

    public void Dispose() => disposed = true;

    internal void RaiseAppStarted() => Hook(AppStarted)?.Raise(new());
    internal void RaiseAppShutdown() => Hook(AppShutdown)?.Raise(new());
    internal void RaiseAppPaused() => Hook(AppPaused)?.Raise(new());
    internal void RaiseAppResumed() => Hook(AppResumed)?.Raise(new());
    internal void RaiseUserAuthenticated(Snid snid) => Hook(UserAuthenticated)?.Raise(new(snid));
    internal void RaiseSetGameLanguage(string inGameLanguage) => Hook(SetGameLanguage)?.Raise(new(inGameLanguage));
    internal void RaiseStartInteractive(string userData) => Hook(StartInteractive)?.Raise(new(userData));
    internal void RaiseStopInteractive() => Hook(StopInteractive)?.Raise(new());
    internal void RaiseHeartBeat() => Hook(HeartBeat)?.Raise(new());
    internal void RaiseTrackFrameTime(GamePhase gamePhase, string userData, double frameTimeInMs) =>
        Hook(TrackFrameTime)?.Raise(new(gamePhase, userData, frameTimeInMs));
    internal void RaiseRenewSession(bool isOffline) => Hook(RenewSession)?.Raise(new(isOffline));
    internal void RaiseCrash(string crashInfo) => Hook(Crash)?.Raise(new(crashInfo));
    internal void RaiseLevelUp(string level) => Hook(LevelUp)?.Raise(new(level));
    internal void RaiseFtueCompleted() => Hook(FtueCompleted)?.Raise(new());
    internal void RaiseTutorialCompleted(string? tutorialName) => Hook(TutorialCompleted)?.Raise(new(tutorialName));
    internal void RaiseUserRegistered(Snid snid) => Hook(UserRegistered)?.Raise(new(snid));
    internal void RaiseCountPerformed(string counter, int value, IEnumerable<string?> parameters) =>
        Hook(Count)?.Raise(new(counter, value, parameters));
    internal void RaiseGameAction(string gameAction, int value, IEnumerable<string?> parameters) =>
        Hook(GameAction)?.Raise(new(gameAction, value, parameters));
    internal void RaiseLocalNotificationScheduled(
        string templateName, string notificationId, DateTime utcDeliveryTime) =>
        Hook(LocalNotificationScheduled)?.Raise(new(templateName, notificationId, utcDeliveryTime));
    internal void RaiseLocalNotificationCanceled(string templateName, string notificationId) =>
        Hook(LocalNotificationCanceled)?.Raise(new(templateName, notificationId));
    internal void RaiseLocalNotificationClicked(string templateName, string notificationId) =>
        Hook(LocalNotificationClicked)?.Raise(new(templateName, notificationId));
    internal void RaisePushNotificationClicked(string sendKey) => Hook(PushNotificationClicked)?.Raise(new(sendKey));
    internal void RaiseGameEconomyAction(
        string currency, string categoryAndFeaturePath, GameEconomy gameEconomy, double amount,
        double balanceAfter, double? paidAmountIfMixedSpend) =>
        Hook(GameEconomyAction)
            ?.Raise(new(currency, categoryAndFeaturePath, gameEconomy, amount, balanceAfter, paidAmountIfMixedSpend));
    internal void RaiseRecordedEvent(
        GamePhase gamePhase, string userData, string eventName, string? eventUserData, TimeSpan duration) =>
        Hook(RecordedEvent)?.Raise(new(gamePhase, userData, eventName, eventUserData, duration));
    internal void RaiseDiscardedRecordedEvent(
        GamePhase gamePhase, string userData, string eventName, string? eventUserData) =>
        Hook(DiscardedRecordedEvent)?.Raise(new(gamePhase, userData, eventName, eventUserData));
    internal void RaiseCodeFlow(
        GamePhase gamePhase, string userData, string codeFlowName, string codeFlowUserData,
        CodeFlowState state, string? codeFlowInfo) =>
        Hook(CodeFlow)?.Raise(new(gamePhase, userData, codeFlowName, codeFlowUserData, state, codeFlowInfo));
    internal void RaiseMissingCodeFlow(
        GamePhase gamePhase, string userData, string codeFlowName, string codeFlowUserData) =>
        Hook(MissingCodeFlow)?.Raise(new(gamePhase, userData, codeFlowName, codeFlowUserData));

    /// <summary>Nothing when nobody is to be told, so that the arguments are not even made.</summary>
    Listeners<T>? Hook<T>(EventHandler<T>? handlers,
        [CallerArgumentExpression(nameof(handlers))] string name = "", [CallerMemberName] string operation = "") =>
        Operation<AnalyticsHooks>.IsAlive(disposed, operation) && handlers is not null
            ? new(this, handlers, name) : null;

    readonly struct Listeners<T>(AnalyticsHooks sender, EventHandler<T> handlers, string name)
    {
        public void Raise(T args)
        {
            try { handlers(sender, args); }
            catch (Exception e) { Operation<AnalyticsHooks>.Fail(name, e); }
        }
    }
}
