using System.Text.RegularExpressions;

namespace Pictaro.Player;

/// <summary>What this computer keeps for each of its players. It stays when another one leaves.</summary>
static partial class Belongings
{
    const string ConnectPromise = "open_on_fb_connect";

    /// <summary>For a player who never comes back here.</summary>
    public static void Forget(long playerId)
    {
        Engine.Prefs.DeleteAllOf(playerId);
        BegunTurn.ForgetAllOf(playerId);
    }

    /// <summary>
    /// A guest comes back only if he has connected and never heard of it. By his name he then finds his games, and is
    /// still to get what he was promised.
    /// </summary>
    public static void ForgetGuest(long playerId)
    {
        var key = Preferences.KeyOf(playerId, ConnectPromise);
        var promise = Engine.Prefs.GetString(key);
        Forget(playerId);
        if (promise != "") Engine.Prefs.SetString(key, promise);
    }

    /// <summary>
    /// Earlier versions kept errands and open actions under other keys. A drawing that was sent with one of them has
    /// still to arrive. The reward for connecting was never closed there, and has long been given.
    /// </summary>
    public static void TakeOver()
    {
        var preferences = Engine.Prefs;
        foreach (var key in preferences.Keys.ToArray())
        {
            if (OldKey().Match(key) is not { Success: true, Groups: var parts }) continue;
            var (owner, name) = (ConvertInvariant.ToInt64(parts["owner"].Value), parts["name"].Value);
            if (name != ConnectPromise)
                preferences.SetString(Preferences.KeyOf(owner, name), preferences.GetString(key));
            preferences.Delete(key);
        }
    }

    [GeneratedRegex(@"^(?<name>errands|open_.+)_(?<owner>\d{11,18})$")]
    private static partial Regex OldKey();
}
