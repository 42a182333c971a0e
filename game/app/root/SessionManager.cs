namespace Pictaro.App;

/// <summary>
/// Keeps the back end's clock, which games, events and cooldowns go by, whatever the machine's clock says.
/// </summary>
public sealed partial class SessionManager : IDisposable
{
    /// <summary>For so long the clock runs on without an answer.</summary>
    static readonly TimeSpan ServerTimeThreshold = TimeSpan.FromSeconds(120);

    const string PREFS_INSTALL_TIMESTAMP_SECS = "px_install_time_secs";

    // The clock outlives a restart of the game.
    static TimeSpan? _serverTime;
    static TimeSpan _lastLocalTimeOfServerTimeUpdate;

    readonly VaeloWebClient _webClient = new(new NetSettings());
    readonly ManualHeartBeat beat = PeriodicUpdate.ThreeSecondBeat;
    readonly Renewal renewal = new();

    public SessionManager()
    {
        AskForTime();
        beat.HeartBeat += KeepTime;
        Engine.Paused += HandlePause;
        Engine.Woken += OnWoken;
    }

    public static SessionManager Instance => Game.Get<SessionManager>();

    /// <summary>Seconds since 1970, or -1 before the first answer.</summary>
    public static long ServerTime
    {
        get => (long?)Estimate?.TotalSeconds ?? -1;
        set => Estimate = TimeSpan.FromSeconds(value);
    }

    static TimeSpan? Estimate
    {
        get
        {
            var elapsed = SinceAnswer;
            return _serverTime + (elapsed < ServerTimeThreshold ? elapsed : ServerTimeThreshold);
        }
        set
        {
            _serverTime = value;
            _lastLocalTimeOfServerTimeUpdate = TimeUtil.RunningTime;
        }
    }

    static TimeSpan SinceAnswer => TimeUtil.RunningTime - _lastLocalTimeOfServerTimeUpdate;

    /// <summary>How long and how often somebody plays before the game offers to sign in.</summary>
    public long thresholdSessionTimeForFbLoginCheck { get; set; }
    public long thresholdForSessionLoginCount { get; set; }

    /// <summary>
    /// Each place is to look for other players when home is shown. Nobody waits for that already.
    /// </summary>
    public bool refreshCarouselRecommendedPlayers { get; set; } = true;
    public bool refreshTurnsListRecommendedPlayers { get; set; } = true;
    public bool refreshFriendsRecommendedPlayers { get; set; } = true;

    /// <summary>Seconds since 1970.</summary>
    public long InstallTimeSeconds { get; private set; }

    /// <summary>Once the records are loaded.</summary>
    public void Initialise()
    {
        var preferences = Game.Cvk.Preferences;
        InstallTimeSeconds = preferences.GetLong(PREFS_INSTALL_TIMESTAMP_SECS, TimeUtil.CurrentTimestamp());
        Renewal.WhenPlayerIsThere(TrackRetention);
        if (preferences.HasKey(PREFS_INSTALL_TIMESTAMP_SECS)) return;
        preferences.SetLong(PREFS_INSTALL_TIMESTAMP_SECS, InstallTimeSeconds);
        preferences.Save();
    }

    public void Dispose()
    {
        beat.HeartBeat -= KeepTime;
        Engine.Paused -= HandlePause;
        Engine.Woken -= OnWoken;
        _webClient.Dispose();
    }

    void HandlePause(bool isPaused)
    {
        if (!isPaused) OnSeenAgain();
    }

    void OnSeenAgain()
    {
        renewal.OnSeenAgain();
        AskForTime();
    }

    /// <summary>The server has given up the line of a computer that sleeps.</summary>
    void OnWoken()
    {
        Game.Cvk.Palvin.ForceReconnect();
        OnSeenAgain();
    }

    /// <summary>
    /// In the background nobody is asked, and the machine's own time will do. An open window without its player asks as
    /// often as its clock needs it.
    /// </summary>
    void KeepTime()
    {
        if (Engine.IsPaused && _serverTime != null) Estimate = Estimate;
        else if (!Renewal.IsPlayerGone || SinceAnswer >= ServerTimeThreshold / 2) AskForTime();
    }

    /// <summary>Its answer also tells whether the game has to start again.</summary>
    public void AskForTime()
    {
        var request = _webClient.CreateRequest(WebMethod.Get, AppSettings.BackEnd.AbsoluteUri)!;
        request.Headers["x-request-timestamp"] = "1";
        request.Send().Callback(sent =>
        {
            if (sent.IsCompletedSuccessfully && sent.Result is { IsSuccessful: true, Response: { } response })
            {
                Take(response.GetHeader("X-Timestamp"));
                // Others type it into a terminal: a server elsewhere must not say what.
                if (!AppSettings.IsElsewhere)
                    AppSettings.Invitation = response.GetHeader("X-Invitation") ?? AppSettings.Invitation;
                renewal.OnGreeting(response.GetHeader("X-Experiments"));
            }
            request.Dispose();
        });
    }

    /// <summary>
    /// An answer without a time leaves the clock alone: at zero every event and cooldown would begin anew.
    /// </summary>
    static void Take(string? header)
    {
        if (!long.TryParse(header, out var time) || time <= 0)
        {
            if (header != null) Log<SessionManager>.Error("Exception '{0}' is not a time.", header);
            return;
        }
        // Whole seconds are told. Whoever is less than two ahead of them is right, and time does not go back.
        if (ServerTime - time is not (0 or 1)) ServerTime = time;
        else Estimate = Estimate;
        Engine.GoByServer(TimeUtil.TimestampToDateTime(time));
    }
}
