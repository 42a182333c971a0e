/*
 * Pays a player with a connected account the currencies and amounts that the named experiment
 * lists.
 */
namespace Pictaro.Backend.Actions;

/// <summary>The reward for connecting, as the card has promised it whose experiment is named.</summary>
static class ConnectActions
{
    const string Connect = "on_fb_connect";

    public static readonly Dictionary<string, Action<PlayerAction>> All = new() { [Connect] = Connected };

    static void Connected(PlayerAction action)
    {
        if (Accounts.PersonOf(action.Db, action.Player)?.Social is null)
            throw new InvalidAction("The player is not connected.");
        // The action itself names the experiment, so the prefix keeps it to the login cards.
        if (!action.Text(0).StartsWith("new_px_login_", StringComparison.Ordinal)
            || action.Catalogue.Experiments.Variable(action.Text(0), "rewards") is not { } rewards)
            throw new InvalidAction("No such card promises anything.");
        // The step does not carry the card's name, so all cards share it.
        Step.Once(action.Db, action.Player, Connect, "rewarded");
        // Of "a:50; b:0; c" only a is paid: b is not above 0, and c has no number.
        foreach (var entry in rewards.Split(';'))
            if (entry.Split(':', StringSplitOptions.TrimEntries) is [var currency, var number]
                && int.TryParse(number, CultureInfo.InvariantCulture, out var amount) && amount > 0)
                action.Reward([new(currency, amount)]);
    }
}
