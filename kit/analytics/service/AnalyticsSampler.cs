using System.Runtime.CompilerServices;

namespace Corvane.Analytics;

/// <summary>
/// Decides case by case whether something minor is sent. Listeners may overturn the default; the last one counts.
/// </summary>
public sealed class AnalyticsSampler(bool trackNonCritical) : IDisposable
{
    bool disposed;

    public event EventHandler<GameLanguageSamplerEventArgs>? GameLanguage;
    public event EventHandler<LevelUpSamplerEventArgs>? LevelUp;
    public event EventHandler<FtueCompletedSamplerEventArgs>? FtueCompleted;
    public event EventHandler<TutorialCompletedSamplerEventArgs>? TutorialCompleted;
    public event EventHandler<CountSamplerEventArgs>? Count;
    public event EventHandler<GameActionSamplerEventArgs>? GameAction;
    public event EventHandler<LocalNotificationSamplerEventArgs>? LocalNotification;
    public event EventHandler<PushNotificationSamplerEventArgs>? PushNotification;
    public event EventHandler<GameEconomyActionSamplerEventArgs>? GameEconomyAction;
    public event EventHandler<TrackFrameTimeSamplerEventArgs>? TrackFrameTime;
    public event EventHandler<RecordedEventSamplerEventArgs>? RecordedEvent;

    public bool DefaultTrackNonCritical { get; set; } = trackNonCritical;

    public bool ShouldTrackGameLanguage() => Gate(GameLanguage)?.Ask(new()) ?? DefaultTrackNonCritical;
    public bool ShouldTrackLevelUp() => Gate(LevelUp)?.Ask(new()) ?? DefaultTrackNonCritical;
    public bool ShouldTrackFtueCompleted() => Gate(FtueCompleted)?.Ask(new()) ?? DefaultTrackNonCritical;
    public bool ShouldTrackPushNotification() => Gate(PushNotification)?.Ask(new()) ?? DefaultTrackNonCritical;

    public bool ShouldTrackTutorialCompleted(string? tutorialName) =>
        Gate(TutorialCompleted)?.Ask(new(tutorialName)) ?? DefaultTrackNonCritical;

    public bool ShouldTrackCount(string counter, IEnumerable<string?> parameters) =>
        Gate(Count)?.Ask(new(counter, parameters)) ?? DefaultTrackNonCritical;

    public bool ShouldTrackGameAction(string gameAction, IEnumerable<string?> parameters) =>
        Gate(GameAction)?.Ask(new(gameAction, parameters)) ?? DefaultTrackNonCritical;

    public bool ShouldTrackLocalNotification(string templateName) =>
        Gate(LocalNotification)?.Ask(new(templateName)) ?? DefaultTrackNonCritical;

    public bool ShouldTrackGameEconomyAction(string currency, string categoryAndFeaturePath) =>
        Gate(GameEconomyAction)?.Ask(new(currency, categoryAndFeaturePath)) ?? DefaultTrackNonCritical;

    public bool ShouldTrackFrameTime(GamePhase gamePhase, string userData) =>
        Gate(TrackFrameTime)?.Ask(new(gamePhase, userData)) ?? DefaultTrackNonCritical;

    public bool ShouldTrackRecordedEvent(GamePhase gamePhase, string userData, string eventName) =>
        Gate(RecordedEvent)?.Ask(new(gamePhase, userData, eventName)) ?? DefaultTrackNonCritical;

    public void Dispose() => disposed = true;

    /// <summary>Nothing when nobody is to be asked, so that the question is not even made.</summary>
    Judges<T>? Gate<T>(EventHandler<T>? handlers, [CallerMemberName] string operation = "")
        where T : SamplerBaseEventArgs =>
        Operation<AnalyticsSampler>.IsAlive(disposed, operation) && handlers is not null ? new(this, handlers) : null;

    readonly struct Judges<T>(AnalyticsSampler sender, EventHandler<T> handlers) where T : SamplerBaseEventArgs
    {
        public bool Ask(T question)
        {
            question.Tracked = sender.DefaultTrackNonCritical;
            handlers(sender, question);
            return question.Tracked;
        }
    }
}

public abstract record SamplerBaseEventArgs
{
    public bool Tracked { get; set; }
}

public sealed record GameLanguageSamplerEventArgs : SamplerBaseEventArgs;
public sealed record LevelUpSamplerEventArgs : SamplerBaseEventArgs;
public sealed record FtueCompletedSamplerEventArgs : SamplerBaseEventArgs;
public sealed record PushNotificationSamplerEventArgs : SamplerBaseEventArgs;
public sealed record TutorialCompletedSamplerEventArgs(string? TutorialName) : SamplerBaseEventArgs;
public sealed record CountSamplerEventArgs(string Counter, IEnumerable<string?> Parameters) : SamplerBaseEventArgs;
public sealed record GameActionSamplerEventArgs(string GameAction,
    IEnumerable<string?> Parameters) : SamplerBaseEventArgs;
public sealed record LocalNotificationSamplerEventArgs(string TemplateName) : SamplerBaseEventArgs;
public sealed record TrackFrameTimeSamplerEventArgs(GamePhase GamePhase, string UserData) : SamplerBaseEventArgs;
public sealed record GameEconomyActionSamplerEventArgs(string Currency, string CategoryAndFeaturePath)
    : SamplerBaseEventArgs;
public sealed record RecordedEventSamplerEventArgs(GamePhase GamePhase, string UserData, string EventName)
    : SamplerBaseEventArgs;
