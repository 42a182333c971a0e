/*
 * Static hub that announces the steps of a start: a Raise method synchronously calls whoever is
 * subscribed to its event at that moment. Nothing is remembered, so a handler added after a raise
 * hears only the next one.
 */
namespace Pictaro.App;

/// <summary>
/// The steps of a start, for whoever wants to hear of them. Subscriptions outlive a restart of the game.
/// </summary>
public static class GameEventNotifications
{
    public static event Action? GameWillLoad, GameDidLoad, MainSceneLoaded, WillStartLogin, DidLogin, WillStartBlobLoad,
        DidBlobLoad, WillLoadOVRA, DidLoadOVRA;

    public static void RaiseGameWillLoad() => GameWillLoad?.Invoke();
    public static void RaiseGameDidLoad() => GameDidLoad?.Invoke();
    public static void RaiseMainSceneLoaded() => MainSceneLoaded?.Invoke();
    public static void RaiseWillStartLogin() => WillStartLogin?.Invoke();
    public static void RaiseDidLogin() => DidLogin?.Invoke();
    public static void RaiseWillStartBlobLoad() => WillStartBlobLoad?.Invoke();
    public static void RaiseDidBlobLoad() => DidBlobLoad?.Invoke();
    public static void RaiseWillLoadOVRA() => WillLoadOVRA?.Invoke();
    public static void RaiseDidLoadOVRA() => DidLoadOVRA?.Invoke();

    /// <summary>
    /// Drops all handlers of the event together, including those whose owners still want it; they
    /// must subscribe again to hear the next raise.
    /// </summary>
    public static void ClearGameDidLoad() => GameDidLoad = null;
    public static void ClearMainSceneLoaded() => MainSceneLoaded = null;
    public static void ClearDidLogin() => DidLogin = null;
}
