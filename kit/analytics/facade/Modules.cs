using System.Runtime.CompilerServices;

namespace Corvane.CvTrack;

/// <summary>Takes the events of one area and hands them to the tracking. Nobody hears what becomes of them.</summary>
public abstract class CvTrackModule(CvTrackSharedState sharedState) : IDisposable
{
    bool disposed;

    public void Dispose()
    {
        disposed = true;
        GC.SuppressFinalize(this);
    }

    private protected CvTrackSharedState SharedState => sharedState;

    private protected bool Log(
        CvTrackEvent? logged, string? owner = null, [CallerArgumentExpression(nameof(logged))] string name = "") =>
        Accepts(logged, owner, name) && HandOver(logged!);

    private protected bool Accepts(CvTrackEvent? logged, string? owner, string name) =>
        Preconditions.False(disposed, "{0} was already disposed when calling LogEvent", owner ?? GetType().Name)
        & Preconditions.True(sharedState.HasStarted, "LogEvent has been called before AppStarted")
        & Preconditions.NotNull(logged, name);

    private protected bool HandOver(CvTrackEvent logged)
    {
        try
        {
            sharedState.TrackService.LogEvent(logged.ToTrackEvent()!);
            return true;
        }
        catch (Exception e)
        {
            Log<CvTrackModule>.Error(e, "LogEvent failed");
            return false;
        }
    }
}

public sealed class CvTrackAdjust(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    public bool LogEvent(CvTrackAdjustAttributionEvent? attributionEvent) => Log(attributionEvent);
}

public sealed class CvTrackDemographics(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    /// <summary>The data must say where they come from, and then count as this application's.</summary>
    public bool LogEvent(CvTrackPlayerDemographicsData? playerDemographicsData)
    {
        if (!Accepts(playerDemographicsData, "CvTrackPlayerDemographics", nameof(playerDemographicsData))) return false;
        if (playerDemographicsData!.GetChannel() is null) return false;
        playerDemographicsData.SourceAppId = SharedState.Settings.AppId;
        return HandOver(playerDemographicsData);
    }
}

public sealed class CvTrackEconomy(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    public bool LogEvent(CvTrackGameEconomyAction? cvTrackEvent) => Log(cvTrackEvent);
}

public sealed class CvTrackGraph(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    public bool LogEvent(CvTrackPlayerGraphAction? friendListEvent) => Log(friendListEvent);
}

public sealed class CvTrackGuilds(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    public bool LogEvent(CvTrackGuildEvent? guildEvent) => Log(guildEvent);
}

public sealed class CvTrackInstall(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    public bool LogEvent(CvTrackPlayerAuthEvent? playerAuthEvent) => Log(playerAuthEvent);
}

public sealed class CvTrackLocale(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    public bool LogEvent(CvTrackDeviceLocaleEvent? locale) =>
        Log(locale, nameof(CvTrackDeviceLocaleEvent), "device locale");

    public bool LogEvent(CvTrackGameLocaleEvent? locale) => Log(locale, nameof(CvTrackGameLocaleEvent), "game locale");
}

public sealed class CvTrackMessaging(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    public bool LogEvent(CvTrackDeviceNotificationAction? notificationEvent) => Log(notificationEvent);
}

public sealed class CvTrackSocial(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    public bool LogEvent(CvTrackGiftEvent? cvTrackEvent) => Log(cvTrackEvent);
}

public sealed class CvTrackTermsOfService(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    public bool LogEvent(CvTrackTermsOfServiceAction? termsOfServiceAction) => Log(termsOfServiceAction);
}

public sealed class CvTrackVisit(CvTrackSharedState sharedState) : CvTrackModule(sharedState)
{
    public bool LogEvent(CvTrackPlayerActiveEvent? playerActiveEvent) => Log(playerActiveEvent);
}
