using System.Text.RegularExpressions;

namespace Pictaro.Player;

/// <summary>What this computer keeps for each of its players. It stays when another one leaves.</summary>
static partial class Belongings
{
    /// <summary>For a player who never comes back here.</summary>
    public static void Forget(long playerId)
    {
        Engine.Prefs.DeleteAllOf(playerId);
        BegunTurn.ForgetAllOf(playerId);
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
            if (name != "open_on_fb_connect")
                preferences.SetString(Preferences.KeyOf(owner, name), preferences.GetString(key));
            preferences.Delete(key);
        }
    }

    [GeneratedRegex(@"^(?<name>errands|open_.+)_(?<owner>\d{11,18})$")]
    private static partial Regex OldKey();
}
