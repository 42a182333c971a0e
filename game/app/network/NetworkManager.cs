namespace Pictaro.App;

/// <summary>A step to be repeated when the connection is back, with the values it was given.</summary>
public delegate void InternetRestoreCallback(object?[]? restoreData);

/// <summary>Says so when the connection is lost, and has everybody go on where they were when it returns.</summary>
public sealed class NetworkManager : IDisposable
{
    const string PopupId = "network_interrupt";

    /// <summary>
    /// Seconds after each answer that fails. In those after the last one it is noticed when nobody is there any more.
    /// </summary>
    static readonly float[] pauses = [0.5f, 1, 2, 4, 4];

    const float LatePause = 3;

    readonly UpdateManager frames = UpdateManager.Instance;
    readonly HashSet<Action> putOff = [];
    readonly List<(InternetRestoreCallback callback, object?[]? restoreData)> internetRestoreCallbacks = [];

    public NetworkManager() => frames.UpdateTimeDelta += Check;

    public static NetworkManager Instance => Game.Get<NetworkManager>();

    public bool IsInternetAvailable { get; private set; } = true;

    /// <summary>The connection was lost since the steps ran last.</summary>
    public bool DidInternetGetInterrupted { get; private set; }

    /// <summary>Of two equal callbacks the first stays, with its values.</summary>
    public void AddPostInternetRestoredCallback(InternetRestoreCallback callback, params object?[]? restoreData)
    {
        if (!internetRestoreCallbacks.Exists(queued => queued.callback == callback))
            internetRestoreCallbacks.Add((callback, restoreData));
    }

    /// <summary>Ends when the connection is back.</summary>
    public Task WaitForInternet()
    {
        var back = new TaskCompletionSource();
        AddPostInternetRestoredCallback(_ => back.SetResult());
        return back.Task;
    }

    /// <summary>
    /// Waits for a lost connection as long as it takes; a server that is there gets a few chances. Gives the last answer,
    /// whatever it is. The question has to bear repetition.
    /// </summary>
    public async Task<T> AskUntilAnswered<T>(Func<Task<T>> ask, Func<T, bool> isAnswered)
    {
        var failures = 0;
        while (true)
        {
            if (!IsInternetAvailable)
            {
                await WaitForInternet();
                failures = 0;
            }
            var answer = await ask();
            if (isAnswered(answer)) return answer;
            await DelayRoutineManager.Instance.Delay(pauses[failures++]);
            if (failures == pauses.Length && IsInternetAvailable) return answer;
        }
    }

    /// <summary>
    /// For what nobody waits for: does it again in a moment, with a connection. What is put off already is done once. A
    /// step that fails again has to say so again.
    /// </summary>
    public void TryLater(Action step)
    {
        if (putOff.Add(step)) DelayRoutineManager.Instance.DoAfterDelay(LatePause, Try);

        void Try()
        {
            if (!IsInternetAvailable)
            {
                AddPostInternetRestoredCallback(_ => Try());
                return;
            }
            putOff.Remove(step);
            step();
        }
    }

    public void RemovePostInternetRestoredCallback(InternetRestoreCallback callback) =>
        internetRestoreCallbacks.RemoveAll(queued => queued.callback == callback);

    public void Dispose() => frames.UpdateTimeDelta -= Check;

    void Check(float deltaTime)
    {
        var reachable = Engine.Internet != Reachability.None;
        if (reachable == IsInternetAvailable) return;
        IsInternetAvailable = reachable;
        if (!reachable)
        {
            DidInternetGetInterrupted = true;
            PopupManager.Instance.Show(PopupId, null, (_, _) =>
                CvTrackManager.Instance.LogCounter("dialog_box", 1, "no_internet", "close"));
            return;
        }
        PopupManager.Instance.CloseActivePopup(PopupId);
        DidInternetGetInterrupted = false;
        // What others have done meanwhile comes with the line for messages, which may take another minute.
        ConversationManager.Instance.CatchUp();
        RunQueue();
    }

    /// <summary>
    /// The queue is emptied first: a step that fails must not bring all others back with the next frame.
    /// </summary>
    void RunQueue()
    {
        var steps = internetRestoreCallbacks.ToArray();
        internetRestoreCallbacks.Clear();
        foreach (var (callback, restoreData) in steps)
        {
            try
            {
                callback(restoreData);
            }
            catch (Exception e)
            {
                Log<NetworkManager>.Error(e, "A step could not go on after the connection came back.");
            }
        }
    }
}
