namespace Pictaro.App;

/// <summary>
/// Shows popups by their ids. Several can be open; the last one is on top and is the one that the back key closes.
/// </summary>
public sealed class PopupManager : SingletonComponent<PopupManager>
{
    const float BackDelay = 0.1f;

    readonly Dictionary<string, Popup> popups = [];
    readonly List<Popup> activePopups = [];

    /// <summary>Who awaits the answer of a popup, by its id.</summary>
    readonly Dictionary<string, Action> awaited = [];

    public void Show(string id, object?[]? inData = null, PopupClosed? popupClosed = null)
    {
        // Nobody else would ever answer whoever asked before.
        if (awaited.Remove(id, out var abandon)) abandon();
        if (GetPopupById(id) is not { } popup)
        {
            Log<PopupManager>.Error("[PopupController] Popup with id {0} does not exist", id);
            return;
        }
        if (!popup.Takes(inData ?? []))
            Log<PopupManager>.Error("[PopupController] Popup {0} does not take [{1}]", id,
                string.Join(", ", (inData ?? []).Select(value => value?.GetType().Name ?? "null")));
        var isNew = popup.Show(inData, popupClosed);
        if (!activePopups.Contains(popup)) return;
        if (isNew) ScreenManager.Instance.ViewDoneLoading(id);
        // It may lie below another, where nobody could answer it.
        else MoveToFront(id);
    }

    /// <summary>
    /// Ends when the popup closes; cancelled without values when it cannot be shown or is asked for again meanwhile.
    /// </summary>
    public Task<(bool Cancelled, object?[]? OutData)> ShowAndWait(string id, params object?[] inData)
    {
        var answer = new TaskCompletionSource<(bool, object?[]?)>();
        Show(id, inData, (cancelled, outData) =>
        {
            awaited.Remove(id);
            answer.TrySetResult((cancelled, outData));
        });
        if (!IsPopUpActive(id)) answer.TrySetResult((true, null));
        else if (!answer.Task.IsCompleted) awaited[id] = () => answer.TrySetResult((true, null));
        return answer.Task;
    }

    /// <summary>
    /// Nothing can be pressed until the work has ended, in whatever way. The spinner with the text of this key is only
    /// seen when that takes long enough to be noticed.
    /// </summary>
    public async Task<TResult> BehindSpinner<TResult>(
        Task<TResult> work, string key = "LoadingIndicatorPopup_Processing")
    {
        const float patience = 0.6f;
        LoadingIndicatorPopup.Open(T(key), patience);
        try
        {
            return await work;
        }
        finally
        {
            CloseActivePopup(LoadingIndicatorPopup.Id);
        }
    }

    /// <summary>True only when the popup answers with the value true.</summary>
    public Task<bool> ShowInReturnToSelection(string id, params object?[] inData) =>
        ShowAndWait(id, inData).CallbackOrForwardErrors(ended => ended.Result is (false, [true, ..]));

    /// <summary>
    /// However it is closed, the account is confirmed; the popup only says whether mails are welcome.
    /// </summary>
    public async Task<ConfirmCreateResult> ShowInReturnToConfirmation(string id, params object?[] inData) =>
        new(true, await ShowInReturnToSelection(id, inData));

    /// <summary>The one instance of this id, made when it is first asked for.</summary>
    public Popup? GetPopupById(string id)
    {
        if (popups.TryGetValue(id, out var popup)) return popup;
        if (AssetManifest.GetPopupById(id) is not { } template) return null;
        return popups[id] = ViewManager.CreatePopup(template);
    }

    /// <summary>The back key. True when it did something, or was used up by a popup that may not be closed.</summary>
    public bool CloseActivePopup(bool checkIfAndroidBackClose)
    {
        if (activePopups.Count == 0 || activePopups[^1] is NoInternetConnection) return false;
        var top = activePopups[^1];
        if (checkIfAndroidBackClose && !top.CanAndroidBackClose && !top.CanAndroidBackCloseWithDelay) return true;
        if (top.CanAndroidBackCloseWithDelay)
            DelayRoutineManager.Instance.DoAfterDelay(BackDelay, top.GoBack);
        else top.GoBack();
        return true;
    }

    /// <summary>Closes the popup of this id. False, and no callback, when it is not open.</summary>
    public bool CloseActivePopup(string popupId, bool isCancelled = false, Action? callback = null)
    {
        if (!IsPopUpActive(popupId)) return false;
        popups[popupId].Hide(isCancelled);
        callback?.Invoke();
        return true;
    }

    public bool IsPopUpActive(string popUpId) =>
        popups.TryGetValue(popUpId, out var popup) && activePopups.Contains(popup);

    /// <summary>One that is not open stays where it is.</summary>
    public void MoveToFront(string id)
    {
        if (IsPopUpActive(id)) MoveToFront(popups[id]);
    }

    /// <summary>The topmost last.</summary>
    public IReadOnlyList<Popup> ActivePopups => activePopups;

    /// <summary>When one was last seen that has closed.</summary>
    public double LastGone { get; internal set; } = double.NegativeInfinity;

    public Popup? Top => activePopups.Count > 0 ? activePopups[^1] : null;

    public bool IsAnyPopUpActive() => activePopups.Count > 0;

    /// <summary>
    /// By a popup or a tutorial. What moves or counts on the screen waits until the player has read that.
    /// </summary>
    public bool IsScreenCovered => IsAnyPopUpActive() || FTUEManager.Instance.IsFTUEActive();

    /// <summary>What they were about is over. Popups that only their openers may close are left to those.</summary>
    /// <param name="last">The one that tells so.</param>
    public void CloseAll(Popup? last = null)
    {
        foreach (var other in activePopups.Where(other => other != last && other.CanAndroidBackClose).ToArray())
            other.Hide(true);
    }

    /// <summary>Before it begins with anything, such as a tutorial that points at it.</summary>
    internal void OnPopupShowing(Popup popup) => MoveToFront(popup);

    internal void OnPopupHiding(Popup popup) => activePopups.Remove(popup);

    /// <summary>Nothing covers the last word.</summary>
    void MoveToFront(Popup popup)
    {
        Raise(popup);
        foreach (var last in activePopups.FindAll(open => open.IsLastWord)) Raise(last);
    }

    /// <summary>What is seen on top is on top for the back key, too.</summary>
    void Raise(Popup popup)
    {
        activePopups.Remove(popup);
        activePopups.Add(popup);
        popup.Object.MoveToFront();
    }
}
