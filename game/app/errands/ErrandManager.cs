namespace Pictaro.App;

/// <summary>
/// Sees to it that what a player has begun reaches the others. Each errand is written down, carried out until it is
/// answered, and taken up again when the program has ended before.
/// </summary>
public sealed class ErrandManager : IDisposable
{
    /// <summary>Seconds before the next try.</summary>
    const float ShortestPause = 1, LongestPause = 30;

    readonly Dictionary<ErrandKind, Func<Errand, Task<ErrandResult>>> roads = [];

    /// <summary>Those with whom something is being settled. There is one errand at a time for each.</summary>
    readonly HashSet<long> busy = [];

    /// <summary>Ends the pauses that are under way.</summary>
    TaskCompletionSource hurry = new();

    public ErrandManager() => Engine.Quitting += OnQuitting;

    public static ErrandManager Instance => Game.Get<ErrandManager>();

    /// <summary>It stays when somebody else signs in, in the moment before the game starts anew for him.</summary>
    string Key => field ??= Preferences.KeyOf(LambdaService.PlayerId, "errands");

    /// <summary>The oldest first.</summary>
    List<OpenErrand> Open => field ??= Read();

    /// <summary>
    /// How errands of this kind are carried out. All steps of the road must bear repetition, and none may wait for
    /// another errand to the same opponent, which comes later. A road that throws has a fault, which no repetition would
    /// mend: the errand counts as refused.
    /// </summary>
    public void Handle(ErrandKind kind, Func<Errand, Task<ErrandResult>> road) => roads[kind] = road;

    /// <summary>
    /// Ends when the errand was done or refused. It comes after all others for the same opponent. An equal one that
    /// still waits for its turn takes its place.
    /// </summary>
    public Task Add(Errand errand)
    {
        if (Open.Find(open => open.Errand == errand && !open.IsUnderWay) is { } waiting) return waiting.End.Task;
        var added = new OpenErrand(errand);
        Open.Add(added);
        Write();
        CarryOut(errand.OpponentId);
        return added.End.Task;
    }

    public bool IsOpen(Errand errand) => Open.Exists(open => open.Errand == errand);

    /// <summary>At every start, once the player's records are there.</summary>
    public void TakeUp()
    {
        foreach (var opponentId in Open.Select(open => open.Errand.OpponentId).Distinct().ToArray())
            CarryOut(opponentId);
    }

    /// <summary>
    /// Tries what is open without another pause, and waits for it, but no longer than this. True when all is done.
    /// </summary>
    public async Task<bool> Finish(TimeSpan limit)
    {
        var all = Task.WhenAll(Open.Select(open => open.End.Task));
        var pauses = hurry;
        hurry = new();
        pauses.SetResult();
        await Task.WhenAny(all, DelayRoutineManager.Instance.Delay((float)limit.TotalSeconds));
        return all.IsCompleted;
    }

    public void Dispose() => Engine.Quitting -= OnQuitting;

    /// <summary>For the next start of the same player.</summary>
    void Write()
    {
        if (Open.Count == 0) Engine.Prefs.Delete(Key);
        else Engine.Prefs.SetString(Key, Utils.ConvertToJsonString(Open.ConvertAll(open => open.ToJson())));
        Engine.Prefs.Save();
    }

    /// <summary>
    /// Whoever closes the window may be away for days, and the others need not wait so long for what is under way.
    /// </summary>
    void OnQuitting() => Engine.FinishBeforeEnd(() => busy.Count == 0 || !Open.Exists(open => open.IsUnderWay));

    void CarryOut(long opponentId)
    {
        if (busy.Add(opponentId)) CarryOutAll(opponentId).LogIfAnyErrors(Log<ErrandManager>.Instance, "CarryOut");
    }

    async Task CarryOutAll(long opponentId)
    {
        while (Open.Find(open => open.Errand.OpponentId == opponentId) is { } next)
        {
            await CarryOut(next);
            Open.Remove(next);
            Write();
            next.End.SetResult();
        }
        busy.Remove(opponentId);
    }

    async Task CarryOut(OpenErrand open)
    {
        var pause = ShortestPause;
        while (true)
        {
            if (!NetworkManager.Instance.IsInternetAvailable)
            {
                await NetworkManager.Instance.WaitForInternet();
                pause = ShortestPause;
            }
            open.IsUnderWay = true;
            // What may have landed has to be known to the next start.
            await Engine.Prefs.SaveAndWait();
            var result = await Try(open.Errand);
            open.IsUnderWay = false;
            if (result == ErrandResult.Refused) Log<ErrandManager>.Warn("{0} was refused.", open.Errand);
            if (result != ErrandResult.MayYetLand) return;
            await Task.WhenAny(DelayRoutineManager.Instance.Delay(pause), hurry.Task);
            pause = Math.Min(2 * pause, LongestPause);
        }
    }

    async Task<ErrandResult> Try(Errand errand)
    {
        try
        {
            return await roads[errand.Kind](errand);
        }
        catch (Exception e)
        {
            Log<ErrandManager>.Error(e, "{0} failed.", errand);
            return ErrandResult.Refused;
        }
    }

    /// <summary>A kind that this version does not know is none of its business.</summary>
    List<OpenErrand> Read()
    {
        var stored = Json.Deserialize(Engine.Prefs.GetString(Key, "[]")) as List<object?> ?? [];
        return [.. stored.OfType<JsonObject>().Select(OpenErrand.FromJson).OfType<OpenErrand>()];
    }

    sealed class OpenErrand(Errand errand)
    {
        public Errand Errand => errand;
        public TaskCompletionSource End { get; } = new();

        /// <summary>The present try may have begun before what the next equal errand is to tell of.</summary>
        public bool IsUnderWay { get; set; }

        public JsonObject ToJson() => new()
        {
            ["kind"] = errand.Kind.ToString(),
            ["opponentId"] = errand.OpponentId,
            ["subject"] = errand.Subject,
        };

        public static OpenErrand? FromJson(JsonObject json) =>
            Enum.TryParse<ErrandKind>(Utils.GetStringOrDefault(json, "kind"), out var kind)
                ? new(new(kind, Utils.GetLongOrDefault(json, "opponentId"), Utils.GetStringOrDefault(json, "subject")))
                : null;
    }
}
