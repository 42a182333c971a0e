namespace Pictaro.Player;

/// <summary>
/// Holds what belongs to the player alone: the player record, which the game writes; the secure record with wallet and
/// level, which only the server changes; and the record of the live events.
/// </summary>
public sealed partial class PlayerManager : IDisposable
{
    readonly ServiceClientBase serviceClient;
    readonly ManualHeartBeat saveBeat = PeriodicUpdate.PlayerBlobSaveBeat;

    /// <summary>One action or load at a time: what changes meanwhile in the record, the action has changed.</summary>
    readonly TaskLock secureWork = new();

    public PlayerManager(ServiceClientBase serviceClient)
    {
        this.serviceClient = serviceClient;
        SetupPlayerBlobSave(true);
        Engine.Paused += OnPaused;
        Engine.Quitting += OnQuitting;
    }

    public static PlayerManager Instance => Game.Get<PlayerManager>();

    public event Action<string>? PlayerNameChanged;
    public event Action<string>? PlayerEmailChanged;

    public Pid Pid => serviceClient.Session?.PlayerId ?? default;
    public long PlayerId => Pid.Value;

    /// <summary>Empty until it is loaded, as are the other two. What was not loaded is never saved.</summary>
    public PlayerBlob PlayerBlob
    {
        get => field ??= new(Pid, create: true);
        set;
    }

    public SecurePlayerBlob SecurePlayerBlob
    {
        get => field ??= new(Pid);
        set;
    }

    public EventsBlob EventsBlob
    {
        get => field ??= new(Pid, create: true);
        set;
    }

    /// <summary>
    /// The loaded record, perhaps with an error; then the one held before stays. So it does while it has changes to be
    /// saved, and when it was saved after this load had begun.
    /// </summary>
    public async Task<PlayerBlob> LoadPlayerBlob()
    {
        var held = PlayerBlob;
        var version = held.Cas;
        var loaded = await BlobManager.LoadPlayerBlob(Pid, create: true);
        var isOvertaken = PlayerBlob != held || held.Cas != version || version != null && HasUnsavedChanges;
        if (!loaded.HasError && !isOvertaken) PlayerBlob = loaded;
        return loaded;
    }

    public Task<SecurePlayerBlob> LoadSecurePlayerBlob() => secureWork.Lock(async () =>
    {
        var loaded = await LoadWallet();
        if (!loaded.HasError) WordManager.Instance.FollowExperience();
        return loaded;
    });

    public async Task<EventsBlob> LoadEventListBlob()
    {
        var loaded = await BlobManager.LoadEventListBlob(Pid, create: true);
        if (!loaded.HasError) EventsBlob = loaded;
        return loaded;
    }

    public Task<Outcome> SaveEventsBlob() => BlobManager.SaveEventsBlob(EventsBlob);

    public void Dispose()
    {
        saveBeat.HeartBeat -= SavePlayerBlob;
        Engine.Paused -= OnPaused;
        Engine.Quitting -= OnQuitting;
    }
}
